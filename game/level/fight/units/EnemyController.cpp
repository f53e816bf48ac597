/*
 * Runs an enemy from its spawn to its return to the pool. InitializeEnemy resets the state of the
 * previous life and builds the modules from the definition, EnableBehaviour enters the enemy into
 * the update loop, and Act starts the modules that are active and idle. Modules and listeners can
 * disable or kill the enemy at almost any point, so loops compare an activation number and delayed
 * callbacks compare the life number before they go on. At the end of a life, OnDying, OnLifeEnded
 * and OnUnitDestroyed run in this order, and OnDespawned clears what the next life must not
 * inherit. Changes to health and targetability are passed on to the enemy field.
 */
#include "game/level/fight/units/EnemyController.h"

#include "engine/animation/Animator.h"
#include "engine/draw/world/Lines.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/objects/StageObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/StatePreset.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/configs/RangedWeaponConfig.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "game/level/fight/units/behaviours/ActionModules.h"
#include "game/level/fight/units/behaviours/MovementModules.h"
#include "game/level/fight/units/presentation/SpriteSheetController.h"
#include "game/level/fight/units/xp_orbs/XpOrbsController.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void EnemyController::InitializeEnemy(EnemyDefinition& definition, RunInstance& run, float targetableBound, EnemyClassDefinition* spawnRank) {
    // The object is reused for many lives, but its components stay the same, so they are looked up
    // once.
    if (std::exchange(_isFirstLife, false)) {
        for (auto* trail : GetObject().GetComponentsInChildren<Engine::TrailRenderer>()) _trailRenderers.emplace_back(trail);
        _spriteSheet = GetObject().GetComponentInChildren<SpriteSheetController>(true);
        if (!_collider) _collider = GetComponent<Engine::Collider>();
        if (_collider) _collider->SetOwner<IDamageable>(this);
    }
    if (_initialStatePreset) _initialStatePreset->Apply();
    _definition = &definition;  // must be set before Initialize is called, because some bonuses only apply to one kind of enemy
    BeginLife();
    Initialize();
    _run = &run;
    _spawnRank = spawnRank ? spawnRank : EnemyClassDefinition::Default();
    _spawnTime = Now();
    _targetableBound = targetableBound;
    _hasReachedArena = false;
    _throws = 0;
    _targetability = TargetabilityState::Targetable;
    _stunCount = 0;
    _isSuspended = false;
    _timeHeld = 0;
    GrantsXpReward = true;
    LastDamageType = nullptr;
    HitValueRecords.clear();
    if (_collider) _collider->SetEnabled(true);
    if (_visualParent) _visualParent->SetLocalScale({1, 1, 1});
    for (const auto& trail : _trailRenderers) {
        if (trail) trail->Clear();
    }
    if (_spriteSheet) _spriteSheet->ResetToDefault();

    float health = definition.Health();
    if (health <= 0) Debug::LogError(fmt::format("Enemy {} has invalid health value: {}", definition.Name(), health), this);
    // Must come after Initialize, which clears this stat and registers the enemy for bonuses. An
    // invalid health is logged above and replaced by 1, so that the enemy can still be killed.
    _maxHealth.SetBaseValue(health > 0 ? health : 1);
    // Bonuses can reduce the maximum to 0 or less. An enemy without health can't be hit, so the night would never end.
    ResetHealth(_maxHealth > 0 ? _maxHealth.CurrentValue() : 1);
    static const Level::EffectsController::EffectTypes empty;
    if (auto* effects = EffectsController())
        effects->Initialize(*this, run.TestRules().IgnoreEnemyEffectImmunities ? empty : definition.EffectImmunities());
    // The modules come last, because their initialization gets this enemy and may read its run,
    // rank, health or effects.
    CreateModules();
}

// Both the exact type and the ID must match, because an enemy can have several modules of one
// type. Returns null if the prefab holds no data for the module.
AUnitControllerModuleData* EnemyController::FindDataFor(const AUnitBehaviourModule& module) const {
    auto fits = [&](const auto& data) { return data && data->BehaviourType() == typeid(module) && data->Id() == module.DataId(); };
    auto found = std::ranges::find_if(_moduleData, fits);
    return found == _moduleData.end() ? nullptr : found->get();
}

