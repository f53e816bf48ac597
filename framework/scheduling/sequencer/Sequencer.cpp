/*
 * Advances a main sequence and a list of independent actions each frame. OnUpdate moves the main
 * sequence first and then the independent actions, newest first. Since an action can change the
 * list or destroy the sequencer, the loops run over copies and OnUpdate checks after foreign calls
 * whether the object still exists.
 */
#include "framework/scheduling/sequencer/Sequencer.h"

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"

namespace Orvo::SequenceActions {

void Sequencer::RemoveSingleImmediate(const ASequenceAction& action) {
    auto found =
        std::find_if(_immediateActions.begin(), _immediateActions.end(), [&](const ActionPtr& candidate) { return candidate.get() == &action; });
    if (found != _immediateActions.end()) _immediateActions.erase(found);
}

void Sequencer::Pause(bool pause) {
    if (pause == IsPaused()) return;
    std::vector<ActionPtr> immediate = _immediateActions;
    pause ? _mainSequence->Pause() : _mainSequence->Play();
    for (auto action = immediate.rbegin(); action != immediate.rend(); ++action) {
        if (!(*action)->IsCompleted()) pause ? (*action)->Pause() : (*action)->Play();
    }
}

void Sequencer::Dispose() {
    if (_mainSequence->IsActive()) _mainSequence->Dispose();
}

void Sequencer::OnUpdate() {
    Engine::ObjectId self = Id();  // an action may destroy the sequencer
    auto deltaTime = static_cast<float>(Engine::Time::Delta());
    // The temporary shared_ptr keeps the main sequence alive until Update returns, even if an
    // action destroys the sequencer.
    std::shared_ptr(_mainSequence)->Update(deltaTime);
    if (self.HasEnded() || IsPaused()) return;

    std::vector<ActionPtr> immediate = _immediateActions;
    for (auto entry = immediate.rbegin(); entry != immediate.rend(); ++entry) {
        ActionPtr action = *entry;
        if (std::ranges::find(_immediateActions, action) == _immediateActions.end()) continue;  // another action has removed this one in the meantime
        if (!action->IsActive()) return RemoveSingleImmediate(*action);                         // the remaining actions are updated in the next frame
        // These actions are outside the main sequence, so its time scale is applied here: at scale
        // 0.5, a frame of 0.02 s advances them by 0.01 s.
        if (!action->IsCompleted()) action->TryUpdate(deltaTime * TimeScale());
        if (self.HasEnded()) return;
        if (!action->IsCompleted()) continue;
        RemoveSingleImmediate(*action);
        if (action->IsActive()) action->Dispose();
        if (self.HasEnded()) return;
    }
}

Engine::Task<> WaitForSequenceEnd(Engine::Ref<Sequencer> sequencer, std::string track) {
    if (!sequencer) throw std::invalid_argument("ISequencer is null");
    co_await Engine::While([&] {
        if (!sequencer) return false;
        if (track.empty()) return !sequencer->IsCompleted();
        // Looked up again in each frame. A track that doesn't exist counts as finished.
        Sequence* waitedFor = sequencer->GetTrackSequence(track);
        return waitedFor && !waitedFor->IsCompleted();
    });
}

}  // namespace Orvo::SequenceActions
