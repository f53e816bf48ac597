/*
 * Turns areas, triangles and glyphs into a list of quads for the GPU. The drawing methods get a
 * quad from Add, which also sorts it into a part, a run of consecutive quads that can share one
 * texture and one map. They then fill in its place, kind and colours. SetMaterial, alpha and shift
 * are state that affects what is painted afterwards, not what is already in the painting.
 * DrawLetter has two paths: sharp glyphs for still, upright text, and enlarged or shrunk glyphs
 * for the rest.
 */
#include "engine/draw/Painter.h"

#include <glm/gtc/packing.hpp>

#include "engine/draw/FontFace.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/Material.h"
#include "engine/draw/Texture.h"

namespace Engine {

namespace {

const Property BlendMap = "_BlendMap", BlendParam = "_BlendParam", BlendRadius = "_BlendRadius";
const Property Shininess = "_Shininess", Glossiness = "_Glossiness", MidtoneBoost = "_MidtoneBoost";

// Larger glyphs are drawn in this size and enlarged.
constexpr float LargestLetter = 512;

bool IsPlain(const CornerColors& colors) {
    return colors.topLeft == colors.topRight && colors.topLeft == colors.bottomLeft && colors.topLeft == colors.bottomRight;
}

// Rounds up to one of a few sizes, so that a text that grows or shrinks doesn't need new glyphs in every frame.
float StandardSize(float size) { return std::exp2(std::ceil(std::log2(std::max(size, 1.f)) * 4) / 4); }

}  // namespace

// The vectors keep their memory, so refilling the painting needs few allocations.
void Painting::Clear() {
    quads.clear();
    parts.clear();
    hasLetters = false;
}

Painter::Painter(Painting& painting, const Matrix4& transformation, const Affine& toPixels, bool isStill)
    : _painting(painting), _place(transformation), _toPixels(toPixels), _isStill(isStill) {}

// The reset comes first, so that null, another shader or "Paint" without a blend map leads to
// plain painting.
void Painter::SetMaterial(const Material* material) {
    _kind = _finish = 0;
    _map = nullptr;
    if (!material) return;
    if (material->Shader() == "Paint" && material->Values.GetTexture(BlendMap)) {
        _kind = Quad::PaintedIn;
        _map = material->Values.GetTexture(BlendMap);
        // Each number is clamped to the range from 0 to 1 and stored in 16 bits. The default
        // radius 0.067 becomes 4391 of 65535.
        _finish = glm::packUnorm2x16({material->GetFloat(BlendParam), material->GetFloat(BlendRadius)});
    } else if (material->Shader() == "Colorize") {
        _kind = Quad::Colorized;
        _finish = glm::packUnorm4x8({material->GetFloat(Shininess), material->GetFloat(Glossiness), material->GetFloat(MidtoneBoost), 0});
    }
}

// The reference is valid only until the next call, which may move the quads. Parts keep the order
// of painting: an image, a letter and the same image again form one part with the count 3, while a
// different image after them starts a new one.
Quad& Painter::Add(const Texture* texture, bool repeats) {
    std::vector<Painting::Part>& parts = _painting.parts;
    // Parts without a texture or map can be drawn together with any other.
    auto needsNewPart = [&](const Painting::Part& part) {
        return (texture && part.texture && (part.texture != texture || part.repeats != repeats)) || (_map && part.map && part.map != _map);
    };
    if (parts.empty() || needsNewPart(parts.back())) parts.emplace_back();
    if (_map) parts.back().map = _map;
    if (texture) {
        parts.back().texture = texture;
        parts.back().repeats = repeats;
    }
    ++parts.back().count;
    Quad& quad = _painting.quads.emplace_back();
    if (shift != ColorShift()) quad.shift = {glm::radians(shift.hue), shift.saturation, shift.brightness};
    return quad;
}

Pixel Painter::ToPixel(const Color& color) const { return Engine::ToPixel(color.WithAlpha(color.a * alpha)); }

// Must be called after quad.kind was assigned, because it adds the flag for gradients to it.
void Painter::SetColors(Quad& quad, const CornerColors& colors) const {
    if (IsPlain(colors)) {
        std::ranges::fill(quad.colors, ToPixel(colors.topLeft));
        return;
    }
    quad.kind |= Quad::Gradient;
    const Color* order[] = {&colors.bottomLeft, &colors.bottomRight, &colors.topLeft, &colors.topRight};
    for (int i = 0; i < 4; ++i) quad.colors[i] = ToPixel(*order[i]);
}

// The centre is a point, so its fourth component is 1. The other two are directions, and 0 keeps
// the translation out of them.
void Painter::Put(Quad& quad, const Vector2& center, const Vector2& right, const Vector2& up) const {
    quad.center = Vector3(_place * Vector4(center, 0, 1));
    quad.right = Vector3(_place * Vector4(right, 0, 0));
    quad.up = Vector3(_place * Vector4(up, 0, 0));
}

void Painter::Fill(const Rect& area, const Brush& brush, const Contour& contour) {
    // A gradient isn't skipped here even if its first corner is transparent, since another corner
    // may be visible.
    if (area.IsEmpty() || alpha <= 0 || (IsPlain(brush.colors) && brush.colors.topLeft.a <= 0)) return;
    Quad& quad = Add(brush.texture, brush.repeats);
    Put(quad, area.Center(), {1, 0}, {0, 1});
    quad.half = area.size * 0.5f;
    quad.radius = contour.radius;
    quad.softness = contour.softness;
    quad.ring = contour.ring;
    quad.kind = _kind;
    quad.finish = _finish;
    SetColors(quad, brush.colors);
    if (brush.texture) {
        quad.kind |= Quad::Textured | (brush.tiles ? Quad::Tiled : 0) | (brush.isHollow ? Quad::Hollow : 0);
        if (brush.stretchesBorder) quad.kind |= Quad::Stretched;
        quad.window = {brush.window.min, brush.window.size};
        // The border is stored in 16 bits. Clamping keeps the conversion within range, and
        // fractions are cut off: 12.7 becomes 12.
        for (int i = 0; i < 4; ++i) quad.border[i] = static_cast<std::uint16_t>(std::clamp(brush.border[i], 0.f, 65535.f));
    }
    if (!contour.wedge) return;
    quad.kind |= Quad::HasWedge;
    // The centre is moved from the range 0 to 1 to the range -1 to 1, which packSnorm2x16 can
    // store: (0.5, 0.5) becomes (0, 0). The directions are packed as they are, so components
    // beyond -1 and 1 are clamped.
    quad.wedge[0] = glm::packSnorm2x16(contour.wedge->center * 2.f - 1.f);
    quad.wedge[1] = glm::packSnorm2x16(contour.wedge->from);
    quad.wedge[2] = glm::packSnorm2x16(contour.wedge->to);
}

// A triangle reuses the fields of a quad: center, right and up hold its corners, half and window
// their texture coordinates. The kind and finish of the material aren't applied. One or two
// indices left over at the end are ignored.
void Painter::DrawMesh(std::span<const MeshVertex> vertices, std::span<const int> indices, const Texture* texture) {
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const MeshVertex* corners[] = {&vertices[indices[i]], &vertices[indices[i + 1]], &vertices[indices[i + 2]]};
        Quad& quad = Add(texture, true);
        quad.kind = Quad::Triangle | (texture ? Quad::Textured : 0);
        Vector3* places[] = {&quad.center, &quad.right, &quad.up};
        for (int corner = 0; corner < 3; ++corner) {
            *places[corner] = Vector3(_place * Vector4(corners[corner]->position, 0, 1));
            quad.colors[corner] = ToPixel(corners[corner]->color);
        }
        quad.half = corners[0]->uv;
        quad.window = {corners[1]->uv, corners[2]->uv};
    }
}

