#pragma once

#include "engine/objects/SideBySide.h"
#include "engine/tasks/Task.h"
#include "engine/types/TypeFwd.h"
#include "game/level/units/EnemyController.h"

namespace Entities::Level {

class AUnitBehaviourModule;

// What a module needs of its enemy's template: a sensor, a weapon. It is found by the kind of the module, and by an ID
// where a unit has several of one kind.
class AUnitControllerModuleData {
public:
    static void Describe(Engine::TypeBuilder<AUnitControllerModuleData>& type);
    virtual ~AUnitControllerModuleData() = default;
    virtual const std::type_info& BehaviourType() const = 0;
    const std::string& Id() const { return _id; }

private:
    std::string _id;
};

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
};

// Something that an enemy does: walk, shoot, split. Designers give an enemy a list of them, which all enemies of its kind
// share.
class AUnitBehaviourModule : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<AUnitBehaviourModule>& type);
    struct Made {
        template <class T>
        Made(std::shared_ptr<T> made, AUnitBehaviourModule* of) : instance(std::move(made)), module(of), hasBehaviour(HasBehaviour<T>()) {}

        std::shared_ptr<AUnitBehaviourModuleInstance> instance;
        AUnitBehaviourModule* module;
        bool hasBehaviour;  // or there is nothing to ask of it in each step

    private:
        // An override has another type, or can't be named from here.
        template <class T>
        static constexpr bool HasBehaviour() {
            return !requires { requires std::is_same_v<decltype(&T::Behaviour), Engine::Task<> (AUnitBehaviourModuleInstance::*)()>; };
        }
    };
    // All that one unit gets for one life.
    struct Instances : std::vector<Made> {
        template <class T, class... Args>
        void Make(AUnitBehaviourModule* module, Args&&... args) {
            emplace_back(std::allocate_shared<T>(memory, std::forward<Args>(args)...), module);
        }
        Engine::SideBySide<std::byte> memory{1000};
    };

    // Names the kind in data.
    virtual std::string_view Id() const = 0;
    // Those of modules that it holds come first.
    virtual void CreateInstances(Instances& into) = 0;
    virtual const std::string& DataId() const;
    // Whether it rests until its unit dies, where an on-death module holds it. What needs steps of its own can't, as the dead have none.
    virtual bool WaitsForDeath() const { return true; }

    // For estimates of how dangerous an enemy is.
    virtual float AverageTravelTime() const { return 0; }
    virtual float WeaponDps() const { return 0; }
    virtual void CollectSpawns(std::vector<const class SpawnUnitBehaviourModule*>& into) const {}

    int Priority() const { return _priority; }
    bool StartEnabled() const { return _startEnabled; }

protected:
    template <class Instance>
    void Create(Instances& into) {
        into.Make<Instance>(this);
    }

private:
    int _priority = 0;  // higher ones act first
    bool _startEnabled = true;
};
using BehaviourModules = std::vector<std::shared_ptr<AUnitBehaviourModule>>;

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
