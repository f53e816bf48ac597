/*
 * Combines weighted requirements into one unlocked state and announces its changes. Each
 * notification from a requirement leads to UpdateState, which evaluates all of them again and
 * compares the result with the previous state. The persistent variant skips this if its saved
 * state is already unlocked.
 */
#include "framework/stats/unlockables/BaseUnlocker.h"

#include <algorithm>

#include "engine/types/Type.h"

namespace Orvo::Unlockables {

void BaseUnlocker::Initialize() {
    for (const auto& [requirement, weight] : _unlockRequirements) {
        if (requirement) requirement->AddFollower({this, &BaseUnlocker::UpdateState}, _followed);
    }
    // Adding a follower doesn't report the current state, so it is evaluated once here.
    UpdateState();
}

void BaseUnlocker::Terminate() {
    _followed.End();
    // Resets without a signal. If the requirements are met at the next Initialize, the unlock is
    // announced again.
    _state = {};
}

void BaseUnlocker::UpdateState() {
    Engine::ObjectId self = Id();  // because a listener may destroy the unlocker
    RequirementState old = std::exchange(_state, Evaluate());
    if (_state.progress != old.progress) _unlockProgressChangedSignal.Dispatch();
    if (self.HasEnded() || _state.isMet == old.isMet) return;
    OnUnlockedStateChanged();
    if (!self.HasEnded() && _state.isMet) OnNewlyUnlocked();
}

RequirementState BaseUnlocker::Evaluate() const {
    bool areAllMet = true;
    float progress = 0, weights = 0;
    for (const auto& [requirement, weight] : _unlockRequirements) {
        if (!requirement) continue;
        RequirementState state = requirement->EvaluateState();
        areAllMet &= state.isMet;
        progress += weight * std::clamp(state.progress, 0.f, 1.f);
        weights += weight;
    }
    // Weights 1 and 3 with progress 1 and 0.5 give 2.5 / 4 = 0.625. Without requirements, the
    // unlocker counts as met with progress 1.
    return {areAllMet, weights > 0 ? progress / weights : RequirementState::Of(areAllMet).progress};
}

void APersistentUnlocker::Initialize() {
    if (!GetSavedState()) return BaseUnlocker::Initialize();
    SetUnlocked();
    // Only this signal is sent, because restoring a saved unlock isn't a new one.
    UnlockedStateChangedSignal().Dispatch();
}

void APersistentUnlocker::OnUnlockedStateChanged() {
    // Saved before the signal, so that listeners already find the stored state.
    SetSavedState(true);
    BaseUnlocker::OnUnlockedStateChanged();
}

void APersistentUnlocker::OnNewlyUnlocked() {
    Engine::ObjectId self = Id();
    BaseUnlocker::OnNewlyUnlocked();
    if (!self.HasEnded()) _followed.End();
}

void WeightedRequirementEntry::Describe(Engine::TypeBuilder<WeightedRequirementEntry>& type) {
    type.Field<&WeightedRequirementEntry::Requirement>();
    type.Field("weight", &WeightedRequirementEntry::ProgressWeight).FormerName("progressWeight");
}

void BaseUnlocker::Describe(Engine::TypeBuilder<BaseUnlocker>& type) {
    type.Field("requirements", &BaseUnlocker::_unlockRequirements).FormerName("unlockRequirements");
}

}  // namespace Orvo::Unlockables
