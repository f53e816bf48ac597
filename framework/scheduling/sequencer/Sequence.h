#pragma once

#include "framework/scheduling/sequencer/ASequenceAction.h"

namespace Orvo::SequenceActions {

// Base of objects that contain actions and tracks. A track is a sequence with a name that plays at the same time as the other actions. Append and
// Prepend take the path of a track: "x.y" is track y inside track x. The other functions only find tracks directly inside this object, by their name.
class ISequenceContainer {
public:
    using Test = std::function<bool(const ASequenceAction&)>;

    virtual ~ISequenceContainer() = default;
    virtual void Append(const std::vector<ActionPtr>& actions, std::string_view track = "") = 0;
    // Inserts the actions at the beginning. If the first action is already playing and afterPlayingAction is true, inserts them after it.
    virtual void Prepend(const std::vector<ActionPtr>& actions, std::string_view track = "", bool afterPlayingAction = true) = 0;
    virtual Sequence* GetTrackSequence(std::string_view track) const = 0;
    virtual ActionPtr FindAction(const Test& test, bool recursive) const = 0;

    void Append(ActionPtr action, std::string_view track = "") { Append(std::vector{std::move(action)}, track); }
    void Prepend(ActionPtr action, std::string_view track = "", bool afterPlayingAction = true) {
        Prepend(std::vector{std::move(action)}, track, afterPlayingAction);
    }
    void Append(Engine::Action<> callback, float delay = 0, std::string_view track = "");
    void Prepend(Engine::Action<> callback, float delay, bool afterPlayingAction = true, std::string_view track = "");
    bool ContainsTrackSequence(std::string_view track) const { return GetTrackSequence(track); }
    ActionPtr GetSequenceAction(int id, bool recursive = true) const;
    ActionPtr GetSequenceAction(std::string_view stringID, bool recursive = true) const;
    ActionPtr GetSequenceAction(const Engine::Tracked& objectID, bool recursive = true) const;
};

// Plays its actions one after another or in parallel, and its named tracks at the same time. It completes when all have ended, and
// continues when actions are added.
class Sequence : public ASequenceAction, public ISequenceContainer {
public:
    static constexpr char SEPARATOR = '.';

    bool RunActionsInParallel() const { return _runActionsInParallel; }
    void SetRunActionsInParallel(bool parallel) { _runActionsInParallel = parallel; }
    const std::vector<ActionPtr>& Actions() const { return _actions; }
    bool HasActions() const { return !_actions.empty() || !_tracks.empty(); }

    using ISequenceContainer::Append;
    using ISequenceContainer::Prepend;
    void Append(const std::vector<ActionPtr>& actions, std::string_view track = "") override;
    void Prepend(const std::vector<ActionPtr>& actions, std::string_view track = "", bool afterPlayingAction = true) override;
    Sequence* GetTrackSequence(std::string_view track) const override;
    ActionPtr FindAction(const Test& test, bool recursive) const override;

    // Removes the action from this sequence or one of its tracks, without disposing it. If recursive is true, also searches nested sequences. Returns
    // false if the action isn't found.
    bool RemoveAction(ASequenceAction& action, bool recursive);
    bool RemoveTrack(std::string_view track);
    void CompleteOnlyPlayingSequences();

    void Update(float parentDeltaTime) override;
    void Play() override;
    void Pause() override;
    void Complete(bool withCallbacks) override;
    void Kill(bool complete) override;

protected:
    void OnTimeScaleChanged() override;

private:
    using Track = std::shared_ptr<Sequence>;

    Sequence& EnsureTrack(std::string_view name);
    void Insert(std::size_t index, const std::vector<ActionPtr>& actions);
    void UpdateInTurn(float deltaTime);
    void UpdateTogether(float deltaTime);
    void UpdateTracks(float deltaTime);
    void DisposeAction(ASequenceAction& action) { RemoveAction(action, false); }
    void DisposeSection(ASequenceAction& track) { RemoveTrack(track.StringID); }
    std::vector<ActionPtr> Children() const;

    bool _runActionsInParallel = false;
    std::vector<ActionPtr> _actions;
    std::vector<Track> _tracks;
    std::size_t _currentUpdateIndex = 0;
};

}  // namespace Orvo::SequenceActions
