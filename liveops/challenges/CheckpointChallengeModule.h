#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardLadder.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/Fwd.h"
#include "game/level/fight/run/ALevelContext.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/meta/Fwd.h"
#include "liveops/seasons/modules/IModuleWithWindow.h"
#include "liveops/seasons/modules/PersistenceProviderModule.h"

namespace Entities::Seasonality {

using Orvo::Seasonality::SeasonInstance;
using Orvo::Seasonality::SeasonState;

class AChallengeProgressRewardsModule;
class ChallengeEntryCostModule;

// Upper limit for stage numbers in saves and data.
constexpr int MaxStageNumber = 1'000'000;

// Saves the progress of one season.
class ChallengeModuleSaveData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<ChallengeModuleSaveData>& type);
    int CurrentStageIndex() const { return _currentStageIndex; }
    void SetCurrentStageIndex(int index) { Change(_currentStageIndex, index); }
    int LastSeenStageIndex() const { return _lastSeenStageIndex; }
    void SetLastSeenStageIndex(int index) { Change(_lastSeenStageIndex, index); }
    const Orvo::Rewards::Reward& UnpaidFloors() const { return _unpaidFloors; }
    void SetUnpaidFloors(Orvo::Rewards::Reward pay) { Change(_unpaidFloors, std::move(pay)); }

private:
    int _currentStageIndex = 0;
    int _lastSeenStageIndex = 0;
    Orvo::Rewards::Reward _unpaidFloors;
};

// Saves the progress that is kept for the next season.
class CheckpointChallengePersistentEntry : public Orvo::Seasonality::APersistenceProviderEntry {
public:
    static void Describe(Engine::TypeBuilder<CheckpointChallengePersistentEntry>& type);
    void SetChanged() { SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame); }

    int MaxReachedStageIndex = -1;
    int CheckpointStageIndex = 0;
    Orvo::Rewards::RewardLadder Claimed;  // claimed rewards, by the number of the checkpoint; passed checkpoints always count as claimed
    bool InfoSeen = false;
    bool Seen = false;
};

