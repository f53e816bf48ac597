#pragma once

#include <cstdint>

#include "engine/draw/gpu/Texture.h"
#include "engine/math/Vector.h"

namespace Engine {

// One rectangle as the GPU draws it: a shape with smooth edges, a part of a texture, or a glyph. Lengths are in units of its UI element. The
// shaders in QuadDrawing.cpp depend on its memory layout.
struct Quad {
    enum Kind : std::uint32_t {
        Textured = 1,
        Letter = 2,    // the texture is that of all letters
        Triangle = 4,  // center, right and up are its corners; half and window their places on the texture
        Tiled = 8,
        Gradient = 16,
        HasWedge = 32,
        PaintedIn = 64,   // as far as the map lets it
        Colorized = 128,  // its texture only says how bright it is
        InsideMask = 256,
        OutsideMask = 512,
    };

    Vector3 center{0, 0, 0};
    float radius = 0;
    Vector3 right{1, 0, 0};
    float softness = 0;
    Vector3 up{0, 1, 0};
    float ring = 0;
    Vector2 half{0, 0};
    std::uint16_t border[4] = {};       // left, bottom, right, top
    Vector4 window{0, 0, 1, 1};         // its lower left corner on the texture, and its size
    std::uint32_t colors[4] = {};       // lower left, lower right, upper left, upper right
    std::uint32_t wedge[3] = {};        // centre and two directions, each as two signed halves
    std::uint32_t kind = 0;
    Vector3 shift{0, 1, 1};             // of the hue, in radians; factors of saturation and brightness
    std::uint32_t finish = 0;           // painted in: how far and how soft, 16 bits each; colorized: shine, gloss and lift, 8 bits each

    // Returns the area that the quad covers on a target whose corners are (0, 0) and (1, 1).
    std::pair<Vector2, Vector2> Bounds(const Matrix4& toClipSpace, const Vector2& targetSize) const;
};
static_assert(sizeof(Quad) == 128);

// Quads in the chip's memory, to which only those that changed are brought.
class QuadStore {
public:
    std::size_t Size() const { return _quads.size(); }
    void Resize(std::size_t size);
    // Where there is room for more, the rest stays empty.
    void Write(std::size_t first, const std::vector<Quad>& quads, std::size_t room);
    const Gpu::Texture& OnChip();

private:
    std::vector<Quad> _quads;
    std::vector<bool> _changedRows;  // of the texture
    Gpu::Texture _texture;
};

}  // namespace Engine
