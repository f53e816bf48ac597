/*
 * Takes a window through opening, focus, occlusion and closing, and calls the hooks of derived
 * windows on the way. Closing is only requested here, from the window detail, which receives the
 * result and the callback. The hooks for focus, visibility and occlusion run through Guard. The
 * alpha, raycast and interactable settings of one CanvasGroup are shared by the animations, the
 * occlusion handling and SetInteractive, so a change to one of these paths must respect what the
 * others have set.
 */
#include "framework/ui/window/BaseWindowController.h"

#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/GraphicRaycaster.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/localization/Locale.h"
#include "framework/ui/window/AWindowAnimationController.h"
#include "framework/ui/window/AWindowBlurredBackground.h"
#include "framework/ui/window/ReturnValues.h"
#include "framework/ui/window/WindowErrors.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

void BaseWindowController::Describe(Engine::TypeBuilder<BaseWindowController>& type) {
    using Self = BaseWindowController;
    type.Fields<&Self::_closeWindowOnBackPress, &Self::_returnValue, &Self::_animationController, &Self::_blurredBackground,
                &Self::_windowOccludesView, &Self::_actionOnBeingOccluded>();
}

void BaseWindowController::OnCreate() {
    ABaseParentViewBehaviour::OnCreate();
    Group().SetAlpha(1);
    GetObject().GetOrAddComponent<Engine::GraphicRaycaster>();
    // When the language changes, windows are prepared again. Windows that the back key can't close keep their state, because they wait for an answer.
    Localization::Locale::Changed().AddListener({this, [this] {
                                                     if (_closeWindowOnBackPress) ShowAgain();
                                                 }});
}

void BaseWindowController::OnDestroy() {
    ABaseParentViewBehaviour::OnDestroy();
    // Releases the picture even if the window is destroyed without a closing animation, in which
    // case OnAnimatedClose has not done it.
    if (_blurredBackground) _blurredBackground->ReleaseBackground();
    auto* windows = _windowDetail ? Core::AGame::Service<WindowManager>() : nullptr;
    if (windows) windows->OnWindowDestroyed(*_windowDetail);
}

// Not cached, because a window that is inactive until it opens is used before its OnCreate is called.
Engine::CanvasGroup& BaseWindowController::Group() const { return GetObject().GetOrAddComponent<Engine::CanvasGroup>(); }

AWindowAnimationController* BaseWindowController::AnimationController() const {
    // An assigned controller takes precedence over one on the window's own object. The result may
    // be null, and then the window opens and closes without an animation.
    return _animationController ? _animationController.Get() : GetComponent<AWindowAnimationController>();
}

void BaseWindowController::CloseWindow(const Core::Param& result, OnClosed onCloseCallback) {
    if (_windowDetail) _windowDetail->RequestClose(false, result, std::move(onCloseCallback));
}

void BaseWindowController::CloseWindowImmediately(const Core::Param& result, OnClosed onCloseCallback) {
    if (_windowDetail) _windowDetail->RequestClose(true, result, std::move(onCloseCallback));
}

void BaseWindowController::HandleBackKeyPress() {
    // Closes with the configured return value, or with an empty result if none is configured.
    if (_closeWindowOnBackPress) CloseWindow(_returnValue ? _returnValue->GetValue() : Core::Param());
}

void BaseWindowController::HandleGameEvent(std::string_view eventID, bool& stopPropagation, const std::any& param) {
    // The event is stopped by its name alone, even if its parameter is not a CloseWindowEvent and
    // nothing is closed.
    stopPropagation = eventID == CloseWindowEvent::EventName;
    auto* close = std::any_cast<CloseWindowEvent>(&param);
    if (!stopPropagation || !close) return;
    close->immediately ? CloseWindowImmediately(close->result) : CloseWindow(close->result);
}

// Without a window detail the hook is not run at all, so nothing that must happen in every case
// belongs inside a hook.
void BaseWindowController::Guard(std::string_view hookName, Engine::FunctionRef<void()> hook) const {
    if (_windowDetail) WindowErrors::Guard(*_windowDetail, hookName, hook);
}

void BaseWindowController::NotifyFocusChange() {
    Guard(" in method 'BaseWindowController.OnWindowFocusChange'. See previous exception.", [&] { OnWindowFocusChange(HasFocus()); });
    NotifyStateChange();
    CheckReadyState();
}

