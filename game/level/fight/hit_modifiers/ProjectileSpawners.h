#pragma once

#include "engine/Fwd.h"
#include "engine/math/Vector.h"
#include "engine/objects/Ref.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

class AAttachmentController;
class AProjectile;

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

// Starts at the next muzzle of the weapon, towards the point where it will meet the target.
class AttachmentProjectileSpawner : public AProjectileSpawner {
public:
    static void Describe(Engine::TypeBuilder<AttachmentProjectileSpawner>& type);
    ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) override;

protected:
    virtual Engine::Vector3 MoveOrigin(const Engine::Vector3& muzzle) const { return muzzle; }
};

// Starts on a horizontal plane, at the point that covers the muzzle on the screen.
class AttachmentToPlaneProjectileSpawner : public AttachmentProjectileSpawner {
public:
    static void Describe(Engine::TypeBuilder<AttachmentToPlaneProjectileSpawner>& type);

protected:
    Engine::Vector3 MoveOrigin(const Engine::Vector3& muzzle) const override;

private:
    float _yOffset = 0;  // height of the plane
};

// Starts at a point whose coordinates are each taken from the target, from the weapon, or fixed.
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
    Engine::Vector3 _positionOffset{0, 0, 0};  // added to the point
    bool _keepWeaponRotation = true;           // flies in the direction of the weapon; false flies straight away from the hero
};

// Starts on a line across the arena at the x coordinate of the target, but keeps wide projectiles inside the limits.
class HorizontalLineProjectileSpawner : public AProjectileSpawner {
public:
    static void Describe(Engine::TypeBuilder<HorizontalLineProjectileSpawner>& type);
    ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) override;

private:
    Engine::Vector2 _yZOffset{0, 0};        // height and depth of the line
    Engine::Vector2 _xLimits{-1, 1};        // ends of the line
    bool _setTargetYToProjectileY = false;  // takes the height from the target
};

}  // namespace Entities::Level
