/*
 * Carries one attempt at a challenge through its floors and supplies each floor's stage, rules,
 * looks and rewards. The start stage and the earlier record are copied at construction, and the
 * current stage is the start plus the floor, so progress saved in the challenge during the attempt
 * doesn't shift it. Nearly everything else is asked from the challenge module, which can disappear
 * with its season, so the getters have fallbacks. After a won floor, SaveVictory stores the
 * progress and ProceedToNextFloor moves on, while RecordResult closes the attempt.
 */
#include "liveops/challenges/ChallengeLevelContext.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/run/ALevelMutator.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "game/meta/world/StageInstance.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/modules/SeasonLookModules.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;

// The record has to be copied now, because SaveVictory moves the challenge on during the attempt,
// and RewardContext needs the old value to count new stages.
ChallengeLevelContext::ChallengeLevelContext(CheckpointChallengeModule& challenge)
    : _seasonID(challenge.ParentSeason() ? challenge.ParentSeason()->IDText() : ""), _moduleID(challenge.ID()), _challenge(&challenge),
      _startStageIndex(challenge.CurrentStageIndex()), _maxReachedBefore(challenge.MaxReachedStageIndex()) {}

const ChallengeLevelContext* ChallengeLevelContext::Of(const Level::RunInstance* run) {
    return run ? Engine::As<const ChallengeLevelContext>(&run->LevelContext()) : nullptr;
}

// Finds the challenge again if the seasons were recreated, for example after a save was loaded from the cloud.
CheckpointChallengeModule* ChallengeLevelContext::Challenge() const {
    auto* seasons = _challenge ? nullptr : AGame::Service<Orvo::Seasonality::SeasonalityManager>();
    if (seasons) {
        // Both IDs are needed: other runs of the season can have a module with the same ID, and
        // the season's ID picks the right run. The result is cached in a mutable field, so the
        // search is repeated only while the Ref is empty.
        _challenge = seasons->TryGetModule<CheckpointChallengeModule>([&](const auto& module) { return module.ID() == _moduleID.Get(); },
                                                                      [&](const SeasonInstance& season) { return season.IDText() == _seasonID; });
    }
    return _challenge.Get();
}

// With start stage 4 on floor 2 this looks up stage 6. Returns null past the end of the group, so
// callers have to check the result.
Level::AStageDefinition* ChallengeLevelContext::StageDefinition() const {
    auto* stages = Challenge() ? Challenge()->StageGroup() : nullptr;
    return stages && stages->HasStage(CurrentStageIndexGlobal()) ? stages->GetStageDefinition(CurrentStageIndexGlobal()) : nullptr;
}

std::string ChallengeLevelContext::StageGroupAnalyticsID() const {
    return Challenge() && Challenge()->StageGroup() ? Challenge()->StageGroup()->UniqueID() : "";
}

std::shared_ptr<Level::StageInstance> ChallengeLevelContext::Stage() const {
    return std::make_shared<Level::StageInstance>(CurrentStageIndexGlobal(), StageDefinition());
}

Level::ALevelFlowDefinition* ChallengeLevelContext::LevelFlowDefinition() const { return StageDefinition() ? StageDefinition()->Flow() : nullptr; }

const Level::LevelSkillChoiceSet& ChallengeLevelContext::SkillChoices() const {
    // Static because the method returns a reference, which must stay valid after the call.
    static const Level::LevelSkillChoiceSet empty;
    if (!Challenge()) return empty;
    return _floor == 0 ? Challenge()->InitialSkillChoices() : Challenge()->SubsequentSkillChoices();
}

// The stricter limit wins: 4 from the challenge and 3 from the stage give 3. Without a stage, the
// default of the base class takes the stage's place.
int ChallengeLevelContext::TowerCountLimit() const {
    int stageLimit = StageDefinition() ? StageDefinition()->TowerCountLimit() : ALevelContext::TowerCountLimit();
    return Challenge() ? std::min(Challenge()->TowerCountLimit(), stageLimit) : stageLimit;
}

// Puts the look of the stage before that of the season. The list holds plain pointers and owns
// none of the presets.
std::vector<const Orvo::VisualPresets::VisualPresetBundle*> ChallengeLevelContext::GetVisualBundle() const {
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> looks;
    if (StageDefinition() && StageDefinition()->Visual()) looks.push_back(StageDefinition()->Visual());
    auto* season = Season() ? Season()->TryGetModule<Orvo::Seasonality::VisualPresetSeasonModule>() : nullptr;
    if (season) looks.push_back(&season->Presets());
    return looks;
}

