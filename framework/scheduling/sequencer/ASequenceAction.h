#pragma once

#include "engine/callbacks/Action.h"
#include "engine/callbacks/Listeners.h"

namespace Orvo::SequenceActions {

class Sequence;

// One timed step of the sequencer. Whoever holds it advances it, it starts itself once its delay is over, and it is
// disposed when it has completed; Reset makes it new again.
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
    bool IsActive() const { return _active; }  // until it is disposed
    Sequence* ParentSequence() const { return _parentSequence; }

    float Delay() const { return _delay; }
    void SetDelay(float seconds) { _delay = _remainingDelay = seconds; }
    int FrameDelay() const { return _frameDelay; }  // counted after the seconds
    void SetFrameDelay(int frames) { _frameDelay = _remainingFrameDelay = frames; }

    // Its own factor, times those of the sequences around it.
    float TimeScale() const { return _parentTimeScale * _localTimeScale; }
    float LocalTimeScale() const { return _localTimeScale; }
    void SetLocalTimeScale(float scale);

    virtual void Update(float parentDeltaTime) = 0;
    // An error is logged with the action's IDs, and the action stays as it is.
    bool TryUpdate(float parentDeltaTime);
    virtual void Play();
    virtual void Pause();
    virtual void Complete(bool withCallbacks);
    virtual void Kill(bool complete);
    virtual void Dispose();
    // True when it was disposed before and must be handed to a holder again.
    virtual bool Reset(float delay, bool completeActiveTween, bool withCallbacks);

    std::vector<std::string> GetTrackPath() const;
    std::string PrintTrackPath(char divider) const;
    virtual std::string PrintIDs() const;

protected:
    virtual void OnTimeScaleChanged() {}
    virtual void DisposeActionOnReset() {}
    virtual void SetAsComplete();
    // True while it must still wait.
    bool ConsumeDelay(float deltaTime);
    bool HasStarted() const { return _isPlaying || _isPaused || _isCompleted; }
    void ClearCompleted() { _isCompleted = false; }
    void Deactivate() { _active = false; }
    // For whoever goes on after a callback, which may have made the holder let go. None for one that nobody shares.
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
