#include "game/level/night/conditions/LevelConditions.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"

namespace Entities::Level {

using Orvo::Core::AGame;

bool IsLevelOpenCondition::GetValue() const {
    auto* levels = AGame::Service<LevelManager>();
    return levels && levels->IsLevelOpen();
}

bool LevelStateCondition::GetValue() const {
    LevelScene* scene = CurrentLevel::Scene();
    LevelStateController* states = scene ? scene->StateController() : nullptr;
    return states && std::ranges::find(_states, states->CurrentStateType()) != _states.end();
}

bool IsSpecificTowerSkillPickedCondition::Evaluate() const {
    auto* skills = _skillDefinition ? AGame::Service<SkillManager>() : nullptr;
    return skills && std::ranges::any_of(skills->CurrentSkills(), [&](const auto& skill) { return skill->Definition() == _skillDefinition.Get(); });
}

bool IsSpecificTowerSpawnedCondition::Evaluate() const {
    LevelScene* scene = _towerDefinition ? CurrentLevel::Scene() : nullptr;
    GridController* grid = scene ? scene->GridController() : nullptr;
    return grid &&
           std::ranges::any_of(grid->CurrentTowers(), [&](const auto& tower) { return tower && tower->Definition() == _towerDefinition.Get(); });
}

std::optional<float> PlayerHealthPercentageCondition::TryGetValue() const {
    LevelScene* scene = CurrentLevel::Scene();
    PlayerController* hero = scene ? scene->PlayerController() : nullptr;
    float all = hero ? hero->MaxHealth().CurrentValue() : 0;
    return all > 0 ? std::optional(hero->CurrentHealth() / all) : std::nullopt;
}

bool IsCampaignNightCondition::GetValue() const {
    RunInstance* run = CurrentLevel::Run();
    return run && run->LevelContext().CampaignMode();
}

bool IsCurrentStageClearedCondition::Evaluate() const {
    RunInstance* run = CurrentLevel::Run();
    return run && run->IsStageCleared();
}

std::optional<int> CurrentSkillCountRequirement::TryGetValue() const {
    auto* skills = AGame::Service<SkillManager>();
    return skills ? std::optional(static_cast<int>(skills->CurrentSkills().size())) : std::nullopt;
}

void CurrentSkillCountRequirement::RegisterListeners() {
    WhenThere<SkillManager>([this](SkillManager& skills) { Follow(skills.CurrentSkillsChanged()); });
}

void LevelStateCondition::Describe(Engine::TypeBuilder<LevelStateCondition>& type) {
    type.Base<ABoolCondition>();
    type.Both<&LevelStateCondition::_states>();
}
void IsSpecificTowerSkillPickedCondition::Describe(Engine::TypeBuilder<IsSpecificTowerSkillPickedCondition>& type) {
    type.Both<&IsSpecificTowerSkillPickedCondition::_skillDefinition>();
}
void IsSpecificTowerSpawnedCondition::Describe(Engine::TypeBuilder<IsSpecificTowerSpawnedCondition>& type) {
    type.Both<&IsSpecificTowerSpawnedCondition::_towerDefinition>();
}
void IsCurrentStageClearedCondition::Describe(Engine::TypeBuilder<IsCurrentStageClearedCondition>& type) {
    type.SaveName("IsCurrentStageClearedCondition");
}
void CurrentSkillCountRequirement::Describe(Engine::TypeBuilder<CurrentSkillCountRequirement>& type) {
    type.SaveName("SkillCountReq").Base<Orvo::Unlockables::AIntRequirement>();
}
static const Engine::Described<IsLevelOpenCondition> isOpen;
static const Engine::Described<LevelStateCondition> state;
static const Engine::Described<IsSpecificTowerSkillPickedCondition> skillPicked;
static const Engine::Described<IsSpecificTowerSpawnedCondition> towerSpawned;
static const Engine::Described<PlayerHealthPercentageCondition> health;
static const Engine::Described<IsCampaignNightCondition> campaign;
static const Engine::Described<IsCurrentStageClearedCondition> stageCleared;
static const Engine::Described<CurrentSkillCountRequirement> skillCount;

}  // namespace Entities::Level
