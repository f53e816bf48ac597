/*
 * Provides the actions that a sequence can hold: single calls, coroutines that advance one step
 * per update, engine tweens, and fades calculated in Update. Delays and steps use LocalTimeScale,
 * because the parent has already scaled the time it passes down. Tweens aren't driven by Update,
 * which only starts them, so they receive the full TimeScale, and their end comes back through
 * TweenCompleted. Many methods hold KeepAlive, since a callback can make the sequence release the
 * action while it still runs.
 */
#include "framework/scheduling/sequencer/SequenceActions.h"

#include "engine/Log.h"
#include "engine/tween/Animate.h"
#include "engine/ui/Graphic.h"

namespace Orvo::SequenceActions {

void ADelayedSequenceAction::Update(float parentDeltaTime) {
    // Comes before the check for a start, so the delay is also waited for if the sequence has
    // already called Play on its front action.
    if (ConsumeDelay(parentDeltaTime * LocalTimeScale())) return;
    if (!HasStarted()) Play();
    InvokeAction(true);
    SetAsComplete();
}

// Skips any remaining delay. If withCallbacks is false, the derived class is told so, but
// listeners of OnComplete are still called.
void ADelayedSequenceAction::Complete(bool withCallbacks) {
    ActionPtr alive = KeepAlive();
    if (!IsActive()) LogInvalidAction();
    if (IsCompleted()) return;
    InvokeAction(withCallbacks);
    SetAsComplete();
}

void CallbackSequenceAction::InvokeAction(bool withCallbacks) {
    if (withCallbacks) Engine::Guarded("The callback of " + PrintIDs(), _callback);  // an exception doesn't keep the action from completing
}

void CallbackSequenceAction::Dispose() {
    // A disposed action that is still referenced somewhere shouldn't hold on to what the callback
    // has captured.
    _callback = nullptr;
    ADelayedSequenceAction::Dispose();
}

void ARoutineSequenceAction::Play() {
    ActionPtr alive = KeepAlive();
    // A routine that still exists belongs to a paused action and continues where it stopped; the
    // start hook isn't called again.
    if (!_activeRoutine) {
        _activeRoutine = RoutineMethod();
        HandleRoutineStarted();
    }
    ASequenceAction::Play();
}

void ARoutineSequenceAction::Update(float parentDeltaTime) {
    _deltaTime = parentDeltaTime * LocalTimeScale();
    if (!IsPlaying()) {
        if (IsPaused() || IsCompleted() || ConsumeDelay(_deltaTime)) return;
        Play();
        // A listener of OnPlay may have paused or completed the action.
        if (!IsPlaying()) return;
    }
    // Moved to a local variable, since a step can complete or reset the action.
    Engine::Steps routine = std::move(_activeRoutine);
    bool isRunning = routine.Advance();
    // Neither flag is set if the step completed, killed or reset the action. The local routine is
    // then dropped instead of being stored again. After a pause it is kept, so that Play can
    // resume it.
    if (!IsPlaying() && !IsPaused()) return;
    if (isRunning) {
        _activeRoutine = std::move(routine);
        return;
    }
    HandleRoutineCompleted();
    SetAsComplete();
}

// Drops the remaining steps without executing them, and HandleRoutineCompleted isn't called. If a
// step calls this, the member is already empty, so the running coroutine isn't destroyed under
// itself.
void ARoutineSequenceAction::Complete(bool) {
    if (IsCompleted()) return;
    _activeRoutine = {};
    ASequenceAction::Complete(false);
}

void ARoutineSequenceAction::Kill(bool complete) {
    if (IsCompleted()) return;
    _activeRoutine = {};
    ASequenceAction::Kill(complete);
}

bool ARoutineSequenceAction::Reset(float delay, bool completeActiveTween, bool withCallbacks) {
    ActionPtr alive = KeepAlive();
    bool wasInactive = ASequenceAction::Reset(delay, completeActiveTween, withCallbacks);
    // Otherwise the next Play would continue the old routine instead of calling RoutineMethod
    // again.
    _activeRoutine = {};
    return wasInactive;
}

// The position is kept in the member, not in this wrapper, so dropping the wrapper loses no
// progress.
Engine::Steps RoutineSequenceAction::RoutineMethod() {
    while (_routine.Advance()) co_await Engine::NextStep();
}

// The condition is tested before the first wait, so the action ends in its first update if there
// is nothing to wait for.
Engine::Steps WaitWhileSequenceAction::RoutineMethod() {
    while (_keepWaiting()) co_await Engine::NextStep();
}

FluentSequenceAction::FluentSequenceAction(Engine::Tween* tween, float delay) {
    SetDelay(delay);
    InitTween(tween);
}

void FluentSequenceAction::InitTween(Engine::Tween* tween) {
    if (!tween) throw std::invalid_argument("A tween action needs a tween");
    _tween = tween;
    // The tween must stand still until the sequence reaches this action and Play resumes it.
    tween->OnComplete({this, &FluentSequenceAction::TweenCompleted}).Pause();
}

void FluentSequenceAction::Update(float parentDeltaTime) {
    if (!HasStarted() && !ConsumeDelay(parentDeltaTime * LocalTimeScale())) Play();
}

void FluentSequenceAction::Play() {
    ActionPtr alive = KeepAlive();
    if (_tween) {
        _tween->SetTimeScale(TimeScale());
        _tween->Play();
    } else {
        // Without a tween no end would ever be reported. Marked as inactive and completed, the
        // action is dropped by its sequence, and the base Play below returns before it calls
        // OnPlay.
        Deactivate();
        SetAsComplete();
    }
    ASequenceAction::Play();
}

void FluentSequenceAction::Pause() {
    ActionPtr alive = KeepAlive();
    if (_tween) _tween->Pause();
    ASequenceAction::Pause();
}

void FluentSequenceAction::Complete(bool withCallbacks) {
    ActionPtr alive = KeepAlive();
    if (IsCompleted()) return;
    if (_tween) _tween->Complete(withCallbacks);
    _tween = nullptr;
    // Has no effect if completing the tween already led to TweenCompleted; otherwise it marks the
    // action as completed now.
    ASequenceAction::Complete(false);
}

void FluentSequenceAction::Kill(bool complete) {
    ActionPtr alive = KeepAlive();
    if (_tween) {
        // A tween that is killed without completing must not report an end to this action. With
        // complete, the handler stays, so that TweenCompleted can run.
        if (!complete) _tween->RemoveOnComplete({this, &FluentSequenceAction::TweenCompleted});
        _tween->Kill(complete);
    }
    _tween = nullptr;
    ASequenceAction::Kill(complete);
}

bool FluentSequenceAction::Reset(Engine::Tween* tween, float delay, bool completeActiveTween, bool withCallbacks) {
    ActionPtr alive = KeepAlive();
    bool wasInactive = Reset(delay, completeActiveTween, withCallbacks);
    // Must come after the base Reset, which may complete or kill the current tween and would
    // otherwise hit the new one.
    InitTween(tween);
    return wasInactive;
}

void FluentSequenceAction::DisposeActionOnReset() {
    if (!_tween) return;
    _tween->RemoveOnComplete({this, &FluentSequenceAction::TweenCompleted});
    _tween->Kill();
    _tween = nullptr;
}

void FluentSequenceAction::OnTimeScaleChanged() {
    if (_tween) _tween->SetTimeScale(TimeScale());
}

void FluentSequenceAction::TweenCompleted() {
    ActionPtr alive = KeepAlive();
    if (_tween) _tween->RemoveOnComplete({this, &FluentSequenceAction::TweenCompleted});
    // Runs before SetAsComplete, so the derived class has finished its work when the listeners of
    // OnComplete are called.
    HandleTweenCompleted();
    SetAsComplete();
}

void CustomFluentSequenceAction::Update(float parentDeltaTime) {
    _deltaTime = parentDeltaTime * LocalTimeScale();
    if (!ConsumeDelay(_deltaTime) && !HasStarted()) Play();
}

// Creates the tween only now, so it can depend on the state at the start. Without one, the action
// completes at once and false is returned; callers must not use _tween then.
bool CustomFluentSequenceAction::Start() {
    _tween = TryGetAnimation();
    if (!_tween) {
        TweenCompleted();
        return false;
    }
    _tween->SetTimeScale(TimeScale()).OnComplete({this, &CustomFluentSequenceAction::TweenCompleted}).Play();
    return true;
}

void CustomFluentSequenceAction::Play() {
    ActionPtr alive = KeepAlive();
    if (_tween) {
        _tween->Play();
    } else if (!Start()) {
        return;
    }
    ASequenceAction::Play();
}

void CustomFluentSequenceAction::Pause() {
    ActionPtr alive = KeepAlive();
    if (_tween) _tween->Pause();
    ASequenceAction::Pause();
}

void CustomFluentSequenceAction::Complete(bool) {
    ActionPtr alive = KeepAlive();
    if (IsCompleted()) return;
    // An action that hasn't started creates its tween here, just to bring it to its end.
    if (_tween || Start()) {
        // HandleActionCompleted is called directly below, so the tween must not trigger it a
        // second time.
        _tween->RemoveOnComplete({this, &CustomFluentSequenceAction::TweenCompleted});
        _tween->Complete(false);
        HandleActionCompleted();
    }
    ASequenceAction::Complete(false);
}

void CustomFluentSequenceAction::Kill(bool complete) {
    ActionPtr alive = KeepAlive();
    if (IsCompleted()) return;
    if (_tween) _tween->Kill(complete);
    ASequenceAction::Kill(complete);
}

void CustomFluentSequenceAction::OnTimeScaleChanged() {
    if (_tween) _tween->SetTimeScale(TimeScale());
}

void CustomFluentSequenceAction::TweenCompleted() {
    ActionPtr alive = KeepAlive();
    if (_tween) _tween->RemoveOnComplete({this, &CustomFluentSequenceAction::TweenCompleted});
    HandleActionCompleted();
    SetAsComplete();
}

void AFadeSequenceAction::Play() {
    ActionPtr alive = KeepAlive();
    ASequenceAction::Play();
    // Read at the start of playing, not on construction, so that changes made by earlier actions
    // are included.
    ReadStartValue();
}

void AFadeSequenceAction::Update(float parentDeltaTime) {
    float deltaTime = parentDeltaTime * LocalTimeScale();
    if (ConsumeDelay(deltaTime)) return;
    if (!HasStarted()) Play();
    // With a duration of 2, a step of 0.5 adds 0.25. A duration of 0 gives infinity, or NaN if
    // deltaTime is 0 as well; std::min returns its first argument for both, so the fade ends at
    // once. The order of the arguments matters for this.
    _progress = std::min(1.0f, _progress + deltaTime / _duration);
    Show(_progress);
    if (_progress >= 1) SetAsComplete();
}

// Overridden so that Complete also jumps to the exact end value, not only a fade that has run its
// full time.
void AFadeSequenceAction::SetAsComplete() {
    ActionPtr alive = KeepAlive();
    ShowEnd();
    ASequenceAction::SetAsComplete();
}

bool AFadeSequenceAction::Reset(float delay, bool completeActiveTween, bool withCallbacks) {
    _progress = 0;
    return ASequenceAction::Reset(delay, completeActiveTween, withCallbacks);
}

void FloatTweenSequenceAction::Show(float progress) {
    // Easing curves can leave the range from 0 to 1; the clamp cuts off such overshoot. From 10 to
    // 20, a fraction of 0.25 gives 12.5. TargetValue is read each time, so a change during the
    // fade takes effect with the next update.
    float fraction = std::clamp(Engine::Evaluate(_ease, progress), 0.0f, 1.0f);
    _setter(_startingValue + fraction * (TargetValue - _startingValue));
}

GraphicColorSequenceAction::GraphicColorSequenceAction(Engine::Graphic* graphic, const Engine::Color& targetColor, float duration,
                                                       bool disableOnComplete)
    : AFadeSequenceAction(duration), _graphic(graphic), _targetColor(targetColor), _disableOnComplete(disableOnComplete) {}

void GraphicColorSequenceAction::ReadStartValue() {
    // If there is no graphic, the action still runs for its duration but shows nothing.
    if (_graphic) _startingColor = _graphic->GetColor();
}

void GraphicColorSequenceAction::Show(float progress) {
    if (_graphic) _graphic->SetColor(Engine::Between(_startingColor, _targetColor, progress));
}

void GraphicColorSequenceAction::ShowEnd() {
    if (!_graphic) return;
    _graphic->SetColor(_targetColor);
    if (_disableOnComplete) _graphic->SetEnabled(false);
}

}  // namespace Orvo::SequenceActions
