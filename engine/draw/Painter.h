#pragma once

#include <span>

#include "engine/draw/Affine.h"
#include "engine/draw/ColorShift.h"
#include "engine/draw/Quad.h"
#include "engine/draw/Surface.h"
#include "engine/math/Color.h"
#include "engine/math/Rect.h"
#include "engine/objects/Ref.h"

namespace Engine {

class FontFace;
class Material;
class Texture;

// The fill of an area: colours, multiplied by a texture if there is one.
struct Brush {
    CornerColors colors;
    const Texture* texture = nullptr;
    Rect window{{0, 0}, {1, 1}};  // the part of the texture, (0, 0) being its lower left corner
    bool repeats = false;         // if true, the texture is repeated beyond its edges; otherwise the pixels at its edges continue outwards
    // The width of the borders that keep their size, in pixels of the texture: left, bottom, right, top. The area between them is stretched, or
    // repeated if tiles is true.
    Vector4 border{0, 0, 0, 0};
    bool tiles = false;
    bool isHollow = false;         // if true, only the borders are drawn
    bool stretchesBorder = false;  // if true, the borders don't keep their size

    Brush(const Color& color = {}) : colors{color, color, color, color} {}
    Brush(const CornerColors& colors) : colors(colors) {}
};

// A sector of an area. It lies clockwise between two directions, as seen from a centre. (0, 0) to (1, 1) is the whole area.
struct Wedge {
    Vector2 center;
    Vector2 from;
    Vector2 to;
};

struct Contour {
    float radius = 0;    // the radius of the corners
    float softness = 0;  // the width of the edge's gradient, to both sides
    float ring = 0;      // if above 0, only a line of this width is drawn
    std::optional<Wedge> wedge;
};

struct MeshVertex {
    Vector2 position;
    Vector2 uv{0, 0};
    Color color;
};

// The output of a Painter, ready for the GPU.
struct Painting {
    struct Part {
        std::size_t count = 0;  // the number of quads that belong to this part
        Ref<const Texture> texture;
        bool repeats = false;
        Ref<const Texture> map;  // a texture that controls which pixels appear first while an image is painted in: the dark ones; see docs/drawing.md
    };
    std::vector<Quad> quads;
    std::vector<Part> parts;
    bool hasLetters = false;

    void Clear();
};

// Draws smooth shapes, images and text, in the coordinates of the current UI element.
class Painter {
public:
    // `transformation` leads from the element's plane to the space of the painting, and toPixels to the pixels of the screen, whose y axis points down.
    // Glyphs are drawn for these pixels. If isStill is true, they are aligned to whole pixels.
    Painter(Painting& painting, const Matrix4& transformation, const Affine& toPixels, bool isStill = true);

    float alpha = 1;
    ColorShift shift;

    // Returns the size of a screen pixel in the current coordinates.
    float PixelSize() const { return 1 / std::sqrt(std::max(std::abs(_toPixels.Area()), 1e-6f)); }

    // Sets the material of all areas that are painted next. docs/drawing.md lists the shaders.
    void SetMaterial(const Material* material);

    void Fill(const Rect& area, const Brush& brush, const Contour& contour = {});
    void DrawMesh(std::span<const MeshVertex> vertices, std::span<const int> indices, const Texture* texture = nullptr);

    struct LetterStyle {
        float size = 0;
        bool slanted = false;
        float outline = 0;  // makes the text wider by this length on every side
        CornerColors colors;
    };
    void DrawLetter(const FontFace& face, std::uint32_t glyph, const Vector2& place, const LetterStyle& style);

private:
    Quad& Add(const Texture* texture, bool repeats);
    void SetColors(Quad& quad, const CornerColors& colors) const;
    void Put(Quad& quad, const Vector2& center, const Vector2& right, const Vector2& up) const;
    Pixel ToPixel(const Color& color) const;

    Painting& _painting;
    Matrix4 _place;
    Affine _toPixels;
    bool _isStill;
    std::uint32_t _kind = 0;
    std::uint32_t _finish = 0;
    const Texture* _map = nullptr;
};

}  // namespace Engine