// A series of stages in a season. One attempt plays several of them in a row, and the hero keeps skills and health. Every few stages there is a
// checkpoint with a reward. When the player has claimed all rewards there, later attempts start from the checkpoint.
//
// Other modules of the season define the price, the mutators and the rewards of an attempt; see docs/challenges.md.
class CheckpointChallengeModule : public Orvo::Seasonality::UniqueSeasonModule,
                                  public Orvo::Seasonality::IModuleWithWindow,
                                  public Level::IRunStartingHook,
                                  public Level::IRunLevelClosedHook {
public:
    static void Describe(Engine::TypeBuilder<CheckpointChallengeModule>& type);

    // Designers' settings.
    WorldProgress::StageGroup* StageGroup() const { return _stageGroup.Get(); }
    Level::WorldLevelDifficultyScalingPreset* DifficultyScalingPreset() const { return _difficultyScalingPreset.Get(); }
    int StagesPerAttempt() const { return _stagesPerAttempt; }
    int TowerCountLimit() const { return _towerCountLimit; }
    int CheckpointStageInterval() const { return _checkpointStageInterval; }
    bool HasMaxStageLimit() const { return _maxStageLimit > 0; }
    const Level::LevelSkillChoiceSet& InitialSkillChoices() const { return _initialSkillChoices; }
    const Level::LevelSkillChoiceSet& SubsequentSkillChoices() const { return _subsequentSkillChoices; }
    Level::InGameLevelDefinition* InGameLevelOverride() const { return _inGameLevelOverride.Get(); }
    Orvo::View::WindowDefinition* AfterLevelWindow() const { return _afterLevelWindow.Get(); }
    const Engine::AssetReference<Engine::StageObject>& LevelUiOverride() const { return _levelUiOverride; }
    const Orvo::Rewards::ARewardGenerator* CheckpointRewardGenerator() const { return _checkpointRewardGenerator.Get(); }
    Orvo::Unlockables::IRequirement* UnlockRequirement() const { return _unlockRequirement.get(); }
    std::vector<Engine::Ref<Level::ALevelMutator>> LevelMutators() const;

    // The player's progress. All stage indices count from 0.
    bool IsUnlocked() const { return !_unlockRequirement || _isUnlockRequirementMet; }
    int CurrentStageIndex() const;  // the first stage of the next attempt
    int NextStageIndex() const;     // the first stage of the next attempt after Advance(); equal to CurrentStageIndex() if advancing isn't possible
    int CheckpointStageIndex() const;
    int MaxReachedStageIndex() const;    // -1 before the first attempt
    int IntervalRewardsClaimed() const;  // number of claimed checkpoint rewards, including those of all passed checkpoints
    bool HasReachedMaxStage() const { return HasMaxStageLimit() && CurrentStageIndex() >= _maxStageLimit; }

    // Attempts. The player needs one for each run.
    bool HasAttemptAvailable() const;
    // Returns true if the player can start a run now, or could do so after buying an attempt.
    bool IsPlayActionAvailable() const;
    // Takes an attempt and starts the level. Returns the attempt if the level fails to load. Returns false if no run can be started now.
    bool TryStartRun();
    std::shared_ptr<Level::ALevelContext> GenerateLevelContext();
    // Sets the first stage of the next attempt, between the current checkpoint and the next one. Never reduces MaxReachedStageIndex.
    void TrySetCurrentStage(int index);
    void ForceSetCurrentStage(int index);  // for developers: also sets stages beyond the next checkpoint
    void ResetProgress();
    // Saves the reward that the running attempt has earned so far. Null means that it was paid. If the game ends during the attempt, the reward is
    // sent by letter.
    void SetUnpaidFloors(Orvo::Rewards::Reward pay);

    // Checkpoints. At each of them, the player claims a reward and advances, so that later attempts start there.
    bool IsCheckpointRewardClaimable() const;
    // Returns the context for the reward of the next checkpoint.
    Orvo::Rewards::TieredBundleGeneratorContext CurrentCheckpointRewardGeneratorContext() const;
    bool TryToClaimIntervalReward(Orvo::Rewards::ClaimMetaData metaData = nullptr);
    bool IsAdvanceAvailable() const;
    // Returns true if IsAdvanceAvailable() and the player has claimed all rewards.
    bool CanAdvance() const;
    bool Advance();
    bool AutoAdvance() const { return _autoAdvance; }

    // The part of the progress that the player has already seen.
    int LastSeenStageIndex() const;
    void SetLastSeenStageIndex(int index);
    bool IsNew() const;
    void MarkSeen();
    bool HasInfoWindow() const { return static_cast<bool>(_infoWindow); }
    bool HasSeenInfo() const;
    void OpenInfoWindow();
    void OpenWindow(Engine::Action<Orvo::View::WindowReturnData> onClosed = {});
    std::optional<Window> TryGetWindowWithContext() override;

    void Initialize() override;
    void OnSeasonStarting() override;
    void OnSeasonStateChanged(SeasonState) override { UpdateBadge(); }
    void OnOfflineSeasonEnd() override { SendLeftovers(); }
    void SendLeftovers() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    void OnRunStarting(Level::RunInstance& run) override;
    // Opens the window of the challenge, which shows the new progress.
    Engine::Task<> OnRunLevelClosed(std::shared_ptr<Level::RunInstance> run) override;

private:
    CheckpointChallengePersistentEntry* Entry() const;
    ChallengeModuleSaveData* SaveData() const { return GetOrCreateSaveData<ChallengeModuleSaveData>(); }
    ChallengeEntryCostModule* EntryCost() const;
    AChallengeProgressRewardsModule* ProgressRewards() const;
    int Clamp(int stageIndex) const;
    void RecordStageReached(int index);
    void OnUnlockRequirementChanged();
    void OnProgressRewardsChanged(SeasonInstance*, Orvo::Seasonality::ASeasonModule&) { TryAutoAdvance(); }
    void TryAutoAdvance();
    bool NeedsBadge() const;
    void UpdateBadge();
    void OnRunEnded(const Level::RunEndedEvent& event);

    Engine::Ref<WorldProgress::StageGroup> _stageGroup;                              // the stages of the challenge (floors)
    Engine::Ref<Level::WorldLevelDifficultyScalingPreset> _difficultyScalingPreset;  // how enemies grow with the floor and the hero's power
    int _stagesPerAttempt = 3;                                                       // the number of floors in one attempt
    int _towerCountLimit = 3;                                                        // the maximum number of towers in a battle
    int _checkpointStageInterval = 10;                                               // the number of floors between two checkpoints
    int _maxStageLimit = 0;                                                          // the stage index at which the challenge ends; 0 means no end
    bool _autoAdvance = false;                                                       // continues from a reached checkpoint without asking the player
    Level::LevelSkillChoiceSet _initialSkillChoices{
        {.Trigger = Level::LevelSkillChoiceTrigger::OnBattleStart, .SkillOptionCount = 2, .ChoicesPerRound = 4}};
    // The drafts at the beginning of each floor after the first one.
    Level::LevelSkillChoiceSet _subsequentSkillChoices{{.Trigger = Level::LevelSkillChoiceTrigger::OnBattleStart, .SkillOptionCount = 2}};
    Engine::Ref<Level::InGameLevelDefinition> _inGameLevelOverride;           // the experience for the hero's levels; if null, the stage defines it
    Orvo::Seasonality::PersistenceProviderReference _persistenceProvider;     // stores the progress for longer than one season
    Engine::Ref<Orvo::Rewards::ARewardGenerator> _checkpointRewardGenerator;  // the reward of a checkpoint
    Engine::Ref<Orvo::View::WindowDefinition> _window;                        // the window of the challenge
    Engine::Ref<Orvo::View::WindowDefinition> _infoWindow;                // explains the rules when the player opens the challenge for the first time
    Engine::Ref<Orvo::View::WindowDefinition> _afterLevelWindow;          // replaces the window after a battle; optional
    Engine::AssetReference<Engine::StageObject> _levelUiOverride;         // replaces the interface of the battle; optional
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;  // must be met before the player can start an attempt
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;  // the badge for a new challenge

    // The key under which the window after a lost attempt finds the floor where the next one begins.
    Engine::Ref<Level::AfterLevelDataKey> _nextFloorKey;

    bool _isUnlockRequirementMet = false;
    bool _isAttemptNew = false;  // true from the start of an attempt until its first battle begins
};