void BaseWindowController::CheckReadyState() {
    // Being opened and having the focus can come in either order, so both are checked each time.
    // The flag is set before the hook runs, so that a focus change inside the hook can't call it a
    // second time. WindowWillOpen resets it for the next opening.
    if (_windowReady || State() != WindowState::Opened || !HasFocus()) return;
    _windowReady = true;
    Guard(" in method 'BaseWindowController.OnWindowReady'. See previous exception.", [&] { OnWindowReady(); });
}

void BaseWindowController::WindowWillOpen(bool withBackground, std::uint32_t backgroundLayers) {
    _windowReady = false;
    if (!withBackground || !_blurredBackground) return;
    _blurredBackground->SetEnabled(true);
    _blurredBackground->CreateBackground(backgroundLayers);
}

void BaseWindowController::Prepare(const Core::Param& context) {
    // Kept so that PrepareAgain can prepare the window with the same context.
    _openedWith = context;
    PrepareToOpenWindow(context);
}

void BaseWindowController::ShowAgain() {
    if (State() == WindowState::Opening || State() == WindowState::Opened) Core::CallOnEndOfFrame({this, &BaseWindowController::PrepareAgain});
}

void BaseWindowController::PrepareAgain() {
    // The state is checked again, because the window may have been closed between the request and
    // the end of the frame.
    if (State() != WindowState::Opening && State() != WindowState::Opened) return;
    // Read once, so that OnHideView and OnShowView stay paired even if preparing the window
    // changes its visibility.
    bool isVisible = IsViewVisible();
    if (isVisible) Guard(ErrorInHide, [&] { OnHideView(this); });
    Guard(" when it was shown anew. See previous exception.", [&] { PrepareToOpenWindow(_openedWith); });
    if (isVisible) Guard(ErrorInShow, [&] { OnShowView(this); });
}

// Plays an animation. If it fails, sets the final state directly.
Engine::Task<> BaseWindowController::Play(AnimationStart start, void (AWindowAnimationController::*jumpToEnd)()) {
    // Play doesn't turn this on again. UpdateInteractiveState does, once the animation has
    // stopped.
    Group().SetInteractable(false);
    AWindowAnimationController* animation = AnimationController();
    if (!animation) co_return;
    try {
        // Stored in a member so that FinishAnimation can cancel it from outside.
        _animation = (animation->*start)();
        co_await _animation;
    } catch (const Engine::Cancelled&) {  // the animation was skipped or destroyed
    } catch (const std::exception&) {
        // The window is put into its final state first. Then the error is thrown again inside
        // Guard, so that it is handled like an error of a hook.
        Guard(" while it was animated. See previous exception.", [&, error = std::current_exception()] {
            (animation->*jumpToEnd)();
            std::rethrow_exception(error);
        });
    }
}

// Hides the window while its first frame is drawn, because its layout and its displays may not be complete yet.
Engine::Task<> BaseWindowController::HideFirstFrame() {
    co_await Engine::Next(Engine::FramePhase::BeforeDrawing);
    float alpha = Group().Alpha();
    if (!IsViewVisible() || alpha == 0) co_return;  // the alpha is already 0 if the window was closed and opened again in this frame
    // For example, an alpha of 1 becomes 0 for this one frame and returns to 1 after it. If the
    // window is hidden meanwhile, the alpha is not restored, so that it doesn't reappear.
    Group().SetAlpha(0);
    co_await Engine::EndOfFrame();
    if (IsViewVisible()) Group().SetAlpha(alpha);
}

Engine::Task<> BaseWindowController::AnimateOpening() {
    // Not awaited, so the animation doesn't wait for the first frame to pass.
    HideFirstFrame();
    Group().SetBlocksRaycasts(true);
    Group().SetShowsLock(false);  // the buttons are disabled during the animation, but shouldn't look disabled
    return Play(&AWindowAnimationController::AnimateOpen, &AWindowAnimationController::SetToOpenedState);
}

Engine::Task<> BaseWindowController::AnimateClosing() {
    return Play(&AWindowAnimationController::AnimateClose, &AWindowAnimationController::SetToClosedState);
}

MayCancel BaseWindowController::FinishAnimation() {
    Group().SetInteractable(false);
    AWindowAnimationController* animation = AnimationController();
    if (!animation) return {};
    Guard(" when its animation was cut short. See previous exception.", [&] { animation->FinishAnimation(); });
    _animation.Cancel();  // stops an animation that is still waiting to start
    return {};
}

