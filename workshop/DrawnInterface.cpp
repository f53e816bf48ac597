/*
 * Works out how opaque the interface is at a point of the screen by recalculating what its quads
 * show there. The constructors walk down the object tree through Add, which passes on the opacity
 * and the window left by masks, and lets each graphic paint into a list of quads instead of the
 * screen. Element::OpacityAt later blends these quads at one point, using coarse silhouettes of
 * their textures. Silhouettes are made when first needed and kept in two maps that all instances
 * share without a lock, so calls from several threads must not overlap.
 */
#include "workshop/DrawnInterface.h"

#include <glm/gtc/packing.hpp>

#include <unordered_map>

#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/RenderTexture.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ParticleGraphic.h"
#include "engine/ui/ScreenRect.h"

namespace App {

using namespace Engine;

namespace {

// The opacity of an image in a grid of cells, which is exact enough to find texts on it.
class Silhouette {
public:
    explicit Silhouette(const Texture& texture) {
        const Surface& pixels = texture.GetSurface();
        for (int i = 0; i < Cells * Cells; ++i) {
            // Takes the pixel in the middle of each cell: with a width of 256, cell 0 reads x = 1
            // * 256 / 128 = 2 and cell 63 reads 254. In a texture smaller than the grid,
            // neighbouring cells share pixels.
            int x = (i % Cells * 2 + 1) * pixels.Width() / (2 * Cells), y = (i / Cells * 2 + 1) * pixels.Height() / (2 * Cells);
            _opacity[i] = static_cast<float>(pixels.Row(pixels.Height() - 1 - y)[x] >> 24) / 255;
        }
    }
    float At(const Vector2& part) const {
        glm::ivec2 cell = glm::clamp(glm::ivec2(part * float(Cells)), 0, Cells - 1);
        return _opacity[cell.y * Cells + cell.x];
    }

private:
    static constexpr int Cells = 64;
    std::array<float, std::size_t(Cells) * Cells> _opacity;
};

// Textures that the game draws have a new silhouette for each DrawnInterface, because they may have changed.
std::unordered_map<int, Silhouette> imageSilhouettes, drawnSilhouettes;

float OpacityOf(const Texture& texture, const Vector2& part) {
    auto* target = As<const RenderTexture>(&texture);
    if (target && target->IsSolid) return 1;
    auto& silhouettes = target ? drawnSilhouettes : imageSilhouettes;
    auto found = silhouettes.find(texture.InstanceId());
    if (found == silhouettes.end()) found = silhouettes.emplace(texture.InstanceId(), Silhouette(texture)).first;
    return found->second.At(part);
}

// Converts a position along one side of a quad to a fraction of the texture, whose borders keep their size. All lengths are in units of the quad.
float Along(float at, float side, float before, float after, float texels) {
    // With a side of 100, borders of 10 and 20 and 50 texels, 5 gives 5 / 50 = 0.1, 90 gives 1 -
    // 10 / 50 = 0.8, and 45 gives (10 + 35 / 70 * 20) / 50 = 0.4.
    if (before + after == 0) return at / side;
    // If the borders don't fit, both shrink alike: a side of 15 halves borders of 10 and 20.
    float shrink = std::min(1.f, side / (before + after));
    if (at < before * shrink) return at / shrink / texels;
    if (at > side - after * shrink) return 1 - (side - at) / shrink / texels;
    return (before + (at - before) / std::max(side - before - after, 1e-6f) * (texels - before - after)) / texels;
}

// The wedge runs clockwise from direction 1 to direction 2 around the tip in wedge[0]. Up to half
// a turn, a point must be past the start and before the end, so the smaller value decides. If the
// end lies counterclockwise of the start, the wedge is larger than half a turn, and one of the two
// is enough. From (0, 1) to (1, 0), the offset (1, 1) gives 1 and 1, so it is inside.
bool IsInWedge(const Quad& quad, const Vector2& at) {
    auto direction = [&](int i) { return glm::normalize(glm::unpackSnorm2x16(quad.wedge[i]) * quad.half); };
    auto cross = [](const Vector2& a, const Vector2& b) { return a.x * b.y - a.y * b.x; };
    Vector2 from = direction(1), to = direction(2), offset = at - glm::unpackSnorm2x16(quad.wedge[0]) * quad.half;
    float afterStart = -cross(from, offset), beforeEnd = cross(to, offset);
    return (cross(from, to) > 1e-4f ? std::max(afterStart, beforeEnd) : std::min(afterStart, beforeEnd)) > 0;
}

// Returns the part of the quad's own opacity at a position relative to its centre, in units of the quad.
float Coverage(const Quad& quad, const Vector2& at) {
    float radius = std::min(quad.radius, std::min(quad.half.x, quad.half.y));
    // The signed distance, negative inside, to the rounded rectangle after shrinking it by the
    // inset. The corner radius shrinks with it, so that a ring is equally thick all around.
    auto distance = [&](float inset) {
        float corner = std::max(radius - inset, 0.f);
        Vector2 beyond = glm::abs(at) - quad.half + inset + corner;
        return glm::length(glm::max(beyond, Vector2(0))) + std::min(std::max(beyond.x, beyond.y), 0.f) - corner;
    };
    // The outline itself gets 0.5. With a softness of up to 0.5, the opacity falls from 1 to 0
    // between half a unit inside and half a unit outside.
    float coverage = glm::clamp(0.5f - distance(0) * 0.5f / std::max(quad.softness, 0.5f), 0.f, 1.f);
    if (quad.ring > 0 && distance(quad.ring) < 0) return 0;
    return (quad.kind & Quad::HasWedge) && !IsInWedge(quad, at) ? 0 : coverage;
}

float OpacityAt(const Quad& quad, const Texture* texture, const Vector2& point) {
    if (quad.kind & (Quad::Triangle | Quad::Letter)) return 0;
    Vector2 offset = point - Vector2(quad.center), right(quad.right), up(quad.up);
    Vector2 at(glm::dot(offset, right) / glm::dot(right, right), glm::dot(offset, up) / glm::dot(up, up));
    Vector2 fraction = at / quad.half * 0.5f + 0.5f;
    // A soft edge reaches beyond the quad, so points up to half its size outside still go on to
    // Coverage. They take the colour and texture of the nearest edge, because the fraction is
    // clamped afterwards.
    if (glm::clamp(fraction, Vector2(-0.5f), Vector2(1.5f)) != fraction) return 0;
    auto alpha = [&](int corner) { return static_cast<float>(quad.colors[corner] >> 24) / 255; };
    fraction = glm::clamp(fraction, Vector2(0), Vector2(1));
    float opacity = glm::mix(glm::mix(alpha(0), alpha(1), fraction.x), glm::mix(alpha(2), alpha(3), fraction.x), fraction.y) * Coverage(quad, at);
    if (opacity <= 0 || !(quad.kind & Quad::Textured) || !texture) return opacity;
    Vector2 size = quad.half * 2.f, texels = Vector2(quad.window.z, quad.window.w) * texture->Size();
    Vector2 texel(Along(fraction.x * size.x, size.x, quad.border[0], quad.border[2], texels.x),
                  Along(fraction.y * size.y, size.y, quad.border[1], quad.border[3], texels.y));
    return opacity * OpacityOf(*texture, Vector2(quad.window) + texel * Vector2(quad.window.z, quad.window.w));
}

// The box includes soft edges and fits rotated quads. If there are only triangles, the maximum in
// the last line gives a size of 0 instead of a negative one.
Rect Bounds(const Painting& painting) {
    Vector2 from(std::numeric_limits<float>::max()), to(std::numeric_limits<float>::lowest());
    for (const Quad& quad : painting.quads) {
        if (quad.kind & Quad::Triangle) continue;
        Vector2 halfSize = glm::abs(Vector2(quad.right)) * (quad.half.x + quad.softness) + glm::abs(Vector2(quad.up)) * (quad.half.y + quad.softness);
        from = glm::min(from, Vector2(quad.center) - halfSize);
        to = glm::max(to, Vector2(quad.center) + halfSize);
    }
    return painting.quads.empty() ? Rect() : Rect::FromCorners(from, glm::max(from, to));
}

// Returns the transformation from an element to pixels of the screen.
Affine ToScreen(const Transform& element, const Camera* camera) {
    Matrix4 toWorld = element.LocalToWorld();
    auto pixel = [&](float x, float y) {
        Vector3 point(toWorld * Vector4(x, y, 0, 1));
        return Vector2(camera ? camera->WorldToScreen(point) : point);
    };
    Vector2 origin = pixel(0, 0);
    return {pixel(1, 0) - origin, pixel(0, 1) - origin, origin};
}

Painting Paint(const Graphic& graphic, const Camera* camera, float alpha) {
    Affine toScreen = ToScreen(graphic.GetTransform(), camera), toPixels = toScreen;
    // The painter gets the same transformation twice: here y is measured from the top of the
    // screen, while the matrix for the quads keeps y upwards. With a height of 1080, y = 100
    // becomes 980.
    for (Vector2* each : {&toPixels.x, &toPixels.y, &toPixels.origin}) each->y = -each->y;
    toPixels.origin.y += Screen::Size().y;
    Matrix4 place(1);
    place[0] = Vector4(toScreen.x, 0, 0);
    place[1] = Vector4(toScreen.y, 0, 0);
    place[3] = Vector4(toScreen.origin, 0, 1);
    Painting painting;
    Painter painter(painting, place, toPixels);
    painter.alpha = alpha;
    graphic.Paint(painter);
    return painting;
}

}  // namespace

float DrawnInterface::Element::OpacityAt(const Vector2& point) const {
    if (!area.Contains(point)) return 0;
    float transparency = 1;  // the fraction of the light from behind that is still visible
    std::size_t quad = 0;
    for (const Painting::Part& part : painting.parts) {
        // The quads of all parts form one list, so the index runs on from part to part. Two quads
        // of 0.5 let 0.5 * 0.5 = 0.25 of the light through, which gives 0.75.
        for (std::size_t end = quad + part.count; quad < end; ++quad)
            transparency *= 1 - App::OpacityAt(painting.quads[quad], part.texture.Get(), point);
    }
    return 1 - transparency;
}

DrawnInterface::DrawnInterface() {
    drawnSilhouettes.clear();
    Rect screen{{0, 0}, Screen::Size()};
    for (const Canvas* canvas : CanvasOrder::Sorted()) {
        const StageObject& object = canvas->GetObject();
        // A canvas inside another one starts its own walk, which doesn't pass the groups above it,
        // so their opacity is fetched here.
        Add(object, canvas->GetCamera(), object.Parent() ? CanvasGroup::On(*object.Parent()).alpha : 1, screen);
    }
}

DrawnInterface::DrawnInterface(const StageObject& root) {
    constexpr float Everywhere = 1e6f;
    Add(root, nullptr, 1, {Vector2(-Everywhere), Vector2(2 * Everywhere)});
}

void DrawnInterface::KeepOnly(const StageObject& element) {
    std::erase_if(_elements, [&](const Element& each) { return !element.IsUnder(each.graphic->GetObject()); });
}

void DrawnInterface::Add(const StageObject& object, const Camera* camera, float alpha, Rect window) {
    auto* group = object.GetComponent<CanvasGroup>();
    // With 0.5 from above and 0.5 here, the result is 0.25, or 0.5 if the group ignores its
    // parents.
    if (group && group->IsEnabled()) alpha = group->Alpha() * (group->IgnoresParentGroups() ? 1 : alpha);
    if (alpha <= 0) return;
    auto* graphic = object.GetComponent<Graphic>();
    auto* mask = object.GetComponent<Mask>();
    bool isMask = mask && mask->IsEnabled();
    bool isDrawn = graphic && graphic->IsEnabled() && (!isMask || mask->ShowsGraphic());
    if (isDrawn && !Is<const ParticleGraphic>(graphic)) {
        Element element{graphic, Paint(*graphic, camera, alpha), {}, {}, window};
        element.bounds = Bounds(element.painting);
        element.area = element.bounds.Common(window);
        if (!element.area.IsEmpty()) _elements.push_back(std::move(element));
    }
    // This comes after the element was added, since a mask limits the objects below it and not its
    // own graphic. A mask that hides its graphic still narrows the window.
    if (isMask && graphic) window = window.Common(ScreenRect(graphic->GetRectTransform()));
    if (auto* rectMask = object.GetComponent<RectMask>(); rectMask && rectMask->IsEnabled()) {
        Affine toScreen = ToScreen(object.GetTransform(), camera);
        Rect area = rectMask->Area();
        window = window.Common(Rect::FromCorners(toScreen * area.min, toScreen * area.Max()));
    }
    for (const auto& child : object.Children()) {
        // Children come after their parent, which keeps the drawing order. Those on a canvas of
        // their own are left out, because the walk over the sorted canvases visits them in their
        // turn.
        if (child->IsActive() && CanvasOrder::IsOnParentCanvas(*child)) Add(*child, camera, alpha, window);
    }
}

}  // namespace App