// Returns the data that owner keeps for the next season. They are stored by the persistence provider to which reference points, and are created if
// necessary. Returns null if there is no such provider.
template <std::derived_from<Orvo::Seasonality::APersistenceProviderEntry> T>
T* PersistentEntryOf(const Orvo::Seasonality::UniqueSeasonModule& owner, const Orvo::Seasonality::PersistenceProviderReference& reference) {
    auto* provider = reference.TryResolve(owner);
    return provider && owner.ID() ? provider->GetOrCreateEntry<T>(owner.ID()) : nullptr;
}
void WarnWithoutProvider(const Orvo::Seasonality::UniqueSeasonModule& owner, const Orvo::Seasonality::PersistenceProviderReference& reference);

// Rewards for each run of the season's challenge, and an additional reward for a victory.
class ChallengeRunRewardsModule : public Orvo::Seasonality::UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<ChallengeRunRewardsModule>& type);
    const Orvo::Rewards::ARewardGenerator* RunRewardGenerator() const { return _runReward.Get(); }
    const Orvo::Rewards::ARewardGenerator* SuccessfulRunRewardGenerator() const { return _successfulRunReward.Get(); }
    // Creates the context for views that show the rewards before a run.
    std::shared_ptr<const Level::RunRewardContext> BuildRewardContext(Level::RunResultType result) const;

private:
    Engine::Ref<Orvo::Rewards::ARewardGenerator> _runReward;            // the reward for each run
    Engine::Ref<Orvo::Rewards::ARewardGenerator> _successfulRunReward;  // an additional reward for a won run
};

struct ChallengeCheckpointRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    int CheckpointIndex = 0;
    int StageIndex = 0;
    Orvo::Rewards::Reward Reward;
};
// Sent when the first battle of an attempt begins, but not for the free attempt after a victory.
struct ChallengeRunStartedEvent : Orvo::Core::IEvent {
    Engine::Ref<CheckpointChallengeModule> Challenge;
};

}  // namespace Entities::Seasonality
