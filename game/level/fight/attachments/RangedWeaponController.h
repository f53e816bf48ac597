#pragma once

#include "framework/core/events/SafeSignal.h"
#include "game/level/fight/attachments/Magazine.h"
#include "game/level/fight/attachments/Muzzles.h"
#include "game/level/fight/attachments/TargetingWeapon.h"
#include "game/level/fight/attachments/Turning.h"
#include "game/level/fight/hit_modifiers/WeaponHitModifiers.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/towers/configs/RangedWeaponConfig.h"

namespace Entities::Level {

class ShellCasingEjector;

// Finds a target, turns towards it and shoots bursts, one after each cooldown. An empty magazine has to be filled first,
// during which the cooldown stands still.
class RangedWeaponController
    : public WithStats<TargetingWeapon<RangedWeaponConfig>,
                       Stat<IProjectileSpeedVariableOwner, &RangedWeaponConfig::ProjectileSpeed>,
                       Stat<IProjectileSizeVariableOwner, &RangedWeaponConfig::ProjectileSize>,
                       Stat<IProjectileDispersionAngleVariableOwner, &RangedWeaponConfig::DispersionAngle>,
                       Stat<IBurstProjectilesVariableOwner, &RangedWeaponConfig::BurstProjectiles>,
                       Stat<IBurstAttackSpeedVariableOwner, 1>,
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
    static constexpr float FIND_TARGET_INTERVAL = 0.1f;
    static constexpr float AIM_COMPLETE_ANGLE = 0.5f;
    static void Describe(Engine::TypeBuilder<RangedWeaponController>& type);

    void Preload() override;
    void EnableBehaviour() override;
    void DisableBehaviour() override;
    void Terminate() override;

    // What it aims with.
    Engine::Transform* RotationObject() override;
    IUnit* Target() override { return _target.Get(); }
    void ClearTarget() override { _target = {}; }
    Engine::Transform* ShootOrigin() override { return GetShootOrigin(false); }
    bool IsReadyToShowAimPreview() override;

    // Bursts and the magazine.
    bool IsBurstInProgress() const { return _burstLeft < BurstProjectiles(); }
    float GetShootInterval() override;
    int GetMagazineSize() override { return _magazine.MaxRounds(); }
    int GetCurrentAmmo() override { return _magazine.Rounds(); }
    bool HasUnlimitedAmmo() override { return HasUnlimitedBurst(); }
    float GetReloadTime() override { return _magazine.SecondsToReload(); }
    float GetCurrentReloadTime() override { return _magazine.ReloadLeft(); }
    bool IsReloading() override { return _magazine.IsReloading(); }
    void RefillMagazine() { _magazine.Refill(); }

    Engine::Signal<AProjectile&>& ProjectileSpawnedSignal() override { return _projectileSpawned; }
    // It belongs to the model that holds the weapon.
    void SetShellCasingEjector(ShellCasingEjector* ejector);

protected:
    void OnInitialize(RangedWeaponConfig& config) override;
    void OnAttachmentConfigOverridesChanged() override;
    Engine::Vector3 RangeOrigin(AAttachmentController& weapon) const override;
    Engine::Transform& WeaponItself() override { return GetTransform(); }
    Engine::Task<> ShootingRoutine() override;

private:
    // The steps of the loop.
    Engine::Task<> TryShoot();
    Engine::Task<> FindTarget();
    Engine::Task<> InitialRotateTowardsTarget();
    Engine::Task<> DispatchAnticipationWithAim();
    Engine::Task<> FirePellets();
    bool IsShotDue();
    void AfterShot();
    void Tick(float deltaTime);
    void TickReload(float deltaTime);
    void FinishReload();
    bool HasLiveTarget() const { return _target && _target->IsAlive(); }
    bool HasUnlimitedBurst() const;
    bool BurstKeepsAimOnTargetLost() const;
    bool IsBurstUnfinished() const;
    bool IsFinishingBurstBlind() const;
    bool KeepsAim() const { return BurstKeepsAimOnTargetLost() && _burstLeft > 0; }
    float BurstShotCooldown() const;
    Engine::Quaternion GetRotationTowardsTarget();

    // One shot.
    void Fire(float speedMultiplier);
    void FireProjectiles(float speedMultiplier);
    void FireInstantly();
    void FindShotTargets(int count);
    struct ProjectileSpawnPose;
    ProjectileSpawnPose NextSpawnPose();
    AProjectile* GetMainProjectilePrefab() const;
    struct ProjectileSettings {
        UnitRef target;
        float speedMultiplier = 1;
        float damageMultiplier = 1;
        bool isMain = false;
    };
    AProjectile* CreateProjectile(AProjectile* prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                                  const ProjectileSettings& settings);
    void HandleCreateNewProjectileRequest(const NewProjectileRequestData& request);
    void ShowShot();
    void SyncOverrideHitModifiers();

    Engine::Ref<Engine::Transform> _rotationObjectOverride;
    Engine::Ref<Engine::ParticleSystem> _muzzleFlashPrefab;
    Engine::Ref<ShellCasingEjector> _shellCasingEjector;

    UnitRef _target;
    WeaponHitModifiers _hitModifiers;
    std::vector<Engine::Ref<AHitModifier>> _overrideHitModifiers;
    AttachmentConfigOverrides _appliedOverrides;
    WeaponSounds _sounds;
    Turning::Speed _turning;

    int _burstLeft = 0;
    float _burstShotCooldown = 0;
    Magazine _magazine{MagazineSize(), ReloadTime()};
    struct ShotRecord {
        Engine::Vector3 position;
        Engine::Quaternion rotation;
    };
    std::vector<ShotRecord> _shots;  // of the shot that is fired
    std::vector<UnitRef> _shotTargets;
    int _pelletCount = 0;
    std::vector<float> _pelletDelays;
    Orvo::Utils::SafeSignal<AProjectile&> _projectileSpawned;
};

}  // namespace Entities::Level
