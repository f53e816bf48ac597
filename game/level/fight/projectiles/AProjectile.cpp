/*
 * Runs the flight of a pooled projectile from its reuse until its return to the pool. OnSpawned
 * wipes the previous use, then Initialize stores the weapon, the attack and the shared modifiers;
 * ContinueFrom has to come after Initialize, which would clear what it copies. In each physics
 * step the projectile either flies on or ends at a limit, while trigger contacts deal damage or
 * end it. These endings meet in End, which sets _isDestroyed so that later steps and contacts do
 * nothing while the trail fades.
 */
#include "game/level/fight/projectiles/AProjectile.h"

#include "engine/Time.h"
#include "engine/draw/world/Lines.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Angles.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/sound/SoundEffectTrigger.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/hit_modifiers/WeaponHitModifiers.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Engine::Vector3;

// Has to run before Initialize, because it would wipe the weapon, the mask and the modifiers of
// the new flight. Until Initialize sets the mask, a mask of 0 matches no layer, so no target is
// damaged on contact.
void AProjectile::OnSpawned() {
    CollisionMask = 0;
    _targetCollisionsDisabled = false;
    _weapon = nullptr;
    _spawnStep = Engine::Time::FixedNow();
    _isDestroyed = false;
    ShouldDestroy = false;
    MaxDistance = MaxLifetime = 0;
    _hitModifiers.reset();
    _hitEnemies.clear();
    if (_trailRenderer) _trailRenderer->Clear();
    // Pooled objects are reused, so listeners of the last flight would otherwise be called for
    // this one too.
    _destroyedSignal.RemoveAllListeners();
    _requestSignal.RemoveAllListeners();
}

// Releases this projectile's share of the modifier list, so a waiting copy doesn't keep it alive.
void AProjectile::OnDespawned() { _hitModifiers.reset(); }

void AProjectile::Initialize(AAttachmentController& weapon, IUnit* target, const AttackInfo& attack, float speed, SharedModifiers modifiers) {
    _weapon = &weapon;
    _target = target;
    _projectileSpeed = speed;
    _attackInfo = attack;
    CollisionMask = attack.CollisionMask;
    _isDestroyed = _targetCollisionsDisabled = false;
    if (_beingDestroyedToggle) _beingDestroyedToggle->SetState(false);
    _hitEnemies.clear();
    _ignoredEnemies.clear();
    PiercingCount = SplitCount = RedirectCount = ReflectionCount = 0;
    _hitModifiers = std::move(modifiers);
    _destroyWaitTime = 0;
    GetObject().ForEachInChildren<Engine::TrailRenderer>(false, [this](Engine::TrailRenderer& trail) {
        trail.Clear();
        // Keeps the longest trail lifetime, capped at MAX_DESTROY_WAIT_TIME: trails of 0.5 and 3
        // seconds give 0.5, then 2. Without trails the wait stays 0.
        _destroyWaitTime = std::min(std::max(_destroyWaitTime, trail.Lifetime), MAX_DESTROY_WAIT_TIME);
    });
    _spawnPosition = GetTransform().Position();
    _spawnTime = Now();
    // Needs the modifiers stored above, because the search is skipped if none of them throws the
    // projectile back off walls.
    FindReflectionBounds();
    PlayerController* hero = _soundEffect ? CurrentLevel::Get<PlayerController>() : nullptr;
    if (hero) _soundEffect->SetAttenuationListener(&hero->GetTransform());
    OnInitialize();
}

// Finds the walls that overlap the projectile when it starts. These walls don't reflect it until it has left them.
void AProjectile::FindReflectionBounds() {
    _reflectionBounds.clear();
    bool isReflected =
        _hitModifiers && std::ranges::any_of(*_hitModifiers, [](const auto& modifier) { return modifier && modifier->ThrowsBackOffWalls(); });
    Engine::Collider* body = isReflected ? ProjectileCollider() : nullptr;
    if (!body) return;
    // The length of the extent vector gives a sphere that reaches the corners of the bounds: an
    // extent of (3, 4, 0) gives a radius of 5.
    float radius = glm::length(body->Extent());
    auto walls = CombatUtility::OverlapSphere(body->GetShape().centre, radius, GameplayGlobalData::ReflectionLayers(), Engine::TriggerQuery::Collide);
    for (Engine::Collider* wall : walls) _reflectionBounds.emplace_back(wall);
}

