#pragma once

#include "engine/objects/SideBySide.h"
#include "engine/tasks/Task.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// References from an enemy's template that a module needs, such as a weapon. They are found by the type of the module, and by an ID if an
// enemy has several modules of this type.
class AUnitControllerModuleData {
public:
    static void Describe(Engine::TypeBuilder<AUnitControllerModuleData>& type);
    virtual ~AUnitControllerModuleData() = default;
    virtual const std::type_info& BehaviourType() const = 0;
    const std::string& Id() const { return _id; }

private:
    std::string _id;  // dataId of the module; only needed if the enemy has several modules of one type
};

// Enemies that another enemy spawns.
struct Offspring {
    EnemyDefinition* unit;
    int count;
    float interval = 0;  // seconds between two spawns; 0 means that the enemies only spawn once
    bool isLeftAtDeath = false;
};

// A component on the template of an enemy that can spawn other enemies.
class ISpawnsEnemies {
public:
    virtual ~ISpawnsEnemies() = default;
    virtual void CollectSpawns(std::vector<Offspring>& into) const = 0;
};

// A single behaviour of an enemy, such as walking, shooting or splitting. Designers give each kind of enemy a list of modules. All enemies of this
// kind share these modules, and create an instance of each module for every life.
class AUnitBehaviourModule : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<AUnitBehaviourModule>& type);
    struct CreatedInstance {
        template <class T>
        CreatedInstance(std::shared_ptr<T> behaviour, AUnitBehaviourModule* owner)
            : instance(std::move(behaviour)), module(owner), hasBehaviour(HasBehaviour<T>()) {}

        std::shared_ptr<AUnitBehaviourModuleInstance> instance;
        AUnitBehaviourModule* module;
        bool hasBehaviour;  // false if the instance has no work in physics steps

    private:
        // Returns whether the class T overrides the function Behaviour. If it does, &T::Behaviour has another type than in the base class, or is
        // private.
        template <class T>
        static constexpr bool HasBehaviour() {
            return !requires { requires std::is_same_v<decltype(&T::Behaviour), Engine::Task<> (AUnitBehaviourModuleInstance::*)()>; };
        }
    };
    // The instances of all modules for one life of an enemy, in one block of memory.
    struct Instances : std::vector<CreatedInstance> {
        template <class T, class... Args>
        void Make(AUnitBehaviourModule* module, Args&&... args) {
            emplace_back(std::allocate_shared<T>(memory, std::forward<Args>(args)...), module);
        }
        static constexpr std::size_t UsualBytes = 1200;  // enough for most enemies
        Engine::SideBySide<std::byte> memory{UsualBytes};
    };

    // Returns the key of the module in remote data (see BehaviourListConverter).
    virtual std::string_view Id() const = 0;
    // Appends the instance of this module, after those of all modules inside it.
    virtual void CreateInstances(Instances& into) = 0;
    virtual const std::string& DataId() const;
    // Returns whether this module stays disabled until the enemy dies if it is inside an on-death module. Returns false for movement modules only.
    virtual bool WaitsForDeath() const { return true; }

    // The following functions return values from which the strength of an enemy is estimated.
    virtual float AverageTravelTime() const { return 0; }
    virtual float WeaponDps() const { return 0; }
    virtual void CollectSpawns(std::vector<Offspring>& into) const {}
    // Calls act for all modules that this module enables and disables.
    virtual void ForEachSwitched(Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) const {}

    int Priority() const { return _priority; }
    bool StartEnabled() const { return _startEnabled; }

protected:
    template <class Instance>
    void Create(Instances& into) {
        into.Make<Instance>(this);
    }

private:
    int _priority = 0;          // modules with a higher priority act first
    bool _startEnabled = true;  // if false, the module stays disabled until another module enables it
};
using BehaviourModules = std::vector<std::shared_ptr<AUnitBehaviourModule>>;
void ForEach(const BehaviourModules& modules, Engine::FunctionRef<void(const AUnitBehaviourModule&)> act);

}  // namespace Entities::Level
