/*
 * Works out which game speeds a run offers. GetSpeedDefinitionForRun picks the set of speeds for
 * the stage, the getters choose its normal or bonus values depending on the requirement, and
 * GetSpeeds turns them into a sorted list without duplicates. Nothing is cached, so a changed
 * requirement shows in the next call.
 */
#include "game/level/fight/pace/GameSpeedConfig.h"

#include "engine/types/Type.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

bool StageGameSpeedOverride::AppliesTo(int stageNumber, StageDiffMode mode) const {
    // Both ends belong to the range: 5 to 10 covers stages 5 and 10. An empty list of modes
    // matches no stage.
    return stageNumber >= MinStageNumber && stageNumber <= MaxStageNumber && std::ranges::find(DiffModes, mode) != DiffModes.end();
}

bool GameSpeedConfig::IsBonusSpeedActive() const { return _bonusSpeedRequirement && _bonusSpeedRequirement->Evaluate(); }

const GameSpeedDefinition& GameSpeedConfig::GetSpeedDefinitionForRun(const RunInstance& run) const {
    const ALevelContext& context = run.LevelContext();
    // Also guards the dereference of the mode in the lambda below.
    if (!context.CampaignMode()) return _defaultGameSpeedDefinition;
    auto covers = [&](const StageGameSpeedOverride& range) { return range.AppliesTo(context.StageNumber(), *context.CampaignMode()); };
    // The order of the overrides matters: with ranges 1 to 10 and 5 to 20, stage 7 uses the first.
    // The result refers into this config and must not outlive it.
    auto found = std::ranges::find_if(_gameSpeedOverrides, covers);
    return found == _gameSpeedOverrides.end() ? _defaultGameSpeedDefinition : found->SpeedDefinition;
}

float GameSpeedConfig::GetDefaultSpeed(const RunInstance& run) const {
    const GameSpeedDefinition& speeds = GetSpeedDefinitionForRun(run);
    return IsBonusSpeedActive() ? speeds.BonusDefaultSpeed : speeds.DefaultSpeed;
}

float GameSpeedConfig::GetAfterCompletionSpeed(const RunInstance& run) const {
    const GameSpeedDefinition& speeds = GetSpeedDefinitionForRun(run);
    return IsBonusSpeedActive() ? speeds.BonusAfterCompletionSpeed : speeds.BaseAfterCompletionSpeed;
}

std::vector<float> GameSpeedConfig::GetSpeeds(const RunInstance& run) const {
    std::vector<float> speeds{1, GetDefaultSpeed(run)};
    if (run.IsStageCleared()) speeds.push_back(GetAfterCompletionSpeed(run));
    // Sorting must come first, because unique compares just neighbours. In a won stage with speeds
    // 1, 1 and 1.5, the result is 1 and 1.5. The tolerance grows with the speed, so values that
    // differ by rounding alone count as equal.
    std::ranges::sort(speeds);
    auto duplicates = std::ranges::unique(speeds, [](float speed, float other) { return std::abs(speed - other) <= 1e-6f * std::max(speed, other); });
    speeds.erase(duplicates.begin(), duplicates.end());
    return speeds;
}

void GameSpeedDefinition::Describe(Engine::TypeBuilder<GameSpeedDefinition>& type) {
    using Self = GameSpeedDefinition;
    constexpr double Slowest = 0.1, Fastest = 10;  // a battle at speed 0 would never end
    type.Both<&Self::DefaultSpeed>().Between(Slowest, Fastest);
    type.Both("afterCompletionSpeed", &Self::BaseAfterCompletionSpeed).Between(Slowest, Fastest);
    // The former name belongs to the field, while the saved entry is registered separately below.
    type.Field<&Self::BonusDefaultSpeed>().Between(Slowest, Fastest).FormerName("vipDefaultSpeed");
    type.Saved<&Self::BonusDefaultSpeed>();
    type.Field<&Self::BonusAfterCompletionSpeed>().Between(Slowest, Fastest).FormerName("vipAfterCompletionSpeed");
    type.Saved<&Self::BonusAfterCompletionSpeed>();
}

void StageGameSpeedOverride::Describe(Engine::TypeBuilder<StageGameSpeedOverride>& type) {
    using Self = StageGameSpeedOverride;
    type.Field<&Self::MinStageNumber>();
    // The saved names here are shorter than the member names and have to stay the same for
    // existing data to load.
    type.Saved("minStageNum", &Self::MinStageNumber);
    type.Field<&Self::MaxStageNumber>();
    type.Saved("maxStageNum", &Self::MaxStageNumber);
    type.Field<&Self::DiffModes>();
    type.Saved<&Self::DiffModes>().Replace();
    type.Field<&Self::SpeedDefinition>();
    type.Saved("gameSpeedDefinition", &Self::SpeedDefinition);
}

void GameSpeedConfig::Describe(Engine::TypeBuilder<GameSpeedConfig>& type) {
    using Self = GameSpeedConfig;
    type.Field<&Self::_defaultGameSpeedDefinition>();
    type.Saved("defaultSpeed", &Self::_defaultGameSpeedDefinition);
    type.Both<&Self::_bonusSpeedRequirement>();
    type.Field<&Self::_gameSpeedOverrides>();
    type.Saved("overrides", &Self::_gameSpeedOverrides).Replace();
}

}  // namespace Entities::Level