bool AProjectile::SpawnedInsideReflectionBound(const Engine::Collider& collider) const { return Engine::Holds(_reflectionBounds, &collider); }

Engine::Collider* AProjectile::ProjectileCollider() {
    // Looks the collider up on first use and keeps it; while none is found, each call searches
    // again.
    if (!_collider) _collider = GetComponent<Engine::Collider>();
    return _collider.Get();
}

void AProjectile::GetPooledPrefabs(std::vector<Engine::Component*>& into) const {
    if (_hitParticle) into.push_back(_hitParticle.Get());
    if (_distanceLimitParticle) into.push_back(_distanceLimitParticle.Get());
}

void AProjectile::ContinueFrom(const AProjectile& original, const NewProjectileRequestData& request) {
    _ignoredEnemies = original._ignoredEnemies;
    if (request.IgnoredEnemy) _ignoredEnemies.push_back({request.IgnoredEnemy, request.IgnoreUntil});
    PiercingCount = original.PiercingCount;
    SplitCount = original.SplitCount;
    RedirectCount = original.RedirectCount;
    SetProjectileSize(original.ProjectileSize());
    MaxDistance = original.MaxDistance;
}

void AProjectile::OnFixedStep() {
    if (_isDestroyed) return;
    // Measures the straight line from the start, not the path flown: with a limit of 10, a
    // projectile that started at the origin is too far at (6, 0, 8), even if it got there by a
    // detour.
    bool isTooFar = MaxDistance > 0 && glm::distance(GetTransform().Position(), _spawnPosition) >= MaxDistance;
    bool isTooOld = MaxLifetime > 0 && Engine::Time::Now() - _spawnTime >= MaxLifetime;
    if ((isTooFar && EndsAtMaxDistance()) || isTooOld) End(_distanceLimitParticle ? _distanceLimitParticle.Get() : _hitParticle.Get());
    else Fly();
}

void AProjectile::MoveForward(float speed) {
    // A speed of 20 with a step of 0.02 seconds moves the projectile by 0.4 units.
    Vector3 next = GetTransform().Position() + GetTransform().Forward() * (speed * StepSeconds());
    if (_rigidbody) _rigidbody->MovePosition(next);
    else GetTransform().SetPosition(next);
}

void AProjectile::Reflect(const Vector3& direction) { GetTransform().SetRotation(Engine::LookRotation(direction)); }

void AProjectile::OnTriggerEnter(Engine::Collider&, Engine::Collider& other) {
    // Ignores contacts in the physics step in which the object left the pool.
    if (_isDestroyed || Engine::Time::FixedNow() == _spawnStep) return;
    // Turns the layer number into a mask bit, so layer 5 becomes 32 and can be tested against the
    // layer masks.
    std::uint32_t layer = 1u << other.GetObject().Layer();
    if (GameplayGlobalData::EnvironmentLayers() & layer) return DestroyProjectile(true);
    IDamageable* enemy = CombatUtility::TryGetDamageableFromCollider(other);
    if (enemy && !CombatUtility::IsWeaponTarget(enemy)) return;
    // The local copy keeps the list alive during the loop, even if a modifier causes _hitModifiers
    // to be reset. Modifiers also see colliders that belong to no enemy, such as walls.
    SharedModifiers modifiers = _hitModifiers;
    for (std::size_t i = 0; modifiers && i < modifiers->size(); ++i) {
        if ((*modifiers)[i]) (*modifiers)[i]->ModifyHit(other, _attackInfo);
    }
    // Checked after the modifiers, because one of them may have ended the projectile or disabled
    // its target collisions.
    if (_isDestroyed || _targetCollisionsDisabled || !HitsOnContact() || !(CollisionMask & layer) || !enemy) return;
    if (IsIgnored(*enemy) || (OnlyHitOnce && HasHit(*enemy))) return;
    ShouldDestroy = true;
    DamageTarget(*enemy);
    if (ShouldDestroy) DestroyProjectile(true);
}

void AProjectile::OnTriggerExit(Engine::Collider&, Engine::Collider& other) { std::erase(_reflectionBounds, &other); }

