#pragma once

#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"

namespace Entities::Level {

class StateMachineBehaviourModuleInstance;

// A condition that decides which modules of an enemy are enabled.
class AModuleSwitcherCondition {
public:
    virtual ~AModuleSwitcherCondition() = default;
    // states is the state machine that evaluates the condition, or null.
    virtual bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const = 0;
};
using SwitcherCondition = std::shared_ptr<AModuleSwitcherCondition>;

enum class ComparisonType { LessThan = 0, LessThanOrEqual = 1, Equal = 2, GreaterThan = 3, GreaterThanOrEqual = 4 };

// Compares a value of the enemy with a fixed one.
class ASingleValueModuleSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<ASingleValueModuleSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const final;
    Level::ComparisonType ComparisonType = Level::ComparisonType::LessThan;  // how the current value is compared
    float Value = 0;                                                         // the value with which the current one is compared

protected:
    virtual float GetCurrentValue(EnemyController& unit) const = 0;
};

// True when the enemy has lived for some seconds.
class AliveTimeSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<AliveTimeSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const override;
    float ThresholdSeconds = 0;  // seconds since the unit appeared
};
// True when the current state of a state machine has lasted for some seconds.
class TimeInStateSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<TimeInStateSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const override;
    float DurationSeconds = 0;  // seconds since the current state began
};
// True when the enemy has lost health since the current state of a state machine began.
class DamageTakenInStateSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<DamageTakenInStateSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const override;
    float HealthRatioLost = 0;  // fraction of the maximum health; 0 reacts to any damage
};
// True when the enemy has reached the point where it stops.
class ReachedDestinationSwitcherCondition : public AModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<ReachedDestinationSwitcherCondition>& type);
    bool Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const override;
};
// Compares the remaining fraction of the health, 0 to 1.
class HealthSwitcherCondition : public ASingleValueModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<HealthSwitcherCondition>& type);

protected:
    float GetCurrentValue(EnemyController& unit) const override;
};
// Compares the distance from the hero as a fraction of the arena's depth.
class RelativeDistanceToPlayerSwitcherCondition : public ASingleValueModuleSwitcherCondition {
public:
    static void Describe(Engine::TypeBuilder<RelativeDistanceToPlayerSwitcherCondition>& type);

protected:
    float GetCurrentValue(EnemyController& unit) const override;
};

// Contains two lists of modules. Enables the first list while a condition is true, and the second list while it is false.
class ModuleSwitcherBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<ModuleSwitcherBehaviourModule>& type);
    std::string_view Id() const override { return "ModuleSwitcher"; }
    void CreateInstances(Instances& into) override;
    void ForEachSwitched(Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) const override;

    SwitcherCondition Condition;               // if true, activeBehavioursIfTrue is enabled; if false, activeBehavioursIfFalse
    BehaviourModules ActiveBehavioursIfTrue;   // modules that are enabled while the condition is true
    BehaviourModules ActiveBehavioursIfFalse;  // modules that are enabled while the condition is false
};

// A state of a state machine.
struct UnitState {
    static void Describe(Engine::TypeBuilder<UnitState>& type);
    std::string Name;                 // name for designers; the game doesn't use it
    BehaviourModules Behaviours;      // modules that are enabled during the state
    SwitcherCondition ExitCondition;  // ends the state; without a condition it never ends
};

// Goes through several states, each with its own modules.
class StateMachineBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<StateMachineBehaviourModule>& type);
    std::string_view Id() const override { return "StateMachine"; }
    void CreateInstances(Instances& into) override;
    float AverageTravelTime() const override;
    void ForEachSwitched(Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) const override;

    std::vector<UnitState> States;  // the states, in their order
    bool Loop = false;              // if true, the first state follows after the last one
};

// The modules that a switch or a state enables and disables together. SwitchOn only enables the modules in TopLevel, because these enable the modules
// inside them. SwitchOff disables all.
struct SwitchedModules {
    using ModuleInstances = std::vector<std::shared_ptr<AUnitBehaviourModuleInstance>>;
    void SwitchOn() const;
    void SwitchOff() const;

    ModuleInstances TopLevel;
    ModuleInstances All;  // the modules in TopLevel, and all modules inside them
};

class StateMachineBehaviourModuleInstance final : public UnitBehaviourOf<StateMachineBehaviourModule> {
public:
    explicit StateMachineBehaviourModuleInstance(std::vector<SwitchedModules> states) : _states(std::move(states)) {}

    void OnAllBehavioursInitialized() override;
    void OnSwitchedOn() override;
    Engine::Task<> Behaviour() override;
    void AddProgress(std::vector<float>& values) const override;
    void ContinueFrom(std::span<const float>& values) override;

    std::size_t CurrentStateIndex() const { return _current; }
    float StateEnterTime() const { return _enterTime; }
    float HealthOnStateEnter() const { return _healthOnEnter; }

private:
    void EnterState(std::size_t index);

    std::vector<SwitchedModules> _states;
    std::size_t _current = 0;
    float _enterTime = 0;
    float _healthOnEnter = 0;
};

}  // namespace Entities::Level
