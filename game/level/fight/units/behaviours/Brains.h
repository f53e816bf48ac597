#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/physics/Collider.h"
#include "engine/tasks/Task.h"
#include "engine/tween/Ease.h"
#include "framework/core/collections/CollectionUtils.h"
#include "framework/saving/GlobalData.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/units/AUnitController.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

namespace Entities::Level {

// Moves an enemy by a component on its template, in place of a movement module. BrainBehaviourModule initializes it, and enables and
// disables it together with the enemy.
class ABrainController : public Engine::Component {
public:
    virtual void Initialize(RunInstance& run);
    virtual void EnableBehaviour() = 0;
    virtual void DisableBehaviour() = 0;
    virtual Engine::Vector3 GetPositionInTime(float seconds) const = 0;

protected:
    Engine::Ref<RunInstance> _run;
};

// A brain that runs a task while it is enabled. Enabling it again restarts the task.
class ATaskBrainController : public ABrainController {
public:
    void EnableBehaviour() override;
    void DisableBehaviour() override;
    bool IsBehaviourEnabled() const { return _isEnabled; }

protected:
    virtual Engine::Task<> BehaviourRoutine(std::stop_token cancellation) = 0;

private:
    std::stop_source _cancellation{std::nostopstate};
    bool _isEnabled = false;
};

// Walks straight towards the hero until its weapon reaches the hero, then stops and shoots.
class SimpleMoveBrainController : public ATaskBrainController {
public:
    static void Describe(Engine::TypeBuilder<SimpleMoveBrainController>& type);
    void EnableBehaviour() override;
    void DisableBehaviour() override;
    Engine::Vector3 GetPositionInTime(float seconds) const override;
    void SetSpeed(float speed);
    float GetFinalPosition() const;

protected:
    Engine::Task<> BehaviourRoutine(std::stop_token cancellation) override;

private:
    void Step();
    bool WeaponCanBeEnabled() const;
    float RelativeRange() const;
    Engine::Vector3 GetFrontPosition() const;

    Engine::Ref<Engine::Rigidbody> _rigidbody;
    Engine::Ref<RangedWeaponController> _rangedWeapon;
    Engine::Ref<AUnitController> _unitController;
    float _speed = 0;
    float _acceleration = 1;
    float _moveDistanceFromPlayerSafeBuffer = 0.05f;
    float _finalZ = 0;
};

// Settings for the movement of all enemies with a BrainController.
class UnitNavigationConfig : public Orvo::Data::AGlobalDataObject<UnitNavigationConfig> {
public:
    static void Describe(Engine::TypeBuilder<UnitNavigationConfig>& type);
    float MoveDistanceFromTarget = 1;  // distance from the hero at which enemies stop
    float SlowdownZoneOffset = 1;      // distance before their stopping point at which enemies begin to slow down
    Engine::Ease SlowdownEase = Engine::Ease::OutQuad;
    float TargetOffsetRange = 0;              // greatest random distance by which an enemy stops earlier
    Engine::AnimationCurve DodgeSmoothCurve;  // factor of the speed during a dodge
};

// A brain that consists of modules. Calls the executable ones in every frame, unless the enemy is stunned or suspended.
class BrainController : public Engine::Component, public ISpawnsEnemies {
public:
    static void Describe(Engine::TypeBuilder<BrainController>& type);
    virtual void Initialize(EnemyController& enemy);
    void EnableBehaviour();
    void DisableBehaviour();
    Engine::Vector3 GetPositionInTime(float seconds) const;

    EnemyController* Enemy() const { return _enemy.Get(); }
    RunInstance* Run() const;
    // Return the enemy's current distance from the hero's front: GetAbsoluteDistanceFromTarget in world units, GetRelativeDistanceFromTarget as a
    // fraction of the arena's depth.
    float GetAbsoluteDistanceFromTarget() const;
    float GetRelativeDistanceFromTarget() const;
    void RequestAnimation(const std::string& key) { AnimationRequested.Dispatch(key); }
    Engine::Signal<const std::string&> AnimationRequested;

    void CollectSpawns(std::vector<Offspring>& into) const override;
    const std::vector<std::shared_ptr<ABrainModule>>& BrainModules() const { return _brainModules; }
    template <class T>
    T* GetBrainModule() const {
        return Orvo::Core::CollectionUtils::TryGetFirstT<T>(_brainModules);
    }

protected:
    virtual Engine::Task<> BehaviourRoutine(std::stop_token cancellation);

private:
    std::vector<std::shared_ptr<ABrainModule>> _brainModules;
    Engine::Ref<EnemyController> _enemy;
    std::stop_source _cancellation{std::nostopstate};
};

}  // namespace Entities::Level
