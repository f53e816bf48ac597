/*
 * Answers a level's questions about a campaign stage from its definition, its index and its mode,
 * and asks the world progress service for whatever lies outside the stage. Without a definition or
 * service, the functions return null, empty or default values instead of failing. Rewards and
 * stars are calculated from the state of the run that is passed in. The test variant can replace
 * the stage's flow with a shortened one: ConfigureSegment has to succeed first, and StartNextPass
 * then moves from one pass to the next.
 */
#include "game/level/fight/run/StageLevelContext.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/run/ALevelMutator.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/stages/IWorldProgress.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// This is the group that the service regards as current; _stageIndex has no influence on it.
std::string StageLevelContext::StageGroupAnalyticsID() const {
    auto* world = AGame::Service<IWorldProgress>();
    return world ? world->CurrentStageGroupID() : "";
}

std::shared_ptr<StageInstance> StageLevelContext::Stage() const {
    auto* world = AGame::Service<IWorldProgress>();
    return world ? world->GetStageInstance(_stageIndex) : nullptr;
}

// The set is created on the first call and shared by all stages. It has to be static because the
// function returns a reference. It offers three cards in one round with one choice.
const LevelSkillChoiceSet& StageLevelContext::SkillChoices() const {
    static const LevelSkillChoiceSet onLevelUp{{.Trigger = LevelSkillChoiceTrigger::OnLevelUp, .SkillOptionCount = 3}};
    return onLevelUp;
}

// A stage without a biome has no visual. The list is then empty, so callers don't get a null
// element.
std::vector<const Orvo::VisualPresets::VisualPresetBundle*> StageLevelContext::GetVisualBundle() const {
    return _definition && _definition->Visual() ? std::vector{_definition->Visual()} : std::vector<const Orvo::VisualPresets::VisualPresetBundle*>();
}

std::vector<Engine::Ref<ALevelMutator>> StageLevelContext::GetLevelMutators() const {
    return _definition ? _definition->Mutators() : std::vector<Engine::Ref<ALevelMutator>>();
}

// A defeat after at least 85% of the waves earns the same reward as a victory.
RunRewardsState StageLevelContext::GetCurrentRewardState(const RunInstance& run) const {
    constexpr float WavesForAll = 0.85f;
    RunRewardsState state;
    // Also protects the division below from a wave count of 0. The state then stays empty even for
    // a win.
    if (!_definition || run.WaveCount() <= 0) return state;
    // A run that isn't won must have lasted a minimum time to earn anything. If the global data
    // isn't available, this minimum doesn't apply.
    if (!run.IsWin() && GameplayGlobalData::Instance()) {
        const Orvo::TimeSpan& minDuration = GameplayGlobalData::Instance()->DefeatRewardMinSurvivedTime;
        if (run.ElapsedTime < std::chrono::duration<float>(minDuration).count()) return state;
    }
    float progress = run.IsWin() ? 1 : static_cast<float>(run.WaveIndex()) / static_cast<float>(run.WaveCount());
    // With 20 waves, a defeat at wave index 10 gives 0.5 / 0.85, about 0.59 of the reward, and
    // index 17 gives all of it. A win would give 1 / 0.85, about 1.18, so the clamp is needed to
    // keep the scale within 1.
    float scale = std::clamp(progress / WavesForAll, 0.0f, 1.0f);
    // The generator is null for stages without rewards. AddRewardGenerator skips null, so the
    // state stays empty. The stage index serves as the tier of the reward.
    state.AddRewardGenerator(_definition->GetRunRewardGenerator(_mode),
                             std::make_shared<RunRewardContext>(_stageIndex, run.Result, scale, run.ElapsedTime));
    return state;
}

// Each fraction that the remaining health reaches counts as one star. With fractions 0.2, 0.5 and
// 0.9 and 0.6 of the health left, the result is 2. If all are reached, the result is MAX_STARS,
// whatever the length of the list; a win in a stage without fractions therefore also gets
// MAX_STARS.
int StageLevelContext::EvaluateAchievedStars(const RunInstance& run) const {
    if (!run.IsWin() || !_definition) return 0;
    std::vector<float> healthFractions = _definition->StarHealthFractions(_mode);
    auto starCount = std::ranges::count_if(healthFractions, [&](float fraction) { return fraction <= RemainingPlayerHpPct; });
    return starCount == std::ssize(healthFractions) ? RunInstance::MAX_STARS : static_cast<int>(starCount);
}

// Keeps the mode, so a hard stage leads to the next hard stage. Returns null if there is no stage
// at the next index.
std::shared_ptr<ALevelContext> StageLevelContext::CreateNextContext() const {
    auto* world = AGame::Service<IWorldProgress>();
    AStageDefinition* nextStage = world ? world->GetStageDefinition(_stageIndex + 1, _mode) : nullptr;
    return nextStage ? std::make_shared<StageLevelContext>(nextStage, _stageIndex + 1, _mode) : nullptr;
}

ALevelFlowDefinition* DpsTestLevelContext::LevelFlowDefinition() const {
    return _segment ? _segment.get() : StageLevelContext::LevelFlowDefinition();
}

const LevelTestRules& DpsTestLevelContext::TestRules() const {
    const LevelTestRules* rules = StageDefinition() ? StageDefinition()->TestRules() : nullptr;
    return rules ? *rules : LevelTestRules::None();
}

void DpsTestLevelContext::ConfigureSegment(int firstWave, int lastWave, int passCount) {
    // Asks the base class on purpose: the override would return the segment of an earlier call,
    // and a second configuration would shorten an already shortened flow. If the flow has another
    // type, nothing changes.
    auto* wholeFlow = Engine::As<ClassicLevelFlowDefinition>(StageLevelContext::LevelFlowDefinition());
    if (!wholeFlow) return;
    _segment = wholeFlow->CreateTruncated(lastWave);
    CurrentWaveIndex = _firstWave = firstWave;
    _passCount = std::max(passCount, 1);
    _passIndex = 0;
}

// Listeners get the index of the pass that has just ended, so the signal must come before the
// increment, and the last pass is reported too. With three passes, the calls dispatch 0, 1 and 2
// and return true, true and false.
bool DpsTestLevelContext::StartNextPass() {
    if (!_segment) return false;
    _passCompleted.Dispatch(_passIndex);
    if (_passIndex + 1 >= _passCount) return false;
    ++_passIndex;
    CurrentWaveIndex = _firstWave;
    return true;
}

void DpsTestLevelContext::Describe(Engine::TypeBuilder<DpsTestLevelContext>& type) { type.SaveName("DpsTestLvlCtx").Base<StageLevelContext>(); }

void StageLevelContext::Describe(Engine::TypeBuilder<StageLevelContext>& type) {
    // Saves refer to these strings rather than to the C++ names. The class and the first two
    // members can be renamed, but a changed string no longer fits saves that were already written.
    type.SaveName("WorldLvlCtx").Base<ALevelContext>();
    type.Saved("world", &StageLevelContext::_definition);
    type.Saved("worldIndex", &StageLevelContext::_stageIndex).AtLeast(0);
    type.Saved<&StageLevelContext::_mode>();
}
void StageRunFilter::Describe(Engine::TypeBuilder<StageRunFilter>& type) { type.SaveName("StageRunFilter"); }

}  // namespace Entities::Level
