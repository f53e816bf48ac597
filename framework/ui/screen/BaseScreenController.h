#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "framework/core/collections/Params.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/window/IBackKeyHandler.h"

namespace Orvo::View {

class WindowDetail;
enum class WindowEventType;

// Defines whether a screen is hidden while a window covers it completely.
enum class ScreenOcclusionMode { NoAction = 0, Hide = 1 };

// Controls the views of a screen. Place it on a root object of the screen's scene. Game screens override its hooks, which are called in this order:
//
//     InitializeScreen       after the scene is loaded; the screen counts as loaded when this task completes
//     PrepareScreen          when the player goes to the screen, with the parameters; an exception cancels the change of screens
//     OnScreenOpened         when the change of screens is complete
//     OnScreenReady          when the screen gets the focus for the first time in this visit
//     OnScreenClosing        when the player leaves the screen
//     OnScreenWillDestroy    before the scene is unloaded
class BaseScreenController : public ABaseParentViewBehaviour,
                             public virtual IMasterViewBehaviour,
                             public virtual IScreenRootViewBehaviour,
                             public IBackKeyHandler {
public:
    static void Describe(Engine::TypeBuilder<BaseScreenController>& type);

    bool HasFocus() const { return _hasFocus; }      // true if no window is open
    bool IsOccluded() const { return _isOccluded; }  // true if a window covers the screen completely
    bool IsActive() const { return _isActive; }
    ScreenOcclusionMode OcclusionMode() const { return _occlusionMode; }

    // Presses the button that designers have assigned, as if the player had tapped it.
    void HandleBackKeyPress() override;

protected:
    virtual Engine::Task<> InitializeScreen() { return {}; }
    virtual void PrepareScreen(const Core::Params& list) {}
    virtual void OnScreenOpened() {}
    virtual void OnScreenReady() {}
    virtual void OnScreenClosing() {}
    virtual void OnScreenWillDestroy() {}
    virtual void OnScreenOccludedChange(bool occluded) {}
    virtual void OnScreenActiveChange(bool active) {}
    virtual void OnScreenFocusChange(bool hasFocus) {}
    // Called before the views of the screen are shown or hidden.
    virtual void ShowScreen() {}
    virtual void HideScreen() {}

private:
    friend class AScreenChangeController;
    friend class ScreenDetail;
    friend class ScreenManager;
    void ThisClassShouldNotBeInheritedDirectly() override {}

    void SetOccluded(bool occluded);
    void SetActive(bool active);
    void SetFocus(bool focus);
    void HideScreenAfterLoad();
    void Show();
    void Hide();
    // Calls a hook and logs its exceptions, because a failed hook must not prevent a change of screens.
    void RunHook(std::string_view name, Engine::FunctionRef<void()> hook) const;

    Engine::Ref<Engine::Button> _backButton;
    bool _hideScreenOnLoad = true;
    ScreenOcclusionMode _occlusionMode = ScreenOcclusionMode::NoAction;
    bool _hasFocus = false;
    bool _isOccluded = false;
    bool _isActive = false;
    bool _firstFocus = false;
    unsigned _visibilityChanges = 0;  // incremented for each change, so that a function can detect that a hook has shown or hidden the screen
};

// Implemented by screen controllers that need all events of the windows above them. The window is null for AllClosed.
class IWindowManagerUpdateCallback {
public:
    virtual ~IWindowManagerUpdateCallback() = default;
    virtual void OnWindowManagerUpdate(WindowEventType eventType, WindowDetail* window) = 0;
};

}  // namespace Orvo::View
