/*
 * Runs a tree of actions: a list that is played in turn or together, and named tracks that are
 * sequences themselves. Update passes scaled time down, and children that have ended are taken out
 * of the lists and disposed; once both lists are empty, the sequence completes. A handler on each
 * child's OnDisposed also takes it out when something else disposes it. Callbacks can change the
 * lists during an update, so the updating loops read the front again, adjust an index or walk a
 * copy.
 */
#include "framework/scheduling/sequencer/Sequence.h"

#include "framework/scheduling/sequencer/SequenceActions.h"

namespace Orvo::SequenceActions {

void ISequenceContainer::Append(Engine::Action<> callback, float delay, std::string_view track) {
    Append(std::make_shared<CallbackSequenceAction>(std::move(callback), delay), track);
}

void ISequenceContainer::Prepend(Engine::Action<> callback, float delay, bool afterPlayingAction, std::string_view track) {
    Prepend(std::make_shared<CallbackSequenceAction>(std::move(callback), delay), track, afterPlayingAction);
}

// The first match in the order of FindAction wins. An action's ID is 0 until it is set, so
// searching for 0 finds the first action without an ID of its own.
ActionPtr ISequenceContainer::GetSequenceAction(int id, bool recursive) const {
    return FindAction([=](const ASequenceAction& action) { return action.ID == id; }, recursive);
}
ActionPtr ISequenceContainer::GetSequenceAction(std::string_view stringID, bool recursive) const {
    return FindAction([=](const ASequenceAction& action) { return action.StringID == stringID; }, recursive);
}
ActionPtr ISequenceContainer::GetSequenceAction(const Engine::Tracked& objectID, bool recursive) const {
    return FindAction([&](const ASequenceAction& action) { return action.ObjectID == &objectID; }, recursive);
}

Sequence& Sequence::EnsureTrack(std::string_view name) {
    if (Sequence* existing = GetTrackSequence(name)) return *existing;
    Track track = std::make_shared<Sequence>();
    // The name is the key for later lookups, and DisposeSection uses it to find the track again.
    track->StringID = name;
    track->OnDisposed.Add({this, &Sequence::DisposeSection});
    track->SetParent(this);
    _tracks.push_back(track);
    return *track;
}

Sequence* Sequence::GetTrackSequence(std::string_view track) const {
    auto found = std::find_if(_tracks.begin(), _tracks.end(), [&](const Track& candidate) { return candidate->StringID == track; });
    return found == _tracks.end() ? nullptr : found->get();
}

// Splits off the first name of a path: "x.y.z" gives "x" and "y.z", and "x" gives "x" and "". The
// limits to size() are needed because find returns npos without a separator, and substr throws for
// a start beyond the end.
static std::pair<std::string_view, std::string_view> SplitTrack(std::string_view track) {
    std::size_t end = std::min(track.find(Sequence::SEPARATOR), track.size());
    return {track.substr(0, end), track.substr(std::min(end + 1, track.size()))};
}

void Sequence::Append(const std::vector<ActionPtr>& actions, std::string_view track) {
    // Lets a completed sequence continue: its next Update finds it neither playing nor completed
    // and calls Play again. The recursion does this for each sequence along the path.
    ClearCompleted();
    if (track.empty()) return Insert(_actions.size(), actions);
    auto [name, rest] = SplitTrack(track);
    EnsureTrack(name).Append(actions, rest);
}

void Sequence::Prepend(const std::vector<ActionPtr>& actions, std::string_view track, bool afterPlayingAction) {
    ClearCompleted();
    // Index 1 leaves the playing action in front. With index 0 the new actions go first, and the
    // old front keeps its playing flag while it waits in the list.
    if (track.empty()) return Insert(afterPlayingAction && !_actions.empty() && _actions.front()->IsPlaying() ? 1 : 0, actions);
    auto [name, rest] = SplitTrack(track);
    EnsureTrack(name).Prepend(actions, rest, afterPlayingAction);
}

// The index must not exceed the size of the list. The actions keep their given order and aren't
// played here; they start in a later update or with Play.
void Sequence::Insert(std::size_t index, const std::vector<ActionPtr>& actions) {
    for (const ActionPtr& action : actions) {
        action->OnDisposed.Add({this, &Sequence::DisposeAction});
        action->SetParent(this);
    }
    _actions.insert(_actions.begin() + static_cast<std::ptrdiff_t>(index), actions.begin(), actions.end());
}

// Searches depth first: an action is tested before its contents, and tracks come after all
// actions. Tracks are searched even if recursive is false, but a track itself is never passed to
// the test.
ActionPtr Sequence::FindAction(const Test& test, bool recursive) const {
    for (const ActionPtr& action : _actions) {
        if (test(*action)) return action;
        auto* nested = recursive ? Engine::As<Sequence>(action.get()) : nullptr;
        if (ActionPtr found = nested ? nested->FindAction(test, true) : nullptr) return found;
    }
    for (const Track& track : _tracks) {
        if (ActionPtr found = track->FindAction(test, recursive)) return found;
    }
    return nullptr;
}

bool Sequence::RemoveAction(ASequenceAction& action, bool recursive) {
    auto found = std::find_if(_actions.begin(), _actions.end(), [&](const ActionPtr& candidate) { return candidate.get() == &action; });
    if (found != _actions.end()) {
        // Without this, a later Dispose of the action would call back into this sequence, which no
        // longer holds it.
        action.OnDisposed.Remove(Callback(this, &Sequence::DisposeAction));
        // Keeps UpdateTogether from skipping an action. If the second of three actions is removed
        // during its own update, the index goes from 2 back to 1, where the third one now is.
        if (static_cast<std::size_t>(found - _actions.begin()) < _currentUpdateIndex) --_currentUpdateIndex;
        _actions.erase(found);
        return true;
    }
    for (const ActionPtr& child : _actions) {
        auto* nested = recursive ? Engine::As<Sequence>(child.get()) : nullptr;
        if (nested && nested->RemoveAction(action, true)) return true;
    }
    return std::any_of(_tracks.begin(), _tracks.end(), [&](const Track& track) { return track->RemoveAction(action, recursive); });
}

bool Sequence::RemoveTrack(std::string_view track) {
    auto found = std::find_if(_tracks.begin(), _tracks.end(), [&](const Track& candidate) { return candidate->StringID == track; });
    if (track.empty() || found == _tracks.end()) return false;
    // Holds the track beyond the erase, so that it can still be disposed below.
    Track removed = std::move(*found);
    _tracks.erase(found);
    removed->OnDisposed.Remove(Callback(this, &Sequence::DisposeSection));
    if (removed->IsActive()) removed->Dispose();
    return true;
}

std::vector<ActionPtr> Sequence::Children() const {
    std::vector<ActionPtr> children = _actions;
    children.insert(children.end(), _tracks.begin(), _tracks.end());
    return children;
}

void Sequence::CompleteOnlyPlayingSequences() {
    ActionPtr alive = KeepAlive();
    if (!IsPlaying() || IsPaused() || IsCompleted()) return;
    std::vector<ActionPtr> playing;
    for (const ActionPtr& action : _actions) {
        if (action->IsPlaying()) playing.push_back(action);
    }
    // In turn, several actions can be playing if some were prepended before a playing one. Only
    // the first in the list counts then, so this must happen before the order is reversed.
    if (!_runActionsInParallel && playing.size() > 1) playing.resize(1);
    std::reverse(playing.begin(), playing.end());
    for (const Track& track : _tracks) {
        if (track->IsPlaying()) playing.push_back(track);
    }
    for (const ActionPtr& action : playing) action->Complete(true);
}

void Sequence::Update(float parentDeltaTime) {
    if (IsPaused() || IsCompleted()) return;
    float deltaTime = parentDeltaTime * LocalTimeScale();
    if (ConsumeDelay(deltaTime)) return;
    if (!IsPlaying()) {
        Play();
        TryUpdate(0);  // so that actions without duration are executed immediately
        return;
    }
    _runActionsInParallel ? UpdateTogether(deltaTime) : UpdateInTurn(deltaTime);
    UpdateTracks(deltaTime);
    // A callback of a child may have paused or completed this sequence meanwhile, so the flag is
    // checked again.
    if (!HasActions() && IsPlaying()) SetAsComplete();
}

// Continues until an action is left unfinished, so several short ones can end in one update. Each
// gets the full time: if the first needs only 0.02 of 0.1 seconds, the next still receives 0.1,
// not 0.08.
void Sequence::UpdateInTurn(float deltaTime) {
    while (!_actions.empty()) {
        ActionPtr first = _actions.front();
        if (first->IsActive()) {
            if (!first->IsCompleted()) first->TryUpdate(deltaTime);
            if (first->IsActive() && !first->IsCompleted()) return;
        }
        RemoveAction(*first, false);
        if (first->IsActive()) first->Dispose();
    }
}

void Sequence::UpdateTogether(float deltaTime) {
    // The index is incremented first. RemoveAction decrements it if an earlier action is removed.
    for (_currentUpdateIndex = 0; _currentUpdateIndex < _actions.size();) {
        ActionPtr action = _actions[_currentUpdateIndex++];
        if (action->IsActive() && !action->IsCompleted()) action->TryUpdate(deltaTime);
        if (action->IsActive() && !action->IsCompleted()) continue;
        RemoveAction(*action, false);
        if (action->IsActive()) action->Dispose();
    }
    // Outside the loop the index must be 0, so that RemoveAction has no position below it and
    // leaves it alone.
    _currentUpdateIndex = 0;
}

void Sequence::UpdateTracks(float deltaTime) {
    if (_tracks.empty()) return;
    // The copy is needed because RemoveTrack erases from the list. Tracks added by callbacks wait
    // for the next update.
    for (const Track& track : std::vector<Track>(_tracks)) {
        if (track->IsActive() && !track->IsCompleted()) track->TryUpdate(deltaTime);
        if (!track->IsActive() || track->IsCompleted()) RemoveTrack(track->StringID);
    }
}

void Sequence::Play() {
    ActionPtr alive = KeepAlive();
    ASequenceAction::Play();
    // Only the front action is started here, even in parallel mode; the others start in their own
    // Update. The temporary pointer keeps it alive if a callback removes it from the list.
    if (!_actions.empty()) ActionPtr(_actions.front())->Play();
    for (const Track& track : std::vector<Track>(_tracks)) track->Play();
}

void Sequence::Pause() {
    ActionPtr alive = KeepAlive();
    ASequenceAction::Pause();
    if (!_actions.empty()) ActionPtr(_actions.front())->Pause();
    for (const Track& track : std::vector<Track>(_tracks)) track->Pause();
}

void Sequence::Complete(bool withCallbacks) {
    ActionPtr alive = KeepAlive();
    for (const ActionPtr& child : Children()) child->Complete(withCallbacks);
    // For a playing sequence, an update without time removes the completed children and then
    // completes the sequence itself, unless callbacks have added new actions.
    TryUpdate(0);
}

void Sequence::Kill(bool complete) {
    ActionPtr alive = KeepAlive();
    for (const ActionPtr& child : Children()) {
        // Killing one child can dispose another through callbacks, and Kill would log a warning
        // for that one.
        if (child->IsActive()) child->Kill(complete);
    }
    ASequenceAction::Kill(complete);
}

// Each child passes its own product on in turn. With 2 here and 0.5 in a nested sequence, the
// actions inside that get a parent scale of 1.
void Sequence::OnTimeScaleChanged() {
    for (const ActionPtr& child : Children()) child->SetParentTimeScale(TimeScale());
}

}  // namespace Orvo::SequenceActions
