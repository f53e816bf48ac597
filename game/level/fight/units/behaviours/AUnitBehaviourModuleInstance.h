#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

namespace Entities::Level {

// A module at work in one enemy, for one life. It is switched on and off by the unit, and by modules that hold it.
class AUnitBehaviourModuleInstance : public Engine::Tracked, public std::enable_shared_from_this<AUnitBehaviourModuleInstance> {
public:
    virtual void Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data);
    // Once all modules of the unit are there.
    virtual void OnAllBehavioursInitialized() {}
    virtual void Terminate() {}

    // With setDesiredState it also stays so when the unit pauses and goes on.
    void EnableBehaviour(bool setDesiredState = true);
    void DisableBehaviour(bool setDesiredState = true);
    // Waits until somebody enables it, whatever its module says. Before it is initialised.
    void StartDisabled() { _startsDisabled = true; }
    void ResumeBehaviour() { _desiredState ? EnableBehaviour(false) : DisableBehaviour(false); }

    // Its work in one physics step; not called again before the task is done. What finishes at once returns {}.
    virtual Engine::Task<> Behaviour() { return {}; }
    // Before it is enabled by a state that begins.
    virtual void OnStateEntered() {}
    // Before it is enabled by a module that holds it, and not where its unit goes on after a pause.
    virtual void OnSwitchedOn() {}
    // While it is switched on, and before others count the unit as gone.
    virtual void OnUnitDied() {}

    // What it reads first beside itself and the enemy, if anything, so that it can be brought from memory ahead.
    const void* ReadsFirst() const { return _readsFirst; }

    bool IsActive() const { return _isActive; }
    int Priority() const;
    EnemyController& Controller() const { return *_controller; }
    AUnitBehaviourModule& Module() const { return *_module; }
    std::string Name() const;

protected:
    virtual void OnBehaviourEnabled() {}
    virtual void OnBehaviourDisabled() {}
    bool IsWanted() const { return _desiredState; }
    // Listeners that end when the module is disabled.
    Engine::Subscriptions& WhileEnabled() { return _whileEnabled; }
    // Ends with the module's being switched off.
    std::stop_token Token() const { return _stop.get_token(); }

    const void* _readsFirst = nullptr;

private:
    EnemyController* _controller = nullptr;
    Engine::Ref<AUnitBehaviourModule> _module;
    bool _startsDisabled = false;
    bool _desiredState = false;
    bool _isActive = false;
    std::stop_source _stop{std::nostopstate};
    Engine::Subscriptions _whileEnabled;
};

// Knows its module, and what that needs of the template, as what they are.
template <class TModule, class TData = AUnitControllerModuleData>
class UnitBehaviourOf : public AUnitBehaviourModuleInstance {
public:
    void Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data) override {
        AUnitBehaviourModuleInstance::Initialize(controller, module, data);
        _data = dynamic_cast<TData*>(data);
    }
    TModule& BehaviourModule() const { return static_cast<TModule&>(Module()); }
    TData* ModuleData() const { return _data; }

private:
    TData* _data = nullptr;
};

}  // namespace Entities::Level
