#pragma once

#include "engine/physics/Collider.h"
#include "framework/core/events/SafeSignal.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/hit_modifiers/AHitModifier.h"
#include "game/level/fight/pooling/IPooledObject.h"

namespace Entities::Level {

// The request of a projectile to its weapon to create another one at the same place.
struct NewProjectileRequestData {
    AProjectile* OriginalProjectile = nullptr;
    UnitRef IgnoredEnemy;
    float IgnoreUntil = 0;  // game time in seconds until which the new projectile can't hit IgnoredEnemy
    Engine::Quaternion NewProjectileRotation{1, 0, 0, 0};
    float BaseDamagePct = 1;
    AProjectile* ProjectileOverride = nullptr;
    UnitRef NewTarget;
};

struct IgnoredEnemyRecord {
    UnitRef Damageable;
    float IgnoreUntil = 0;
};

// The base of all projectiles. Holds copies of the attack and of the weapon's hit modifiers for one flight. Subclasses define how it moves.
class AProjectile : public Engine::Component, public IPooledObject, public Engine::IContactListener {
public:
    static constexpr float MAX_DESTROY_WAIT_TIME = 2;
    static void Describe(Engine::TypeBuilder<AProjectile>& type);

    using SharedModifiers = std::shared_ptr<const Level::HitModifiers>;
    void Initialize(AAttachmentController& weapon, IUnit* target, const AttackInfo& attack, float speed, SharedModifiers modifiers);
    // Copies the ignored enemies, the size and the counters of the projectile that requested this one, but not its reflections and hit enemies.
    void ContinueFrom(const AProjectile& original, const NewProjectileRequestData& request);
    void OnSpawned() override;
    void OnDespawned() override;
    // Appends all templates that the projectile takes from pools, so that they can be preloaded.
    virtual void GetPooledPrefabs(std::vector<Engine::Component*>& into) const;

    const AttackInfo& Attack() const { return _attackInfo; }
    AAttachmentController* Weapon() const { return _weapon.Get(); }
    TowerController* ParentTower() const { return _attackInfo.Source.ParentTower.Get(); }
    IUnit* Target() const { return _target.Get(); }
    float ProjectileSpeed() const { return _projectileSpeed; }
    float ProjectileSize() const { return _projectileSize; }
    void SetProjectileSize(float size) { ApplyProjectileSize(_projectileSize = size); }
    Engine::ParticleSystem* HitParticle() const { return _hitParticle.Get(); }
    Engine::Collider* ProjectileCollider();

    // Set to true before each hit. Hit modifiers set it to false to keep the projectile flying.
    bool ShouldDestroy = true;
    bool OnlyHitOnce = false;
    int PiercingCount = 0;
    int SplitCount = 0;
    int RedirectCount = 0;
    int ReflectionCount = 0;
    float MaxDistance = 0;  // greatest distance from the start in world units; 0 means no limit
    float MaxLifetime = 0;  // greatest duration of the flight in seconds; 0 means no limit
    std::uint32_t CollisionMask = 0;

    bool HasHit(IDamageable& enemy) const { return std::ranges::find(_hitEnemies, UnitRef(&enemy)) != _hitEnemies.end(); }
    int HitCount() const { return static_cast<int>(_hitEnemies.size()); }
    bool SpawnedInsideReflectionBound(const Engine::Collider& collider) const;
    void Reflect(const Engine::Vector3& direction);
    void RequestNewProjectile(const NewProjectileRequestData& request) { _requestSignal.Dispatch(request); }
    void SetTargetCollisionsDisabled(bool disabled) { _targetCollisionsDisabled = disabled; }

    virtual void DestroyProjectile(bool spawnParticle);
    bool IsDestroyed() const { return _isDestroyed; }
    // Dispatched for every projectile that a weapon fires.
    static Engine::Signal<AProjectile&>& SpawnedSignal();
    Engine::Signal<AProjectile&>& OnProjectileDestroyedSignal() { return _destroyedSignal; }
    Engine::Signal<const NewProjectileRequestData&>& OnRequestNewProjectileSignal() { return _requestSignal; }

protected:
    void OnFixedStep() override;
    virtual void OnInitialize() {}  // called at the end of Initialize
    virtual void Fly() = 0;         // called in each physics step until the projectile ends
    // Returns false if the projectile continues at its greatest distance.
    virtual bool EndsAtMaxDistance() { return true; }
    virtual void ApplyProjectileSize(float) {}
    virtual bool HitsOnContact() const { return true; }
    virtual void DamageTarget(IDamageable& target);
    void OnTriggerEnter(Engine::Collider& ownCollider, Engine::Collider& other) override;
    void OnTriggerExit(Engine::Collider& ownCollider, Engine::Collider& other) override;
    void MoveForward(float speed);
    void SetTarget(IUnit* target) { _target = target; }

    Engine::Ref<Engine::Rigidbody> _rigidbody;

private:
    void End(Engine::ParticleSystem* particle);
    Engine::Task<> ReturnToPool();
    bool IsIgnored(IDamageable& enemy);
    void FindReflectionBounds();

    Engine::Ref<Engine::TrailRenderer> _trailRenderer;
    Engine::Ref<Engine::Collider> _collider;
    Engine::Ref<Engine::ParticleSystem> _hitParticle;  // shown when the projectile hits
    // Shown when the projectile ends without a hit; if null, shows hitParticle.
    Engine::Ref<Engine::ParticleSystem> _distanceLimitParticle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _beingDestroyedToggle;  // switched on while the trail fades after the end of the flight
    Engine::Ref<Orvo::Audio::SoundEffectTrigger> _soundEffect;                     // gets quieter with the distance from the hero
    AttackInfo _attackInfo;
    Engine::Ref<AAttachmentController> _weapon;
    UnitRef _target;
    float _projectileSpeed = 0;
    float _projectileSize = 1;
    SharedModifiers _hitModifiers;
    std::vector<UnitRef> _hitEnemies;
    std::vector<IgnoredEnemyRecord> _ignoredEnemies;
    std::vector<Engine::Ref<Engine::Collider>> _reflectionBounds;
    Engine::Vector3 _spawnPosition{0, 0, 0};
    float _spawnTime = 0;
    double _spawnStep = 0;
    float _destroyWaitTime = 0;
    bool _isDestroyed = false;
    bool _targetCollisionsDisabled = false;
    Orvo::Utils::SafeSignal<AProjectile&> _destroyedSignal;
    Engine::Signal<const NewProjectileRequestData&> _requestSignal;
};

// Plays pooled particles once.
namespace HitParticles {

void Spawn(Engine::ParticleSystem* prefab, const Engine::Vector3& position, float scale = 1, const std::optional<Engine::Quaternion>& rotation = {});
// Returns the object to its pool when the last particle has disappeared.
void ReturnWhenFaded(LevelPools& pools, Engine::ParticleSystem& instance);

}  // namespace HitParticles

}  // namespace Entities::Level
