// The order of the windows: focus, occlusion, and the layers above and below them.
#include "engine/draw/Camera.h"
#include "engine/ui/Canvas.h"
#include "framework/core/game/UniversalCrashAnalytics.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

WindowDetail* WindowManager::GetOpenedWindow(const WindowDefinition& windowDefinition) const {
    for (WindowDetail* window : _openedWindows) {
        if (window->GetWindowDefinition() == &windowDefinition) return window;
    }
    return nullptr;
}

bool WindowManager::IsWindowOpened(const WindowDetail& window) const { return std::ranges::find(_openedWindows, &window) != _openedWindows.end(); }

// Searches from the last child to the first, because later siblings lie on top. Inactive objects,
// children that aren't windows, and windows that are neither opening nor opened are passed over,
// so the result can be a window below a closing one.
WindowDetail* WindowManager::GetTopWindow(const std::vector<WindowDefinition*>& windowsToIgnore) const {
    const auto& objects = _mainUI->GetObject().Children();
    for (auto object = objects.rbegin(); object != objects.rend(); ++object) {
        auto* controller = (*object)->IsActiveInHierarchy() ? (*object)->GetComponent<BaseWindowController>() : nullptr;
        WindowDetail* window = controller ? controller->GetWindowDetail() : nullptr;
        if (!window || !window->IsOpeningOrOpened()) continue;
        if (std::ranges::find(windowsToIgnore, window->GetWindowDefinition()) == windowsToIgnore.end()) return window;
    }
    return nullptr;
}

WindowDetail* WindowManager::GetParentWindowDetail(const Engine::StageObject& object) {
    auto* controller = object.GetComponentInParent<BaseWindowController>(true);
    return controller ? controller->GetWindowDetail() : nullptr;
}

void WindowManager::AddWindowToParentView(WindowDetail& window, BaseWindowController* parent) {
    BaseWindowController& controller = *window.GetWindowController();
    Engine::StageObject& root = controller.GetObject();
    // Moving the window to the end first keeps the parent's index correct below. With the window
    // at 0 and its parent at 2, the parent moves to 1 and the window then gets 2, directly above
    // it. If the window were still in front of its parent, taking it out would shift the parent
    // after its index was read.
    root.SetAsLastSibling();
    // A parent that isn't an opened window can't carry the new one, so the window goes to the main
    // layer and stays on top.
    if (!parent || !parent->GetWindowDetail() || !IsWindowOpened(*parent->GetWindowDetail())) {
        _mainLayerViewEvents->AddChildBehaviour(controller);
        return;
    }
    parent->AddChildBehaviour(controller);
    root.SetSiblingIndex(parent->GetObject().SiblingIndex() + 1);
}

MayCancel WindowManager::UpdateFocus() {
    WindowDetail* next = GetTopWindow();
    if (next == _windowInFocus) return {};
    // The new focus is stored before the windows are told, so that code which runs in SetFocus and
    // calls this method again compares with the current value.
    WindowDetail* previous = std::exchange(_windowInFocus, next);
    if (previous) previous->SetFocus(false);
    // If losing the focus made the previous window open or close another one, a nested call has
    // already moved the focus, and next must not get it any more.
    if (next && next == _windowInFocus) next->SetFocus(true);
    UniversalCrashAnalytics::SetCustomKey("Window", next ? next->ID() : "None");
    return {};
}

// Goes from the newest opened window to the oldest and carries along whether something above
// occludes the view. Each window gets its state before its own effect is added, so it never
// occludes itself. For A, B, C with only B occluding, C and B stay visible, while A and the view
// behind the windows are occluded.
MayCancel WindowManager::UpdateOcclusionStates() {
    unsigned pass = ++_occlusionPass;
    bool isOccluded = false;
    for (std::size_t i = _openedWindows.size(); i > 0; --i) {
        WindowDetail& window = *_openedWindows[i - 1];
        BaseWindowController* controller = window.GetWindowController();
        // A hidden window neither gets a new state nor occludes what is below it.
        if (!controller || window._use == WindowDetail::Use::Hidden) continue;
        if (controller->IsOccluded() != isOccluded) controller->ChangeOcclusionState(isOccluded);
        if (pass != _occlusionPass) return {};  // a listener has opened or closed a window, which has already updated all states
        WindowOccludingView occludesView = controller->WindowOccludesView();
        // SinceOpened leaves the lower windows visible until the opening animation is over, while
        // SinceOpening occludes them from its start. A closing window does neither, so the content
        // below reappears as soon as closing begins.
        isOccluded |= (occludesView == WindowOccludingView::SinceOpened && window.State() == WindowState::Opened) ||
                      (occludesView == WindowOccludingView::SinceOpening && window.IsOpeningOrOpened());
    }
    SetViewOccluded(isOccluded);
    return {};
}

void WindowManager::SetViewOccluded(bool isOccluded) {
    if (_hideBottomUIWhenOccluded) _bottomUI->GetComponent<Engine::Canvas>()->SetEnabled(!isOccluded);
    // The value is stored before the dispatch, and listeners are called only if it has changed.
    if (std::exchange(_viewOccluded, isOccluded) != isOccluded) ViewOcclusionChangeSignal.Dispatch(isOccluded);
}

// Links the view twice: its object becomes a child of the layer's object, and its behaviour a
// child of the layer's view.
static void AddToLayer(Engine::RectTransform& layer, EventBehaviour& layerView, Engine::StageObject& root, EventBehaviour& view, bool asFirstChild) {
    root.SetParent(&layer.GetObject(), false);
    layerView.AddChildBehaviour(view);
    asFirstChild ? root.SetAsFirstSibling() : root.SetAsLastSibling();
}

void WindowManager::AddViewToTopUI(Engine::StageObject& root, EventBehaviour& rootBehaviour, bool asFirstChild) {
    AddToLayer(*_topUI, *_topLayerParentView, root, rootBehaviour, asFirstChild);
}
void WindowManager::AddViewToBottomUI(Engine::StageObject& root, EventBehaviour& rootBehaviour, bool asFirstChild) {
    AddToLayer(*_bottomUI, *_bottomLayerParentView, root, rootBehaviour, asFirstChild);
}
// Undoes only the link between the behaviours. The object isn't moved here, so the caller has to
// take it out of the layer or destroy it.
void WindowManager::RemoveViewFromTopUI(EventBehaviour& rootBehaviour) { _topLayerParentView->RemoveChildBehaviour(&rootBehaviour); }
void WindowManager::RemoveViewFromBottomUI(EventBehaviour& rootBehaviour) { _bottomLayerParentView->RemoveChildBehaviour(&rootBehaviour); }

WindowManager::Vector3 WindowManager::TransformScreenPositionToWindowSpace(Vector3 screenPosition, bool clampToZPlane) const {
    // Despite its name, the flag doesn't limit z to a range but replaces it with the local z of
    // _topUI.
    if (clampToZPlane) screenPosition.z = _topUI->LocalPosition().z;
    // Without a translator, the canvas is an overlay, where positions are in pixels.
    return _windowPositionTranslator ? _windowPositionTranslator->ScreenToWorld(screenPosition) : screenPosition;
}

WindowManager::Vector3 WindowManager::TransformWorldPositionToWindowSpace(const Vector3& worldPosition, const Engine::Camera& worldCamera) const {
    // Passes true because the z that comes from the world camera has no meaning on the canvas of
    // the windows.
    return TransformScreenPositionToWindowSpace(worldCamera.WorldToScreen(worldPosition), true);
}

}  // namespace Orvo::View
