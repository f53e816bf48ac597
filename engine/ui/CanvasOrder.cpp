/*
 * Decides the order in which the elements of all canvases overlap, and uses the same order to find
 * what a touch hits. Canvases with their own sorting become CanvasPlace entries, which are
 * compared by key and then by their position in the scene tree. HitsAt goes through them from the
 * lowest to the highest and lets one Finger per canvas add to a shared list, which is reversed at
 * the end. Nested canvases without their own sorting are visited as part of their parent.
 */
#include "engine/ui/CanvasOrder.h"

#include "engine/draw/Camera.h"
#include "engine/input/EventSystem.h"
#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/Selectable.h"

namespace Engine {

namespace {

int DepthOf(const StageObject& object) { return object.Parent() ? DepthOf(*object.Parent()) + 1 : 0; }

// Collects the elements at a point of the screen, from the bottom to the top.
class Finger {
public:
    Finger(const Canvas& canvas, const Vector2& point, std::vector<StageObject*>& hits)
        : _point(point), _camera(canvas.GetCamera()), _hits(hits), _unit(canvas.RootCanvas().GetTransform().LossyScale().x) {}

    // Adds the object before its children, so later entries lie on top. A raycaster on the object
    // replaces the inherited setting for its subtree, so an enabled one takes touches again below
    // a disabled one.
    void Visit(StageObject& object, bool takesTouches) {
        if (const auto* raycaster = object.GetComponent<GraphicRaycaster>()) takesTouches = raycaster->IsEnabled();
        for (const auto& component : object.Components()) {
            const auto* filter = As<IRaycastFilter>(component.get());
            // Leaves before the children are visited, so a filter that rejects the point also
            // blocks everything below its object.
            if (filter && component->IsEnabled() && !filter->IsRaycastValid(_point, _camera)) return;
        }
        if (const auto* graphic = object.GetComponent<Graphic>()) {
            if (takesTouches && IsHit(*graphic) && CanvasGroup::On(object).blocksRaycasts) _hits.push_back(&object);
        }
        for (const auto& child : object.Children()) {
            if (child->IsActive() && CanvasOrder::IsOnParentCanvas(*child)) Visit(*child, takesTouches);
        }
    }

private:
    bool IsHit(const Graphic& graphic) const {
        if (!graphic.IsEnabled() || !graphic.IsRaycastTarget()) return false;
        std::optional<Vector2> local = graphic.GetRectTransform().ScreenToLocal(_point, _camera);
        if (!local) return false;
        const Vector4& padding = graphic.RaycastPadding();
        Rect area = graphic.GetRectTransform().GetRect();
        area = Rect::FromCorners(area.min + Vector2(padding.x, padding.y), area.Max() - Vector2(padding.z, padding.w));
        return area.Contains(*local) || (IsWithinThumb(graphic, area, *local) && IsFreeFor(graphic.GetObject()));
    }

    // Returns true if a small element is near enough to the point, because small elements can be touched a little outside their rectangle.
    bool IsWithinThumb(const Graphic& graphic, const Rect& area, const Vector2& point) const {
        constexpr float Thumb = 130;  // the smallest touchable size, in units of the layout: 7 mm on a small phone
        float scale = graphic.GetTransform().LossyScale().x / _unit;
        Vector2 distance = glm::abs(point - area.Center()) * 2.f * scale, size = area.size * scale;
        // Compares twice the distance from the center with the full size. At a scale of 1, an
        // element 40 wide is hit up to 65 from its center, since 2 * 65 <= 130, while one 200 wide
        // gets no extra room.
        return !area.IsEmpty() && distance.x <= std::max(Thumb, size.x) && distance.y <= std::max(Thumb, size.y);
    }
    // Returns true if the object can be touched outside its rectangle, because no other element that handles touches is there. Its own ancestors
    // don't count.
    bool IsFreeFor(const StageObject& object) const {
        if (!object.GetComponent<Selectable>()) return false;
        // The last hit is the topmost element so far. It can be on a lower canvas, because the
        // canvases share the list.
        StageObject* below = _hits.empty() ? nullptr : _hits.back();
        StageObject* waiting = EventSystem::FindHandler<IPointerDownHandler>(below);
        if (!waiting) waiting = EventSystem::FindHandler<IPointerClickHandler>(below);
        return !waiting || object.IsUnder(*waiting);
    }

