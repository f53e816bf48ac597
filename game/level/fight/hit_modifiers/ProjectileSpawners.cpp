/*
 * Works out where a weapon's projectile starts and which way it points. Each spawner turns the
 * weapon and the target into a ProjectileSpawnData, with two shared helpers for the weapon's aim
 * and its muzzle. The plane spawner replaces only MoveOrigin, and its base class then aims from
 * the moved point. If the target is dead, the attachment and line spawners use the aim of the
 * weapon.
 */
#include "game/level/fight/hit_modifiers/ProjectileSpawners.h"

#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/scene/CameraService.h"
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/projectiles/ProjectileKinds.h"
#include "game/level/fight/targeting/CombatUtility.h"

namespace Entities::Level {

using Engine::Quaternion;
using Engine::Vector3;

namespace {

Quaternion AimOf(AAttachmentController& weapon) {
    auto* ranged = Engine::As<RangedWeaponController>(&weapon);
    return (ranged ? *ranged->RotationObject() : weapon.GetTransform()).Rotation();
}

// Uses the weapon's own position if there is no shoot origin. The attachment spawner passes true
// for consume because its projectile leaves from this muzzle; the arena spawner passes false
// because it only reads coordinates.
Vector3 Muzzle(AAttachmentController& weapon, bool consume) {
    auto* origins = Engine::As<IShootOriginProvider>(&weapon);
    Engine::Transform* origin = origins ? origins->GetShootOrigin(consume) : nullptr;
    return (origin ? *origin : weapon.GetTransform()).Position();
}

}  // namespace

ProjectileSpawnData AttachmentProjectileSpawner::GetProjectileSpawnData(const AProjectile*, AAttachmentController& weapon, IUnit& target) {
    // The origin is moved before the aim is calculated, so that the direction fits the real start
    // point.
    ProjectileSpawnData data{MoveOrigin(Muzzle(weapon, true)), AimOf(weapon)};
    auto* ranged = Engine::As<RangedWeaponController>(&weapon);
    if (target.IsAlive()) {
        Vector3 aim = ranged ? CombatUtility::GetInterceptPosition(target, data.Position, ranged->ProjectileSpeed()) : target.GetFrontPosition();
        data.Rotation = Engine::LookRotation(aim - data.Position);
    }
    float spread = ranged ? ranged->ProjectileDispersionAngle().CurrentValue() : 0;
    // A spread of 5 adds a turn between -5 and 5 about the projectile's own y axis, on top of the
    // aim.
    if (spread != 0) data.Rotation = data.Rotation * Engine::FromEuler({0, Engine::Random::Range(-spread, spread), 0});
    return data;
}

Vector3 AttachmentToPlaneProjectileSpawner::MoveOrigin(const Vector3& muzzle) const {
    auto* service = Orvo::Core::AGame::Service<Utils::CameraService>();
    Engine::Camera* camera = service ? service->Camera() : nullptr;
    if (!camera) return muzzle;
    Vector3 ray = muzzle - camera->GetTransform().Position();
    // Follows the camera ray through the muzzle to the height _yOffset. Camera (0, 10, 0), muzzle
    // (1, 5, 2) and height 0 give the factor 1 and the point (2, 0, 4). A nearly level ray would
    // divide by almost zero, so the muzzle is kept.
    return std::abs(ray.y) < 1e-5f ? muzzle : muzzle + ray * ((_yOffset - muzzle.y) / ray.y);
}

ProjectileSpawnData ArenaPointProjectileSpawner::GetProjectileSpawnData(const AProjectile*, AAttachmentController& weapon, IUnit& target) {
    Vector3 targetPosition = target.GetFrontPosition(), muzzle = Muzzle(weapon, false);
    auto pick = [](ProjectileAxisMode mode, float fixed, float ofWeapon, float ofTarget) {
        return mode == ProjectileAxisMode::Fixed ? fixed : mode == ProjectileAxisMode::Weapon ? ofWeapon : ofTarget;
    };
    float height = _heightMode == ProjectileHeightMode::FixedHeight    ? _height
                   : _heightMode == ProjectileHeightMode::TargetHeight ? targetPosition.y
                                                                       : muzzle.y;
    // By default x and z come from the target and the height from the weapon: muzzle (1, 2, 0) and
    // target (3, 0, 8) give (3, 2, 8) before the offset.
    Vector3 position(pick(_xMode, _x, muzzle.x, targetPosition.x), height, pick(_zMode, _z, muzzle.z, targetPosition.z));
    return {position + _positionOffset, _keepWeaponRotation ? AimOf(weapon) : Quaternion(1, 0, 0, 0)};
}

ProjectileSpawnData HorizontalLineProjectileSpawner::GetProjectileSpawnData(const AProjectile* prefab, AAttachmentController& weapon, IUnit& target) {
    Vector3 targetPosition = target.GetFrontPosition();
    auto* line = Engine::As<const LineProjectile>(prefab);
    float halfWidth = line ? line->CurrentProjectileDimensions().x / 2 : 0;
    float minX = _xLimits.x + halfWidth, maxX = _xLimits.y - halfWidth;
    // Limits of -1 and 1 and a width of 0.5 leave -0.75 to 0.75, so a target at 0.9 gives 0.75. If
    // the projectile is wider than the line, minX exceeds maxX; std::clamp would be undefined
    // then, while this form returns one of the two.
    float x = targetPosition.x < minX ? minX : std::min(targetPosition.x, maxX);
    return {{x, _setTargetYToProjectileY ? targetPosition.y : _yZOffset.x, _yZOffset.y}, target.IsAlive() ? Quaternion(1, 0, 0, 0) : AimOf(weapon)};
}

void AttachmentProjectileSpawner::Describe(Engine::TypeBuilder<AttachmentProjectileSpawner>& type) { type.SaveName("AttachmentProjectileSpawner"); }
void AttachmentToPlaneProjectileSpawner::Describe(Engine::TypeBuilder<AttachmentToPlaneProjectileSpawner>& type) {
    type.SaveName("AttachmentToPlaneProjectileSpawner");
    type.Field<&AttachmentToPlaneProjectileSpawner::_yOffset>();
    // Registers the same field a second time, under a saved name that differs in its capital
    // letter.
    type.Saved("_YOffset", &AttachmentToPlaneProjectileSpawner::_yOffset);
}
void ArenaPointProjectileSpawner::Describe(Engine::TypeBuilder<ArenaPointProjectileSpawner>& type) {
    using S = ArenaPointProjectileSpawner;
    type.SaveName("ArenaPointProjectileSpawner");
    type.Both("HeightMode", &S::_heightMode);
    type.Both("Height", &S::_height);
    type.Both("XMode", &S::_xMode);
    type.Both("X", &S::_x);
    type.Both("ZMode", &S::_zMode);
    type.Both("Z", &S::_z);
    type.Both("PositionOffset", &S::_positionOffset);
    type.Both("KeepWeaponRotation", &S::_keepWeaponRotation);
}
void HorizontalLineProjectileSpawner::Describe(Engine::TypeBuilder<HorizontalLineProjectileSpawner>& type) {
    using S = HorizontalLineProjectileSpawner;
    type.SaveName("HorizontalLineProjectileSpawner");
    type.Both("YZOffset", &S::_yZOffset);
    type.Both("XLimits", &S::_xLimits);
    type.Both("SetTargetYToProjectileY", &S::_setTargetYToProjectileY);
}

}  // namespace Entities::Level
