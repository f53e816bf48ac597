#pragma once

#include "engine/draw/Affine.h"
#include "engine/draw/gpu/Texture.h"

namespace Engine {

class FontFace;

// A texture that contains all visible glyphs, each in all sizes in which it is used.
namespace GlyphAtlas {

struct Letter {
    Vector2 corner;  // the upper left corner, in pixels from the point at which the glyph is drawn, down and to the right
    Vector2 size;    // in pixels
    Vector4 window;  // the position and the size of the glyph's image in the texture, in texels, because the texture can grow
};
// Returns the place of a glyph in the texture, and draws the glyph first if necessary. toPixels and outline define its size and shape, as in
// FontFace::Draw. The place is valid until Generation changes, because a full texture is cleared and filled again.
const Letter& Find(const FontFace& face, std::uint32_t glyph, const Affine& toPixels, float outline = 0);
int Generation();
// Returns true if so many glyphs were drawn in this frame that further texts should appear in the next one.
bool IsBusy();

const Gpu::Texture& OnGpu();

}  // namespace GlyphAtlas

}  // namespace Engine
