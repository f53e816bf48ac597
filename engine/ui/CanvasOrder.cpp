#include "engine/ui/CanvasOrder.h"

#include "engine/draw/Camera.h"
#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GraphicRaycaster.h"

namespace Engine {

namespace {

struct Place {
    Canvas* canvas;
    bool isOverlay;
    float cameraDepth;
    int order;

    auto Key() const { return std::tuple(isOverlay, cameraDepth, order); }
};

// Looks under a finger, from the bottom to the top.
class Finger {
public:
    Finger(const Canvas& canvas, const Vector2& point, std::vector<StageObject*>& hits)
        : _point(point), _camera(canvas.GetCamera()), _hits(hits) {}

    void Visit(StageObject& object, bool takesTouches) {
        if (const auto* raycaster = object.GetComponent<GraphicRaycaster>()) takesTouches = raycaster->IsEnabled();
        for (const auto& component : object.Components()) {
            const auto* filter = As<IRaycastFilter>(component.get());
            if (filter && component->IsEnabled() && !filter->IsRaycastValid(_point, _camera)) return;
        }
        if (const auto* graphic = object.GetComponent<Graphic>()) {
            if (takesTouches && IsHit(*graphic) && CanvasGroup::On(object).blocksRaycasts) _hits.push_back(&object);
        }
        for (const auto& child : object.Children()) {
            if (child->IsActive() && CanvasOrder::GoesWithParent(*child)) Visit(*child, takesTouches);
        }
    }

private:
    bool IsHit(const Graphic& graphic) const {
        if (!graphic.IsEnabled() || !graphic.IsRaycastTarget()) return false;
        std::optional<Vector2> local = graphic.GetRectTransform().ScreenToLocal(_point, _camera);
        const Vector4& padding = graphic.RaycastPadding();
        Rect area = graphic.GetRectTransform().GetRect();
        return local && Rect::FromCorners(area.min + Vector2(padding.x, padding.y), area.Max() - Vector2(padding.z, padding.w)).Contains(*local);
    }

    Vector2 _point;
    const Camera* _camera;
    std::vector<StageObject*>& _hits;
};

bool TakesTouches(const Canvas& canvas) {
    const auto* raycaster = canvas.GetObject().GetComponentInParent<GraphicRaycaster>();
    return !raycaster || raycaster->IsEnabled();
}

const Described<GraphicRaycaster> described;

}  // namespace

bool CanvasOrder::GoesWithParent(const StageObject& object) {
    const Canvas* canvas = object.GetComponent<Canvas>();
    return !canvas || (canvas->IsEnabled() && !canvas->OverridesSorting());
}

std::vector<Canvas*> CanvasOrder::Sorted() {
    std::vector<Place> places;
    for (const auto& scene : Scene::All()) {
        for (const auto& root : scene->Roots()) {
            root->ForEachInChildren<Canvas>(false, [&](Canvas& canvas) {
                if (!canvas.IsEnabled() || !canvas.OverridesSorting()) return;
                const Camera* camera = canvas.GetCamera();
                places.push_back({&canvas, !camera, camera ? camera->Depth() : 0, canvas.SortingOrder()});
            });
        }
    }
    std::stable_sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.Key() < b.Key(); });
    std::vector<Canvas*> canvases;
    for (const Place& place : places) canvases.push_back(place.canvas);
    return canvases;
}

std::vector<StageObject*> CanvasOrder::HitsAt(const Vector2& screenPoint) {
    std::vector<StageObject*> hits;
    for (Canvas* canvas : Sorted()) Finger(*canvas, screenPoint, hits).Visit(canvas->GetObject(), TakesTouches(*canvas));
    std::reverse(hits.begin(), hits.end());
    return hits;
}

}  // namespace Engine