Utils::TextureScrollerPreset* ChallengeLevelContext::GetBackgroundScrollerPreset() const {
    return StageDefinition() ? StageDefinition()->BackgroundScrollerPreset() : nullptr;
}

Level::InGameLevelDefinition* ChallengeLevelContext::OverrideInGameLevelingDefinition() const {
    auto* replacement = Challenge() ? Challenge()->InGameLevelOverride() : nullptr;
    return replacement ? replacement : ALevelContext::OverrideInGameLevelingDefinition();
}

// Returns the mutators of the season and of the stage.
std::vector<Engine::Ref<Level::ALevelMutator>> ChallengeLevelContext::GetLevelMutators() const {
    // This is a copy, so adding the stage's mutators doesn't change the list of the challenge.
    auto mutators = Challenge() ? Challenge()->LevelMutators() : std::vector<Engine::Ref<Level::ALevelMutator>>();
    if (StageDefinition()) std::ranges::copy(StageDefinition()->Mutators(), std::back_inserter(mutators));
    return mutators;
}

Engine::AssetReference<Engine::StageObject> ChallengeLevelContext::LevelUiOverride() const {
    return Challenge() ? Challenge()->LevelUiOverride() : Engine::AssetReference<Engine::StageObject>();
}

Level::WorldLevelDifficultyScalingPreset* ChallengeLevelContext::DifficultyScalingPreset() const {
    return Challenge() ? Challenge()->DifficultyScalingPreset() : nullptr;
}

// Casts to each hook class, because a module with several hooks has several IRunLifecycleHook bases, so a direct cast would be ambiguous.
template <class... Hooks>
static Level::IRunLifecycleHook* AnyHookOf(Orvo::Seasonality::ASeasonModule* module) {
    // The first cast that succeeds wins and the others are skipped, so a module with several hooks
    // yields one pointer. ChallengeEntryCostModule, for example, is returned as its
    // IRunStartingHook.
    Level::IRunLifecycleHook* hook = nullptr;
    ((hook = hook ? hook : Engine::As<Hooks>(module)), ...);
    return hook;
}

// Returns the hooks even if the season ends during the run, because the run was started in time.
std::vector<Level::IRunLifecycleHook*> ChallengeLevelContext::RunLifecycleHooks() const {
    std::vector<Level::IRunLifecycleHook*> hooks;
    if (!Season()) return hooks;
    for (auto* module : Season()->GetModulesImplementing<Orvo::Seasonality::ASeasonModule>()) {
        // A new kind of hook must be added to this list, or modules that implement only that kind
        // are left out. Modules without a hook give null here and are removed after the loop.
        hooks.push_back(AnyHookOf<Level::IRunStartingHook, Level::IBattleExitingHook, Level::IRunFinishedHook, Level::IRunFinishedAfterWindowHook,
                                  Level::IRunLevelClosedHook>(module));
    }
    std::erase(hooks, nullptr);
    return hooks;
}

// Returns the context that defines the size of the run's reward, or null if the level has no waves.
std::shared_ptr<const Level::RunRewardContext> ChallengeLevelContext::RewardContext(const Level::RunInstance& run,
                                                                                    Level::RunResultType result) const {
    Level::ALevelFlowDefinition* flow = LevelFlowDefinition();
    // A missing flow counts as 0 waves, so the check below also prevents a division by zero.
    float waves = flow ? static_cast<float>(flow->AllWaves().size()) : 0;
    if (waves <= 0) return nullptr;
    // Never pays the whole floor after a defeat. An endless level continues after its last wave.
    float floorFraction = run.IsWin() ? 1 : std::min(static_cast<float>(run.WaveIndex()), waves - 1) / waves;
    // On floor 2 of an endless level with 10 waves, a defeat at wave index 14 is cut to 9, which
    // gives 2 + 0.9 = 2.9 floors. A win gives 3.
    float floors = static_cast<float>(_floor) + floorFraction;
    // Only whole floors beyond the old record count as new. With 2.9 floors, start stage 4 and a
    // record of 5, that is 4 + 2 - 5 = 1. A record of -1 is treated as 0, and a start far below
    // the record gives 0, not a negative number.
    int newStages = std::max(_startStageIndex + static_cast<int>(floors) - std::max(_maxReachedBefore, 0), 0);
    // Challenge() can't be null here, because a flow was found and StageDefinition() returns one
    // only through the challenge. With 5 stages per attempt, 2.9 floors give 0.58.
    float fraction = floors / static_cast<float>(Challenge()->StagesPerAttempt());
    return std::make_shared<Level::RunRewardContext>(CurrentStageIndexGlobal(), result, fraction, run.ElapsedTime, newStages);
}

