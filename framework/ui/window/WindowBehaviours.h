#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowDetail.h"

namespace Orvo::View {

// The base of views in a window that can close the window.
class AWindowBehaviour : public AViewBehaviour {
public:
    void CloseWindow(bool immediately, const Core::Param& result = {});
};

// The base of views on the same object as the window's controller that react to the state of the window. A hook can be called several times for the
// same state, because changes of focus and occlusion are also reported.
class AWindowAttachedBehaviour : public AWindowBehaviour {
protected:
    BaseWindowController* WindowController() const;

    virtual void OnWindowOpening() {}
    virtual void OnWindowOpened() {}
    virtual void OnWindowClosing() {}
    virtual void OnWindowClosed() {}
    virtual void OnWindowPooled() {}
    virtual void OnWindowStateChanged(WindowDetail::WindowState state);

    void OnCreate() override;
};

}  // namespace Orvo::View
