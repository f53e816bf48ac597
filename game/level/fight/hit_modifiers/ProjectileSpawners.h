#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Ref.h"
#include "engine/types/TypeFwd.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

class AAttachmentController;
class AProjectile;

struct ProjectileSpawnData {
    Engine::Vector3 Position{0, 0, 0};
    Engine::Quaternion Rotation{1, 0, 0, 0};
};

// Says where a weapon's projectile begins, and which way it looks.
class AProjectileSpawner {
public:
    virtual ~AProjectileSpawner() = default;
    virtual ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) = 0;
};

// At the weapon's next muzzle, towards where the target will be.
class AttachmentProjectileSpawner : public AProjectileSpawner {
public:
    static void Describe(Engine::TypeBuilder<AttachmentProjectileSpawner>& type);
    ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) override;

protected:
    virtual Engine::Vector3 MoveOrigin(const Engine::Vector3& muzzle) const { return muzzle; }
};

// The same, but on a plane of its own, where the muzzle is seen on the screen.
class AttachmentToPlaneProjectileSpawner : public AttachmentProjectileSpawner {
public:
    static void Describe(Engine::TypeBuilder<AttachmentToPlaneProjectileSpawner>& type);

protected:
    Engine::Vector3 MoveOrigin(const Engine::Vector3& muzzle) const override;

private:
    float _yOffset = 0;
};

// At a point of the arena, put together from the target's, the weapon's and fixed coordinates.
class ArenaPointProjectileSpawner : public AProjectileSpawner {
public:
    enum class ProjectileHeightMode { WeaponHeight = 0, FixedHeight = 1, TargetHeight = 2 };
    enum class ProjectileAxisMode { Target = 0, Fixed = 1, Weapon = 2 };
    static void Describe(Engine::TypeBuilder<ArenaPointProjectileSpawner>& type);
    ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) override;

private:
    ProjectileHeightMode _heightMode = ProjectileHeightMode::WeaponHeight;
    float _height = 0;
    ProjectileAxisMode _xMode = ProjectileAxisMode::Target;
    float _x = 0;
    ProjectileAxisMode _zMode = ProjectileAxisMode::Target;
    float _z = 0;
    Engine::Vector3 _positionOffset{0, 0, 0};
    bool _keepWeaponRotation = true;
};

// On a line across the arena, in front of the target as far as the projectile fits.
class HorizontalLineProjectileSpawner : public AProjectileSpawner {
public:
    static void Describe(Engine::TypeBuilder<HorizontalLineProjectileSpawner>& type);
    ProjectileSpawnData GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) override;

private:
    Engine::Vector2 _yZOffset{0, 0};
    Engine::Vector2 _xLimits{-1, 1};
    bool _setTargetYToProjectileY = false;
};

}  // namespace Entities::Level