void EnemyController::CreateModules() {
    _behaviours.clear();
    AUnitBehaviourModule::Instances instances;
    for (const auto& module : Definition().Behaviours()) {
        if (module) module->CreateInstances(instances);
    }
    // Modules are initialized in the order of the definition, before they are sorted by priority.
    for (const AUnitBehaviourModule::CreatedInstance& module : instances)
        module.instance->Initialize(*this, *module.module, FindDataFor(*module.module));
    // Highest priority first. The stable sort keeps the definition's order among equals:
    // priorities 0, 5, 0 become 5, first 0, second 0.
    std::ranges::stable_sort(instances, std::greater(), [](const auto& candidate) { return candidate.module->Priority(); });
    _behaviours.reserve(instances.size());
    // Has room for all instances, although modules without a behaviour get no entry.
    // _activeModuleCount tells how many entries are in use.
    _activeModulesOwner = std::allocate_shared<ActiveModule[]>(instances.memory, instances.size());
    _activeModules = _activeModulesOwner.get();
    _activeModuleCount = 0;
    for (AUnitBehaviourModule::CreatedInstance& module : instances) {
        auto* movement = Engine::As<AMovementBehaviourModuleInstance>(module.instance.get());
        if (module.hasBehaviour) _activeModules[_activeModuleCount++] = {.module = module.instance, .movement = movement};
        // The instance is moved away here, so the entry above must have copied it before.
        _behaviours.push_back(std::move(module.instance));
    }
    _separation = TryGetBehaviour<SeparationBehaviourModuleInstance>();
    // A second pass, so that modules can find each other in _behaviours, whatever their order.
    for (const auto& module : Modules(_behaviours)) module->OnAllBehavioursInitialized();
}

// Plays the animation chosen by the ID. Without an ID, or if no entry with an animation fits, the
// default spawn animation is used, and if that is missing too, nothing plays.
void EnemyController::PlaySpawnAnimation(AnimationID* animation) {
    Orvo::Tweening::TweenAnimationController* tween = _spawnAnimation.Get();
    for (const SpawnAnimationEntry& entry : _spawnAnimations) {
        if (!animation || entry.animationID != animation || !entry.spawnAnimation) continue;
        tween = entry.spawnAnimation.Get();
        break;
    }
    if (!tween) return;
    // The target ties the tween to the enemy, so that KillTarget in OnLifeEnded can stop it.
    tween->Play().SetTarget(this);
    // Without a crossfade, because giants begin high above the ground.
    if (_animationController) _animationController->PlayAnimation(SPAWN_ANIMATION, {}, true);
}

void EnemyController::EnableBehaviour() {
    // A held enemy isn't enabled here. ApplyHeldState calls this method again when the enemy is
    // released.
    if (IsHeld() || !IsAlive()) return;
    if (!IsBehaviourEnabled()) {
        AUnitController::EnableBehaviour();
        std::uint32_t activation = ++_activation;
        Act(activation);
        // Act can disable or kill the enemy. The number has then changed, and the enemy must not
        // enter the update loop.
        if (activation == _activation && _run) EnemyUpdateLoop::Of(*_run).Add(*this);
    }
    // A module may kill the enemy. The others then stay disabled.
    std::uint32_t activation = _activation;
    for (const auto& module : Modules(_behaviours)) {
        if (activation != _activation) return;
        module->ResumeBehaviour();
    }
}

void EnemyController::DisableBehaviour() {
    // Raised first, so that loops in Act and EnableBehaviour that are still running further up the
    // call stack stop after their current module.
    ++_activation;
    for (const auto& module : Modules(_behaviours)) module->DisableBehaviour(false);
    AUnitController::DisableBehaviour();
}

