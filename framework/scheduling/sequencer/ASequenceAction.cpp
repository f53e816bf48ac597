/*
 * Keeps the state common to the sequencer's actions: the playing, paused and completed flags, the
 * delay countdowns, the time scales and the callback lists. Derived classes call ConsumeDelay in
 * Update until it returns false, then Play, and finally SetAsComplete. SetAsComplete leaves an
 * action active; Dispose then cuts it off from its parent and its listeners, and Reset makes it
 * usable again.
 */
#include "framework/scheduling/sequencer/ASequenceAction.h"

#include "engine/Log.h"
#include "engine/objects/Names.h"
#include "framework/scheduling/sequencer/Sequence.h"

namespace Orvo::SequenceActions {

void ASequenceAction::LogInvalidAction() const {
    Engine::Log::Warning(fmt::format("[{}] This Tween has been killed and is now invalid", Engine::ShortName(typeid(*this))), this);
}

void ASequenceAction::SetLocalTimeScale(float scale) {
    _localTimeScale = scale;
    OnTimeScaleChanged();
}

void ASequenceAction::SetParentTimeScale(float scale) {
    _parentTimeScale = scale;
    OnTimeScaleChanged();
}

void ASequenceAction::SetParent(Sequence* parent) {
    _parentSequence = parent;
    SetParentTimeScale(parent->TimeScale());
}

bool ASequenceAction::TryUpdate(float parentDeltaTime) {
    // Update can run callbacks that drop the last owner, and the handler below still needs the
    // object for its type and IDs.
    ActionPtr alive = KeepAlive();
    try {
        Update(parentDeltaTime);
        return true;
    } catch (const std::exception&) {
        Engine::Log::Error(fmt::format("[{}] Unhandled exception caught! See exception below. Sequence Action IDs: {}",
                                       Engine::ShortName(typeid(*this)), PrintIDs()));
        Engine::Log::Exception(std::current_exception());
        // The flags aren't changed here, so a sequence updates the failed action again next time
        // unless it has ended.
        return false;
    }
}

// Counts seconds first, then frames. The call that uses up the rest still returns true and the
// excess is lost: a delay of 0.5 with steps of 0.3 goes to 0.2, then to -0.1, and only the third
// call returns false.
bool ASequenceAction::ConsumeDelay(float deltaTime) {
    if (_remainingDelay > 0) return _remainingDelay -= deltaTime, true;
    if (_remainingFrameDelay > 0) return --_remainingFrameDelay, true;
    return false;
}

void ASequenceAction::Play() {
    if (!_active) LogInvalidAction();
    _isPaused = false;
    if (_isCompleted) return;
    _isPlaying = true;
    OnPlay.Call(*this);
}

void ASequenceAction::Pause() {
    if (!_active) LogInvalidAction();
    _isPlaying = false;
    _isPaused = true;
    OnPause.Call(*this);
}

void ASequenceAction::Complete(bool) {
    if (!_active) LogInvalidAction();
    if (!_isCompleted) SetAsComplete();
}

void ASequenceAction::SetAsComplete() {
    _isPlaying = _isPaused = false;
    // Set before the callbacks run, so a listener that calls Complete again has no effect.
    _isCompleted = true;
    OnComplete.Call(*this);
}

void ASequenceAction::Kill(bool complete) {
    if (!_active) return LogInvalidAction();
    ActionPtr alive = KeepAlive();
    _isPlaying = _isPaused = false;
    OnKill.Call(*this);
    if (complete) Complete(true);
    Dispose();
}

void ASequenceAction::Dispose() {
    ActionPtr alive = KeepAlive();
    // Must come before ClearCallbacks, because the handler by which the parent removes this action
    // from its list is one of these listeners.
    OnDisposed.Call(*this);
    _parentSequence = nullptr;
    ObjectID = nullptr;
    _active = false;
    ClearCallbacks();
    SetDelay(0);
    SetFrameDelay(0);
    _parentTimeScale = _localTimeScale = 1;
}

bool ASequenceAction::Reset(float delay, bool completeActiveTween, bool withCallbacks) {
    ActionPtr alive = KeepAlive();
    bool wasActive = _active;
    // An action that is still running is completed if the caller wants that. One that has
    // completed, or should just stop, only releases its resources.
    if (wasActive) _isCompleted || !completeActiveTween ? DisposeActionOnReset() : Complete(withCallbacks);
    ClearCallbacks();
    _isPlaying = _isPaused = _isCompleted = false;
    _active = true;
    SetDelay(delay);
    _remainingFrameDelay = _frameDelay;
    return !wasActive;
}

void ASequenceAction::ClearCallbacks() {
    for (Callbacks* callbacks : {&OnPlay, &OnPause, &OnComplete, &OnKill, &OnDisposed}) callbacks->Clear();
}

std::vector<std::string> ASequenceAction::GetTrackPath() const {
    std::vector<std::string> path = _parentSequence ? _parentSequence->GetTrackPath() : std::vector<std::string>();
    path.push_back(StringID.empty() ? "[" + Engine::ShortName(typeid(*this)) + "]" : StringID);
    return path;
}

// The temporary divider string lives until the whole expression ends, which is long enough for
// fmt::join to refer to it.
std::string ASequenceAction::PrintTrackPath(char divider) const { return fmt::format("{}", fmt::join(GetTrackPath(), std::string(1, divider))); }

std::string ASequenceAction::PrintIDs() const {
    const Engine::Tracked* object = ObjectID.Get();
    return fmt::format("ID:{}, S_ID:{}, O_ID:{}", ID, StringID, object ? Engine::ShortName(typeid(*object)) : "null");
}

}  // namespace Orvo::SequenceActions
