#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/ui/Fwd.h"
#include "liveops/seasons/SeasonFilters.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Entities::Seasonality {

// Unlocks the challenges for the player permanently, and chooses when the first challenge starts.
class ChallengesManager : public Orvo::Loader::ALoadableServiceManager<ChallengesManager> {
public:
    static void Describe(Engine::TypeBuilder<ChallengesManager>& type);
    bool IsUnlocked() const;
    Engine::Signal<>& OnUnlockedSignal() { return _onUnlocked; }
    Orvo::View::WindowDefinition* ChallengeWindow() const { return _challengeWindow.Get(); }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    void TryUnlock();

    Engine::Ref<Orvo::Saving::PersistentDateTimeVariable> _challengeStartVariable;
    Engine::Ref<Orvo::Saving::PersistentBoolVariable> _challengeUnlockedVariable;
    Orvo::DataStructures::UTimeSpan _minimalOffsetAfterUnlocking;
    Orvo::DataStructures::UTimeSpan _maximalOffsetAfterUnlocking;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _challengeUnlockRequirement;
    Engine::Ref<Orvo::View::WindowDefinition> _challengeWindow;
    Engine::Signal<> _onUnlocked;
};

// True if the challenge is running and unlocked.
class ChallengeActiveRequirement : public Orvo::Seasonality::SeasonModuleActiveRequirement {
public:
    static void Describe(Engine::TypeBuilder<ChallengeActiveRequirement>& type);

protected:
    bool Counts(const Orvo::Seasonality::UniqueSeasonModule& module) const override;
};

// Compares the highest stage that the player has reached in the challenge of a season with a number that designers set.
class CheckpointChallengeMaxReachedStageCondition : public Orvo::Conditions::AComparingCondition<int> {
public:
    static void Describe(Engine::TypeBuilder<CheckpointChallengeMaxReachedStageCondition>& type);

protected:
    std::optional<int> TryGetValue() const override;
    int ActivationValue() const override { return _maxReachedStageIndex; }

private:
    Engine::Ref<Orvo::Seasonality::SeasonDefinition> _seasonDefinition;
    Orvo::Seasonality::SeasonState _requiredSeasonState = Orvo::Seasonality::SeasonState::InProgress;  // the state in which the season must be
    int _maxReachedStageIndex = 0;
};

}  // namespace Entities::Seasonality
