#pragma once

#include "engine/draw/Affine.h"
#include "engine/draw/gpu/Texture.h"

namespace Engine {

class FontFace;

// The letters that are on the screen, side by side in one texture, each in the sizes in which it is seen.
class GlyphAtlas {
public:
    struct Letter {
        Vector2 corner;  // the upper left one, in pixels from the point where the letter is put, down and to the right
        Vector2 size;    // in pixels
        Vector4 window;  // on the texture
    };
    // As FontFace::Draw has it. Where a letter lies holds until the generation changes, which it does when there was no room
    // left and all began anew.
    static const Letter& Find(const FontFace& face, std::uint32_t glyph, const Affine& toPixels, float outline = 0);
    static int Generation();

    static const Gpu::Texture& OnChip();
};

}  // namespace Engine
