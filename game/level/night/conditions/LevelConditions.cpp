#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"

// Conditions about the current level, for example for tutorials. Outside of levels, their values are false, 0 or missing.
namespace Entities::Level {

using Orvo::Core::AGame;

// True while a level is open or starting.
class IsLevelOpenCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override;
};

// True if the level is in one of these states.
class LevelStateCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<LevelStateCondition>& type);

protected:
    bool GetValue() const override;

private:
    std::vector<LevelStateType> _states;
};

// True if the player has this skill in the current run.
class IsSpecificTowerSkillPickedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<IsSpecificTowerSkillPickedCondition>& type);
    bool Evaluate() const override;

private:
    Engine::Ref<ASkillDefinition> _skillDefinition;  // the skill
};

// True if this tower is on the grid.
class IsSpecificTowerSpawnedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<IsSpecificTowerSpawnedCondition>& type);
    bool Evaluate() const override;

private:
    Engine::Ref<ATowerDefinition> _towerDefinition;  // the tower
};

// True while any place of the grid is under rubble. Scrap is only useful until then.
class HasLockedCellCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        GridController* grid = CurrentLevel::Get<GridController>();
        return grid && grid->HasLockedCell();
    }
};

// Compares the hero's health with the value in the data. Both are fractions of the maximum health (0 to 1).
class PlayerHealthPercentageCondition : public Orvo::Conditions::AFloatCondition {
protected:
    std::optional<float> TryGetValue() const override;
};

// True in a stage of the campaign, but not in a challenge.
class IsCampaignNightCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        RunInstance* run = CurrentLevel::Run();
        return run && run->LevelContext().CampaignMode();
    }
};

// True if the current stage was won before.
class IsCurrentStageClearedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<IsCurrentStageClearedCondition>& type);
    bool Evaluate() const override;
};

// Compares the number of skills that the player has chosen in this run.
class CurrentSkillCountRequirement : public Orvo::Unlockables::AIntRequirement {
public:
    static void Describe(Engine::TypeBuilder<CurrentSkillCountRequirement>& type) {
        type.SaveName("SkillCountReq").Base<Orvo::Unlockables::AIntRequirement>();
    }
    void RegisterListeners() override {
        WhenService<SkillManager>([this](SkillManager& skills) { ListenTo(skills.CurrentSkillsChanged()); });
    }

protected:
    std::optional<int> TryGetValue() const override {
        auto* skills = AGame::Service<SkillManager>();
        return skills ? std::optional(static_cast<int>(skills->CurrentSkills().size())) : std::nullopt;
    }
};

bool IsLevelOpenCondition::GetValue() const {
    auto* levels = AGame::Service<LevelManager>();
    return levels && levels->IsLevelOpen();
}

bool LevelStateCondition::GetValue() const {
    LevelStateController* states = CurrentLevel::Get<LevelStateController>();
    return states && std::ranges::find(_states, states->CurrentStateType()) != _states.end();
}

bool IsSpecificTowerSkillPickedCondition::Evaluate() const {
    auto* skills = _skillDefinition ? AGame::Service<SkillManager>() : nullptr;
    return skills && std::ranges::any_of(skills->CurrentSkills(), [&](const auto& skill) { return skill->Definition() == _skillDefinition.Get(); });
}

bool IsSpecificTowerSpawnedCondition::Evaluate() const {
    GridController* grid = _towerDefinition ? CurrentLevel::Get<GridController>() : nullptr;
    return grid &&
           std::ranges::any_of(grid->CurrentTowers(), [&](const auto& tower) { return tower && tower->Definition() == _towerDefinition.Get(); });
}

std::optional<float> PlayerHealthPercentageCondition::TryGetValue() const {
    PlayerController* hero = CurrentLevel::Get<PlayerController>();
    float maxHealth = hero ? hero->MaxHealth().CurrentValue() : 0;
    return maxHealth > 0 ? std::optional(hero->CurrentHealth() / maxHealth) : std::nullopt;
}

bool IsCurrentStageClearedCondition::Evaluate() const {
    RunInstance* run = CurrentLevel::Run();
    return run && run->IsStageCleared();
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
static const Engine::Described<IsLevelOpenCondition, HasLockedCellCondition, PlayerHealthPercentageCondition, IsCampaignNightCondition> described;

}  // namespace Entities::Level
