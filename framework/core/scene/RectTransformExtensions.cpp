/*
 * Offers helpers that set anchors and pivots from presets and convert between an element's local
 * space, the world and the screen. The two screen conversions differ: GetScreenRect goes through
 * the canvas and its camera and measures from the bottom, while ToScreenSpaceRect uses only the
 * transform and the screen height and measures from the top.
 */
#include "framework/core/scene/RectTransformExtensions.h"

#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/objects/StageObject.h"
#include "engine/ui/Canvas.h"

namespace Orvo::Core {

using Engine::Rect;
using Engine::RectTransform;
using Engine::Vector2;
using Engine::Vector3;

namespace {

// Fractions of the parent's size, with y pointing up. If min equals max, the element is attached
// to a point; otherwise it stretches along the axes that differ.
struct Anchors {
    Vector2 min, max;
};

// The anchors of each value of AnchorPresets, in the order of the enumeration.
// clang-format off
constexpr std::optional<Anchors> AnchorsOf[] = {
    Anchors{{0, 1}, {0, 1}},       Anchors{{0.5f, 1}, {0.5f, 1}},       Anchors{{1, 1}, {1, 1}},
    Anchors{{0, 0.5f}, {0, 0.5f}}, Anchors{{0.5f, 0.5f}, {0.5f, 0.5f}}, Anchors{{1, 0.5f}, {1, 0.5f}},
    Anchors{{0, 0}, {0, 0}},       Anchors{{0.5f, 0}, {0.5f, 0}},       Anchors{{1, 0}, {1, 0}},
    std::nullopt,
    Anchors{{0, 0}, {0, 1}},       Anchors{{1, 0}, {1, 1}},             Anchors{{0.5f, 0}, {0.5f, 1}},
    Anchors{{0, 1}, {1, 1}},       Anchors{{0, 0.5f}, {1, 0.5f}},       Anchors{{0, 0}, {1, 0}},
    Anchors{{0, 0}, {1, 1}},
};
// clang-format on

Vector2 ToScreen(const Engine::Canvas& canvas, const Vector3& world) {
    // On an overlay canvas, world coordinates are already pixels, so no camera is needed.
    if (canvas.GetRenderMode() == Engine::RenderMode::ScreenOverlay) return Vector2(world);
    if (const Engine::Camera* camera = canvas.GetCamera()) return Vector2(camera->WorldToScreen(world));
    // A canvas without a camera of its own is viewed through the first active camera.
    std::vector<Engine::Camera*> cameras = Engine::Camera::Active();
    if (cameras.empty()) throw std::logic_error("No camera shows " + canvas.GetObject().Path());
    return Vector2(cameras.front()->WorldToScreen(world));
}

}  // namespace

void RectTransformExtensions::SetAnchor(RectTransform& rect, AnchorPresets preset, int offsetX, int offsetY) {
    // The offset is applied even if the preset has no anchors and the method returns early.
    rect.SetAnchoredPosition({offsetX, offsetY});
    auto index = static_cast<std::size_t>(preset);
    if (index >= std::size(AnchorsOf) || !AnchorsOf[index]) return;
    rect.SetAnchors(AnchorsOf[index]->min, AnchorsOf[index]->max);
}

void RectTransformExtensions::SetPivot(RectTransform& rect, PivotPresets preset) {
    // The first nine values of AnchorPresets and PivotPresets are the same points.
    auto index = static_cast<std::size_t>(preset);
    // For these presets min and max are equal, so min is the point itself. Other values leave the
    // pivot unchanged.
    if (index <= static_cast<std::size_t>(PivotPresets::BottomRight)) rect.SetPivot(AnchorsOf[index]->min);
}

void RectTransformExtensions::SetToFillParent(RectTransform& rect) {
    rect.SetLocalPosition({0, 0, 0});
    rect.Stretch();
    rect.SetLocalScale({1, 1, 1});
}

void RectTransformExtensions::SetPivotInWorldSpace(RectTransform& rect, const Vector3& worldPoint) {
    Vector2 local(rect.InverseTransformPoint(worldPoint));
    // Dropping the local z projects the point onto the plane of the element. This has to be
    // calculated before the pivot changes, because local coordinates are relative to the pivot.
    Vector3 position = rect.TransformPoint(Vector3(local, 0));
    Rect area = rect.GetRect();
    Vector2 pivot = rect.Pivot();
    for (int axis : {0, 1}) {
        // Expresses the point as a fraction of the rectangle: local 0 in an area from -50 with
        // size 200 gives 0.25. Points outside give values below 0 or above 1. An axis of size 0
        // keeps its pivot, which avoids a division by zero.
        if (area.size[axis] != 0) pivot[axis] = (local[axis] - area.min[axis]) / area.size[axis];
    }
    rect.SetPivot(pivot);
    // The position of an element is that of its pivot, so it is set to the point where the new
    // pivot belongs.
    rect.SetPosition(position);
}

Rect RectTransformExtensions::GetScreenRect(const RectTransform& rect) {
    const Engine::Canvas* canvas = Engine::Canvas::Of(rect.GetObject());
    if (!canvas) throw std::logic_error("No canvas contains " + rect.GetObject().Path());
    std::array<Vector3, 4> corners = rect.WorldCorners();
    // Two opposite corners are enough to span the rectangle.
    return Rect::FromCorners(ToScreen(*canvas, corners[0]), ToScreen(*canvas, corners[2]));
}

Rect RectTransformExtensions::ToScreenSpaceRect(const RectTransform& rect) {
    Vector2 size = rect.Size() * Vector2(rect.LossyScale());
    Vector2 position(rect.Position());
    Vector2 pivot = rect.Pivot();
    // Flips y by subtracting the upper edge from the screen height. At height 1080, an element at
    // y = 100 that is 40 high with pivot 0.5 has its upper edge at 120, which gives 960.
    return {{position.x - size.x * pivot.x, Engine::Screen::Height() - position.y - size.y * (1 - pivot.y)}, size};
}

Vector2 RectTransformExtensions::PointLocalToScreenSpace(const RectTransform& rect, const Vector2& point) {
    // The point is scaled but not rotated, and its y counts downwards from the upper edge.
    return ToScreenSpaceRect(rect).min + point * Vector2(rect.LossyScale());
}

Vector3 RectTransformExtensions::PointLocalToWorldSpace(const RectTransform& rect, const Vector3& point) {
    Vector2 pivot(rect.Pivot().x, 1 - rect.Pivot().y);
    return rect.TransformPoint(point - Vector3(rect.Size() * pivot, 0));
}

Vector3 RectTransformExtensions::PointRelativeLocalToWorldSpace(const RectTransform& rect, const Vector3& point) {
    // The factor 1 leaves z as it is. In an element of 100 by 40, (0.5, 1) becomes (50, 40).
    return PointLocalToWorldSpace(rect, point * Vector3(rect.Size(), 1));
}

}  // namespace Orvo::Core
