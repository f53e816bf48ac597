#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "game/level/fight/flow/LevelStateController.h"

// What designers can ask about the level that is played, as for a tutorial's steps. Outside of one nothing is so.
namespace Entities::Level {

class ASkillDefinition;
class ATowerDefinition;

class IsLevelOpenCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override;
};

// The level is in one of these states.
class LevelStateCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<LevelStateCondition>& type);

protected:
    bool GetValue() const override;

private:
    std::vector<LevelStateType> _states;
};

class IsSpecificTowerSkillPickedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<IsSpecificTowerSkillPickedCondition>& type);
    bool Evaluate() const override;

private:
    Engine::Ref<ASkillDefinition> _skillDefinition;
};

// It stands on the grid.
class IsSpecificTowerSpawnedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<IsSpecificTowerSpawnedCondition>& type);
    bool Evaluate() const override;

private:
    Engine::Ref<ATowerDefinition> _towerDefinition;
};

// The hero's health as a part of all that he can have, from 0 to 1.
class PlayerHealthPercentageCondition : public Orvo::Conditions::AFloatCondition {
protected:
    std::optional<float> TryGetValue() const override;
};

// It is a night of the campaign, and none of a challenge.
class IsCampaignNightCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override;
};

// The stage that is played was won before.
class IsCurrentStageClearedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<IsCurrentStageClearedCondition>& type);
    bool Evaluate() const override;
};

// So many skills have been taken in this run.
class CurrentSkillCountRequirement : public Orvo::Unlockables::AIntRequirement {
public:
    static void Describe(Engine::TypeBuilder<CurrentSkillCountRequirement>& type);
    void RegisterListeners() override;

protected:
    std::optional<int> TryGetValue() const override;
};

}  // namespace Entities::Level
