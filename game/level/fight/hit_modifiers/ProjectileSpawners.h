#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Ref.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

struct ProjectileSpawnData {
    Engine::Vector3 Position{0, 0, 0};
    Engine::Quaternion Rotation{1, 0, 0, 0};
};

// Chooses the start position and the direction of a weapon's projectiles.
class AProjectileSpawner {
public:
    virtual ~AProjectileSpawner() = default;
    virtual ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) = 0;
};

// Starts a projectile at the next muzzle of the weapon, and aims at the point where the projectile will meet the target.
class AttachmentProjectileSpawner : public AProjectileSpawner {
public:
    static void Describe(Engine::TypeBuilder<AttachmentProjectileSpawner>& type);
    ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) override;

protected:
    virtual Engine::Vector3 MoveOrigin(const Engine::Vector3& muzzle) const { return muzzle; }
};

// Starts a projectile on a horizontal plane, at the point that has the same place on the player's screen as the muzzle.
class AttachmentToPlaneProjectileSpawner : public AttachmentProjectileSpawner {
public:
    static void Describe(Engine::TypeBuilder<AttachmentToPlaneProjectileSpawner>& type);

protected:
    Engine::Vector3 MoveOrigin(const Engine::Vector3& muzzle) const override;

private:
    float _yOffset = 0;  // height of the plane
};

// Starts a projectile at a point of the arena. Each coordinate of this point is fixed, or is taken from the target or the weapon.
class ArenaPointProjectileSpawner : public AProjectileSpawner {
public:
    enum class ProjectileHeightMode { WeaponHeight = 0, FixedHeight = 1, TargetHeight = 2 };
    enum class ProjectileAxisMode { Target = 0, Fixed = 1, Weapon = 2 };
    static void Describe(Engine::TypeBuilder<ArenaPointProjectileSpawner>& type);
    ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) override;

private:
    ProjectileHeightMode _heightMode = ProjectileHeightMode::WeaponHeight;
    float _height = 0;  // height in the mode FixedHeight
    ProjectileAxisMode _xMode = ProjectileAxisMode::Target;
    float _x = 0;  // x coordinate in the mode Fixed
    ProjectileAxisMode _zMode = ProjectileAxisMode::Target;
    float _z = 0;                              // z coordinate in the mode Fixed
    Engine::Vector3 _positionOffset{0, 0, 0};  // added to the calculated start point
    bool _keepWeaponRotation = true;           // if true, the projectile flies in the direction of the weapon; if false, straight away from the hero
};

// Starts a projectile on a line across the arena, at the x coordinate of the target. A wide projectile is moved so that it stays inside the limits.
class HorizontalLineProjectileSpawner : public AProjectileSpawner {
public:
    static void Describe(Engine::TypeBuilder<HorizontalLineProjectileSpawner>& type);
    ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) override;

private:
    Engine::Vector2 _yZOffset{0, 0};        // y and z coordinate of the line
    Engine::Vector2 _xLimits{-1, 1};        // x coordinates of the ends of the line
    bool _setTargetYToProjectileY = false;  // if true, the projectile starts at the height of the target
};

}  // namespace Entities::Level
