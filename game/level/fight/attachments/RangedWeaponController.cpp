#include "game/level/fight/attachments/RangedWeaponController.h"

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "game/level/fight/attachments/ShellCasingEjector.h"
#include "game/level/fight/hit_modifiers/ProjectileSpawners.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"

namespace Entities::Level {

using Engine::Quaternion;
using Engine::Vector3;

struct RangedWeaponController::ProjectileSpawnPose : ProjectileSpawnData {
    float patternAngle = 0;
};

namespace {

Quaternion Yaw(float degrees) { return Engine::FromEuler({0, degrees, 0}); }

}  // namespace

// Setting up

void RangedWeaponController::OnInitialize(RangedWeaponConfig& config) {
    TargetingWeapon::OnInitialize(config);
    _overrideHitModifiers.clear();
    _appliedOverrides.clear();
    _hitModifiers.Initialize(config.RuntimeHitModifiers(), OwnerFilter(), *this);
    StartStats(config);
    _pelletCount = config.ShotgunConfig.ProjectilesCount;
    MagazineSize().ValueChanged().AddEOFListener({this, &RangedWeaponController::RefillMagazine});
    _turning = {config.RotationDurationPer180Degrees, config.RotationAccelerationDuration};
    _sounds.Initialize(config, config.BurstShotCooldown);
    RefillMagazine();
}

// So that the first shots are there at once.
void RangedWeaponController::Preload() {
    if (!LevelPools() || !IsInitialized()) return;
    const RangedWeaponConfig& config = Config();
    int concurrent = config.ConcurrentProjectiles, burst = config.BurstProjectiles;
    LevelPools()->Preload(_muzzleFlashPrefab.Get(), concurrent);
    auto preload = [&](AProjectile* projectile, int count) {
        if (!projectile || count <= 0) return;
        LevelPools()->Preload(projectile, count);
        std::vector<Engine::Component*> others;
        projectile->GetPooledPrefabs(others);
        for (Engine::Component* other : others) LevelPools()->Preload(other, count);
    };
    int count = 2 * burst * std::max(concurrent, config.ShotgunBehaviourEnabled ? config.ShotgunConfig.ProjectilesCount : 0);
    preload(config.Projectile.Get(), count);
    preload(config.ConcurrentProjectileOverride.Get(), burst * (2 * concurrent - 2));
    for (const CarriedAreaEffect& carried : config.CarriedAreaEffects()) LevelPools()->Preload(carried.AreaEffect.Prefab.Get(), count);
}

void RangedWeaponController::Terminate() {
    TargetingWeapon::Terminate();
    MagazineSize().ValueChanged().RemoveEOFListener({this, &RangedWeaponController::RefillMagazine});
    _hitModifiers.Clear();
}

void RangedWeaponController::EnableBehaviour() {
    if (IsInitialized() && !IsBehaviourEnabled()) RefillMagazine();
    TargetingWeapon::EnableBehaviour();
}

void RangedWeaponController::DisableBehaviour() {
    _sounds.Stop();
    TargetingWeapon::DisableBehaviour();
    _target = {};
}

Vector3 RangedWeaponController::RangeOrigin(AAttachmentController& weapon) const {
    IUnit* owner = weapon.OwnerUnit();
    return owner ? owner->GetFrontPosition() : GetTransform().Position();
}

void RangedWeaponController::OnAttachmentConfigOverridesChanged() {
    if (HasUnlimitedBurst() && IsReloading()) FinishReload();
    SyncOverrideHitModifiers();
}

void RangedWeaponController::SyncOverrideHitModifiers() {
    AttachmentConfigOverrides adding;
    for (const auto& one : Overrides()) {
        if (Engine::Is<AttachmentConfigAddHitModifiersOverride>(one.get())) adding.push_back(one);
    }
    if (adding == _appliedOverrides) return;
    for (const auto& modifier : _overrideHitModifiers) {
        if (modifier) _hitModifiers.Remove(*modifier);
    }
    _overrideHitModifiers.clear();
    _appliedOverrides = adding;
    ATowerDefinition* tower = ParentTower() ? ParentTower()->Definition() : nullptr;
    int level = tower ? tower->CurrentLoadoutLevel() : 1;
    for (const auto& one : adding) {
        auto& added = static_cast<AttachmentConfigAddHitModifiersOverride&>(*one);
        for (const auto& original : added.HitModifiers) {
            if (!original) continue;
            AHitModifier& modifier = _hitModifiers.Add(*original, OwnerFilter());
            ApplyAttributes(modifier, added.AttributeSet.Attributes(), level);
            modifier.ApplyAttributeScopes(added.AttributeScopes, level);
            _overrideHitModifiers.emplace_back(&modifier);
        }
    }
}

// Bursts and the magazine

bool RangedWeaponController::HasUnlimitedBurst() const { return TryGetAttachmentConfigOverride<AttachmentConfigUnlimitedBurstOverride>(); }

bool RangedWeaponController::BurstKeepsAimOnTargetLost() const {
    auto* changed = TryGetAttachmentConfigOverride<AttachmentConfigBurstKeepsAimOverride>();
    return changed ? changed->KeepsAimOnTargetLost : Config().BurstKeepsAimOnTargetLost;
}

bool RangedWeaponController::IsBurstUnfinished() const {
    return _burstLeft > 0 && (HasUnlimitedBurst() || (IsBurstInProgress() && (_target || BurstKeepsAimOnTargetLost())));
}

bool RangedWeaponController::IsFinishingBurstBlind() const {
    return _burstLeft > 0 && IsBurstInProgress() && !HasLiveTarget() && BurstKeepsAimOnTargetLost();
}

float RangedWeaponController::BurstShotCooldown() const {
    float speed = BurstAttackSpeed();
    return speed > 0 ? Config().BurstShotCooldown / speed : Config().BurstShotCooldown;
}

float RangedWeaponController::GetShootInterval() { return HasUnlimitedBurst() || _burstLeft > 1 ? BurstShotCooldown() : GetCooldown(); }

void RangedWeaponController::TickReload(float deltaTime) {
    if (!IsReloading()) return ChangeCooldown(deltaTime);
    if (_magazine.Reload(deltaTime)) FinishReload();
}

void RangedWeaponController::FinishReload() {
    RefillMagazine();
    _burstLeft = 0;
    SetCooldownProgress(0);
    AnimationSignal().Dispatch("ReloadEnd");
}

void RangedWeaponController::Tick(float deltaTime) {
    TickReload(deltaTime);
    if (_burstShotCooldown <= 0) return;
    _burstShotCooldown -= deltaTime;
    // What a long frame overran is taken off the next interval, at most one whole.
    if (_burstShotCooldown < 0) _burstShotCooldown = !IsReloading() && _burstLeft > 0 ? std::max(_burstShotCooldown, -BurstShotCooldown()) : 0;
}

// The loop

Engine::Task<> RangedWeaponController::ShootingRoutine() {
    std::optional<float> first = Config().FirstShotCooldownOverride.ToNullable();
    float length = Cooldown();
    SetCooldownProgress(first ? (length > 0 ? *first / length : 0) : 1);
    _burstShotCooldown = 0;
    _burstLeft = 0;
    OnCooldownStarted();
    while (true) {
        _burstShotCooldown = 0;
        while (!_target || CooldownProgress() > 0 || IsBurstUnfinished()) {
            if (!IsFinishingBurstBlind() && !IsTargetInRange(_target.Get())) {
                _sounds.Stop();
                co_await FindTarget();
                co_await InitialRotateTowardsTarget();
            }
            if (Config().RotateTowardsEnemy && HasLiveTarget()) RotationObject()->SetRotation(GetRotationTowardsTarget());
            ShowCooldown();
            if (IsShotDue()) co_await TryShoot();
            co_await NextFrame();
        }
        _sounds.Stop();
        _burstLeft = BurstProjectiles();
        RestartPattern();
        SetCooldownProgress(1);
        OnCooldownStarted();
        co_await NextFrame();
    }
}

bool RangedWeaponController::IsShotDue() {
    Tick(FrameSeconds());
    if ((!HasLiveTarget() && !IsFinishingBurstBlind()) || IsReloading()) {
        _sounds.Stop();
        return false;
    }
    return _burstLeft > 0 && _burstShotCooldown <= 0;
}

Engine::Task<> RangedWeaponController::TryShoot() {
    RetargetingType retargeting = Config().Retargeting;
    if (!(KeepsAim() && IsBurstInProgress()) && (retargeting == RetargetingType::AlwaysBeforeShot || retargeting == RetargetingType::Always)) {
        _target = {};
        _sounds.Stop();
        co_await FindTarget();
        co_await InitialRotateTowardsTarget();
    }
    if (!IsBurstInProgress() || Config().AnticipateBeforeEveryShot) co_await DispatchAnticipationWithAim();
    bool canFire = IsFinishingBurstBlind() || (HasLiveTarget() && CombatUtility::IsWeaponTarget(_target.Get()));
    if (!canFire) {
        _sounds.Stop();
        co_return;
    }
    int loop = LoopCount();
    if (Config().ShotgunBehaviourEnabled) {
        co_await FirePellets();
    } else {
        Fire(1);
        ShowShot();
        if (_targetResolver && _target && Run()) _targetResolver->HandleTargetFiredAt(*Run(), *this, *_target);
    }
    // Its own shot may have switched it off, and even on again.
    if (loop == LoopCount()) AfterShot();
}

void RangedWeaponController::AfterShot() {
    _sounds.Start();
    if (HasUnlimitedBurst()) {
        _burstLeft = 1;
    } else {
        --_burstLeft;
        if (_magazine.TakeRound()) AnimationSignal().Dispatch("ReloadStart");
    }
    _burstShotCooldown += BurstShotCooldown();
    if (_burstLeft <= 0) {
        _sounds.Stop();
        if (_targetResolver && Run()) _targetResolver->HandleBurstEnded(*Run(), *this);
    }
    RetargetingType retargeting = Config().Retargeting;
    if (!KeepsAim() && (retargeting == RetargetingType::AlwaysAfterShot || retargeting == RetargetingType::Always)) _target = {};
    if (_burstLeft <= 0) ActionCompleted().Dispatch(*this);
}

Engine::Task<> RangedWeaponController::FindTarget() {
    auto isInRange = [this](IUnit& unit) { return IsTargetInRange(&unit); };
    while (true) {
        if (Run() && _targetResolver) {
            TargetFilter filter = isInRange;
            Limit(filter);
            _target = Run()->GetTargetByFilter(*this, *_targetResolver, &filter);
            if (_target) co_return;
        }
        for (float waited = 0; waited < FIND_TARGET_INTERVAL; waited += FrameSeconds()) {
            Tick(FrameSeconds());
            co_await NextFrame();
        }
    }
}

// Aiming

Engine::Transform* RangedWeaponController::RotationObject() { return _rotationObjectOverride ? _rotationObjectOverride.Get() : &GetTransform(); }

bool RangedWeaponController::IsReadyToShowAimPreview() { return HasLiveTarget() && _targetResolver && _targetResolver->IsReadyToDisplayAimPreview(); }

Quaternion RangedWeaponController::GetRotationTowardsTarget() {
    if (!HasLiveTarget()) {
        _target = {};
        return RotationObject()->Rotation();
    }
    Vector3 root = GetTransform().Position();
    return Turning::Towards(root, CombatUtility::GetInterceptPosition(*_target, root, ProjectileSpeed()));
}

Engine::Task<> RangedWeaponController::InitialRotateTowardsTarget() {
    constexpr float Patience = 0.5f;
    if (!Config().RotateTowardsEnemy || !HasLiveTarget()) co_return;
    auto angleTo = [this](const Quaternion& goal) {
        return std::abs(Turning::Difference(Turning::YawOf(RotationObject()->Rotation()), Turning::YawOf(goal)));
    };
    Quaternion goal = GetRotationTowardsTarget();
    float expected = angleTo(goal) / 180 * _turning.durationPer180Degrees + _turning.accelerationDuration;
    if (angleTo(goal) > AIM_COMPLETE_ANGLE && expected >= Config().RotationLoopSoundStopThreshold) _sounds.Stop();
    for (float elapsed = 0; angleTo(goal) > AIM_COMPLETE_ANGLE && elapsed < expected + Patience; elapsed += FrameSeconds()) {
        if (!HasLiveTarget() || (_targetResolver && _targetResolver->ShouldRotateTowardsTargetInstantly())) {
            _turning.current = 0;
            co_return;
        }
        goal = GetRotationTowardsTarget();
        Turning::Step(*RotationObject(), goal, _turning);
        Tick(FrameSeconds());
        co_await NextFrame();
    }
    _turning.current = 0;
    if (HasLiveTarget()) RotationObject()->SetRotation(GetRotationTowardsTarget());
}

Engine::Task<> RangedWeaponController::DispatchAnticipationWithAim() {
    const RangedWeaponConfig& config = Config();
    Engine::ParticleSystem* prefab = config.InstantHit ? config.AimParticle.Get() : nullptr;
    float minDuration = config.InstantHit ? config.MinAimDuration : 0;
    // However the wait ends, the animation is no longer waited for, and the marker goes back.
    struct Marker {
        Engine::Ref<Level::LevelPools> pools;
        Engine::Ref<Engine::ParticleSystem> particles;
        Engine::Task<> animation;
        ~Marker() {
            animation.Cancel();
            if (particles) particles->Stop();
            if (particles && pools) HitParticles::ReturnWhenFaded(*pools, *particles);
        }
    } marker{LevelPools(), nullptr, DispatchAnticipation(true)};
    const Engine::Task<>& animation = marker.animation;
    if ((!prefab && minDuration <= 0) || !HasLiveTarget()) {
        co_await animation;
        co_return;
    }
    if (prefab && LevelPools()) marker.particles = LevelPools()->GetInstance(prefab, _target->Position(), Quaternion(1, 0, 0, 0));
    for (float aimed = 0; !animation.IsDone() || aimed < minDuration; aimed += FrameSeconds()) {
        if (!HasLiveTarget() && !IsFinishingBurstBlind()) {
            co_await FindTarget();
            co_await InitialRotateTowardsTarget();
        }
        if (marker.particles && HasLiveTarget()) marker.particles->GetTransform().SetPosition(_target->Position());
        if (animation.IsDone()) TickReload(FrameSeconds());
        co_await NextFrame();
    }
}

// One shot

RangedWeaponController::ProjectileSpawnPose RangedWeaponController::NextSpawnPose() {
    ProjectileSpawnPose pose;
    pose.patternAngle = NextPatternAngle(Config().ShootingAnglePattern);
    IUnit* target = _target.Get();
    if (target && Config().ProjectileSpawner) {
        static_cast<ProjectileSpawnData&>(pose) = Config().ProjectileSpawner->GetProjectileSpawnData(GetMainProjectilePrefab(), *this, *target);
    } else {
        pose.Position = GetShootOrigin(true)->Position();
        pose.Rotation = RotationObject()->Rotation();
    }
    return pose;
}

AProjectile* RangedWeaponController::GetMainProjectilePrefab() const {
    auto* changed = TryGetAttachmentConfigOverride<AttachmentConfigProjectileOverride>();
    return changed ? changed->ProjectilePrefab.Get() : Config().Projectile.Get();
}

void RangedWeaponController::Fire(float speedMultiplier) {
    _shots.clear();
    Config().InstantHit ? FireInstantly() : FireProjectiles(speedMultiplier);
}

void RangedWeaponController::FireInstantly() {
    if (ConcurrentProjectiles() > 1) {
        Engine::Log::Error(
            "Instant hit is enabled, but the weapon has more than 1 concurrent projectile. Instant hit will only hit the first target.", this);
    }
    ProjectileSpawnPose pose = NextSpawnPose();
    _shots.push_back({pose.Position, pose.Rotation * Yaw(pose.patternAngle)});
    UnitRef target = _target;
    Engine::ParticleSystem* particles = target && target->IsAlive() ? Config().InstantHitParticle.Get() : nullptr;
    Vector3 hitPoint = particles ? target->GetRandomTargetPosition(pose.Position) : pose.Position;
    AttackInfo attack = GetAttackInfo();
    CountAttack();
    if (target) WeaponHitModifiers::Hit(_hitModifiers.All(), OwnerUnit(), *target, attack, target->Position());
    HitParticles::Spawn(particles, hitPoint);
}

// The one it aims at, and others for the projectiles beside the first.
void RangedWeaponController::FindShotTargets(int count) {
    _shotTargets.clear();
    if (_target) _shotTargets.push_back(_target);
    if (!Run() || !_targetResolver) return;
    auto isFurther = [this](IUnit& unit) {
        return unit.Kind() != UnitKind::AimTarget && IsTargetInRange(&unit) && std::ranges::find(_shotTargets, UnitRef(&unit)) == _shotTargets.end();
    };
    for (int i = 1; i < count; ++i) {
        TargetFilter filter = isFurther;
        IUnit* further = Run()->GetTargetByFilter(*this, *_targetResolver, &filter);
        if (!further) return;
        _shotTargets.emplace_back(further);
    }
}

void RangedWeaponController::FireProjectiles(float speedMultiplier) {
    const RangedWeaponConfig& config = Config();
    int count = ConcurrentProjectiles();
    float arc = EntryForCount(config.ConcurrentProjectileArcAngles, count), offset = EntryForCount(config.ConcurrentProjectileCenterOffset, count);
    float side = (_target ? _target->Position() : RotationObject()->Position()).x >= 0 ? 1.0f : -1.0f;
    FindShotTargets(count);
    for (int i = 0; i < count; ++i) {
        ProjectileSpawnPose pose = NextSpawnPose();
        float ownSide = i % 2 == 0 ? side : -side;
        Quaternion rotation = pose.Rotation * Yaw(arc * ownSide * static_cast<float>((i + 1) / 2) + pose.patternAngle);
        if (i > 0 || config.CenterOffsetAffectsMain) pose.Position += rotation * Vector3(offset * ownSide, 0, 0);
        _shots.push_back({pose.Position, rotation});
        AProjectile* prefab = i > 0 && config.ConcurrentProjectileOverride ? config.ConcurrentProjectileOverride.Get() : GetMainProjectilePrefab();
        CreateProjectile(prefab, pose.Position, rotation,
                         {.target = i < static_cast<int>(_shotTargets.size()) ? _shotTargets[i] : _target,
                          .speedMultiplier = speedMultiplier * (i == 0 ? 1 : config.ConcurrentProjectileSpeedMultiplier),
                          .damageMultiplier = i == 0 ? 1 : ConcurrentProjectilesDamageMultiplier().CurrentValue(),
                          .isMain = i == 0});
    }
}

Engine::Task<> RangedWeaponController::FirePellets() {
    const ShotgunBehaviourConfig& shotgun = Config().ShotgunConfig;
    _pelletDelays.clear();
    for (int i = 0; i < _pelletCount; ++i) {
        _pelletDelays.push_back(shotgun.ProjectileDelayCurve.Evaluate(Engine::Random::Value()) * shotgun.ProjectileDelayMax);
    }
    std::ranges::sort(_pelletDelays);
    float elapsed = 0;
    for (std::size_t i = 0; i < _pelletDelays.size(); ++i) {
        for (; elapsed < _pelletDelays[i]; elapsed += FrameSeconds()) co_await NextFrame();
        Fire(Engine::Random::Range(shotgun.ProjectileSpeedVariance.x, shotgun.ProjectileSpeedVariance.y));
        if (i == 0) ShowShot();
    }
}

AProjectile* RangedWeaponController::CreateProjectile(AProjectile* prefab, const Vector3& position, const Quaternion& rotation,
                                                      const ProjectileSettings& settings) {
    LevelScene* scene = CurrentLevel::Scene();
    AProjectile* projectile =
        LevelPools() ? LevelPools()->GetInstance(prefab, position, rotation, scene ? scene->ProjectileRoot() : nullptr) : nullptr;
    if (!projectile) return nullptr;
    AttackInfo attack = GetAttackInfo(settings.damageMultiplier);
    attack.Source = {
        .Kind = DamageSource::Type::Projectile, .IsMainProjectile = settings.isMain, .ParentTower = ParentTower(), .Projectile = projectile};
    CountAttack();
    projectile->Initialize(*this, settings.target.Get(), attack, ProjectileSpeed() * settings.speedMultiplier, _hitModifiers.ForShot());
    projectile->SetProjectileSize(ProjectileSize());
    float distance = MaxRelativeProjectileDistance(), spread = Config().MaxProjectileDistanceVariability;
    if (distance > 0) projectile->MaxDistance = CalculateRealRange(distance) * (1 + Engine::Random::Range(-spread, spread));
    projectile->MaxLifetime = MaxProjectileLifetime();
    projectile->OnRequestNewProjectileSignal().AddListener({this, &RangedWeaponController::HandleCreateNewProjectileRequest});
    _projectileSpawned.Dispatch(*projectile);
    AProjectile::SpawnedSignal().Dispatch(*projectile);
    return projectile;
}

void RangedWeaponController::HandleCreateNewProjectileRequest(const NewProjectileRequestData& request) {
    AProjectile& original = *request.OriginalProjectile;
    float speed = ProjectileSpeed();
    AProjectile* projectile = CreateProjectile(request.ProjectileOverride ? request.ProjectileOverride : GetMainProjectilePrefab(),
                                               original.GetTransform().Position(), request.NewProjectileRotation,
                                               {.target = request.NewTarget,
                                                .speedMultiplier = speed > 0 ? original.ProjectileSpeed() / speed : 1,
                                                .damageMultiplier = request.BaseDamagePct});
    if (projectile) projectile->ContinueFrom(original, request);
}

// Fire at the muzzles, and what falls out beside them.
void RangedWeaponController::ShowShot() {
    std::size_t count = std::min(_shots.size(), MuzzleCount());
    for (std::size_t i = 0; i < count; ++i) HitParticles::Spawn(_muzzleFlashPrefab.Get(), _shots[i].position, 1, _shots[i].rotation);
    if (_shellCasingEjector) _shellCasingEjector->Eject(static_cast<int>(count));
    AnimationSignal().Dispatch("Shoot");
}

void RangedWeaponController::SetShellCasingEjector(ShellCasingEjector* ejector) { _shellCasingEjector = ejector; }

void RangedWeaponController::Describe(Engine::TypeBuilder<RangedWeaponController>& type) {
    type.Base<AAttachmentController>();
    DescribeRange(type);
    type.Field<&RangedWeaponController::_rotationObjectOverride>();
    DescribeMuzzles(type);
    type.Fields<&RangedWeaponController::_muzzleFlashPrefab, &RangedWeaponController::_shellCasingEjector>();
}
static const Engine::Described<RangedWeaponController> described;

}  // namespace Entities::Level
