/*
 * Unlocks the challenges once, when a requirement is met, and draws a random start time for the
 * first one. LoadRoutine() follows the requirement and tries at once; TryUnlock() then stores the
 * result in persistent variables, refreshes the seasons and notifies listeners. The requirement
 * and the condition at the end let other systems ask about the state of a challenge.
 */
#include "liveops/challenges/ChallengesManager.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/challenges/CheckpointChallengeModule.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Seasonality::SeasonalityManager;

// Without a variable, the challenges count as unlocked from the start. TryUnlock() relies on this:
// once it gets past its first check, the variable can't be null.
bool ChallengesManager::IsUnlocked() const { return !_challengeUnlockedVariable || _challengeUnlockedVariable->GetValue(); }

Engine::Task<> ChallengesManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    if (!IsUnlocked() && _challengeUnlockRequirement) _challengeUnlockRequirement->AddFollower({this, &ChallengesManager::TryUnlock});
    // Covers a requirement that is already met while loading, and a missing requirement, which
    // unlocks immediately.
    TryUnlock();
    co_return;
}

void ChallengesManager::TryUnlock() {
    if (IsUnlocked() || (_challengeUnlockRequirement && !_challengeUnlockRequirement->Evaluate())) return;
    // From here on IsUnlocked() is true, so later calls return early and the start time is never
    // drawn a second time.
    _challengeUnlockedVariable->SetValue(true, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    if (_challengeStartVariable) {
        Orvo::TimeSpan minOffset = _minimalOffsetAfterUnlocking, maxOffset = _maximalOffsetAfterUnlocking;
        double fraction = Engine::Random::Value();
        // With offsets of 24 and 72 hours and a fraction of 0.5, the start is 48 hours from now.
        Orvo::DateTime start =
            Orvo::Timer::TimerUtils::UtcNow() + minOffset + std::chrono::duration_cast<Orvo::TimeSpan>((maxOffset - minOffset) * fraction);
        // Rounds down to the full hour, for example from 14:40 to 14:00. The start can thus be
        // almost an hour earlier than the offset says.
        start.ticks = std::chrono::floor<std::chrono::hours>(start.ticks);
        _challengeStartVariable->SetValue(start, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    // Runs after both variables are set, so that the refresh can already see the new values. The
    // signal comes last for the same reason.
    if (auto* seasons = AGame::Service<SeasonalityManager>()) seasons->RefreshSeasons(false);
    _onUnlocked.Dispatch();
}

bool ChallengeActiveRequirement::Counts(const Orvo::Seasonality::UniqueSeasonModule& module) const {
    auto* challenge = Engine::As<const CheckpointChallengeModule>(&module);
    return challenge && challenge->IsUnlocked();
}

// No value means that no season matches. A matching season whose challenge was never played gives
// -1 instead, which is a value that can be compared.
std::optional<int> CheckpointChallengeMaxReachedStageCondition::TryGetValue() const {
    auto* seasons = AGame::Service<SeasonalityManager>();
    auto isRequiredSeason = [this](const SeasonInstance& season) {
        // The predicate also demands the challenge module, so the season it finds can be
        // dereferenced below without another check.
        return season.IsValid() && season.Definition() == _seasonDefinition.Get() && season.Definition()->Enabled() &&
               season.CurrentState() == _requiredSeasonState && season.TryGetModule<CheckpointChallengeModule>();
    };
    SeasonInstance* season = seasons && _seasonDefinition ? seasons->TryGetSeason(isRequiredSeason) : nullptr;
    return season ? std::optional(season->TryGetModule<CheckpointChallengeModule>()->MaxReachedStageIndex()) : std::nullopt;
}

void ChallengesManager::Describe(Engine::TypeBuilder<ChallengesManager>& type) {
    using Self = ChallengesManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_challengeStartVariable, &Self::_challengeUnlockedVariable, &Self::_minimalOffsetAfterUnlocking,
                &Self::_maximalOffsetAfterUnlocking, &Self::_challengeUnlockRequirement>();
    type.Field<&Self::_challengeWindow>().Needed();
}
void ChallengeActiveRequirement::Describe(Engine::TypeBuilder<ChallengeActiveRequirement>& type) {
    type.SaveName("ChallengeActiveRequirement").Base<ABoolRequirement>();
    type.Both<&ChallengeActiveRequirement::_seasonModuleID>().field.Needed();
}
void CheckpointChallengeMaxReachedStageCondition::Describe(Engine::TypeBuilder<CheckpointChallengeMaxReachedStageCondition>& type) {
    type.SaveName("CheckpointChallengeMaxReachedStageCondition").Base<AComparingCondition<int>>();
    type.Both("SeasonDef", &CheckpointChallengeMaxReachedStageCondition::_seasonDefinition);
    type.Field<&CheckpointChallengeMaxReachedStageCondition::_requiredSeasonState>();
    type.Both("maxReachedIndex", &CheckpointChallengeMaxReachedStageCondition::_maxReachedStageIndex);
}

}  // namespace Entities::Seasonality
