#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowDetail.h"

namespace Orvo::View {

// A view anywhere in a window that can close that window.
class AWindowBehaviour : public AViewBehaviour {
public:
    void CloseWindow(bool immediately, const Core::Param& result = {});
};

// A view beside the window's controller that follows the window's life. A hook may be called again while its state lasts,
// when the focus or the cover of the window changes.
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
