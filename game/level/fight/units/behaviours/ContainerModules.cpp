/*
 * Runs behaviour modules that contain others and decide which of them are active: a switcher
 * chooses between two lists by a condition, and a state machine goes through its states in order.
 * CreateInstances makes the instances of the contained modules first and the container's own last,
 * and groups them into SwitchedModules. After initialization the containers switch off what isn't
 * selected, and their Behaviour then evaluates the conditions and switches the lists. Conditions
 * read the enemy, and some also the time and health that the state machine recorded when it
 * entered its state. After an interruption, ContinueFrom selects the right list or state again.
 */
#include "game/level/fight/units/behaviours/ContainerModules.h"

#include "engine/types/Type.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/behaviours/MovementModules.h"

namespace Entities::Level {

// Enables only the top level, because a nested container decides itself which of its modules run.
// OnSwitchedOn comes first, so that a nested switcher has forgotten its last result before it is
// enabled.
void SwitchedModules::SwitchOn() const {
    for (const auto& module : TopLevel) {
        module->OnSwitchedOn();
        module->EnableBehaviour();
    }
}

// Goes through nested modules too, since those that a nested container has enabled would otherwise
// keep running.
void SwitchedModules::SwitchOff() const {
    for (const auto& module : All) module->DisableBehaviour();
}

namespace {

SwitchedModules CreateAll(const BehaviourModules& modules, AUnitBehaviourModule::Instances& into) {
    SwitchedModules switchedModules;
    std::size_t firstIndex = into.size();
    std::vector<AUnitBehaviourModule*> sortedModules;
    for (const auto& module : modules) {
        if (module) sortedModules.push_back(module.get());
    }
    // Higher priorities come first, and equal ones keep their order in the list: priorities 0, 5,
    // 0 give the second module, then the first, then the third. SwitchOn enables them in this
    // order.
    std::ranges::stable_sort(sortedModules, std::greater(), &AUnitBehaviourModule::Priority);
    for (AUnitBehaviourModule* module : sortedModules) {
        module->CreateInstances(into);
        // Relies on each CreateInstances adding the module's own instance last, after those of the
        // modules it contains.
        switchedModules.TopLevel.push_back(into.back().instance);
    }
    // Takes everything added since firstIndex. If 3 instances existed, and a plain module and then
    // a switcher with two contained modules are added, All holds indices 3 to 6, but TopLevel only
    // 3 and 6.
    for (std::size_t i = firstIndex; i < into.size(); ++i) switchedModules.All.push_back(into[i].instance);
    return switchedModules;
}

class ModuleSwitcherUnitBehaviourModuleInstance final : public UnitBehaviourOf<ModuleSwitcherBehaviourModule> {
public:
    ModuleSwitcherUnitBehaviourModuleInstance(SwitchedModules ifTrue, SwitchedModules ifFalse)
        : _ifTrue(std::move(ifTrue)), _ifFalse(std::move(ifFalse)) {}

