/*
 * Runs the firing loop of a weapon as a coroutine. ShootingRoutine waits until a burst may begin,
 * and in the meantime finds targets, turns, and fires the shots of the current burst as they fall
 * due. Shoot may retarget and play an anticipation first, then fires, and AfterShot counts the
 * shot and the round. The cooldown starts together with the burst, so it runs down while the burst
 * is fired. Many steps wait for frames, during which a target can be lost, so the aim is checked
 * again after such waits.
 */
#include "game/level/fight/attachments/RangedWeaponController.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "game/level/fight/attachments/ShellCasingEjector.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

void RangedWeaponController::OnInitialize(RangedWeaponConfig& config) {
    TargetingWeapon::OnInitialize(config);
    _shot.Initialize();
    StartStats(config);
    _pelletCount = config.ShotgunConfig.ProjectilesCount;
    // A changed magazine size refills the magazine and thereby ends a running reload. Terminate
    // must remove the listener with the same object and method.
    MagazineSize().ValueChanged().AddEOFListener({this, &RangedWeaponController::RefillMagazine});
    _aim.Initialize(GetTransform(), _rotationObjectOverride.Get(), {config.RotationDurationPer180Degrees, config.RotationAccelerationDuration});
    _burst.Initialize(config.BurstShotCooldown);
    _sounds.Initialize(config, config.BurstShotCooldown);
    RefillMagazine();
}

// Fills the pools, so that the first shots don't have to create objects.
void RangedWeaponController::Preload() {
    if (!LevelPools() || !IsInitialized()) return;
    const RangedWeaponConfig& config = Config();
    int concurrent = config.ConcurrentProjectiles, burst = config.BurstProjectiles;
    LevelPools()->Preload(_muzzleFlashPrefab.Get(), concurrent);
    auto preload = [&](AProjectile* projectile, int count) {
        if (!projectile || count <= 0) return;
        LevelPools()->Preload(projectile, count);
        std::vector<Engine::Component*> pooledParts;
        projectile->GetPooledPrefabs(pooledParts);
        for (Engine::Component* pooledPart : pooledParts) LevelPools()->Preload(pooledPart, count);
    };
    // Enough for two full bursts. With 3 shots per burst and 2 projectiles per shot, this is 2 * 3
    // * 2 = 12.
    int count = 2 * burst * std::max(concurrent, config.ShotgunBehaviourEnabled ? config.ShotgunConfig.ProjectilesCount : 0);
    preload(config.Projectile.Get(), count);
    // Two bursts with one projectile less per shot: 3 * (2 * 2 - 2) = 6 in the same example. With
    // a single projectile per shot it is 0, and preload skips it.
    preload(config.ConcurrentProjectileOverride.Get(), burst * (2 * concurrent - 2));
    for (const CarriedAreaEffect& carried : config.CarriedAreaEffects()) LevelPools()->Preload(carried.AreaEffect.Prefab.Get(), count);
}

void RangedWeaponController::Terminate() {
    TargetingWeapon::Terminate();
    MagazineSize().ValueChanged().RemoveEOFListener({this, &RangedWeaponController::RefillMagazine});
    _shot.Terminate();
}

void RangedWeaponController::DisableBehaviour() {
    _sounds.Stop();
    TargetingWeapon::DisableBehaviour();
    _aim.Release();
    // Ends a running reload, so that the animations get their ReloadEnd. The burst is left alone
    // here, because ShootingRoutine resets it when it starts again.
    RefillMagazine();
}

Engine::Vector3 RangedWeaponController::RangeOrigin(AAttachmentController& weapon) const {
    IUnit* owner = weapon.OwnerUnit();
    return owner ? owner->GetFrontPosition() : GetTransform().Position();
}

void RangedWeaponController::OnAttachmentConfigOverridesChanged() {
    // AfterShot uses no rounds during an unlimited burst, so there is nothing to wait for and
    // shooting goes on at once.
    if (HasUnlimitedBurst() && IsReloading()) FinishReload();
    _shot.UpdateOverrideModifiers();
}

Engine::Transform* RangedWeaponController::RotationObject() { return _rotationObjectOverride ? _rotationObjectOverride.Get() : &GetTransform(); }

