#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "game/level/fight/flow/LevelStateController.h"

// Conditions about the current level, for example for tutorials. All of them are false outside of levels.
namespace Entities::Level {

class ASkillDefinition;
class ATowerDefinition;

// True while a level is open.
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
    Engine::Ref<ASkillDefinition> _skillDefinition;
};

// True if this tower is on the grid.
class IsSpecificTowerSpawnedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<IsSpecificTowerSpawnedCondition>& type);
    bool Evaluate() const override;

private:
    Engine::Ref<ATowerDefinition> _towerDefinition;
};

// Compares the fraction of the hero's health, 0 to 1.
class PlayerHealthPercentageCondition : public Orvo::Conditions::AFloatCondition {
protected:
    std::optional<float> TryGetValue() const override;
};

// True in a stage of the campaign, but not in a challenge.
class IsCampaignNightCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override;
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
    static void Describe(Engine::TypeBuilder<CurrentSkillCountRequirement>& type);
    void RegisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;
};

}  // namespace Entities::Level
