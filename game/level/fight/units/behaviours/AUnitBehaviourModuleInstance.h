#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

namespace Entities::Level {

// A module in one enemy during one life. It is enabled and disabled by the enemy, and by modules that contain it.
class AUnitBehaviourModuleInstance : public Engine::Tracked, public std::enable_shared_from_this<AUnitBehaviourModuleInstance> {
public:
    virtual void Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data);
    // Called after all modules of the enemy have been initialized.
    virtual void OnAllBehavioursInitialized() {}
    virtual void Terminate() {}

    // If setDesiredState is true, the module keeps this state when the enemy is disabled and enabled again.
    void EnableBehaviour(bool setDesiredState = true);
    void DisableBehaviour(bool setDesiredState = true);
    // Ignores startEnabled of the module and waits until other code enables it. Must be called before Initialize.
    void StartDisabled() { _startsDisabled = true; }
    void ResumeBehaviour() { _desiredState ? EnableBehaviour(false) : DisableBehaviour(false); }

    // Called in every physics step, but not before its last task has ended. Returns {} if the work is already done.
    virtual Engine::Task<> Behaviour() { return {}; }
    // Called when a state of a state machine starts, before it enables the module.
    virtual void OnStateEntered() {}
    // Called before a module switcher or a state machine that contains the module enables it. Not called by on-death modules, or if the enemy
    // continues after a pause.
    virtual void OnSwitchedOn() {}
    // Append the values with which the module continues in an interrupted night, and restore them. ContinueFrom removes its values from the beginning of
    // the list. It is called once, when the enemy has its former health and age.
    virtual void AddProgress(std::vector<float>& values) const {}
    virtual void ContinueFrom(std::span<const float>& values) {}
    // Called when the enemy dies while the module is enabled, before listeners are notified.
    virtual void OnUnitDied() {}

    // Returns memory outside the module that Behaviour reads in each step, so that it can be prefetched.
    std::span<const std::byte> ReadsElsewhere() const { return _readsElsewhere; }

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
    // Returns a token that requests to stop when the module is disabled. Tasks of the module use it.
    std::stop_token Token() const { return _stop.get_token(); }

    std::span<const std::byte> _readsElsewhere;

private:
    EnemyController* _controller = nullptr;
    Engine::Ref<AUnitBehaviourModule> _module;
    bool _startsDisabled = false;
    bool _desiredState = false;
    bool _isActive = false;
    std::stop_source _stop{std::nostopstate};
    Engine::Subscriptions _whileEnabled;
};

// An instance with access to its module and to the data from the template by their types.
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