// Performs one step. A held enemy starts no modules and just loses the speed of a push. Otherwise,
// the modules get their turn by priority, until one of them holds the enemy or ends this
// activation.
void EnemyController::Act(std::uint32_t activation) {
    StayInArena();
    if (IsHeld()) return SlowDownPush();
    // Keeps the modules alive, because one of them may kill the enemy.
    std::shared_ptr<ActiveModule[]> previousOwner = std::move(_activeModulesOwner);
    ActiveModule* acting = _activeModules;
    for (int i = 0, count = _activeModuleCount; activation == _activation && !IsHeld() && i < count; ++i) {
        ActiveModule& entry = acting[i];
        // A module whose last task is still running isn't started a second time.
        if (!entry.module->IsActive() || !entry.task.IsDone()) continue;
        Engine::Task<> task;
        Engine::Guarded("A module of an enemy", [&] { task = entry.module->Behaviour(); });
        // The task is kept in a local first, because Behaviour may have ended the activation. The
        // entry then keeps its old task.
        if (activation == _activation) entry.task = std::move(task);
    }
    // Gives the array back only if it is still the current one. If the enemy died or got new
    // modules meanwhile, the old array is released on return. A nested call finds no owner and
    // leaves this to the outer one.
    if (previousOwner && _activeModules == acting) _activeModulesOwner = std::move(previousOwner);
}

// Lists the memory that Act is going to read, so that it can be fetched ahead of time. It has to
// be kept in step with what Act and the modules use.
MemoryToFetch EnemyController::MemoryUsedByAct() const {
    auto bytes = [](const void* from, const void* end) { return std::span(static_cast<const std::byte*>(from), static_cast<const std::byte*>(end)); };
    const Engine::Rigidbody* body = _rigidbody.Get();
    const void* modules = nullptr;
    std::span<const std::byte> otherMemory;
    for (const auto& module : _behaviours) {
        // Finds the lowest address among the modules as the start of their range. Without modules,
        // the range is empty.
        modules = modules ? std::min<const void*>(modules, module.get()) : module.get();
        if (!module->ReadsElsewhere().empty()) otherMemory = module->ReadsElsewhere();
    }
    // The second range reaches from _movementSpeed to the end of _definition, so it depends on the
    // order in which these members are declared.
    return {std::as_bytes(std::span(static_cast<const Engine::Component*>(this), 1)),
            bytes(&_movementSpeed, &_definition + 1),
            std::span(static_cast<const std::byte*>(modules), modules ? AUnitBehaviourModule::Instances::UsualBytes : 0),
            std::as_bytes(std::span(&GetTransform(), 1)),
            std::as_bytes(std::span(body, body ? 1 : 0)),
            otherMemory};
}

void EnemyController::ToggleStun(bool isStunned) {
    bool wasHeld = IsHeld();
    // Stuns are counted, so after two overlapping stuns the enemy stays stunned until both have
    // ended. A surplus release leaves the count at 0.
    _stunCount = std::max(_stunCount + (isStunned ? 1 : -1), 0);
    // Also pauses the animation. Otherwise, a frozen enemy would walk on the spot.
    if (auto* animator = GetComponent<Engine::Animator>()) animator->Speed = _stunCount > 0 ? 0.0f : 1.0f;
    ApplyHeldState(wasHeld);
}

void EnemyController::SetSuspended(bool suspended) {
    bool wasHeld = IsHeld();
    _isSuspended = suspended;
    ApplyHeldState(wasHeld);
}

// Reacts only if the held state as a whole has changed. If a stun ends while the enemy is still
// suspended, nothing happens here.
void EnemyController::ApplyHeldState(bool wasHeld) {
    if (IsHeld() == wasHeld) return;
    if (wasHeld) {
        // Adds up the time of all holds in this life: held at 10 and released at 12.5 adds 2.5.
        _timeHeld += Now() - _heldSince;
        if (!IsBehaviourEnabled()) EnableBehaviour();  // an enemy that spawned during the suspension isn't enabled yet
        return;
    }
    _heldSince = Now();
    if (_rigidbody) _rigidbody->Velocity = Engine::Vector3(0);
    if (_spriteSheet) _spriteSheet->SetIdle();
}

