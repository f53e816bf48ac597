/*
 * A view closes its window by sending a game event, while changes of state travel the other way:
 * OnCreate adds a listener to the controller's signal, and each state is passed to its own virtual
 * hook.
 */
#include "framework/ui/window/WindowBehaviours.h"

#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::View {

void AWindowBehaviour::CloseWindow(bool immediately, const Core::Param& result) {
    SendGameEvent(CloseWindowEvent::EventName, CloseWindowEvent{immediately, result});
}

BaseWindowController* AWindowAttachedBehaviour::WindowController() const { return GetComponent<BaseWindowController>(); }

void AWindowAttachedBehaviour::OnCreate() {
    AWindowBehaviour::OnCreate();
    // Without a controller on the same object there is nothing to listen to, so the hooks stay
    // silent.
    if (auto* controller = WindowController()) controller->WindowStateChanged.AddListener({this, &AWindowAttachedBehaviour::OnWindowStateChanged});
}

void AWindowAttachedBehaviour::OnWindowStateChanged(WindowDetail::WindowState state) {
    switch (state) {
        // WindowDetail::Release leaves this state behind, and there is no hook for it.
        case WindowDetail::WindowState::Undefined: return;
        case WindowDetail::WindowState::Closed: return OnWindowClosed();
        case WindowDetail::WindowState::Opening: return OnWindowOpening();
        case WindowDetail::WindowState::Opened: return OnWindowOpened();
        case WindowDetail::WindowState::Closing: return OnWindowClosing();
        case WindowDetail::WindowState::Pooled: return OnWindowPooled();
    }
}

}  // namespace Orvo::View
