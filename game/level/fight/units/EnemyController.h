#pragma once

#include "engine/tasks/FrameWaits.h"
#include "framework/core/collections/CollectionUtils.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/IPooledObject.h"
#include "game/level/fight/run/EnemyField.h"
#include "game/level/fight/units/AAnimator.h"
#include "game/level/fight/units/AUnitController.h"
#include "game/level/fight/units/EnemyUpdateLoop.h"

namespace Entities::Level {

// A recent hit by a tower, for effects that need several hits by the same tower.
struct HitValueRecord {
    float ExpireTime = 0;
    Engine::Ref<TowerController> AttackTower;
};

// An enemy on the field. The modules of its definition control what it does. Enemies are pooled, so one object has several lives.
class EnemyController : public AUnitController, public IPooledObject {
public:
    static constexpr const char* SPAWN_ANIMATION = "Spawn";
    static constexpr const char* DEATH_ANIMATION = "Death";
    static void Describe(Engine::TypeBuilder<EnemyController>& type);

    // Starts a new life. If spawnRank is null, the enemy gets the default rank.
    void InitializeEnemy(EnemyDefinition& definition, RunInstance& run, float targetableBound, EnemyClassDefinition* spawnRank = nullptr);
    // Shows how the enemy appears. If it has no animation with this ID, plays its default one.
    void PlaySpawnAnimation(AnimationID* animation);
    void EnableBehaviour() override;
    void DisableBehaviour() override;
    void OnDespawned() override;
    // Starts or ends one stun. Stuns don't depend on the suspension of the battle: a frozen enemy stays frozen when the battle continues.
    void ToggleStun(bool isStunned) override;
    void SetSuspended(bool suspended);
    bool IsHeld() const final { return _isSuspended || _stunCount > 0; }
    // Returns the game time in seconds without the time in which the enemy was stunned or suspended.
    float ActiveTime() const { return (IsHeld() ? _heldSince : Now()) - _timeHeld; }
    // Waits for this time on the enemy's own clock. Ends at once if the enemy is destroyed.
    auto ActiveSeconds(float seconds) const {
        return Engine::Until(
            [self = Engine::Ref<const EnemyController>(this), due = ActiveTime() + seconds] { return !self || self->ActiveTime() >= due; });
    }
    // Throws the enemy in this direction. Each further throw in its life is weaker. Otherwise, a weak tower could keep the enemy away from all others
    // forever. Hits during a throw don't add up: the enemy gets the speed of the strongest one.
    void Throw(const Engine::Vector3& direction, float impulse);
    // Slows the enemy down after it was pushed, as long as no movement module does so.
    void SlowDownPush();

    UnitKind Kind() const final { return UnitKind::Enemy; }
    // Enemies are untargetable until they have reached the arena.
    TargetabilityState Targetability() const final { return _hasReachedArena ? _targetability : TargetabilityState::Untargetable; }
    void SetTargetability(TargetabilityState state);
    bool HasReachedArena() const { return _hasReachedArena; }

    // Add the enemy to the run's list of targets, or remove it.
    void EnterField();
    void LeaveField();

    EnemyDefinition& Definition() const;
    EnemyClassDefinition* SpawnRank() const { return _spawnRank.Get(); }
    RunInstance* Run() const { return _run.Get(); }
    // Returns the seconds of this life on the enemy's own clock. SetAge restores it in an interrupted night.
    float Age() const { return ActiveTime() - _spawnTime; }
    void SetAge(float age) { _spawnTime = ActiveTime() - age; }
    // Returns the values with which the modules of the enemy continue in an interrupted night, and restores them.
    std::vector<float> Progress() const;
    void ContinueFrom(std::span<const float> progress);
    bool GrantsXpReward = true;
    Engine::Ref<DamageTypeDefinition> LastDamageType;
    std::vector<HitValueRecord> HitValueRecords;
    void OnAttacked(AttackProcessingData& attack) override;  // applies weaknesses and resistances

    std::uint32_t TargetCollisionMask() const override;
    Level::HealthbarBehaviour HealthbarBehaviour() const override;
    Engine::Vector3 GetPositionInTime(float seconds) const override;
    Engine::Vector3 GetRandomTargetPosition(const AttackerPosition&) const override { return Position(); }
    Engine::Vector3 GetRandomTargetPositionInTime(const AttackerPosition&, float seconds) const override { return GetPositionInTime(seconds); }
    Engine::Vector3 GetFrontPosition() const override;

    Engine::Rigidbody* Rigidbody() const { return _rigidbody.Get(); }
    Engine::Transform* VisualParent() const { return _visualParent.Get(); }
    Engine::Transform* HealthBarPosition() const { return _healthBarPosition.Get(); }
    SpriteSheetController* SpriteSheet() const { return _spriteSheet.Get(); }
    AAnimator* Animator() const { return _animationController.Get(); }

