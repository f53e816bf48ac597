/*
 * Finds where an object appears on the screen and expresses that area in the local space of a UI
 * element. GetLocalRect chains the two conversions, so objects in the world and on different
 * canvases end up in one space, and MatchPosition uses the result to lay an element over another
 * object. A conversion that fails gives nullopt, which ends the chain.
 */
#include "framework/ui/tutorials/TutorialUtils.h"

#include "engine/draw/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenRect.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Tutorials {

using Engine::Rect;
using Engine::RectTransform;
using Engine::Vector2;
using Engine::Vector3;

std::optional<Rect> TutorialUtils::GetScreenRect(const Engine::StageObject& object) {
    if (const auto* element = Engine::As<RectTransform>(&object.GetTransform())) return Engine::ScreenRect(*element);
    const auto& cameras = Engine::Camera::Active();
    if (cameras.empty()) return {};
    Vector3 center = cameras.front()->WorldToScreen(object.GetTransform().Position());
    if (center.z <= 0) return {};
    return Rect{Vector2(center), Vector2(0)};
}

std::optional<Rect> TutorialUtils::ScreenRectToLocal(const RectTransform& space, const Rect& screenRect) {
    const Engine::Camera* camera = Engine::Canvas::CameraOf(space.GetObject());
    std::optional<Vector2> a = space.ScreenToLocal(screenRect.min, camera), b = space.ScreenToLocal(screenRect.Max(), camera);
    if (!a || !b) return {};
    // A rotated or mirrored element can swap the corners: (40, 10) and (-20, 30) become a
    // rectangle from (-20, 10) to (40, 30).
    return Rect::FromCorners(glm::min(*a, *b), glm::max(*a, *b));
}

std::optional<Rect> TutorialUtils::GetLocalRect(const RectTransform& space, const Engine::StageObject& object, const Vector2& worldObjectSize) {
    std::optional<Rect> onScreen = GetScreenRect(object);
    std::optional<Rect> area = onScreen ? ScreenRectToLocal(space, *onScreen) : std::nullopt;
    if (!area || Engine::Is<const RectTransform>(&object.GetTransform())) return area;
    // The area of an object in the world has size 0 so far, so min is its center. With the center
    // (100, 50) and a size of 150, the new min is (25, -25).
    return Rect{area->min - worldObjectSize / 2.f, worldObjectSize};
}

bool TutorialUtils::MatchPosition(Engine::StageObject& object, const Engine::StageObject& target) {
    auto* parent = object.Parent() ? Engine::As<RectTransform>(&object.Parent()->GetTransform()) : nullptr;
    if (!parent) {
        Debug::LogError("obj must be parented under a RectTransform", &object);
        return false;
    }
    const auto* targetElement = Engine::As<RectTransform>(&target.GetTransform());
    if (!Engine::Canvas::Of(object) || (targetElement && !Engine::Canvas::Of(target))) {
        Debug::LogError("obj and template must both be inside a Canvas", &object);
        return false;
    }
    std::optional<Rect> area = GetLocalRect(*parent, target);
    if (!area) return false;
    RectTransform& element = RectTransform::Of(object);
    element.SetPivot(targetElement ? targetElement->Pivot() : Vector2(0.5f));
    Vector2 scale(element.LocalScale());
    // The local scale enlarges the element again, so an area 200 wide at scale 2 needs a size of
    // 100. A scale of 0 counts as 1 to avoid a division by zero.
    element.SetSize(area->size / Vector2(scale.x == 0 ? 1 : scale.x, scale.y == 0 ? 1 : scale.y));
    // The position is that of the pivot, so the pivot must be set first.
    element.SetLocalPosition(Vector3(area->min + element.Pivot() * area->size, 0));
    return true;
}

}  // namespace Orvo::Tutorials