void BaseWindowController::OnAnimatedClose() {
    // A closed window must not catch taps if it is kept for reuse. AnimateOpening turns this on
    // again.
    Group().SetBlocksRaycasts(false);
    if (_blurredBackground) _blurredBackground->ReleaseBackground();
}

void BaseWindowController::HideWindowInternal() {
    Guard(ErrorInHide, [&] { HideWindow(); });
    if (_blurredBackground) _blurredBackground->SetEnabled(false);
    // Must be saved before SetVisible(false), which overwrites it. Saved afterwards, it would be
    // false every time, and the window would ignore taps once it is shown again.
    _previousBlocksRaycasts = Group().BlocksRaycasts();
    SetVisible(false);
    Guard(ErrorInHide, [&] { OnHideView(this); });
    UpdateInteractiveState();
}

void BaseWindowController::ShowWindowInternal() {
    SetVisible(true);
    Guard(ErrorInShow, [&] { ShowWindow(); });
    Guard(ErrorInShow, [&] { OnShowView(this); });
    UpdateInteractiveState();
    if (_blurredBackground) _blurredBackground->SetEnabled(true);
}

void BaseWindowController::SetVisible(bool visible) {
    Group().SetAlpha(visible ? 1 : 0);
    // A window that blocked no raycasts before it was hidden doesn't start to do so when it is
    // shown: true && false gives false.
    Group().SetBlocksRaycasts(visible && _previousBlocksRaycasts);
    if (auto* raycaster = GetComponent<Engine::GraphicRaycaster>()) raycaster->SetEnabled(visible);
    if (auto* canvas = GetComponent<Engine::Canvas>()) canvas->SetEnabled(visible);
}

void BaseWindowController::ActivateWindow() {
    GetObject().SetActive(true);
    // The object is activated before this hook and deactivated after OnHideView, so both hooks
    // find it active.
    Guard(ErrorInShow, [&] { OnShowView(this); });
    UpdateInteractiveState();
}

void BaseWindowController::DeactivateWindow() {
    Guard(ErrorInHide, [&] { OnHideView(this); });
    GetObject().SetActive(false);
}

void BaseWindowController::ChangeOcclusionState(bool isOccluded) {
    _isOccluded = isOccluded;
    NotifyOcclusion();
    bool isClosed = State() == WindowState::Undefined || State() == WindowState::Pooled;
    // If the hook causes a nested call, the newest state wins. For example, if this call passes
    // true and the nested one false, _isOccluded is now false and this call stops, so it doesn't
    // hide a window that is uncovered again.
    if (isClosed || _isOccluded != isOccluded) return;  // a listener has closed this window or the one that covers it
    if (_actionOnBeingOccluded == WindowOccludedAction::Hide) isOccluded ? HideWindowInternal() : ShowWindowInternal();
    if (_actionOnBeingOccluded == WindowOccludedAction::Deactivate) isOccluded ? DeactivateWindow() : ActivateWindow();
    NotifyStateChange();
}

// Restores the visibility of a window that closes while another one covers it, because it may be reused.
void BaseWindowController::ClearOcclusion() {
    // Does nothing for a window that isn't covered. Otherwise only the visibility is restored,
    // without OnShowView, because the window is closing.
    if (!std::exchange(_isOccluded, false)) return;
    NotifyOcclusion();
    if (_actionOnBeingOccluded == WindowOccludedAction::Hide) SetVisible(true);
    if (_actionOnBeingOccluded == WindowOccludedAction::Deactivate) GetObject().SetActive(true);
}

void BaseWindowController::NotifyOcclusion() {
    Guard(" in method 'BaseWindowController.OnWindowOccludedChange'. See previous exception.", [&] { OnWindowOccludedChange(_isOccluded); });
}

void BaseWindowController::SetInteractive(bool interactive) {
    // The wish of the caller is stored separately, so that it outlasts animations and occlusion.
    // After SetInteractive(false) during the opening, the window stays disabled when the animation
    // ends.
    _explicitInteractive = interactive;
    UpdateInteractiveState();
}

void BaseWindowController::UpdateInteractiveState() {
    const AWindowAnimationController* animation = AnimationController();
    // All three conditions must hold, so this has to be called again whenever one of them changes.
    Group().SetInteractable(IsViewVisible() && _explicitInteractive && !(animation && animation->IsAnimating()));
}

}  // namespace Orvo::View