bool AProjectile::IsIgnored(IDamageable& enemy) {
    float now = Now();
    // Drops expired records first, so a match in the rest means the enemy is still protected. A
    // record whose time equals now still counts.
    std::erase_if(_ignoredEnemies, [&](const IgnoredEnemyRecord& record) { return record.IgnoreUntil < now; });
    return std::ranges::find(_ignoredEnemies, UnitRef(&enemy), &IgnoredEnemyRecord::Damageable) != _ignoredEnemies.end();
}

void AProjectile::DamageTarget(IDamageable& target) {
    if (!target.IsAlive()) return;
    static const Level::HitModifiers empty;
    SharedModifiers modifiers = _hitModifiers;
    // Taken before the hit, since the target may not survive it. The enemy is recorded afterwards,
    // so during the hit HasHit and HitCount don't include it yet.
    UnitRef hit = &target;
    WeaponHitModifiers::Hit(modifiers ? *modifiers : empty, _weapon ? _weapon->OwnerUnit() : nullptr, target, _attackInfo, GetTransform().Position());
    _hitEnemies.push_back(hit);
}

Engine::Signal<AProjectile&>& AProjectile::SpawnedSignal() {
    static Orvo::Utils::SafeSignal<AProjectile&> signal;
    return signal;
}

void AProjectile::DestroyProjectile(bool spawnParticle) { End(spawnParticle ? _hitParticle.Get() : nullptr); }

void AProjectile::End(Engine::ParticleSystem* particle) {
    // Lets the first call through and stops repeated ones, so particles and the return to the pool
    // start once per flight.
    if (std::exchange(_isDestroyed, true)) return;
    HitParticles::Spawn(particle, GetTransform().Position());
    if (_beingDestroyedToggle) _beingDestroyedToggle->SetState(true);
    if (GetObject().IsActiveInHierarchy()) StartRoutine(ReturnToPool());
}

// Waits until the trail has faded, then returns to the pool. Doesn't need the weapon, which may be gone by then.
Engine::Task<> AProjectile::ReturnToPool() {
    co_await Engine::Seconds(_destroyWaitTime);
    // Listeners hear of the end after the fade, not at the impact, and before the object goes back
    // to the pool.
    _destroyedSignal.Dispatch(*this);
    co_await Engine::Next(Engine::FramePhase::AfterPhysics);
    if (auto* pools = Orvo::Core::AGame::Service<LevelPools>()) pools->ReturnInstance(this);
}

void HitParticles::Spawn(Engine::ParticleSystem* prefab, const Vector3& position, float scale, const std::optional<Engine::Quaternion>& rotation) {
    auto* pools = prefab ? Orvo::Core::AGame::Service<LevelPools>() : nullptr;
    auto* particles = pools ? pools->GetInstance(prefab, position, rotation ? *rotation : prefab->GetTransform().Rotation()) : nullptr;
    if (!particles) return;
    // Scales from the template, not from the copy, so that reuse doesn't accumulate: a template
    // scale of 2 with a factor of 1.5 gives 3 every time.
    particles->GetTransform().SetLocalScale(prefab->GetTransform().LocalScale() * scale);
    particles->Play();
    ReturnWhenFaded(*pools, *particles);
}

void HitParticles::ReturnWhenFaded(LevelPools& pools, Engine::ParticleSystem& instance) {
    // The references are parameters, not captures, because a coroutine keeps its parameters while
    // the lambda object is gone after this statement. Both are checked again after the wait, as
    // either may have been destroyed meanwhile.
    [](Engine::Ref<LevelPools> pools, Engine::Ref<Engine::ParticleSystem> particles) -> Engine::Task<> {
        while (particles && particles->IsAlive()) co_await Engine::NextFrame();
        if (particles && pools) pools->ReturnInstance(particles.Get());
    }(&pools, &instance);
}

void AProjectile::Describe(Engine::TypeBuilder<AProjectile>& type) {
    using Self = AProjectile;
    type.Fields<&Self::_rigidbody, &Self::_trailRenderer, &Self::_hitParticle, &Self::_distanceLimitParticle, &Self::_beingDestroyedToggle,
                &Self::_soundEffect, &Self::OnlyHitOnce>();
}

}  // namespace Entities::Level
