#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/window/IBackKeyHandler.h"
#include "framework/ui/window/WindowDetail.h"

namespace Engine {
class CanvasGroup;
}

namespace Orvo::View {

class ACustomReturnValue;
class AWindowAnimationController;
class AWindowBlurredBackground;

// Since when nothing can be seen under a window any more.
enum class WindowOccludingView { Never = 0, SinceOpening = 1, SinceOpened = 2 };
// What a window does while another covers it.
enum class WindowOccludedAction { None = 0, Hide = 1, Deactivate = 2 };

// Stands on the root of every window's template and drives it. Game windows derive from WindowController and override
// hooks:
//
//     PrepareToOpenWindow    with what it was opened with; an error here closes the window again
//     OnWindowOpening        it is about to come into view
//     OnWindowOpened         its animation is done
//     OnWindowReady          it is open and in front, once per opening
//     OnWindowClosing        it starts to leave
//     OnWindowClosed         it is out of sight, or has been loaded ahead
//     OnWindowWillBeDestroyed
class BaseWindowController : public ABaseParentViewBehaviour, public virtual IMasterViewBehaviour, public IBackKeyHandler {
public:
    using WindowState = WindowDetail::WindowState;
    using OnClosed = Engine::Action<WindowReturnData>;
    static void Describe(Engine::TypeBuilder<BaseWindowController>& type);

    // After its animation, or at once. The result goes to whoever opened it.
    void CloseWindow(const Core::Param& result = {}, OnClosed onCloseCallback = {});
    void CloseWindowImmediately(const Core::Param& result = {}, OnClosed onCloseCallback = {});
    // At the end of the frame it looks as if it had just been opened with the same thing. So it does by itself in another language.
    void ShowAnew();

    WindowDetail* GetWindowDetail() const { return _windowDetail.Get(); }
    WindowState State() const { return _windowDetail ? _windowDetail->State() : WindowState::Undefined; }
    bool HasFocus() const { return _windowDetail && _windowDetail->HasFocus(); }
    bool IsOccluded() const { return _isOccluded; }
    // Whether it takes touches, once it has arrived.
    bool Interactive() const { return _explicitInteractive; }
    void SetInteractive(bool interactive);
    WindowOccludingView WindowOccludesView() const { return _windowOccludesView; }

    // On every change of its state, its focus and whether it is covered.
    Utils::SafeSignal<WindowState> WindowStateChanged;

    void HandleBackKeyPress() override;
    void HandleGameEvent(std::string_view eventID, bool& stopPropagation, const std::any& param) override;

protected:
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
    // One hook that fails must not keep the others from bringing the window into view, or out of it.
    void Guard(std::string_view where, Engine::FunctionRef<void()> hook) const;

    void TellStateChange() { WindowStateChanged.Dispatch(State()); }
    void TellFocusChange();
    void TellOcclusion();
    void CheckReadyState();

    void WindowWillOpen(bool withBackground, std::uint32_t backgroundLayers);
    void Prepare(const Core::Param& context);
    void PrepareAnew();
    Engine::Task<> AnimateOpening();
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
};

}  // namespace Orvo::View
