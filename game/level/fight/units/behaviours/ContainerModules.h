#pragma once

#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"

namespace Entities::Level {

class StateMachineBehaviourModuleInstance;

// A question about an enemy, by which its modules are switched.
class AModuleSwitcherCondition {
public:
    virtual ~AModuleSwitcherCondition() = default;
    // The state machine that asks, where one does.
    virtual bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const = 0;
};
using SwitcherCondition = std::shared_ptr<AModuleSwitcherCondition>;

enum class ComparisonType { LessThan = 0, LessThanOrEqual = 1, Equal = 2, GreaterThan = 3, GreaterThanOrEqual = 4 };

class ASingleValueModuleSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<ASingleValueModuleSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const final;
    Level::ComparisonType ComparisonType = Level::ComparisonType::LessThan;
    float Value = 0;

protected:
    virtual float GetCurrentValue(EnemyController& unit) const = 0;
};

class AliveTimeSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<AliveTimeSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const override;
    float ThresholdSeconds = 0;
};
// These two count from the moment in which a state machine entered its state.
class TimeInStateSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<TimeInStateSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const override;
    float DurationSeconds = 0;
};
class DamageTakenInStateSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<DamageTakenInStateSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const override;
    float HealthRatioLost = 0;  // 0 for any damage
};
class ReachedDestinationSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<ReachedDestinationSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const override;
};
// The part of its health that is left.
class HealthSwitcherCondition : public ASingleValueModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<HealthSwitcherCondition>& type);

protected:
    float GetCurrentValue(EnemyController& unit) const override;
};
// How far it stands from the hero, as a part of the arena.
class RelativeDistanceToPlayerSwitcherCondition : public ASingleValueModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<RelativeDistanceToPlayerSwitcherCondition>& type);

protected:
    float GetCurrentValue(EnemyController& unit) const override;
};

// Has one set of modules on while its condition holds, and the other while it doesn't.
class ModuleSwitcherBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<ModuleSwitcherBehaviourModule>& type);
    std::string_view Id() const override { return "ModuleSwitcher"; }
    void CreateInstances(Instances& into) override;
    void ForEachHeld(Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) const override;

    SwitcherCondition Condition;
    BehaviourModules ActiveBehavioursIfTrue;
    BehaviourModules ActiveBehavioursIfFalse;
};

struct UnitState {
    static void Describe(Engine::TypeBuilder<UnitState>& type);
    std::string Name;  // for designers
    BehaviourModules Behaviours;
    SwitcherCondition ExitCondition;  // without one it lasts for ever
};

// Leads an enemy through its states, each with modules of its own.
class StateMachineBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<StateMachineBehaviourModule>& type);
    std::string_view Id() const override { return "StateMachine"; }
    void CreateInstances(Instances& into) override;
    float AverageTravelTime() const override;
    void ForEachHeld(Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) const override;

    std::vector<UnitState> States;
    bool Loop = false;
};

// What one position of a switch, or one state, has on. Containers among them switch on what they hold themselves, and take it along when
// they go off.
struct HeldModules {
    using ModuleInstances = std::vector<std::shared_ptr<AUnitBehaviourModuleInstance>>;
    void SwitchOn() const;
    void SwitchOff() const;

    ModuleInstances Own;
    ModuleInstances All;  // those of containers, too
};

class StateMachineBehaviourModuleInstance final : public UnitBehaviourOf<StateMachineBehaviourModule> {
public:
    explicit StateMachineBehaviourModuleInstance(std::vector<HeldModules> states) : _states(std::move(states)) {}

    void OnAllBehavioursInitialized() override;
    void OnSwitchedOn() override;
    Engine::Task<> Behaviour() override;

    std::size_t CurrentStateIndex() const { return _current; }
    float StateEnterTime() const { return _enterTime; }
    float HealthOnStateEnter() const { return _healthOnEnter; }

private:
    void EnterState(std::size_t index);

    std::vector<HeldModules> _states;
    std::size_t _current = 0;
    float _enterTime = 0;
    float _healthOnEnter = 0;
};

}  // namespace Entities::Level