bool RangedWeaponController::IsReadyToShowAimPreview() {
    return _aim.HasLiveTarget() && _targetResolver && _targetResolver->IsReadyToDisplayAimPreview();
}

// In a burst of 3, this is the burst interval while 3 or 2 shots are left, and the cooldown when
// the last one is left.
float RangedWeaponController::GetShootInterval() { return HasUnlimitedBurst() || _burst.ShotsLeft() > 1 ? _burst.Interval() : GetCooldown(); }

bool RangedWeaponController::HasUnlimitedBurst() const { return TryGetAttachmentConfigOverride<AttachmentConfigUnlimitedBurstOverride>(); }

bool RangedWeaponController::BurstKeepsAimOnTargetLost() const {
    auto* configOverride = TryGetAttachmentConfigOverride<AttachmentConfigBurstKeepsAimOverride>();
    return configOverride ? configOverride->KeepsAimOnTargetLost : Config().BurstKeepsAimOnTargetLost;
}

// True while a burst goes on although its target is lost. It needs at least one fired shot and one
// remaining shot.
bool RangedWeaponController::IsFinishingBurstBlind() const { return KeepsAim() && _burst.HasBegun() && !_aim.HasLiveTarget(); }

// Besides a target and a finished cooldown, this needs a burst that is used up or hasn't fired
// yet. An unlimited burst keeps one shot left, so it is not begun again until something sets its
// shots to 0, such as Reset or FinishReload.
bool RangedWeaponController::IsReadyForBurst() const {
    if (!_aim.Target() || CooldownProgress() > 0) return false;
    return _burst.ShotsLeft() <= 0 || (!HasUnlimitedBurst() && !_burst.HasBegun());
}

bool RangedWeaponController::CanFire() const {
    return IsFinishingBurstBlind() || (_aim.HasLiveTarget() && CombatUtility::IsWeaponTarget(_aim.Target()));
}

// Also advances the time, so call it once per frame. A second call would count the same frame
// twice.
bool RangedWeaponController::IsShotDue() {
    Tick(FrameSeconds());
    if ((!_aim.HasLiveTarget() && !IsFinishingBurstBlind()) || IsReloading()) {
        _sounds.Stop();
        return false;
    }
    return _burst.IsShotDue();
}

void RangedWeaponController::Tick(float deltaTime) {
    TickReload(deltaTime);
    _burst.Wait(deltaTime, IsReloading());
}

// Dispatches ReloadEnd only if a reload was running, so that each ReloadStart is answered once.
void RangedWeaponController::RefillMagazine() {
    bool wasReloading = IsReloading();
    _magazine.Refill();
    if (wasReloading) AnimationSignal().Dispatch("ReloadEnd");
}

void RangedWeaponController::TickReload(float deltaTime) {
    // The cooldown stands still during a reload. FinishReload then sets it to 0.
    if (!IsReloading()) return ChangeCooldown(deltaTime);
    if (_magazine.Reload(deltaTime)) FinishReload();
}

// Unlike RefillMagazine, this also drops the rest of the burst and clears the cooldown, so a full
// new burst can begin as soon as there is a target.
void RangedWeaponController::FinishReload() {
    _magazine.Refill();
    _burst.Cancel();
    SetCooldownProgress(0);
    AnimationSignal().Dispatch("ReloadEnd");
}

Engine::Task<> RangedWeaponController::ShootingRoutine() {
    std::optional<float> firstCooldown = Config().FirstShotCooldownOverride.ToNullable();
    float cooldown = GetCooldown();
    // Progress is the part of the cooldown that is left. An override of 0.5 seconds with a
    // cooldown of 2 seconds gives 0.25; without an override, the full cooldown must pass first. A
    // cooldown of 0 is caught to avoid dividing by it.
    SetCooldownProgress(firstCooldown ? (cooldown > 0 ? *firstCooldown / cooldown : 0) : 1);
    _burst.Reset();
    OnCooldownStarted();
    while (true) {
        while (!IsReadyForBurst()) {
            // A burst that goes on without its target skips the search, which would otherwise
            // replace the aim it keeps.
            if (!IsFinishingBurstBlind() && !IsTargetInRange(_aim.Target())) {
                _sounds.Stop();
                co_await FindAndFaceTarget();
            }
            if (Config().RotateTowardsEnemy && _aim.HasLiveTarget()) _aim.Face();
            ShowCooldown();
            if (IsShotDue()) co_await Shoot();
            co_await NextFrame();
        }
        BeginBurst();
        // Both loops wait for a frame in each pass, so the routine can't block the game.
        co_await NextFrame();
    }
}

