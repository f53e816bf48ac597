/*
 * Declares a weapon whose firing is one long coroutine split into smaller tasks. The tasks pass no
 * results to each other; they read and change _aim, _burst and _magazine, which the getters of the
 * interfaces also read between frames. The burst and the reload advance through Tick and
 * TickReload, so they stand still during a wait that calls neither, such as the delays between
 * pellets.
 */
#pragma once

#include "framework/core/events/SafeSignal.h"
#include "game/level/fight/attachments/Aim.h"
#include "game/level/fight/attachments/Burst.h"
#include "game/level/fight/attachments/Magazine.h"
#include "game/level/fight/attachments/Muzzles.h"
#include "game/level/fight/attachments/Shot.h"
#include "game/level/fight/attachments/TargetingWeapon.h"

namespace Entities::Level {

class ShellCasingEjector;

// Finds a target, turns towards it and fires a burst after each cooldown. The cooldown doesn't run while the magazine is reloaded.
// This class contains the loop; Aim, Burst, Magazine and Shot contain the single steps.
class RangedWeaponController
    : public WithStats<TargetingWeapon<RangedWeaponConfig>, Stat<IProjectileSpeedVariableOwner, &RangedWeaponConfig::ProjectileSpeed>,
                       Stat<IProjectileSizeVariableOwner, &RangedWeaponConfig::ProjectileSize>,
                       Stat<IProjectileDispersionAngleVariableOwner, &RangedWeaponConfig::DispersionAngle>,
                       Stat<IBurstProjectilesVariableOwner, &RangedWeaponConfig::BurstProjectiles>, Stat<IBurstAttackSpeedVariableOwner, 1>,
                       Stat<IConcurrentProjectilesVariableOwner, &RangedWeaponConfig::ConcurrentProjectiles>,
                       Stat<IConcurrentProjectilesDamageMultiplierVariableOwner, &RangedWeaponConfig::ConcurrentProjectileDamageMultiplier>,
                       Stat<IMagazineSizeVariableOwner, &RangedWeaponConfig::MagazineSize>,
                       Stat<IReloadTimeVariableOwner, &RangedWeaponConfig::ReloadTime>,
                       Stat<IMaxRelativeProjectileDistanceVariableOwner, &RangedWeaponConfig::MaxRelativeProjectileDistance>,
                       Stat<IMaxProjectileLifetimeVariableOwner, &RangedWeaponConfig::MaxProjectileLifetime>>,
      public Muzzles,
      public IWeaponWithShootCadence,
      public IWeaponWithMagazine,
      public IProjectileSpawningWeapon,
      public IWeaponWithManualAim {
public:
    // Seconds between two searches while no target is found.
    static constexpr float FIND_TARGET_INTERVAL = 0.1f;
    static void Describe(Engine::TypeBuilder<RangedWeaponController>& type);

    void Preload() override;
    void DisableBehaviour() override;
    void Terminate() override;

    // Aiming
    Engine::Transform* RotationObject() override;
    IUnit* Target() override { return _aim.Target(); }
    void ClearTarget() override { _aim.Release(); }
    // Passes false, so that asking for the origin doesn't change which muzzle fires next.
    Engine::Transform* ShootOrigin() override { return GetShootOrigin(false); }
    bool IsReadyToShowAimPreview() override;

    // Bursts and the magazine
    bool IsBurstInProgress() const { return _burst.HasBegun(); }
    float GetShootInterval() override;
    int GetMagazineSize() override { return _magazine.MaxRounds(); }
    int GetCurrentAmmo() override { return _magazine.Rounds(); }
    // Shots of an unlimited burst use no rounds, so the rounds reported by GetCurrentAmmo don't
    // limit them.
    bool HasUnlimitedAmmo() override { return HasUnlimitedBurst(); }
    float GetReloadTime() override { return _magazine.SecondsToReload(); }
    float GetCurrentReloadTime() override { return _magazine.ReloadLeft(); }
    bool IsReloading() override { return _magazine.IsReloading(); }
    // Fills the magazine and ends a running reload, but leaves the burst and the cooldown as they
    // are.
    void RefillMagazine();

    Engine::Signal<AProjectile&>& ProjectileSpawnedSignal() override { return _projectileSpawned; }
    // Sets the ejector that throws out the casings. It belongs to the model that holds the weapon, such as the hero.
    void SetShellCasingEjector(ShellCasingEjector* ejector);

protected:
    void OnInitialize(RangedWeaponConfig& config) override;
    void OnAttachmentConfigOverridesChanged() override;
    Engine::Vector3 RangeOrigin(AAttachmentController& weapon) const override;
    Engine::Transform& WeaponTransform() override { return GetTransform(); }
    // Has no end of its own. Each start resets the burst and the cooldown, but not the magazine.
    Engine::Task<> ShootingRoutine() override;

private:
    friend class Shot;

    // The steps of the loop
    Engine::Task<> FindAndFaceTarget();
    // Finishes only when _aim has a target, however long that takes.
    Engine::Task<> FindTarget();
    Engine::Task<> Turn();
    Engine::Task<> Anticipate();
    Engine::Task<> Shoot();
    Engine::Task<> FirePellets();
    void AfterShot();
    void BeginBurst();
    // Advances the cooldown, the burst and reloading by deltaTime seconds.
    void Tick(float deltaTime);
    // Advances either the reload or the cooldown, never both in one call.
    void TickReload(float deltaTime);
    void FinishReload();

    bool IsReadyForBurst() const;
    bool IsShotDue();
    bool CanFire() const;
    bool HasUnlimitedBurst() const;
    bool BurstKeepsAimOnTargetLost() const;
    bool IsFinishingBurstBlind() const;
    // Becomes false as soon as the last shot is counted, which lets AfterShot release the aim.
    bool KeepsAim() const { return BurstKeepsAimOnTargetLost() && _burst.ShotsLeft() > 0; }
    // RetargetingType::Always matches both moments, before and after a shot.
    bool RetargetsAlways(RetargetingType when) const { return Config().Retargeting == when || Config().Retargeting == RetargetingType::Always; }

    IUnit* ResolveTarget(const TargetFilter& filter);
    void ContinueProjectile(const NewProjectileRequestData& request) { _shot.Continue(request); }
    void ShowShot();

    Engine::Ref<Engine::Transform> _rotationObjectOverride;
    Engine::Ref<Engine::ParticleSystem> _muzzleFlashPrefab;
    Engine::Ref<ShellCasingEjector> _shellCasingEjector;

    // The stats come from a base class, which is constructed before these members and destroyed
    // after them. Burst and Magazine rely on this, as they keep references to their stats.
    Aim _aim{ProjectileSpeed()};
    Burst _burst{BurstProjectiles(), BurstAttackSpeed()};
    Magazine _magazine{MagazineSize(), ReloadTime()};
    Shot _shot{*this};
    WeaponSounds _sounds;
    // Copied from the config once in OnInitialize.
    int _pelletCount = 0;
    // Filled anew by each shotgun shot. FirePellets reads it across several frames, so nothing
    // else may change it meanwhile. As a member, it keeps its memory from shot to shot.
    std::vector<float> _pelletDelays;
    Orvo::Utils::SafeSignal<AProjectile&> _projectileSpawned;
};

}  // namespace Entities::Level
