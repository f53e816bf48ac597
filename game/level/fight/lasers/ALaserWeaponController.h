/*
 * Declares what a laser needs around its shooting routine: stats read from the config, a target, a
 * rotation and one LaserVisuals for each concurrent laser. A derived class aims with FindTarget
 * and TurnTowards, calls PrepareLasers before it draws, uses WidthOf and DamageFactorOf to tell
 * the main laser from the others, and finishes with EndActivation. The hit modifiers stay private,
 * so derived classes deal their hits through DamageTarget.
 */
#pragma once

#include "engine/input/Pointer.h"
#include "framework/core/events/SafeSignal.h"
#include "game/level/fight/attachments/TargetingWeapon.h"
#include "game/level/fight/attachments/Turning.h"
#include "game/level/fight/hit_modifiers/WeaponHitModifiers.h"
#include "game/level/fight/lasers/LaserBeamController.h"
#include "game/level/fight/towers/configs/BeamWeaponConfigs.h"

namespace Entities::Level {

// The base of all lasers: their stats, target and rotation, and the drawing of their beams.
class ALaserWeaponController
    : public WithStats<TargetingWeapon<ABaseLaserWeaponConfig>, Stat<IProjectileSizeVariableOwner, &ABaseLaserWeaponConfig::LaserWidth>,
                       Stat<IConcurrentLaserCountVariableOwner, &ABaseLaserWeaponConfig::ConcurrentLaserCount>,
                       Stat<IReflectionCountVariableOwner, &ABaseLaserWeaponConfig::ReflectionCount>,
                       Stat<ISecondaryLaserDamageMultiplierVariableOwner, &ABaseLaserWeaponConfig::SecondaryLaserDamageMultiplier>,
                       Stat<ISecondaryLaserSizeMultiplierVariableOwner, &ABaseLaserWeaponConfig::SecondaryLaserSizeMultiplier>>,
      public IWeaponWithManualAim,
      public Engine::ISelectHandler {
public:
    // Seconds that FindTarget waits between two searches. At 0.04 seconds per frame, it searches
    // again after 3 frames, when 0.12 have passed.
    static constexpr float FIND_TARGET_INTERVAL = 0.1f;
    static void Describe(Engine::TypeBuilder<ALaserWeaponController>& type);

    void Preload() override;
    void DisableBehaviour() override;
    void Terminate() override;

    Engine::Transform* RotationObject() override { return _rotationTransform ? _rotationTransform.Get() : &GetTransform(); }
    IUnit* Target() override { return _target.Get(); }
    Engine::Transform* ShootOrigin() override { return _fireOrigin ? _fireOrigin.Get() : &GetTransform(); }
    void ClearTarget() override { _target = {}; }
    bool IsReadyToShowAimPreview() override { return _targetResolver && _targetResolver->IsReadyToDisplayAimPreview(); }

    void OnSelect(Engine::PointerEvent* event) override;

    Orvo::Utils::SafeSignal<> BehaviourDisabled;

protected:
    void OnInitialize(ABaseLaserWeaponConfig& config) override;
    // Preload sizes the pool with this. A beam with 2 reflections has 3 straight parts. A laser
    // that divides its path in another way must override it.
    virtual int GetMaxBeamSegmentsPerLaser() { return ReflectionCount() + 1; }

    bool HasLiveTarget() const { return _target && _target->IsAlive(); }
    IUnit* AskForTarget() const { return FindInRange(_targetResolver.get()); }
    Engine::Task<> FindTarget();
    bool TurnsAtOnce() const { return _targetResolver && _targetResolver->ShouldRotateTowardsTargetInstantly(); }
    Engine::Quaternion GetRotationTowards(const IUnit& target);
    void TurnTowards(const IUnit& target);
    void Face(const IUnit& target);  // turns at once
    void SetYaw(float degrees);
    float Yaw() { return Turning::YawOf(RotationObject()->Rotation()); }

    // Creates the visuals of all concurrent lasers. The first one is the main laser.
    void PrepareLasers();
    void HideLasers();
    // With a projectile size of 0.5 and a multiplier of 0.6, laser 0 is 0.5 wide and each other
    // laser 0.3.
    float WidthOf(std::size_t laser) const { return ProjectileSize() * (laser == 0 ? 1 : SecondaryLaserSizeMultiplier().CurrentValue()); }
    // A negative multiplier counts as 0, so the factor of a secondary laser is never below 0.
    float DamageFactorOf(std::size_t laser) const { return laser == 0 ? 1 : std::max(SecondaryLaserDamageMultiplier().CurrentValue(), 0.0f); }
    void DamageTarget(IUnit& target, float factor);
    void EndActivation();

    UnitRef _target;
    // Filled by PrepareLasers and emptied by HideLasers. A hit may disable the weapon and empty
    // this list, so loops must compare their index with its size again after DamageTarget.
    std::vector<LaserVisuals> _lasers;
    WeaponSounds _sounds;
    Turning::Speed _turning;

private:
    LaserBeamController* BeamPrefab(std::size_t laser);

    Engine::Ref<Engine::Transform> _fireOrigin;
    Engine::Ref<Engine::Transform> _rotationTransform;
    WeaponHitModifiers _hitModifiers;
};

}  // namespace Entities::Level
