#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "framework/core/collections/Params.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/window/IBackKeyHandler.h"

namespace Engine {
class Button;
}

namespace Orvo::View {

class WindowDetail;
enum class WindowEventType;

// What a screen does while a window covers all of it.
enum class ScreenOcclusionMode { NoAction = 0, Hide = 1 };

// Stands on a root of every screen's scene and drives its views. Game screens override hooks, which come in this order:
//
//     InitializeScreen       the scene has just been loaded; the screen counts as loaded when this has ended
//     PrepareScreen          somebody goes there, with these parameters; an error here takes the player back
//     OnScreenOpened         the change is complete
//     OnScreenReady          it is in front of the player, once per visit
//     OnScreenClosing        somebody leaves
//     OnScreenWillDestroy    and its scene is about to go
class BaseScreenController : public ABaseParentViewBehaviour,
                             public virtual IMasterViewBehaviour,
                             public virtual IScreenRootViewBehaviour,
                             public IBackKeyHandler {
public:
    static void Describe(Engine::TypeBuilder<BaseScreenController>& type);

    bool HasFocus() const { return _hasFocus; }      // no window is open above it
    bool IsOccluded() const { return _isOccluded; }  // nothing of it can be seen
    bool IsActive() const { return _isActive; }
    ScreenOcclusionMode OcclusionMode() const { return _occlusionMode; }

    // Presses the button that designers chose, as if a finger had touched it.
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
    // Before its views are.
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
    // A hook that fails must not keep the player from leaving, or the next screen from coming.
    void Tell(std::string_view name, Engine::FunctionRef<void()> hook) const;

    Engine::Ref<Engine::Button> _backButton;
    bool _hideScreenOnLoad = true;
    ScreenOcclusionMode _occlusionMode = ScreenOcclusionMode::NoAction;
    bool _hasFocus = false;
    bool _isOccluded = false;
    bool _isActive = false;
    bool _firstFocus = false;
};

// Implemented by screen controllers that want to hear of every event of the windows above them. The window is none when the
// last has closed.
class IWindowManagerUpdateCallback {
public:
    virtual ~IWindowManagerUpdateCallback() = default;
    virtual void OnWindowManagerUpdate(WindowEventType eventType, WindowDetail* window) = 0;
};

}  // namespace Orvo::View
