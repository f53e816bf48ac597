#pragma once

#include "engine/callbacks/Action.h"
#include "engine/callbacks/Listeners.h"

namespace Orvo::SequenceActions {

class Sequence;

// A timed action, such as an animation or a callback. The sequencer updates it, or the sequence that contains it. The action starts after its delay
// and is disposed after its end. After a call of Reset it can be used again.
class ASequenceAction : public Engine::Tracked, public std::enable_shared_from_this<ASequenceAction> {
public:
    using Callback = Engine::Action<ASequenceAction&>;
    using Callbacks = Engine::Listeners<Callback>;

    int ID = 0;
    std::string StringID;
    Engine::Ref<Engine::Tracked> ObjectID;
    Callbacks OnPlay, OnPause, OnComplete, OnKill, OnDisposed;

    bool IsPlaying() const { return _isPlaying; }
    bool IsPaused() const { return _isPaused; }
    bool IsCompleted() const { return _isCompleted; }
    bool IsActive() const { return _active; }  // false after it was disposed
    Sequence* ParentSequence() const { return _parentSequence; }

    float Delay() const { return _delay; }
    void SetDelay(float seconds) { _delay = _remainingDelay = seconds; }
    int FrameDelay() const { return _frameDelay; }  // the number of frames to wait after Delay has passed
    void SetFrameDelay(int frames) { _frameDelay = _remainingFrameDelay = frames; }

    // Returns the local time scale, multiplied by those of all sequences that contain this action.
    float TimeScale() const { return _parentTimeScale * _localTimeScale; }
    float LocalTimeScale() const { return _localTimeScale; }
    void SetLocalTimeScale(float scale);

    virtual void Update(float parentDeltaTime) = 0;
    // Updates the action. If it throws, logs the error with the action's IDs and returns false.
    bool TryUpdate(float parentDeltaTime);
    virtual void Play();
    virtual void Pause();
    virtual void Complete(bool withCallbacks);
    virtual void Kill(bool complete);
    virtual void Dispose();
    // Stops the action, so that it can be played again after `delay`. Returns true if it was already disposed. In that case the caller must add it to
    // a sequence again.
    virtual bool Reset(float delay, bool completeActiveTween, bool withCallbacks);

    std::vector<std::string> GetTrackPath() const;
    std::string PrintTrackPath(char divider) const;
    virtual std::string PrintIDs() const;

protected:
    virtual void OnTimeScaleChanged() {}
    virtual void DisposeActionOnReset() {}
    virtual void SetAsComplete();
    // Reduces the remaining delay. Returns true if the action must still wait.
    bool ConsumeDelay(float deltaTime);
    bool HasStarted() const { return _isPlaying || _isPaused || _isCompleted; }
    void ClearCompleted() { _isCompleted = false; }
    void Deactivate() { _active = false; }
    // Keeps the object alive until the end of a function that calls callbacks, because these can make its owner release it. Returns null if
    // it isn't owned by a shared_ptr.
    std::shared_ptr<ASequenceAction> KeepAlive() { return weak_from_this().lock(); }
    void LogInvalidAction() const;

private:
    friend class Sequence;
    void SetParent(Sequence* parent);
    void SetParentTimeScale(float scale);
    void ClearCallbacks();

    bool _isPlaying = false, _isPaused = false, _isCompleted = false, _active = true;
    float _delay = 0, _remainingDelay = 0;
    int _frameDelay = 0, _remainingFrameDelay = 0;
    float _parentTimeScale = 1, _localTimeScale = 1;
    Sequence* _parentSequence = nullptr;
};

using ActionPtr = std::shared_ptr<ASequenceAction>;

}  // namespace Orvo::SequenceActions
