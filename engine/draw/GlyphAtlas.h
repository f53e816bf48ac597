#pragma once

#include "engine/draw/Affine.h"
#include "engine/draw/gpu/Texture.h"

namespace Engine {

class FontFace;

// A texture that contains all visible glyphs, each in all sizes in which it is used.
class GlyphAtlas {
public:
    struct Letter {
        Vector2 corner;  // the upper left corner, in pixels from the point at which the glyph is drawn, down and to the right
        Vector2 size;    // in pixels
        Vector4 window;  // its part of the texture
    };
    // Returns the place of a glyph, and draws it first if necessary. For the parameters see FontFace::Draw. The place is valid until Generation
    // changes: if the texture is full, it is cleared and filled again.
    static const Letter& Find(const FontFace& face, std::uint32_t glyph, const Affine& toPixels, float outline = 0);
    static int Generation();

    static const Gpu::Texture& OnChip();
};

}  // namespace Engine