void Painter::DrawLetter(const FontFace& face, std::uint32_t glyph, const Vector2& position, const LetterStyle& style) {
    if (alpha <= 0 || style.size <= 0) return;
    _painting.hasLetters = true;
    Affine letter{_toPixels.x * style.size, _toPixels.y * style.size};
    // The size of the letter on the screen. If a unit is 2 pixels wide and high, a letter of size
    // 20 has 40 pixels, and scale is 2.
    float pixels = std::sqrt(std::abs(letter.Area()));
    // Written as a negation so that NaN returns here too.
    if (!(pixels > 0.5f)) return;
    float scale = pixels / style.size;
    Vector2 slant = style.slanted ? Vector2(0.2f, 0) : Vector2(0);
    // Neither rotated nor mirrored. The y axis of the screen points down, so an upright letter has
    // a negative y.y.
    bool isUpright = std::abs(letter.x.y) < 1e-3f && std::abs(letter.y.x) < 1e-3f && letter.x.x > 0 && letter.y.y < 0;

    if (_isStill && isUpright && pixels <= LargestLetter) {
        // Letters are sharper if their base line and position are whole pixels.
        Vector2 pixelPosition = _toPixels * position;
        pixelPosition.y = std::round(pixelPosition.y);
        Vector2 wholePixels = glm::floor(pixelPosition);
        // Only x keeps a fraction, with which the glyph is drawn. The position (10.3, 20.6) gives
        // the whole pixels (10, 21) and the origin (0.3, 0).
        letter.origin = pixelPosition - wholePixels;
        letter.y += letter.x * slant.x;
        const GlyphAtlas::Letter& drawn = GlyphAtlas::Find(face, glyph, letter, style.outline * scale);
        if (drawn.size.x <= 0) return;
        Affine fromPixels = _toPixels.Inverse();
        Quad& quad = Add(nullptr, false);
        // This quad is measured in pixels, so right and up are one pixel long, converted back to
        // the element's coordinates. The minus turns up against the downward y axis.
        Put(quad, fromPixels * (wholePixels + drawn.corner + drawn.size * 0.5f), fromPixels.x, -fromPixels.y);
        quad.kind = Quad::Letter;
        quad.half = drawn.size * 0.5f;
        quad.window = drawn.textureArea;
        SetColors(quad, style.colors);
        return;
    }

    // Sizes go in steps of a quarter power of two. 40 pixels are drawn with about 45.25, and for a
    // letter of size 20, unit is then about 0.44, the length of one drawn pixel in the element.
    float drawnPixels = std::min(StandardSize(pixels), LargestLetter), unit = style.size / drawnPixels;
    const GlyphAtlas::Letter& drawn = GlyphAtlas::Find(face, glyph, {{drawnPixels, 0}, {0, -drawnPixels}}, style.outline / unit);
    if (drawn.size.x <= 0) return;
    Vector2 middle = (drawn.corner + drawn.size * 0.5f) * Vector2(unit, -unit);
    Quad& quad = Add(nullptr, false);
    // The glyph is drawn upright and the quad is slanted instead. Its middle moves along: 10 units
    // above the base line, it shifts by 2 to the right.
    Put(quad, position + middle + slant * middle.y, {unit, 0}, Vector2(0, unit) + slant * unit);
    quad.kind = Quad::Letter;
    quad.half = drawn.size * 0.5f;
    quad.window = drawn.textureArea;
    SetColors(quad, style.colors);
}

}  // namespace Engine
