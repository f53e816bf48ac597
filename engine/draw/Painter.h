#pragma once

#include <span>

#include "engine/draw/Affine.h"
#include "engine/draw/Surface.h"
#include "engine/math/Color.h"
#include "engine/math/Rect.h"

namespace Engine {

class Texture;

// What an area is filled with: colours, multiplied with a texture where there is one.
struct Brush {
    CornerColors colors;
    const Texture* texture = nullptr;
    Rect window{{0, 0}, {1, 1}};  // the part of the texture, (0, 0) being its lower left corner
    bool repeats = false;         // beyond the texture; else its edge goes on
    // Parts at the edges that keep their size, in pixels of the texture: left, bottom, right, top. What lies between them
    // is stretched, or repeated.
    Vector4 border{0, 0, 0, 0};
    bool tiles = false;

    Brush(const Color& color = {}) : colors{color, color, color, color} {}
    Brush(const CornerColors& colors) : colors(colors) {}
};

// The part of an area that lies clockwise from one direction to the other, as seen from a point. (0, 0) to (1, 1) is the
// whole area.
struct Wedge {
    Vector2 center;
    Vector2 from;
    Vector2 to;
};

struct Contour {
    float radius = 0;    // of the corners
    float softness = 0;  // how far the edge fades out, to both sides
    float ring = 0;      // the width of the line when only that is to be drawn
    std::optional<Wedge> wedge;
};

struct MeshVertex {
    Vector2 position;
    Vector2 uv{0, 0};
    Color color;
};

// How much of each pixel something covers, from 0 to 255.
struct Stencil {
    int left = 0, top = 0;  // from the point where it is put, down and to the right
    int width = 0, height = 0;
    std::vector<std::uint8_t> coverage;
};

// Draws smooth shapes, pictures and text on a surface, in the coordinates of whatever element has its turn.
class Painter {
public:
    explicit Painter(Surface& target);

    // From the current coordinates to pixels, with y down.
    Affine transform;
    float alpha = 1;

    void Fill(const Rect& area, const Brush& brush, const Contour& contour = {});
    void DrawMesh(std::span<const MeshVertex> vertices, std::span<const int> indices, const Texture* texture = nullptr);
    // At a pixel, whatever the transform.
    void Stamp(const Stencil& stencil, int x, int y, const CornerColors& colors);

    // What is drawn from now on is seen only inside. The answer brings back what was before.
    struct Clip {
        int left, top, right, bottom;
        std::shared_ptr<const Surface> mask;  // its opacity counts

        bool IsEmpty() const { return left >= right || top >= bottom; }
    };
    const Clip& GetClip() const { return _clip; }
    void SetClip(Clip clip) { _clip = std::move(clip); }
    void ClipTo(const Rect& area);
    // To whatever the function draws.
    void ClipTo(const std::function<void(Painter&)>& draw);

    Surface& Target() const { return _target; }

private:
    std::uint32_t MaskAt(int x, int y) const {  // 0 to 256
        if (!_clip.mask) return 256;
        Pixel opacity = _clip.mask->Row(y)[x] >> 24;
        return opacity + (opacity >> 7);
    }

    void Hide(std::span<std::int32_t> covered, int left, int y) const;

    Surface& _target;
    Clip _clip;
    std::vector<std::int32_t> _covered;  // of the row that is being drawn
};

}  // namespace Engine