void RangedWeaponController::BeginBurst() {
    _sounds.Stop();
    _burst.Begin();
    RestartPattern();
    SetCooldownProgress(1);
    OnCooldownStarted();
}

Engine::Task<> RangedWeaponController::FindAndFaceTarget() {
    co_await FindTarget();
    co_await Turn();
}

Engine::Task<> RangedWeaponController::FindTarget() {
    while (true) {
        // Searches at once, and then about every 6 frames at 60 frames per second. The ticks in
        // between let the cooldown and the reload run on while there is no target.
        _aim.SetTarget(FindInRange(_targetResolver.get()));
        if (_aim.Target()) co_return;
        for (float waited = 0; waited < FIND_TARGET_INTERVAL; waited += FrameSeconds()) {
            Tick(FrameSeconds());
            co_await NextFrame();
        }
    }
}

IUnit* RangedWeaponController::ResolveTarget(const TargetFilter& filter) {
    return Run() && _targetResolver ? Run()->GetTargetByFilter(*this, *_targetResolver, &filter) : nullptr;
}

Engine::Task<> RangedWeaponController::Turn() {
    constexpr float Patience = 0.5f;
    if (!Config().RotateTowardsEnemy || !_aim.HasLiveTarget()) co_return;
    float expectedDuration = _aim.BeginTurn();
    // Only a turn that is expected to take long enough stops the sound, so that brief turns
    // between shots don't interrupt it.
    if (!_aim.HasTurned() && expectedDuration >= Config().RotationLoopSoundStopThreshold) _sounds.Stop();
    // The time limit keeps the loop from waiting forever for a target that can't be caught up
    // with. A turn expected to take 0.4 seconds is given up after 0.9, and Face is called anyway.
    for (float elapsed = 0; !_aim.HasTurned() && elapsed < expectedDuration + Patience; elapsed += FrameSeconds()) {
        if (!_aim.HasLiveTarget() || (_targetResolver && _targetResolver->ShouldRotateTowardsTargetInstantly())) co_return _aim.EndTurn();
        _aim.Turn();
        Tick(FrameSeconds());
        co_await NextFrame();
    }
    _aim.EndTurn();
    if (_aim.HasLiveTarget()) _aim.Face();
}

Engine::Task<> RangedWeaponController::Anticipate() {
    const RangedWeaponConfig& config = Config();
    Engine::ParticleSystem* prefab = config.InstantHit ? config.AimParticle.Get() : nullptr;
    float minDuration = config.InstantHit ? config.MinAimDuration : 0;
    // Without aiming, the method only waits for the animation. The particles and the least
    // duration apply only to weapons with InstantHit.
    bool isAiming = (prefab || minDuration > 0) && _aim.HasLiveTarget();
    // Particles that mark the target. The destructor cancels the animation and returns the particles to their pool, even if the weapon is disabled
    // during the wait.
    struct Marker {
        Engine::Ref<Level::LevelPools> pools;
        Engine::Ref<Engine::ParticleSystem> particles;
        Engine::Task<> animation;
        ~Marker() {
            animation.Cancel();
            if (particles) particles->Stop();
            if (particles && pools) HitParticles::ReturnWhenFaded(*pools, *particles);
        }
    } marker{LevelPools(), nullptr, DispatchAnticipation(!isAiming)};
    const Engine::Task<>& animation = marker.animation;
    if (!isAiming) {
        co_await animation;
        co_return;
    }
    if (prefab && LevelPools() && Target())
        marker.particles = LevelPools()->GetInstance(prefab, Target()->Position(), Engine::Quaternion(1, 0, 0, 0));
    // Both conditions must be met: the animation is done and the least duration has passed. If the
    // target is lost, the time already aimed is kept, and the time of the search is not added.
    for (float aimed = 0; !animation.IsDone() || aimed < minDuration; aimed += FrameSeconds()) {
        if (!_aim.HasLiveTarget() && !IsFinishingBurstBlind()) co_await FindAndFaceTarget();
        if (marker.particles && _aim.HasLiveTarget()) marker.particles->GetTransform().SetPosition(Target()->Position());
        // The shot is already due here, so the burst has no waiting time left to reduce.
        TickReload(FrameSeconds());
        co_await NextFrame();
    }
}