// Hits during a flight belong to the same throw, so the counter rises only if the enemy isn't
// already moving back. The direction must have length 1.
void EnemyController::Throw(const Engine::Vector3& direction, float impulse) {
    Engine::Rigidbody& body = *_rigidbody;
    bool isFlying = body.Velocity.z > 0;
    if (!isFlying) ++_throws;
    impulse /= static_cast<float>(std::max(_throws, 1));  // the second throw has half the force, the third one a third
    // The impulse the enemy already has in this direction. Movement against it counts as 0.
    float currentImpulse = std::max(glm::dot(body.Velocity, direction) * body.Mass, 0.0f);
    // Tops up the impulse instead of adding to it. With speed 2 and mass 3, the enemy has 6, so an
    // impulse of 10 adds 4 and one of 5 adds nothing.
    if (impulse > currentImpulse) body.AddImpulse(direction * (impulse - currentImpulse));
}

void EnemyController::SlowDownPush() {
    constexpr float PartPerSecond = 4;
    // A step of 0.02 seconds keeps 92% of the speed. The lower limit keeps steps longer than a
    // quarter of a second from reversing the movement.
    if (_rigidbody) _rigidbody->Velocity *= std::max(0.0f, 1 - PartPerSecond * StepSeconds());
}

// Stops an enemy that is pushed back to the edge of the arena, because the player couldn't see it beyond.
void EnemyController::StayInArena() {
    // Before it has reached the arena, an enemy is still beyond the bound and must not be stopped
    // there.
    if (!_hasReachedArena || !_rigidbody || _rigidbody->Velocity.z <= 0) return;
    if (Position().z >= _targetableBound) _rigidbody->Velocity.z = 0;
}

void EnemyController::OnFrame() {
    // Takes effect once per life, in the first frame in which the living enemy is below the bound.
    if (_hasReachedArena || !IsAlive() || Position().z >= _targetableBound) return;
    _hasReachedArena = true;
    UpdateFieldEntry();
}

void EnemyController::SetTargetability(TargetabilityState state) {
    // A dead enemy just stores the state, because its collider was switched off at the end of its
    // life and must stay off.
    if (std::exchange(_targetability, state) == state || !IsAlive()) return;
    if (_collider) _collider->SetEnabled(state != TargetabilityState::Untargetable);
    UpdateFieldEntry();
}

// The field holds a copy of the health, which would become outdated without this refresh.
void EnemyController::OnHealthSet() { UpdateFieldEntry(); }

std::vector<float> EnemyController::Progress() const {
    std::vector<float> values;
    for (const auto& module : _behaviours) module->AddProgress(values);
    return values;
}

void EnemyController::ContinueFrom(std::span<const float> progress) {
    // Each module gets the whole list that Progress has joined together, not just its own part.
    for (const auto& module : Modules(_behaviours)) module->ContinueFrom(progress);
}

void EnemyController::EnterField() {
    bool shoots = std::ranges::any_of(_behaviours, [](const auto& module) {
        auto* weapon = Engine::As<WeaponBehaviourModuleInstance>(module.get());
        auto* ranged = weapon ? Engine::As<RangedWeaponConfig>(weapon->BehaviourModule().WeaponConfig()) : nullptr;
        return ranged && !ranged->InstantHit;  // melee weapons are instant hits
    });
    // Enemies that shoot rank one above others of their rank: a priority of 2 becomes 3. It is
    // computed on entering and stays the same while the enemy is in the field.
    _targetingPriority = (_spawnRank ? _spawnRank->TargetingPriority() : 0) + (shoots ? 1 : 0);
    _run->Enemies().Add(*this, _fieldHandle, GetTransform(), FieldEntry(), glm::distance(GetFrontPosition(), Position()));
}

void EnemyController::LeaveField() {
    if (_run) _run->Enemies().Remove(_fieldHandle);
}

void EnemyController::UpdateFieldEntry() {
    // Without a handle there is no entry to refresh, for example when the health is set before the
    // enemy enters the field.
    if (_run && _fieldHandle.IsSet()) _run->Enemies().Refresh(_fieldHandle, FieldEntry());
}

