#pragma once

#include "engine/objects/SideBySide.h"
#include "engine/tasks/Task.h"
#include "engine/types/TypeFwd.h"

namespace Entities::Level {

class AUnitBehaviourModuleInstance;
class EnemyDefinition;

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

// Others whom an enemy brings into the night.
struct Offspring {
    EnemyDefinition* unit;
    int count;
    float interval = 0;  // 0 where they come once
    bool isLeftAtDeath = false;
};

// Of a component on his template, which brings some as his modules may.
class IBringsOthers {
public:
    virtual ~IBringsOthers() = default;
    virtual void CollectSpawns(std::vector<Offspring>& into) const = 0;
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
    virtual void CollectSpawns(std::vector<Offspring>& into) const {}
    // Those that it switches on and off.
    virtual void ForEachHeld(Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) const {}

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
void ForEach(const BehaviourModules& modules, Engine::FunctionRef<void(const AUnitBehaviourModule&)> act);

}  // namespace Entities::Level
