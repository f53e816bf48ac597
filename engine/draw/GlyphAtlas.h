#pragma once

#include "engine/draw/Affine.h"
#include "engine/draw/gpu/Texture.h"

namespace Engine {

class FontFace;

// A texture that contains all visible glyphs, each in all sizes in which it is used.
namespace GlyphAtlas {

struct Letter {
    Vector2 corner;       // distance in pixels from the glyph's origin to the upper left corner of its image; y points down
    Vector2 size;         // in pixels
    Vector4 textureArea;  // x, y, width and height of the image in the texture. In texels, because they stay valid when the texture grows
};
// Returns the glyph's image, and draws it into the texture first if necessary. toPixels and outline define its size and shape, as in FontFace::Draw.
// The result is valid until Generation() returns another number, because a full texture is cleared and filled again.
const Letter& Find(const FontFace& face, std::uint32_t glyph, const Affine& toPixels, float outline = 0);
int Generation();
// Returns true if so many glyphs were drawn in this frame that further texts should appear in the next one.
bool IsBusy();

const Gpu::Texture& OnGpu();

}  // namespace GlyphAtlas

}  // namespace Engine