Engine::Task<> RangedWeaponController::Shoot() {
    // A burst that keeps its aim may change its target only before its first shot.
    if (!(KeepsAim() && _burst.HasBegun()) && RetargetsAlways(RetargetingType::AlwaysBeforeShot)) {
        _aim.Release();
        _sounds.Stop();
        co_await FindAndFaceTarget();
    }
    if (!_burst.HasBegun() || Config().AnticipateBeforeEveryShot) co_await Anticipate();
    // The target may have been lost during the waits above. The shot isn't counted then, so it
    // stays due and is tried again later.
    if (!CanFire()) {
        _sounds.Stop();
        co_return;
    }
    // Taken before firing, to be compared with the value afterwards.
    int loop = LoopCount();
    if (Config().ShotgunBehaviourEnabled) {
        co_await FirePellets();
    } else {
        _shot.Fire();
        ShowShot();
        if (_targetResolver && Target() && Run()) _targetResolver->HandleTargetFiredAt(*Run(), *this, *Target());
    }
    // The shot may have disabled this weapon, or restarted its loop.
    if (loop == LoopCount()) AfterShot();
}

Engine::Task<> RangedWeaponController::FirePellets() {
    const ShotgunBehaviourConfig& shotgun = Config().ShotgunConfig;
    _pelletDelays.clear();
    for (int i = 0; i < _pelletCount; ++i) {
        _pelletDelays.push_back(shotgun.ProjectileDelayCurve.Evaluate(Engine::Random::Value()) * shotgun.ProjectileDelayMax);
    }
    // The delays count from the start of the shot and share one clock, so they must rise. At 60
    // frames per second, delays of 0, 0.02 and 0.04 seconds fire after 0, 2 and 3 frames.
    std::ranges::sort(_pelletDelays);
    float elapsed = 0;
    for (std::size_t i = 0; i < _pelletDelays.size(); ++i) {
        for (; elapsed < _pelletDelays[i]; elapsed += FrameSeconds()) co_await NextFrame();
        _shot.Fire(Engine::Random::Range(shotgun.ProjectileSpeedVariance.x, shotgun.ProjectileSpeedVariance.y));
        if (i == 0) ShowShot();
    }
}

void RangedWeaponController::AfterShot() {
    _sounds.Start();
    bool isEndless = HasUnlimitedBurst();
    // Must come before the checks of ShotsLeft and KeepsAim below. After the last shot KeepsAim is
    // false, so even a burst that keeps its aim can release it then.
    _burst.CountShot(isEndless);
    if (!isEndless && _magazine.UseRound()) AnimationSignal().Dispatch("ReloadStart");
    bool isOver = _burst.ShotsLeft() <= 0;
    if (isOver) {
        _sounds.Stop();
        if (_targetResolver && Run()) _targetResolver->HandleBurstEnded(*Run(), *this);
    }
    if (!KeepsAim() && RetargetsAlways(RetargetingType::AlwaysAfterShot)) _aim.Release();
    // Comes last, so that listeners find the burst, the magazine and the aim already updated.
    if (isOver) ActionCompleted().Dispatch(*this);
}

// Shows the muzzle flashes and ejects the casings.
void RangedWeaponController::ShowShot() {
    // At most one flash and one casing per muzzle: 5 origins with 2 muzzles give 2 of each, and a
    // weapon without muzzles shows none.
    std::size_t count = std::min(_shot.Origins().size(), MuzzleCount());
    for (const Shot::Origin& origin : std::span(_shot.Origins()).first(count))
        HitParticles::Spawn(_muzzleFlashPrefab.Get(), origin.position, 1, origin.rotation);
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

}  // namespace Entities::Level
