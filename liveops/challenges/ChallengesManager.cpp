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

bool ChallengesManager::IsUnlocked() const { return !_challengeUnlockedVariable || _challengeUnlockedVariable->GetValue(); }

Engine::Task<> ChallengesManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    if (!IsUnlocked() && _challengeUnlockRequirement) _challengeUnlockRequirement->AddFollower({this, &ChallengesManager::TryUnlock});
    TryUnlock();
    co_return;
}

void ChallengesManager::TryUnlock() {
    if (IsUnlocked() || (_challengeUnlockRequirement && !_challengeUnlockRequirement->Evaluate())) return;
    _challengeUnlockedVariable->SetValue(true, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    if (_challengeStartVariable) {
        Orvo::TimeSpan minOffset = _minimalOffsetAfterUnlocking, maxOffset = _maximalOffsetAfterUnlocking;
        double fraction = Engine::Random::Value();
        Orvo::DateTime start =
            Orvo::Timer::TimerUtils::UtcNow() + minOffset + std::chrono::duration_cast<Orvo::TimeSpan>((maxOffset - minOffset) * fraction);
        start.ticks = std::chrono::floor<std::chrono::hours>(start.ticks);
        _challengeStartVariable->SetValue(start, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    if (auto* seasons = AGame::Service<SeasonalityManager>()) seasons->RefreshSeasons(false);
    _onUnlocked.Dispatch();
}

// The requirement

static bool IsActive(const SeasonInstance& season, const Orvo::Seasonality::SeasonModuleID* id) {
    bool isOn = season.CurrentState() == SeasonState::InProgress || season.CurrentState() == SeasonState::Overtime;
    auto* challenge = isOn && season.IsValid() ? season.TryGetModule<CheckpointChallengeModule>(id) : nullptr;
    return challenge && challenge->IsUnlocked();
}

bool ChallengeActiveRequirement::GetValue() const {
    auto* seasons = AGame::Service<SeasonalityManager>();
    return seasons && seasons->TryGetSeason([this](const SeasonInstance& season) { return IsActive(season, _seasonModuleID.Get()); });
}

void ChallengeActiveRequirement::RegisterListeners() {
    WhenService<SeasonalityManager>([this](SeasonalityManager& seasons) {
        _sources.Listen(seasons.SeasonStateChanged, {this, &ChallengeActiveRequirement::OnSeasonStateChanged});
    });
}

// Notifies the listeners of this requirement of each change of the season's state, including its end, so that features that depend on the requirement
// are locked again.
void ChallengeActiveRequirement::OnSeasonStateChanged(SeasonInstance& season, SeasonState) {
    if (season.TryGetModule<CheckpointChallengeModule>(_seasonModuleID.Get())) DispatchStateChanged();
}

std::optional<int> CheckpointChallengeMaxReachedStageCondition::TryGetValue() const {
    auto* seasons = AGame::Service<SeasonalityManager>();
    auto isMeant = [this](const SeasonInstance& season) {
        return season.IsValid() && season.Definition() == _seasonDefinition.Get() && season.Definition()->Enabled() &&
               season.CurrentState() == _requiredSeasonState && season.TryGetModule<CheckpointChallengeModule>();
    };
    SeasonInstance* season = seasons && _seasonDefinition ? seasons->TryGetSeason(isMeant) : nullptr;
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