    Vector2 _point;
    const Camera* _camera;
    std::vector<StageObject*>& _hits;
    float _unit;  // the size of a layout unit in the world
};

bool TakesTouches(const Canvas& canvas) {
    const auto* raycaster = canvas.GetObject().GetComponentInParent<GraphicRaycaster>();
    return !raycaster || raycaster->IsEnabled();
}

const Described<GraphicRaycaster> described;

}  // namespace

CanvasPlace::CanvasPlace(const Canvas& canvas) : canvas(&canvas), layer(canvas.LayerOrder()), order(canvas.SortingOrder()) {
    const Camera* camera = canvas.GetCamera();
    // This is the first value of the key, so a canvas without a camera, (true, 0, ...), lies above
    // one with (false, 5, ...).
    isOverlay = !camera;
    cameraDepth = camera ? camera->Depth() : 0;
}

bool CanvasOrder::ComesBefore(const StageObject& first, const StageObject& second) {
    const StageObject *a = &first, *b = &second;
    int depthA = DepthOf(*a), depthB = DepthOf(*b);
    bool isDeeper = depthA > depthB;
    for (; depthA > depthB; --depthA) a = a->Parent();
    for (; depthB > depthA; --depthB) b = b->Parent();
    // The paths have met, so one object contains the other, and the ancestor comes first. An
    // object compared with itself gives true.
    if (a == b) return !isDeeper;
    // Climbs until both are children of the same parent, or roots without one.
    for (; a->Parent() != b->Parent(); b = b->Parent()) a = a->Parent();
    const Scene *sceneA = a->GetScene(), *sceneB = b->GetScene();
    if (sceneA == sceneB) return a->SiblingIndex() < b->SiblingIndex();
    auto isEither = [&](const auto& scene) { return scene.get() == sceneA || scene.get() == sceneB; };
    return std::ranges::find_if(Scene::All(), isEither)->get() == sceneA;
}

const Canvas* CanvasOrder::SortedAbove(const StageObject& object) {
    const Canvas* canvas = Canvas::Of(object);
    while (canvas && !canvas->OverridesSorting()) canvas = Canvas::Of(*canvas->GetObject().Parent());
    return canvas;
}

// A disabled canvas also gives false, so callers that walk through the tree skip everything below
// it.
bool CanvasOrder::IsOnParentCanvas(const StageObject& object) {
    const Canvas* canvas = object.GetComponent<Canvas>();
    return !canvas || (canvas->IsEnabled() && !canvas->OverridesSorting());
}

// The returned list is static and is filled again by the next call, so a caller that wants to keep
// it must copy it.
const std::vector<Canvas*>& CanvasOrder::Sorted() {
    static std::vector<CanvasPlace> places;  // static, so that their memory is reused
    static std::vector<Canvas*> canvases;
    places.clear();
    canvases.clear();
    for (Canvas* canvas : Canvas::Active()) {
        if (canvas->OverridesSorting()) places.emplace_back(*canvas);
    }
    std::sort(places.begin(), places.end(), [](const CanvasPlace& a, const CanvasPlace& b) {
        // std::sort needs a comparison that is false for an element and itself, but ComesBefore
        // returns true there, so that case is excluded first.
        return a.Key() != b.Key() ? a.Key() < b.Key() : a.canvas != b.canvas && ComesBefore(a.canvas->GetObject(), b.canvas->GetObject());
    });
    for (const CanvasPlace& place : places) canvases.push_back(const_cast<Canvas*>(place.canvas));
    return canvases;
}

std::vector<StageObject*> CanvasOrder::HitsAt(const Vector2& screenPoint) {
    std::vector<StageObject*> hits;
    for (Canvas* canvas : Sorted()) Finger(*canvas, screenPoint, hits).Visit(canvas->GetObject(), TakesTouches(*canvas));
    std::reverse(hits.begin(), hits.end());
    return hits;
}

}  // namespace Engine
