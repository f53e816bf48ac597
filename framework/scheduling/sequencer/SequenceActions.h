#pragma once

#include "engine/math/Color.h"
#include "engine/tasks/Steps.h"
#include "engine/tween/Tween.h"
#include "framework/scheduling/sequencer/ASequenceAction.h"

namespace Orvo::SequenceActions {

// Calls InvokeAction once, after its delay.
class ADelayedSequenceAction : public ASequenceAction {
public:
    void Update(float parentDeltaTime) override;
    void Complete(bool withCallbacks) override;

protected:
    explicit ADelayedSequenceAction(float delay = 0) { SetDelay(delay); }
    virtual void InvokeAction(bool withCallbacks) = 0;
};

class CallbackSequenceAction : public ADelayedSequenceAction {
public:
    explicit CallbackSequenceAction(Engine::Action<> callback, float delay = 0) : ADelayedSequenceAction(delay), _callback(std::move(callback)) {}
    void Dispose() override;

private:
    void InvokeAction(bool withCallbacks) override;
    Engine::Action<> _callback;
};

// Executes one step of a coroutine per update until it ends.
class ARoutineSequenceAction : public ASequenceAction {
public:
    void Update(float parentDeltaTime) override;
    void Play() override;
    void Complete(bool withCallbacks) override;
    void Kill(bool complete) override;
    bool Reset(float delay, bool completeActiveTween, bool withCallbacks) override;

protected:
    virtual Engine::Steps RoutineMethod() = 0;
    virtual void HandleRoutineStarted() {}
    virtual void HandleRoutineCompleted() {}
    float DeltaTime() const { return _deltaTime; }  // the time since the last step, in seconds

private:
    Engine::Steps _activeRoutine;
    float _deltaTime = 0;
};

// Executes the given coroutine. After Reset, the coroutine continues with its next step.
class RoutineSequenceAction : public ARoutineSequenceAction {
public:
    explicit RoutineSequenceAction(Engine::Steps routine) : _routine(std::move(routine)) {}

private:
    Engine::Steps RoutineMethod() override;
    Engine::Steps _routine;
};

// Waits while the function returns true.
class WaitWhileSequenceAction : public ARoutineSequenceAction {
public:
    explicit WaitWhileSequenceAction(std::function<bool()> keepWaiting) : _keepWaiting(std::move(keepWaiting)) {}

private:
    Engine::Steps RoutineMethod() override;
    std::function<bool()> _keepWaiting;
};

// Waits until IsFinished is set.
class WaitingSequenceAction : public WaitWhileSequenceAction {
public:
    WaitingSequenceAction() : WaitWhileSequenceAction([this] { return !IsFinished; }) {}
    bool IsFinished = false;
};

// Plays a tween that the caller has created.
class FluentSequenceAction : public ASequenceAction {
public:
    explicit FluentSequenceAction(Engine::Tween* tween, float delay = 0);

    void Update(float parentDeltaTime) override;
    void Play() override;
    void Pause() override;
    void Complete(bool withCallbacks) override;
    void Kill(bool complete) override;
    using ASequenceAction::Reset;
    bool Reset(Engine::Tween* tween, float delay, bool completeActiveTween, bool withCallbacks);

protected:
    void DisposeActionOnReset() override;
    void OnTimeScaleChanged() override;
    virtual void HandleTweenCompleted() {}

private:
    void InitTween(Engine::Tween* tween);
    void TweenCompleted();
    Engine::Ref<Engine::Tween> _tween;
};

// Plays a tween that the derived class creates when the action starts.
class CustomFluentSequenceAction : public ASequenceAction {
public:
    void Update(float parentDeltaTime) override;
    void Play() override;
    void Pause() override;
    void Complete(bool withCallbacks) override;
    void Kill(bool complete) override;

protected:
    virtual Engine::Tween* TryGetAnimation() = 0;  // returns null if there is nothing to play
    virtual void HandleActionCompleted() = 0;
    void OnTimeScaleChanged() override;
    float DeltaTime() const { return _deltaTime; }

private:
    bool Start();
    void TweenCompleted();
    Engine::Ref<Engine::Tween> _tween;
    float _deltaTime = 0;
};

// Changes a value from its current state to a target over a duration.
class AFadeSequenceAction : public ASequenceAction {
public:
    void Update(float parentDeltaTime) override;
    void Play() override;
    bool Reset(float delay, bool completeActiveTween, bool withCallbacks) override;

protected:
    explicit AFadeSequenceAction(float duration) : _duration(duration) {}
    void SetAsComplete() override;
    virtual void ReadStartValue() = 0;
    virtual void Show(float progress) = 0;
    virtual void ShowEnd() = 0;

private:
    float _duration;
    float _progress = 0;
};

class FloatTweenSequenceAction : public AFadeSequenceAction {
public:
    FloatTweenSequenceAction(std::function<void(float)> setter, std::function<float()> getter, float targetValue, float duration, Engine::Ease ease)
        : AFadeSequenceAction(duration), TargetValue(targetValue), _ease(ease), _setter(std::move(setter)), _getter(std::move(getter)) {}
    float TargetValue;

private:
    void ReadStartValue() override { _startingValue = _getter(); }
    void Show(float progress) override;
    void ShowEnd() override { _setter(TargetValue); }

    Engine::Ease _ease;
    std::function<void(float)> _setter;
    std::function<float()> _getter;
    float _startingValue = 0;
};

// Fades a graphic linearly to another colour. Can disable it afterwards.
class GraphicColorSequenceAction : public AFadeSequenceAction {
public:
    GraphicColorSequenceAction(Engine::Graphic* graphic, const Engine::Color& targetColor, float duration, bool disableOnComplete = false);

private:
    void ReadStartValue() override;
    void Show(float progress) override;
    void ShowEnd() override;

    Engine::Ref<Engine::Graphic> _graphic;
    Engine::Color _targetColor;
    Engine::Color _startingColor;
    bool _disableOnComplete;
};

}  // namespace Orvo::SequenceActions
