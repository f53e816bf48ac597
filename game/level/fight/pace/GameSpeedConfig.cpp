#include "game/level/fight/pace/GameSpeedConfig.h"

#include "engine/types/Type.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

GameSpeedConfig::~GameSpeedConfig() = default;

bool StageGameSpeedOverride::AppliesTo(int stageNumber, StageDiffMode mode) const {
    return stageNumber >= MinStageNumber && stageNumber <= MaxStageNumber && std::ranges::find(DiffModes, mode) != DiffModes.end();
}

bool GameSpeedConfig::IsBonusSpeedActive() const { return _bonusSpeedRequirement && _bonusSpeedRequirement->Evaluate(); }

const GameSpeedDefinition& GameSpeedConfig::GetSpeedDefinitionForRun(const RunInstance& run) const {
    const ALevelContext& context = run.LevelContext();
    if (!context.CampaignMode()) return _defaultGameSpeedDefinition;
    auto covers = [&](const StageGameSpeedOverride& one) { return one.AppliesTo(context.StageNumber(), *context.CampaignMode()); };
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
    std::ranges::sort(speeds);
    auto same = std::ranges::unique(speeds, [](float one, float other) { return std::abs(one - other) <= 1e-6f * std::max(one, other); });
    speeds.erase(same.begin(), same.end());
    return speeds;
}

void GameSpeedDefinition::Describe(Engine::TypeBuilder<GameSpeedDefinition>& type) {
    type.Both("defaultSpeed", &GameSpeedDefinition::DefaultSpeed);
    type.Both("afterCompletionSpeed", &GameSpeedDefinition::BaseAfterCompletionSpeed);
    type.Field("bonusDefaultSpeed", &GameSpeedDefinition::BonusDefaultSpeed).FormerName("vipDefaultSpeed");
    type.Saved("bonusDefaultSpeed", &GameSpeedDefinition::BonusDefaultSpeed);
    type.Field("bonusAfterCompletionSpeed", &GameSpeedDefinition::BonusAfterCompletionSpeed).FormerName("vipAfterCompletionSpeed");
    type.Saved("bonusAfterCompletionSpeed", &GameSpeedDefinition::BonusAfterCompletionSpeed);
}

void StageGameSpeedOverride::Describe(Engine::TypeBuilder<StageGameSpeedOverride>& type) {
    type.Field("minStageNumber", &StageGameSpeedOverride::MinStageNumber);
    type.Saved("minStageNum", &StageGameSpeedOverride::MinStageNumber);
    type.Field("maxStageNumber", &StageGameSpeedOverride::MaxStageNumber);
    type.Saved("maxStageNum", &StageGameSpeedOverride::MaxStageNumber);
    type.Field("diffModes", &StageGameSpeedOverride::DiffModes);
    type.Saved("diffModes", &StageGameSpeedOverride::DiffModes).Replace();
    type.Field("speedDefinition", &StageGameSpeedOverride::SpeedDefinition);
    type.Saved("gameSpeedDefinition", &StageGameSpeedOverride::SpeedDefinition);
}

void GameSpeedConfig::Describe(Engine::TypeBuilder<GameSpeedConfig>& type) {
    type.Field("defaultGameSpeedDefinition", &GameSpeedConfig::_defaultGameSpeedDefinition);
    type.Saved("defaultSpeed", &GameSpeedConfig::_defaultGameSpeedDefinition);
    type.Both("bonusSpeedRequirement", &GameSpeedConfig::_bonusSpeedRequirement);
    type.Field("gameSpeedOverrides", &GameSpeedConfig::_gameSpeedOverrides);
    type.Saved("overrides", &GameSpeedConfig::_gameSpeedOverrides).Replace();
}
static const Engine::Described<GameSpeedConfig> config;

}  // namespace Entities::Level