Level::RunRewardsState ChallengeLevelContext::GetCurrentRewardState(const Level::RunInstance& run) const {
    Level::RunRewardsState state;
    auto* runRewards = Season() ? Season()->TryGetModule<ChallengeRunRewardsModule>() : nullptr;
    auto context = runRewards ? RewardContext(run, run.Result) : nullptr;
    if (!context) return state;
    state.AddRewardGenerator(runRewards->RunRewardGenerator(), context);
    // A win adds a second generator to the normal one, and both use the same context.
    if (run.IsWin()) state.AddRewardGenerator(runRewards->SuccessfulRunRewardGenerator(), context);
    return state;
}

void ChallengeLevelContext::AnnounceFloorWon() {
    Orvo::Core::Announce("A floor of a challenge has ended",
                         Level::GameplayEvents::ChallengeFloorCompletedEvent{.StageIndex = CurrentStageIndexGlobal(),
                                                                             .MaxReachedStageOnChallengeStartIndex = _maxReachedBefore});
}

// Saves the reward that the player would get for losing at the start of the next floor.
void ChallengeLevelContext::RecordPay(const Level::RunInstance& won) {
    auto* runRewards = Season() ? Season()->TryGetModule<ChallengeRunRewardsModule>() : nullptr;
    // The result is passed as a loss, but the fraction still comes from the won run. Winning floor
    // 1 therefore gives 2.0 floors, the same as losing at wave 0 of floor 2. This holds only while
    // _floor is still that of the won floor, so it must run before ProceedToNextFloor.
    auto context = runRewards && runRewards->RunRewardGenerator() ? RewardContext(won, Level::RunResultType::Loss) : nullptr;
    if (context) Challenge()->SetUnpaidFloors(runRewards->RunRewardGenerator()->GenerateReward(true, context.get()));
}

void ChallengeLevelContext::SaveVictory(const Level::RunInstance& won) {
    Engine::Guarded("Recording the reward of a floor", [&] { RecordPay(won); });
    // Runs even if there was no reward to record. After a win on floor 1 with start stage 4, stage
    // 6 is stored, and a later defeat in this attempt doesn't take it back.
    if (Challenge()) Challenge()->TrySetCurrentStage(CurrentStageIndexGlobal() + 1);
}

// The announcement has to come before the increment, because its stage index is computed from
// _floor.
void ChallengeLevelContext::ProceedToNextFloor() {
    AnnounceFloorWon();
    ++_floor;
    CurrentWaveIndex = 0;
}

// If the player loses on the first floor, the next attempt starts one stage earlier, but not before the checkpoint.
void ChallengeLevelContext::RecordResult(const Level::RunInstance& run) {
    // Drops the reward stored by RecordPay, because the attempt now has its final result. If it
    // stayed, the same floors would still be listed as unpaid.
    if (Challenge()) Challenge()->SetUnpaidFloors(nullptr);
    if (run.IsWin()) AnnounceFloorWon();
    else if (_floor == 0 && Challenge()) Challenge()->TrySetCurrentStage(_startStageIndex - 1);
}

std::shared_ptr<Level::ALevelContext> ChallengeLevelContext::CreateNextContext() const {
    // Challenge() needs no check of its own, because Season() is null whenever the challenge is.
    bool canContinue = Season() && Season()->CurrentState() == SeasonState::InProgress && !Challenge()->IsAdvanceAvailable();
    return canContinue ? Challenge()->GenerateLevelContext() : nullptr;
}

// With a module ID set, a run whose challenge can no longer be found doesn't match. Without one,
// it still passes as a challenge run.
bool ChallengeRunFilter::Matches(const Level::ALevelContext* context) const {
    auto* run = Engine::As<const ChallengeLevelContext>(context);
    return run && (!_challengeModuleID || (run->Challenge() && run->Challenge()->ID() == _challengeModuleID.Get()));
}

void ChallengeLevelContext::Describe(Engine::TypeBuilder<ChallengeLevelContext>& type) {
    type.SaveName("ChallengeLevelContext").Base<ALevelContext>();
    type.Saved<&ChallengeLevelContext::_seasonID>();
}
void ChallengeRunFilter::Describe(Engine::TypeBuilder<ChallengeRunFilter>& type) {
    type.SaveName("ChallengeRunFilter");
    type.Field<&ChallengeRunFilter::_challengeModuleID>();
    type.Saved("challenge_module_id", &ChallengeRunFilter::_challengeModuleID);
}

}  // namespace Entities::Seasonality
