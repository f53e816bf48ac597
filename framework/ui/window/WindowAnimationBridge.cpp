/*
 * Moves an animator between its open and closed idle states, and keeps the state of the segment in
 * step. Animate sets the open parameter and waits until an animation event or FinishAnimation
 * changes the state, or until the animator is found in the idle state.
 */
#include "framework/ui/window/WindowAnimationBridge.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::View {

void WindowAnimationBridge::Describe(Engine::TypeBuilder<WindowAnimationBridge>& type) {
    type.Field<&WindowAnimationBridge::_animator>().Needed();
    type.Fields<&WindowAnimationBridge::_skipAnimation, &WindowAnimationBridge::_animatorOpenParam, &WindowAnimationBridge::_animatorSkipParameter>();
}

namespace {

constexpr std::string_view IdleState(bool open) { return open ? "OpenIdle" : "ClosedIdle"; }
constexpr WindowAnimationState During(bool open) { return open ? WindowAnimationState::Opening : WindowAnimationState::Closing; }
constexpr WindowAnimationState After(bool open) { return open ? WindowAnimationState::Opened : WindowAnimationState::Closed; }

}  // namespace

void WindowAnimationBridge::SetTo(bool open) {
    if (!_animator) return;
    // The parameter has to match the state that is played, or the animator could leave it again
    // through a transition.
    _animator->SetBool(_animatorOpenParam, open);
    _animator->Play(IdleState(open));
    SetState(After(open));
}

bool WindowAnimationBridge::CanAnimate() const { return _animator && _animator->IsEnabled() && _animator->HasParameter(_animatorOpenParam); }

// Also checks the state of the animator, because it sends no event if it skips the clip or is destroyed.
bool WindowAnimationBridge::HasReachedIdleState(bool open) const {
    // An animator that can't animate counts as finished, so that Animate doesn't wait forever.
    return !CanAnimate() || (_animator->CurrentState() == IdleState(open) && !_animator->IsInTransition());
}

Engine::Task<bool> WindowAnimationBridge::Animate(bool open) {
    // A segment starts as Opened, so it must be set to closed before its first opening animation,
    // or the call is refused with false.
    if (IsAnimating() || AnimationState() == After(open)) {
        std::string_view reason = IsAnimating() ? "being animated" : open ? "open" : "closed";
        Debug::LogWarning(fmt::format("In Begin{}Animation(): Window is already {}!", open ? "Open" : "Close", reason), this);
        co_return false;
    }
    if (CanAnimate()) {
        // Set before the animator starts, because OnAnimationEvent ignores events while the state
        // isn't a moving one.
        SetState(During(open));
        if (_animator->HasParameter(_animatorSkipParameter)) _animator->SetBool(_animatorSkipParameter, _skipAnimation);
        _animator->SetBool(_animatorOpenParam, open);
        co_await Engine::Until([this, open] { return AnimationState() != During(open) || HasReachedIdleState(open); });
        // An event or FinishAnimation has already set the state, and a new animation may have
        // started since, so it must not be overwritten.
        if (AnimationState() != During(open)) co_return true;
    }
    // Also reached without a wait if the animator can't be used. The window then changes at once.
    SetState(After(open));
    co_return true;
}

void WindowAnimationBridge::FinishAnimation() {
    if (IsAnimating()) SetTo(AnimationState() == WindowAnimationState::Opening);
}

void WindowAnimationBridge::OnAnimationEvent(std::string_view name) {
    if (!IsAnimating()) return;
    bool open = AnimationState() == WindowAnimationState::Opening;
    // Only the event for the current direction counts. A late close event during opening is
    // ignored.
    if (name == (open ? "OnOpenAnimationFinished" : "OnCloseAnimationFinished")) SetState(After(open));
}

}  // namespace Orvo::View
