/*
 * Draws the sprite renderers that a view sees in a single pass. DrawSprites collects and sorts
 * them, then each one adds its quads to a common painting, which is uploaded and drawn at once.
 * Shader values of the renderer or its material cut the sprite, repeat it or add a pulsing light.
 * If a visible sprite reacts to masks, the masks are first drawn into a texture of their own,
 * which the final drawing reads. The lists and buffers are static and reused by the next call.
 */
#include "engine/draw/SpriteDrawing.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/draw/QuadDrawing.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/Texture.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/gpu/Target.h"

namespace Engine {

namespace {

// The number of a sprite's pixels that fill one world unit.
constexpr float PixelsPerUnit = 100;

const Property TintColor = "_Color", ArcClockwise = "_Arc1", ArcCounterclockwise = "_Arc2", ArcStart = "_Angle";
const Property StartX = "_StartX", StartY = "_StartY", EndX = "_EndX", EndY = "_EndY", RepeatX = "_RepeatX", RepeatY = "_RepeatY";

const Property GlowAmount = "_GlowAmount", PulseCenter = "_PulseCenter", PulseArea = "_PulseArea", PulseSpeed = "_PulseSpeed",
               PulsePhase = "_PulsePhase", MaskSoftness = "_MaskSoftness";

struct SeenSprite {
    const SpriteRenderer* renderer;
    float distance;
};

// Reads the shader values of a renderer. A value that the renderer doesn't set is read from its material.
class Values {
public:
    // Keeps a reference to the renderer's values, so it must not outlive the renderer.
    explicit Values(const SpriteRenderer& renderer) : _ownValues(renderer.OwnValues), _material(renderer.GetMaterial()) {}
    float Get(Property name, float defaultValue) const {
        return _ownValues.GetFloat(name, _material ? _material->Values.GetFloat(name, defaultValue) : defaultValue);
    }
    Vector2 GetPoint(Property name, const Vector2& defaultValue) const {
        Vector4 point(defaultValue, 0, 0);
        return _ownValues.GetVector(name, _material ? _material->Values.GetVector(name, point) : point);
    }
    // Without a material the tint is white, which leaves the renderer's colour as it is when
    // multiplied.
    Color Tint() const { return _ownValues.GetColor(TintColor, _material ? _material->GetColor(TintColor) : Color::White); }

private:
    const ShaderValues& _ownValues;
    const Material* _material;
};

Vector2 Direction(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }

// Returns the rest of a circle after an arc is cut off on both sides of the start angle.
std::optional<Wedge> RadialPart(const Values& values) {
    float clockwise = values.Get(ArcClockwise, 0), counterclockwise = values.Get(ArcCounterclockwise, 0), start = values.Get(ArcStart, 90);
    if (clockwise + counterclockwise <= 0) return std::nullopt;
    // The wedge keeps what lies clockwise from the first direction to the second. With the start
    // at 90 degrees and a clockwise arc of 90, it runs from 0 degrees (right) through the bottom
    // and left to 90 degrees (up), so the upper right quarter is missing.
    return Wedge{{0.5f, 0.5f}, Direction(start - clockwise), Direction(start + counterclockwise)};
}

// Returns the part of a tile between two lines, whose positions are fractions of its side. At most one line cuts the tile.
std::optional<Wedge> LinearPart(const Vector2& from, const Vector2& to) {
    // The order of the two directions decides which side stays: clockwise from down to up is the
    // left side, and from up to down the right one.
    constexpr Vector2 Down(0, -1), Left(-1, 0), Up(0, 1), Right(1, 0);
    if (to.x < 1) return Wedge{{to.x, 0.5f}, Down, Up};
    if (from.x > 0) return Wedge{{from.x, 0.5f}, Up, Down};
    if (to.y < 1) return Wedge{{0.5f, to.y}, Right, Left};
    if (from.y > 0) return Wedge{{0.5f, from.y}, Left, Right};
    return std::nullopt;
}

// Paints a light inside the sprite that becomes brighter and darker, also while the game is paused.
void PaintPulse(const Sprite& sprite, const Values& values, const Vector2& size, float alpha, Painter& painter) {
    float strength = values.Get(GlowAmount, 0) * alpha;
    if (strength <= 0) return;
    // The sine is moved into the range from 0 to 1, so the light disappears completely at its
    // weakest and has the full strength at its brightest.
    double wave = 0.5 + 0.5 * std::sin(Time::UnscaledNow() * values.Get(PulseSpeed, 1.6f) + values.Get(PulsePhase, 0));
    // The corner is the centre minus half of the part. With the default values it lies at (0.14,
    // 0.11), in fractions of the sprite's size.
    Vector2 part = values.GetPoint(PulseArea, {0.72f, 0.78f}), corner = values.GetPoint(PulseCenter, {0.5f, 0.5f}) - part / 2.f, area = part * size;
    Brush light(Color(1, 1, 1, strength * static_cast<float>(wave)));
    if (const Texture* texture = sprite.GetTexture()) {
        light.texture = texture;
        light.window = {sprite.Area().At(corner) / texture->Size(), sprite.Area().size * part / texture->Size()};
        // The shift is a setting of the painter, so the sprite itself must be painted before this.
        painter.shift = {.saturation = 0, .brightness = 1000};  // white, but as transparent as the texture
    }
    painter.Fill({(corner - 0.5f) * size, area}, light,
                 {.radius = std::min(area.x, area.y) / 2, .softness = values.Get(MaskSoftness, 0.12f) * std::min(size.x, size.y)});
}

void PaintAll(const SpriteRenderer& renderer, Painting& painting) {
    const Sprite* sprite = renderer.GetSprite();
    Values values(renderer);
    // Everything below is painted in pixels around the object's origin, and this scale turns 100
    // of them into one local unit.
    Matrix4 transformation = glm::scale(renderer.GetTransform().LocalToWorld(), Vector3(1 / PixelsPerUnit));
    Painter painter(painting, transformation, Affine(), false);
    Color color = renderer.GetColor() * values.Tint();
    SpriteLook look{.colors = {color, color, color, color}, .sliced = true, .wedge = RadialPart(values)};
    Vector2 size = renderer.Size() * PixelsPerUnit;

    Vector2 from(values.Get(StartX, 0), values.Get(StartY, 0)), to(values.Get(EndX, 1), values.Get(EndY, 1));
    // A sprite is shown at least once and at most 64 times in each direction. A value of 0.3, for
    // example, is rounded to 0 and then raised to 1.
    Vector2 tiles = glm::clamp(glm::round(Vector2(values.Get(RepeatX, 1), values.Get(RepeatY, 1))), Vector2(1), Vector2(64));
    for (float y = 0; y < tiles.y; ++y) {
        for (float x = 0; x < tiles.x; ++x) {
            // Converts the visible range of the whole sprite into fractions of this tile. If EndX
            // is 0.3 with two tiles, the end is 0.6 in the first tile, which is cut there, and
            // -0.4 in the second, which is skipped.
            Vector2 tile(x, y), start = from * tiles - tile, end = to * tiles - tile;
            if (start.x >= 1 || start.y >= 1 || end.x <= 0 || end.y <= 0) continue;
            // The radial part only applies to a sprite that isn't repeated. Otherwise the look is
            // shared by the tiles, so the cut of the previous tile must be replaced, even if this
            // one has none.
            if (!look.wedge || tiles != Vector2(1)) look.wedge = LinearPart(start, end);
            sprite->Paint(painter, {size * (tile / tiles - 0.5f), size / tiles}, look);
        }
    }
    PaintPulse(*sprite, values, size, color.a, painter);
}

void Paint(const SpriteRenderer& renderer, Painting& painting) {
    // The quads from this index on belong to this renderer. Only they are marked for the mask,
    // because the painting already contains those of other sprites.
    std::size_t first = painting.quads.size();
    PaintAll(renderer, painting);
    if (renderer.MaskInteraction() == SpriteMaskInteraction::None) return;
    Quad::Kind place = renderer.MaskInteraction() == SpriteMaskInteraction::VisibleInsideMask ? Quad::InsideMask : Quad::OutsideMask;
    for (std::size_t i = first; i < painting.quads.size(); ++i) painting.quads[i].kind |= place;
}

// Draws the masks that a view shows into a texture.
const Gpu::Texture& DrawMasks(const View& view, const Matrix4& toClipSpace) {
    static Painting painting;
    // These buffers must be separate from those in DrawSprites, which are already filled when the
    // masks are drawn.
    static QuadStore quads;
    // The returned picture belongs to this target, so it is only valid until the next call draws
    // over it.
    static Gpu::Target target;
    painting.Clear();
    for (const SpriteMask* mask : SpriteMask::Active()) {
        if (!mask->GetSprite() || !view.Sees(mask->GetObject())) continue;
        Painter painter(painting, glm::scale(mask->GetTransform().LocalToWorld(), Vector3(1 / PixelsPerUnit)), Affine(), false);
        Vector2 size = mask->Size() * PixelsPerUnit;
        mask->GetSprite()->Paint(painter, {size * -0.5f, size}, {.sliced = true});
    }
    quads.Resize(painting.quads.size());
    quads.Write(0, painting.quads, painting.quads.size());
    Gpu::TargetRestorer restorer;
    target.SetSize(static_cast<int>(view.pixels.size.x), static_cast<int>(view.pixels.size.y));
    target.Begin();
    target.Clear(Color::Clear);
    Gpu::DrawState{.blend = Gpu::Blend::Over}.Apply();
    QuadDrawing(quads, toClipSpace, view.pixels.size).Draw(painting);
    return target.Picture();
}

bool IsInView(const SpriteRenderer& renderer, const Matrix4& toClipSpace) {
    const Matrix4& transformation = renderer.GetTransform().LocalToWorld();
    Vector4 middle = toClipSpace * transformation[3];
    Vector2 half = renderer.Size() * 0.5f;
    // Adds up how far the two half sides reach in clip space. No corner is farther from the middle
    // than this, nor has a greater w than the edge below, so the test may keep a sprite that is
    // just outside, but doesn't drop one whose rectangle is visible. With w = 1 and the middle at
    // x = 1.2, a reach of 0.3 keeps the sprite and 0.1 drops it.
    Vector4 across = glm::abs(toClipSpace * (transformation[0] * half.x)) + glm::abs(toClipSpace * (transformation[1] * half.y));
    float edge = middle.w + across.w;
    return edge > 0 && std::abs(middle.x) - across.x < edge && std::abs(middle.y) - across.y < edge;
}

}  // namespace

void DrawSprites(const View& view) {
    static std::vector<SeenSprite> visibleSprites;
    static Painting painting;
    static QuadStore quads;
    Matrix4 toClipSpace = view.projection * view.toCamera;
    visibleSprites.clear();
    for (const SpriteRenderer* renderer : SpriteRenderer::Active()) {
        if (!renderer->GetSprite() || !view.Sees(renderer->GetObject()) || !IsInView(*renderer, toClipSpace)) continue;
        // The camera looks along its negative z axis, so the negated z is the distance in front of
        // it.
        visibleSprites.push_back({renderer, -(view.toCamera * renderer->GetTransform().LocalToWorld()[3]).z});
    }
    if (visibleSprites.empty()) return;
    // Blending needs the farthest sprites first. Those at the same distance keep the order in
    // which they were enabled, so that they don't change places.
    std::ranges::stable_sort(visibleSprites, std::greater(), &SeenSprite::distance);

    painting.Clear();
    for (const SeenSprite& sprite : visibleSprites) Guarded(sprite.renderer->Name(), [&] { Paint(*sprite.renderer, painting); });
    quads.Resize(painting.quads.size());
    quads.Write(0, painting.quads, painting.quads.size());
    // The mask texture covers only the view, so the view's position is given in multiples of its
    // size: a view that starts at pixel 800 and is 400 wide gets 2.
    QuadRange range{.maskWindow = {view.pixels.min / view.pixels.size, 1, 1}, .masksAll = false};
    bool hasMasked = std::ranges::any_of(visibleSprites,
                                         [](const SeenSprite& sprite) { return sprite.renderer->MaskInteraction() != SpriteMaskInteraction::None; });
    if (hasMasked) range.mask = &DrawMasks(view, toClipSpace);
    // Must come after DrawMasks, which applies a state of its own.
    Gpu::DrawState{.blend = Gpu::Blend::Over, .depth = Gpu::Depth::Test}.Apply();
    QuadDrawing(quads, toClipSpace, view.pixels.size).Draw(painting, range);
}

}  // namespace Engine