    Engine::Task<> Behaviour() override {
        const SwitcherCondition& condition = BehaviourModule().Condition;
        if (!condition) return {};
        // No state machine is passed, so conditions on the time or the damage in a state are false
        // here.
        bool result = condition->Evaluate(Controller(), nullptr);
        // An empty last result equals neither true nor false, so the first step calls both lists,
        // even if they are already in the wanted state.
        if (_lastResult == result) return {};
        _lastResult = result;
        (result ? _ifTrue : _ifFalse).SwitchOn();
        (result ? _ifFalse : _ifTrue).SwitchOff();
        return {};
    }
    // Disables the list that the condition doesn't select, before its modules start.
    void OnAllBehavioursInitialized() override {
        const SwitcherCondition& condition = BehaviourModule().Condition;
        if (condition) (condition->Evaluate(Controller(), nullptr) ? _ifFalse : _ifTrue).SwitchOff();
    }
    // Selects the list for the restored health now, because its modules were already enabled before the interruption.
    void ContinueFrom(std::span<const float>&) override {
        // Takes nothing from the saved values, so the next reader finds them unchanged.
        if (IsActive()) Behaviour();
    }
    // Forgets the last result, so that the next step enables one of the lists again. Before, the module that contains this one has disabled both
    // lists.
    void OnSwitchedOn() override { _lastResult.reset(); }

private:
    SwitchedModules _ifTrue, _ifFalse;
    std::optional<bool> _lastResult;
};

}  // namespace

// The switcher's own instance must be made last, because an outer CreateAll takes the last one as
// the top-level module.
void ModuleSwitcherBehaviourModule::CreateInstances(Instances& into) {
    SwitchedModules ifTrue = CreateAll(ActiveBehavioursIfTrue, into);
    SwitchedModules ifFalse = CreateAll(ActiveBehavioursIfFalse, into);
    into.Make<ModuleSwitcherUnitBehaviourModuleInstance>(this, std::move(ifTrue), std::move(ifFalse));
}

void ModuleSwitcherBehaviourModule::ForEachSwitched(Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) const {
    ForEach(ActiveBehavioursIfTrue, act);
    ForEach(ActiveBehavioursIfFalse, act);
}

void StateMachineBehaviourModule::ForEachSwitched(Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) const {
    for (const UnitState& state : States) ForEach(state.Behaviours, act);
}

void StateMachineBehaviourModule::CreateInstances(Instances& into) {
    std::vector<SwitchedModules> states;
    // Keeps the order of States, so one index serves both for the settings and for the instances
    // of a state.
    for (const UnitState& state : States) states.push_back(CreateAll(state.Behaviours, into));
    into.Make<StateMachineBehaviourModuleInstance>(this, std::move(states));
}

float StateMachineBehaviourModule::AverageTravelTime() const {
    float sum = 0;
    for (const UnitState& state : States) {
        // Counts only movement modules that are directly in a state, and each state once, even if
        // the machine loops. Two states with 2 s and 3 s give 5 s.
        for (const auto& module : state.Behaviours) sum += Engine::Is<AMovementBehaviourModule>(module.get()) ? module->AverageTravelTime() : 0;
    }
    return sum;
}

void StateMachineBehaviourModuleInstance::OnAllBehavioursInitialized() {
    for (const SwitchedModules& state : _states) state.SwitchOff();
    if (IsWanted()) EnterState(0);
}

// Starts the current state again, because the container of this module has disabled it.
void StateMachineBehaviourModuleInstance::OnSwitchedOn() { EnterState(_current); }

// Records the time and health on entry before any module starts, because the exit conditions
// measure from them. The caller must have switched off the state before.
void StateMachineBehaviourModuleInstance::EnterState(std::size_t index) {
    _current = index;
    _enterTime = Controller().ActiveTime();
    _healthOnEnter = Controller().CurrentHealth();
    // Without any states, even index 0 is out of range.
    if (index >= _states.size()) return;
    // Tells nested modules too, while SwitchOn enables only the top level.
    for (const auto& module : _states[index].All) module->OnStateEntered();
    _states[index].SwitchOn();
}

Engine::Task<> StateMachineBehaviourModuleInstance::Behaviour() {
    const auto& states = BehaviourModule().States;
    if (_current >= states.size()) return {};
    const SwitcherCondition& exit = states[_current].ExitCondition;
    // Without an exit condition, the state is never left from here.
    if (!exit || !exit->Evaluate(Controller(), this)) return {};
    bool isLast = _current + 1 >= states.size();
    // Without Loop, the last state goes on even after its exit condition is met.
    if (isLast && !BehaviourModule().Loop) return {};
    // Must come before EnterState: in a loop with a single state both are the same state, and the
    // reverse order would disable what was just started.
    _states[_current].SwitchOff();
    EnterState(isLast ? 0 : _current + 1);
    return {};
}

void StateMachineBehaviourModuleInstance::AddProgress(std::vector<float>& values) const {
    // Saves the time spent in the state rather than the time of entry. ContinueFrom must read the
    // same two values in this order.
    values.insert(values.end(), {static_cast<float>(_current), Controller().ActiveTime() - _enterTime});
}

void StateMachineBehaviourModuleInstance::ContinueFrom(std::span<const float>& values) {
    if (values.size() < 2) return;
    float state = values[0], timeInState = values[1];
    // Takes both values before they are checked, so that the next reader starts at its own values
    // even if these are rejected.
    values = values.subspan(2);
    // With no states, no index passes, so the access to _states below stays within range.
    bool isValid = state >= 0 && state < static_cast<float>(_states.size()) && timeInState >= 0;
    if (!isValid || !IsActive()) return;
    _states[_current].SwitchOff();
    EnterState(static_cast<std::size_t>(state));
    // EnterState has set the entry to now. At an active time of 40 with 3 s already spent, it
    // moves to 37, and a condition of 5 s is met 2 s later.
    _enterTime -= timeInState;
}

bool ASingleValueModuleSwitcherCondition::Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance*) const {
    float current = GetCurrentValue(unit);
    switch (ComparisonType) {
        case Level::ComparisonType::LessThan: return current < Value;
        case Level::ComparisonType::LessThanOrEqual: return current <= Value;
        // Compares exactly, so it suits values that are hit precisely, such as a health ratio of 1
        // at full health.
        case Level::ComparisonType::Equal: return current == Value;
        case Level::ComparisonType::GreaterThan: return current > Value;
        case Level::ComparisonType::GreaterThanOrEqual: return current >= Value;
    }
    return false;
}

bool AliveTimeSwitcherCondition::Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance*) const {
    return unit.Age() >= ThresholdSeconds;
}

bool TimeInStateSwitcherCondition::Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const {
    // Uses ActiveTime, as EnterState does; a time of entry can't be compared with Age.
    return states && unit.ActiveTime() - states->StateEnterTime() >= DurationSeconds;
}