EnemyField::Entry EnemyController::FieldEntry() const {
    return {.position = Position(),
            .health = CurrentHealth(),
            .priority = _targetingPriority,
            .layer = static_cast<std::uint8_t>(GetObject().Layer()),
            .targetability = Targetability()};
}

void EnemyController::OnAttacked(AttackProcessingData& attack) {
    // Stored before the early return, because PlayDeathEffect chooses the effect by it even if
    // affinities are ignored.
    LastDamageType = attack.DamageType;
    if (_run && _run->TestRules().IgnoreEnemyAffinities) return;
    attack.Damage = Definition().ScaleDamageByAffinity(attack.Damage, attack.DamageType, _run ? _run->LevelContext().Biome() : nullptr);
}

void EnemyController::OnDying() {
    // The modules still exist at this point and can react to the death. OnLifeEnded terminates
    // them later. Each call is guarded, so that a failing module can't prevent the reward or the
    // event.
    for (const auto& module : Modules(_behaviours)) {
        if (module->IsActive()) Engine::Guarded("A module of a killed enemy", [&] { module->OnUnitDied(); });
    }
    if (GrantsXpReward && Definition().XpReward() > 0) {
        XpOrbsController::GrantXp(Definition().XpReward(), Position(), _spawnRank ? _spawnRank->XpOrbCount() : 1);
    }
    Engine::Guarded("A listener of a killed enemy", [&] { AGame::GlobalEventAggregator().Trigger(EventEnemyDied{.Definition = _definition}); });
}

void EnemyController::OnLifeEnded() {
    Engine::Tweens::KillTarget(this);
    if (_collider) _collider->SetEnabled(false);
    if (_rigidbody) _rigidbody->Velocity = _rigidbody->AngularVelocity = Engine::Vector3(0);
    // The list is emptied before the modules are terminated, so a module that calls back into the
    // enemy finds none of them.
    for (const auto& module : std::exchange(_behaviours, {})) Engine::Guarded("Terminating a module of an enemy", [&] { module->Terminate(); });
    // If the enemy dies within Act, the local owner there keeps the array alive until Act returns.
    _activeModulesOwner = nullptr;
    _activeModules = nullptr;
    _activeModuleCount = 0;
    _separation = nullptr;
    UnregisterModifiers();
}

void EnemyController::OnUnitDestroyed() {
    float effectDuration = PlayDeathEffect();
    std::uint32_t life = Life();
    // The enemy may have been reused by the time the animation ends. The life number then differs,
    // and the new life isn't removed.
    auto leave = [this, life] {
        if (life == Life()) LeaveLevel();
    };
    if (_animationController && _animationController->PlayAnimation(DEATH_ANIMATION, {this, leave})) return;
    // Without a death animation, the enemy is hidden at once, but stays in the level until its
    // death effect is over.
    GetObject().SetActive(false);
    LeaveAfter(effectDuration, life);
}

static int bursts = 0;  // number of visible death effects

float EnemyController::PlayDeathEffect() {
    // More effects at the same time would only cover each other.
    constexpr int MostBursts = 60;
    // At the limit, no pool is looked up, which ends in a duration of 0, and the enemy leaves
    // without waiting for an effect.
    auto* pools = bursts < MostBursts ? AGame::Service<LevelPools>() : nullptr;
    const LevelPools::TemplateReference* effect = Definition().GetDeathEffectByDamageType(LastDamageType.Get());
    auto* prefab = pools && effect ? pools->GetPrefab<Engine::ParticleSystem>(*effect) : nullptr;
    if (!prefab) return 0;
    // The position of the template is the height above the ground.
    auto* particles = pools->GetInstance(prefab, Position() + prefab->GetTransform().LocalPosition(), {1, 0, 0, 0});
    if (!particles) return 0;
    ReturnParticles(particles, particles->Duration);
    return particles->Duration;
}

