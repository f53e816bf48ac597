/*
 * Empties, moves and resets objects in the hierarchy, and converts positions to canvas space. It
 * also reports transform changes: registering a listener puts a monitor component on the object,
 * which compares the transform's change count in the late update and dispatches its signal to the
 * listeners.
 */
#include "framework/core/scene/TransformExtensions.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/objects/Names.h"
#include "engine/ui/Canvas.h"
#include "framework/core/events/SafeSignal.h"

namespace Orvo::Core {

using Engine::StageObject;
using Engine::Transform;

// Reports in the late update of each frame whether the object's world transform has changed.
class TransformChangeMonitor : public Engine::Component {
public:
    Utils::SafeSignal<Transform&> TransformChanged;

protected:
    void OnLateFrame() override {
        if (GetTransform().ChangeCount() == _lastChangeCount) return;
        TransformChanged.Dispatch(GetTransform());
        // Read again after the dispatch, so a change that a listener makes itself isn't reported
        // in the next frame.
        _lastChangeCount = GetTransform().ChangeCount();
    }

private:
    std::uint64_t _lastChangeCount = 0;
};

namespace {

// Returns a copy, because the callers destroy the children, which can change the object's own list
// during a loop over it.
std::vector<StageObject*> ChildrenOf(const StageObject& object, TransformExtensions::Objects excluded) {
    std::vector<StageObject*> children;
    for (const auto& child : object.Children()) {
        if (std::ranges::find(excluded, child.get()) == excluded.end()) children.push_back(child.get());
    }
    return children;
}

}  // namespace

void TransformExtensions::DestroyChildren(const StageObject& object, Objects excluded) {
    for (StageObject* child : ChildrenOf(object, excluded)) Engine::Destroy(child);
}

void TransformExtensions::DestroyChildrenImmediate(const StageObject& object, Objects excluded) {
    for (StageObject* child : ChildrenOf(object, excluded)) Engine::DestroyNow(child);
}

// Each SetParent takes the front child out of the list, so the loop ends when the list is empty,
// and the children move in their order. The check comes first, so a refused call moves nothing.
void TransformExtensions::ReParentChildren(const StageObject& object, StageObject& newParent, bool worldPositionStays) {
    if (newParent.IsUnder(object)) {
        throw std::invalid_argument(fmt::format("The children of {} can't move under {}", object.Path(), newParent.Path()));
    }
    while (!object.Children().empty()) object.Children().front()->SetParent(&newParent, worldPositionStays);
}

std::string TransformExtensions::GetFullPath(const Engine::Component& component) {
    return fmt::format("{} C:{}", component.GetObject().Path(), Engine::ShortName(typeid(component)));
}

// Sets position and rotation in world space, but the scale relative to the parent, so the scale of
// a parent still has an effect.
void TransformExtensions::Reset(Transform& transform) {
    transform.SetPosition({0, 0, 0});
    transform.SetRotation({1, 0, 0, 0});
    transform.SetLocalScale({1, 1, 1});
}

void TransformExtensions::ResetLocal(Transform& transform) {
    transform.SetLocalPosition({0, 0, 0});
    transform.SetLocalRotation({1, 0, 0, 0});
    transform.SetLocalScale({1, 1, 1});
}

// An object at the canvas origin also gives zero, so the result doesn't tell whether there is a
// canvas.
Engine::Vector3 TransformExtensions::GetCanvasPosition(const Transform& transform) {
    const Engine::Canvas* canvas = Engine::Canvas::Of(transform.GetObject());
    return canvas ? canvas->GetTransform().InverseTransformPoint(transform.Position()) : Engine::Vector3(0);
}

Engine::Camera* TransformExtensions::TryGetCanvasCamera(const Transform* transform) {
    const Engine::Canvas* canvas = transform ? Engine::Canvas::Of(transform->GetObject()) : nullptr;
    return canvas ? canvas->GetCamera() : nullptr;
}

void TransformExtensions::RegisterChangeSignalListener(StageObject& object, ChangeListener listener) {
    object.GetOrAddComponent<TransformChangeMonitor>().TransformChanged.AddListener(std::move(listener));
}

// Leaves the monitor on the object, even when its last listener is gone.
void TransformExtensions::UnregisterChangeSignalListener(const StageObject& object, const ChangeListener& listener) {
    if (auto* monitor = object.GetComponent<TransformChangeMonitor>()) monitor->TransformChanged.RemoveListener(listener);
}

}  // namespace Orvo::Core