    using Modules = std::vector<std::shared_ptr<AUnitBehaviourModuleInstance>>;
    const Modules& Behaviours() const { return _behaviours; }  // highest priority first
    template <class T>
    T* TryGetBehaviour() const {
        return Orvo::Core::CollectionUtils::TryGetFirstT<T>(_behaviours);
    }
    // Returns the data that the template holds for a type of module, also after the death.
    template <class T>
    T* TryGetModuleData() const {
        return Orvo::Core::CollectionUtils::TryGetFirstT<T>(_moduleData);
    }
    // Returns the data that the template holds for this module, or null.
    AUnitControllerModuleData* FindDataFor(const AUnitBehaviourModule& module) const;
    AMovementBehaviourModuleInstance* ActiveMovement() const;  // the active movement module, or null
    SeparationBehaviourModuleInstance* Separation() const { return _separation.Get(); }

    Engine::Signal<>& RemovedFromLevelSignal() { return _removedFromLevel; }  // notifies listeners when the death animation has ended
    Engine::Signal<>& ReadyToDespawnSignal() { return _readyToDespawn; }

protected:
    void OnDestroy() override;
    void OnFrame() override;
    void OnHealthSet() override;
    void OnDying() override;
    void OnLifeEnded() override;
    void OnUnitDestroyed() override;

private:
    friend class EnemyUpdateLoop;
    EnemyField::Entry FieldEntry() const;
    void UpdateFieldEntry();
    void Act(std::uint32_t activation);
    void StayInArena();
    MemoryToFetch MemoryUsedByAct() const;  // returns the memory that Act will read, to load it into the CPU cache before
    Engine::Task<> ReturnParticles(Engine::Ref<Engine::ParticleSystem> particles, float seconds);
    Engine::Task<> LeaveAfter(float seconds, std::uint32_t life);
    void LeaveLevel();
    void CreateModules();
    void ApplyHeldState(bool wasHeld);
    float PlayDeathEffect();

    // Members that are read in every physics step come first, because cache misses take most of the time with many enemies.
    bool _hasReachedArena = false;
    bool _isSuspended = false;
    TargetabilityState _targetability = TargetabilityState::Targetable;
    int _stunCount = 0;
    EnemyField::Handle _fieldHandle;
    float _targetingPriority = 0;
    std::uint32_t _activation = 0;  // increases whenever the enemy starts or stops acting
    // The modules with work in every physics step, in one block of memory.
    struct ActiveModule {
        std::shared_ptr<AUnitBehaviourModuleInstance> module;
        AMovementBehaviourModuleInstance* movement = nullptr;  // module as a movement module, or null if it is of another type
        Engine::Task<> task;
    };
    int _activeModuleCount = 0;
    ActiveModule* _activeModules = nullptr;
    std::shared_ptr<ActiveModule[]> _activeModulesOwner;
    Engine::Ref<Engine::Rigidbody> _rigidbody;
    Engine::Ref<SeparationBehaviourModuleInstance> _separation;
    Engine::Ref<SpriteSheetController> _spriteSheet;
    Engine::Ref<RunInstance> _run;
    Engine::Ref<EnemyDefinition> _definition;

    struct SpawnAnimationEntry {
        static void Describe(Engine::TypeBuilder<SpawnAnimationEntry>& type);
        Engine::Ref<AnimationID> animationID;
        Engine::Ref<Orvo::Tweening::TweenAnimationController> spawnAnimation;
    };

    Engine::Ref<Engine::Collider> _collider;
    Engine::Ref<Engine::Transform> _visualParent;
    Engine::Ref<Engine::Transform> _healthBarPosition;
    Engine::Ref<Engine::Transform> _frontPosition;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _spawnAnimation;
    std::vector<SpawnAnimationEntry> _spawnAnimations;
    Engine::Ref<AAnimator> _animationController;
    std::shared_ptr<Orvo::StateControls::BaseStatePreset> _initialStatePreset;
    std::vector<std::shared_ptr<AUnitControllerModuleData>> _moduleData;

    Engine::Ref<EnemyClassDefinition> _spawnRank;
    int _throws = 0;  // number of throws in this life
    float _spawnTime = 0;
    float _heldSince = 0;
    float _timeHeld = 0;
    float _targetableBound = 0;
    std::vector<Engine::Ref<Engine::TrailRenderer>> _trailRenderers;
    bool _isFirstLife = true;
    Modules _behaviours;
    Orvo::Utils::SafeSignal<> _removedFromLevel;
    Orvo::Utils::SafeSignal<> _readyToDespawn;
};

}  // namespace Entities::Level
