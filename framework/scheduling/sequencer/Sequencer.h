#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"
#include "framework/core/game/IUpdateHandler.h"
#include "framework/scheduling/sequencer/Sequence.h"

namespace Orvo::SequenceActions {

// Plays a main sequence and independent single actions. Uses the scaled game time.
class Sequencer : public Engine::Tracked, public ISequenceContainer, public Core::IUpdateHandler {
public:
    ~Sequencer() override { Dispose(); }

    Sequence& MainSequence() const { return *_mainSequence; }
    bool IsPlaying() const { return _mainSequence->IsPlaying() || _mainSequence->HasActions(); }
    bool IsPaused() const { return _mainSequence->IsPaused(); }
    bool IsCompleted() const { return _mainSequence->IsCompleted(); }
    float TimeScale() const { return _mainSequence->LocalTimeScale(); }
    void SetTimeScale(float scale) { _mainSequence->SetLocalTimeScale(scale); }

    using ISequenceContainer::Append;
    using ISequenceContainer::Prepend;
    void Append(const std::vector<ActionPtr>& actions, std::string_view track = "") override { _mainSequence->Append(actions, track); }
    void Prepend(const std::vector<ActionPtr>& actions, std::string_view track = "", bool afterPlayingAction = true) override {
        _mainSequence->Prepend(actions, track, afterPlayingAction);
    }
    Sequence* GetTrackSequence(std::string_view track) const override { return _mainSequence->GetTrackSequence(track); }
    ActionPtr FindAction(const Test& test, bool recursive) const override { return _mainSequence->FindAction(test, recursive); }

    void AddSingleImmediate(ActionPtr action) { _immediateActions.push_back(std::move(action)); }
    void RemoveSingleImmediate(const ASequenceAction& action);

    void Pause(bool pause);
    void Dispose();
    void OnUpdate() override;

private:
    std::shared_ptr<Sequence> _mainSequence = std::make_shared<Sequence>();
    std::vector<ActionPtr> _immediateActions;
};

// The sequencer that all features share. It is registered as a service of this type.
class IGlobalSequencer : public Sequencer, public virtual Core::IService {};
class GlobalSequencer : public IGlobalSequencer {};

// Waits until a track has been played. If `track` is empty, waits until the whole main sequence has been played.
Engine::Task<> WaitForSequenceEnd(Engine::Ref<Sequencer> sequencer, std::string track = "");

}  // namespace Orvo::SequenceActions
