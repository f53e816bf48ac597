#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/window/IBackKeyHandler.h"
#include "framework/ui/window/WindowDetail.h"

namespace Orvo::View {

class ACustomReturnValue;
class AWindowAnimationController;
class AWindowBlurredBackground;

// Defines from which moment on a window completely covers everything below it.
enum class WindowOccludingView { Never = 0, SinceOpening = 1, SinceOpened = 2 };
// Defines what a window does while another one covers it completely.
enum class WindowOccludedAction { None = 0, Hide = 1, Deactivate = 2 };

// Controls a window. Place it on the root of the window's template. Game windows derive from WindowController and override its hooks:
//
//     PrepareToOpenWindow    with the context; an exception closes the window
//     OnWindowOpening        before the window becomes visible
//     OnWindowOpened         after the opening animation
//     OnWindowReady          when the window is open and gets the focus, once per opening
//     OnWindowClosing        before the closing animation
//     OnWindowClosed         when the window is hidden, or after it was preloaded
//     OnWindowWillBeDestroyed
class BaseWindowController : public ABaseParentViewBehaviour, public virtual IMasterViewBehaviour, public IBackKeyHandler {
public:
    using WindowState = WindowDetail::WindowState;
    using OnClosed = Engine::Action<WindowReturnData>;
    static void Describe(Engine::TypeBuilder<BaseWindowController>& type);

    // Closes the window with or without its animation. result is passed to the caller that opened the window.
    void CloseWindow(const Core::Param& result = {}, OnClosed onCloseCallback = {});
    void CloseWindowImmediately(const Core::Param& result = {}, OnClosed onCloseCallback = {});
    // Prepares the window again with the same context at the end of the frame. If the back key can close the window, this also happens
    // automatically when the language changes.
    void ShowAgain();

    WindowDetail* GetWindowDetail() const { return _windowDetail.Get(); }
    WindowState State() const { return _windowDetail ? _windowDetail->State() : WindowState::Undefined; }
    bool HasFocus() const { return _windowDetail && _windowDetail->HasFocus(); }
    bool IsOccluded() const { return _isOccluded; }
    // Returns whether the window accepts touches after its opening animation.
    bool Interactive() const { return _explicitInteractive; }
    void SetInteractive(bool interactive);
    WindowOccludingView WindowOccludesView() const { return _windowOccludesView; }

    // Sent whenever the state, the focus or the occlusion of the window changes.
    Utils::SafeSignal<WindowState> WindowStateChanged;

    void HandleBackKeyPress() override;
    void HandleGameEvent(std::string_view eventID, bool& stopPropagation, const std::any& param) override;

protected:
    // Adds a listener that is removed automatically when the window begins to close. Call it in PrepareToOpenWindow or OnWindowOpening.
    template <class... Args>
    void ListenWhileOpen(Engine::Signal<Args...>& signal, std::type_identity_t<Engine::Action<Args...>> listener) {
        _subscriptionsWhileOpen.Listen(signal, std::move(listener));
    }

    virtual void PrepareToOpenWindow(const Core::Param&) {}
    virtual void OnWindowOpening() {}
    virtual void OnWindowOpened() {}
    virtual void OnWindowReady() {}
    virtual void OnWindowClosing() {}
    virtual void OnWindowClosed(bool /*onPreload*/) {}
    virtual void OnWindowWillBeDestroyed() {}
    virtual void OnWindowFocusChange(bool /*hasFocus*/) {}
    virtual void OnWindowOccludedChange(bool /*isOccluded*/) {}
    virtual void HideWindow() {}
    virtual void ShowWindow() {}
    // Returns whether the window ignores taps for a moment if no tap has opened it, because the player may have meant something below it.
    virtual bool IgnoresEarlyTaps() const { return true; }
    virtual void ActivateWindow();
    virtual void DeactivateWindow();

    void OnCreate() override;
    void OnDestroy() override;

private:
    friend class WindowDetail;
    friend class WindowManager;
    void ThisClassShouldNotBeInheritedDirectly() override {}

    static constexpr std::string_view ErrorInShow = ",  in method 'WindowDetail.OpenBehavior': Read exception above!";
    static constexpr std::string_view ErrorInHide = " in method 'WindowDetail.ClosedBehavior'. See previous exception.";
    // Calls a hook and logs its exceptions, because a failed hook must not prevent the window from opening or closing.
    void Guard(std::string_view hookName, Engine::FunctionRef<void()> hook) const;

    void NotifyStateChange() { WindowStateChanged.Dispatch(State()); }
    void NotifyFocusChange();
    void NotifyOcclusion();
    void CheckReadyState();

    void WindowWillOpen(bool withBackground, std::uint32_t backgroundLayers);
    void Prepare(const Core::Param& context);
    void PrepareAgain();
    Engine::Task<> AnimateOpening();
    Engine::Task<> HideFirstFrame();
    Engine::Task<> AnimateClosing();
    MayCancel FinishAnimation();
    void OnAnimatedClose();
    using AnimationStart = Engine::Task<bool> (AWindowAnimationController::*)();
    Engine::Task<> Play(AnimationStart start, void (AWindowAnimationController::*jumpToEnd)());

    void ShowWindowInternal();
    void HideWindowInternal();
    void ChangeOcclusionState(bool isOccluded);
    void ClearOcclusion();
    void UpdateInteractiveState();
    void SetVisible(bool visible);

    Engine::CanvasGroup& Group() const;
    AWindowAnimationController* AnimationController() const;

    bool _closeWindowOnBackPress = false;
    Engine::Ref<ACustomReturnValue> _returnValue;
    Engine::Ref<AWindowAnimationController> _animationController;
    Engine::Ref<AWindowBlurredBackground> _blurredBackground;
    WindowOccludingView _windowOccludesView = WindowOccludingView::SinceOpened;
    WindowOccludedAction _actionOnBeingOccluded = WindowOccludedAction::Hide;

    Engine::Ref<WindowDetail> _windowDetail;
    Core::Param _openedWith;
    Engine::Task<bool> _animation;
    bool _isOccluded = false;
    bool _explicitInteractive = true;
    bool _windowReady = false;
    bool _previousBlocksRaycasts = false;
    Engine::Subscriptions _subscriptionsWhileOpen;
};

}  // namespace Orvo::View
