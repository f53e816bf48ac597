#pragma once

#include "game/level/fight/hit_modifiers/WeaponHitModifiers.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/towers/configs/RangedWeaponConfig.h"

namespace Entities::Level {

class RangedWeaponController;

// Fires one shot of a weapon: an instant hit, or one or more projectiles, each with its own target if possible. Holds the hit modifiers of the
// weapon, and those that active special rules add.
class Shot {
public:
    explicit Shot(RangedWeaponController& weapon) : _weapon(weapon) {}
    void Initialize();
    void Terminate() { _hitModifiers.Clear(); }
    void UpdateOverrideModifiers();

    void Fire(float speedMultiplier = 1);
    // Creates a projectile that continues from the position of another, for example after a split.
    void Continue(const NewProjectileRequestData& request);

    // Position and direction in which a projectile of the last shot started.
    struct Origin {
        Engine::Vector3 position;
        Engine::Quaternion rotation;
    };
    const std::vector<Origin>& Origins() const { return _origins; }

private:
    struct SpawnPose;
    SpawnPose NextSpawnPose();
    void FireProjectiles(float speedMultiplier);
    void HitInstantly();
    void FindTargets(int count);
    AProjectile* MainPrefab() const { return PrefabOf(0); }
    AProjectile* PrefabOf(int index) const;
    struct ProjectileSettings {
        UnitRef target;
        float speedMultiplier = 1;
        float damageMultiplier = 1;
        bool isMain = false;
    };
    AProjectile* CreateProjectile(AProjectile* prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                                  const ProjectileSettings& settings);

    RangedWeaponController& _weapon;
    WeaponHitModifiers _hitModifiers;
    std::vector<Engine::Ref<AHitModifier>> _overrideHitModifiers;
    AttachmentConfigOverrides _appliedOverrides;
    std::vector<Origin> _origins;
    std::vector<UnitRef> _targets;
};

}  // namespace Entities::Level