bool DamageTakenInStateSwitcherCondition::Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance* states) const {
    float lostHealth = states ? states->HealthOnStateEnter() - unit.CurrentHealth() : 0;
    // The first check keeps a ratio of 0 from being met before any damage. With a maximum of 200
    // and a ratio of 0.25, an enemy that entered at 150 must fall to 100 or below.
    return lostHealth > 0 && lostHealth >= HealthRatioLost * unit.MaxHealth();
}

bool ReachedDestinationSwitcherCondition::Evaluate(EnemyController& unit, const StateMachineBehaviourModuleInstance*) const {
    const AMovementBehaviourModuleInstance* movement = unit.ActiveMovement();
    return movement && movement->HasReachedFinalPosition();
}

float HealthSwitcherCondition::GetCurrentValue(EnemyController& unit) const {
    float maxHealth = unit.MaxHealth();
    // A maximum of 0 counts as no health left, which also avoids the division by zero.
    return maxHealth > 0 ? unit.CurrentHealth() / maxHealth : 0;
}

float RelativeDistanceToPlayerSwitcherCondition::GetCurrentValue(EnemyController& unit) const {
    const RunInstance* run = unit.Run();
    // Without a player or an arena size, the result is the same as if the enemy's front were level
    // with the hero's.
    if (!run || !run->Player() || run->ArenaSize == 0) return 0;
    // With the enemy's front at 12, the hero's at 2 and an arena of 20, this gives 0.5. It turns
    // negative behind the hero's front.
    return (unit.GetFrontPosition().z - run->Player()->GetFrontPosition().z) / run->ArenaSize;
}

void ASingleValueModuleSwitcherCondition::Describe(Engine::TypeBuilder<ASingleValueModuleSwitcherCondition>& type) {
    type.Field("comparison", &ASingleValueModuleSwitcherCondition::ComparisonType).FormerName("comparisonType");
    type.Field<&ASingleValueModuleSwitcherCondition::Value>();
}
void AliveTimeSwitcherCondition::Describe(Engine::TypeBuilder<AliveTimeSwitcherCondition>& type) {
    type.SaveName("AliveTimeSwitcherCondition");
    type.Both<&AliveTimeSwitcherCondition::ThresholdSeconds>();
}
void TimeInStateSwitcherCondition::Describe(Engine::TypeBuilder<TimeInStateSwitcherCondition>& type) {
    type.SaveName("TimeInStateSwitcherCondition");
    type.Both<&TimeInStateSwitcherCondition::DurationSeconds>().AtLeast(0);
}
void DamageTakenInStateSwitcherCondition::Describe(Engine::TypeBuilder<DamageTakenInStateSwitcherCondition>& type) {
    type.SaveName("DamageTakenInStateSwitcherCondition");
    // A share of the maximum health, not of the health on entry. At 0, any loss is enough.
    type.Both<&DamageTakenInStateSwitcherCondition::HealthRatioLost>().Between(0, 1);
}
void ReachedDestinationSwitcherCondition::Describe(Engine::TypeBuilder<ReachedDestinationSwitcherCondition>& type) {
    type.SaveName("ReachedDestinationSwitcherCondition");
}
void HealthSwitcherCondition::Describe(Engine::TypeBuilder<HealthSwitcherCondition>& type) {
    // The inherited Value is compared with a ratio here, so half health is 0.5, not a number of
    // health points.
    type.SaveName("HealthSwitcherCondition").Base<ASingleValueModuleSwitcherCondition>();
}
void RelativeDistanceToPlayerSwitcherCondition::Describe(Engine::TypeBuilder<RelativeDistanceToPlayerSwitcherCondition>& type) {
    type.SaveName("RelativeDistanceToPlayerSwitcherCondition").Base<ASingleValueModuleSwitcherCondition>();
}
void ModuleSwitcherBehaviourModule::Describe(Engine::TypeBuilder<ModuleSwitcherBehaviourModule>& type) {
    type.SaveName("ModuleSwitcherBehaviour").Base<AUnitBehaviourModule>();
    type.Field<&ModuleSwitcherBehaviourModule::Condition>().Needed(
        "The behaviour never switches. Add a condition, such as a HealthSwitcherCondition.");
    type.Fields<&ModuleSwitcherBehaviourModule::ActiveBehavioursIfTrue, &ModuleSwitcherBehaviourModule::ActiveBehavioursIfFalse>();
}
void UnitState::Describe(Engine::TypeBuilder<UnitState>& type) { type.Fields<&UnitState::Name, &UnitState::Behaviours, &UnitState::ExitCondition>(); }
void StateMachineBehaviourModule::Describe(Engine::TypeBuilder<StateMachineBehaviourModule>& type) {
    type.SaveName("StateMachineBehaviour").Base<AUnitBehaviourModule>();
    // The order of States is the order in which they run, starting with the first.
    type.Fields<&StateMachineBehaviourModule::States, &StateMachineBehaviourModule::Loop>();
    type.Saved("Loop", &StateMachineBehaviourModule::Loop);
}

}  // namespace Entities::Level
