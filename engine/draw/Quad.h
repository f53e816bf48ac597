#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Engine {

// A rectangle as the GPU draws it: a shape with smooth edges, a part of a texture, or a glyph. Lengths are in units of its UI element. The
// shaders in QuadDrawing.cpp depend on its memory layout.
struct Quad {
    enum Kind : std::uint32_t {
        Textured = 1,
        Letter = 2,    // the texture is the glyph atlas
        Triangle = 4,  // a triangle: center, right and up are its corners; half and window are the positions of the corners on the texture
        Tiled = 8,
        Gradient = 16,
        HasWedge = 32,
        PaintedIn = 64,   // the quad is painted in: only a part of it is visible, which the map texture defines
        Colorized = 128,  // only the brightness of the texture is used
        InsideMask = 256,
        OutsideMask = 512,
        Hollow = 1024,     // the area between the borders isn't drawn
        Stretched = 2048,  // the borders don't keep their size, but are stretched like the area between them
    };

    Vector3 center{0, 0, 0};
    float radius = 0;  // the radius of the corners
    Vector3 right{1, 0, 0};
    float softness = 0;  // the width of the edge's gradient, to both sides
    Vector3 up{0, 1, 0};
    float ring = 0;                // if above 0, only a line of this width is drawn along the edge
    Vector2 half{0, 0};            // half the width and half the height
    std::uint16_t border[4] = {};  // the widths of the borders that keep their size unless Stretched is set: left, bottom, right, top
    Vector4 window{0, 0, 1, 1};    // the visible part of the texture: x and y of its lower left corner, then its width and height
    std::uint32_t colors[4] = {};  // the colours of the corners: lower left, lower right, upper left, upper right
    std::uint32_t wedge[3] = {};   // the visible sector: its centre and the two directions that limit it, each as two signed 16-bit fractions
    std::uint32_t kind = 0;
    Vector3 shift{0, 1, 1};  // the change of the hue in radians, and the factors for saturation and brightness
    // For PaintedIn: the progress and the softness, 16 bits each; for Colorized: shine, gloss and lift, 8 bits each.
    std::uint32_t finish = 0;

    // Returns the area that the quad covers on a target whose corners are (0, 0) and (1, 1).
    std::pair<Vector2, Vector2> Bounds(const Matrix4& toClipSpace, const Vector2& targetSize) const;
};
static_assert(sizeof(Quad) == 128);

}  // namespace Engine