// The counter object lives as long as the coroutine, so the number also falls if the coroutine is
// destroyed before the time is up.
Engine::Task<> EnemyController::ReturnParticles(Engine::Ref<Engine::ParticleSystem> particles, float seconds) {
    struct Counted {
        Counted() { ++bursts; }
        ~Counted() { --bursts; }
    } counted;
    co_await Engine::Seconds(seconds);
    // The pools are looked up again, because the level may have closed during the wait.
    auto* pools = AGame::Service<LevelPools>();
    if (pools && particles) pools->ReturnInstance(particles.Get());
}

Engine::Task<> EnemyController::LeaveAfter(float seconds, std::uint32_t life) {
    co_await Engine::Seconds(seconds);
    if (life == Life()) LeaveLevel();
}

void EnemyController::LeaveLevel() {
    // Must come first, because listeners of the second signal may return the enemy to its pool,
    // and OnDespawned removes the listeners of both.
    _removedFromLevel.Dispatch();
    _readyToDespawn.Dispatch();
}

void EnemyController::OnDespawned() {
    // Cleans up an enemy that is taken away alive. After a death or termination, this does
    // nothing.
    EndLife(LifeEnd::Removal);
    // Makes all UnitRef of this life null, also while the enemy is in its pool.
    BeginLife();
    // Cleared after EndLife, because steps at the end of the life may still use the run.
    _run = nullptr;
    LastDamageType = nullptr;
    if (_spawnAnimation) _spawnAnimation->Kill(true);
    for (const SpawnAnimationEntry& entry : _spawnAnimations) {
        if (entry.spawnAnimation) entry.spawnAnimation->Kill(true);
    }
    if (_animationController) _animationController->ResetAnimations();
    HitValueRecords.clear();
    // Listeners belong to one life. If they stayed, they would also hear of the next enemy that
    // uses this object.
    BehaviourStateChangedSignal().RemoveAllListeners();
    HealthChangedSignal().RemoveAllListeners();
    DiedSignal().RemoveAllListeners();
    TerminatedSignal().RemoveAllListeners();
    _readyToDespawn.RemoveAllListeners();
    _removedFromLevel.RemoveAllListeners();
}

void EnemyController::OnDestroy() {
    DisableBehaviour();
    LeaveField();
    AUnitController::OnDestroy();
}

EnemyDefinition& EnemyController::Definition() const { return *_definition; }

std::uint32_t EnemyController::TargetCollisionMask() const { return GameplayGlobalData::PlayerLayers(); }

HealthbarBehaviour EnemyController::HealthbarBehaviour() const {
    return _spawnRank ? _spawnRank->HealthbarBehaviour() : Level::HealthbarBehaviour::VisibleIfDamaged;
}

// The entries are sorted by priority, so this is the active movement with the highest one, or
// null.
AMovementBehaviourModuleInstance* EnemyController::ActiveMovement() const {
    for (int i = 0; i < _activeModuleCount; ++i) {
        AMovementBehaviourModuleInstance* movement = _activeModules[i].movement;
        if (movement && movement->IsActive()) return movement;
    }
    return nullptr;
}

Engine::Vector3 EnemyController::GetPositionInTime(float seconds) const {
    const AMovementBehaviourModuleInstance* movement = ActiveMovement();
    // A held enemy doesn't move by itself, so its current position is also the prediction.
    return movement && !IsHeld() ? movement->GetPositionInTime(seconds) : Position();
}

Engine::Vector3 EnemyController::GetFrontPosition() const { return _frontPosition ? _frontPosition->Position() : Position(); }

void EnemyController::SpawnAnimationEntry::Describe(Engine::TypeBuilder<SpawnAnimationEntry>& type) {
    type.Fields<&SpawnAnimationEntry::animationID, &SpawnAnimationEntry::spawnAnimation>();
}

void EnemyController::Describe(Engine::TypeBuilder<EnemyController>& type) {
    using Self = EnemyController;
    type.Base<AUnitController>();
    type.Fields<&Self::_rigidbody, &Self::_collider, &Self::_visualParent, &Self::_healthBarPosition, &Self::_frontPosition, &Self::_spawnAnimation,
                &Self::_spawnAnimations, &Self::_animationController, &Self::_initialStatePreset, &Self::_moduleData>();
}

}  // namespace Entities::Level
