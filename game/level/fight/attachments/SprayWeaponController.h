#pragma once

#include "game/level/fight/attachments/TargetingWeapon.h"
#include "game/level/fight/hit_modifiers/WeaponHitModifiers.h"
#include "game/level/fight/towers/configs/BeamWeaponConfigs.h"

namespace Entities::Level {

// The particles of a spray, scaled to the range of the weapon. The object is deactivated when the last particle has disappeared.
class SprayWeaponVisualController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SprayWeaponVisualController>& type);
    void Play();
    void Stop();
    void UpdateSprayRange(float coneAngle, float range);

protected:
    void OnFrame() override;

private:
    std::vector<Engine::Ref<Engine::ParticleSystem>> _particleSystems;  // particles of the spray; their cone is set to the angle of the weapon
    Engine::Ref<Engine::Transform> _parentTransform;                    // object that is scaled with the range; if null, this object is scaled
    float _rangeAtUnitScale = 1;                                        // range that the particles reach at scale 1
};

// Damages all enemies in a cone several times per attack. The cone keeps its direction, follows the target or swings from side to side. A tower waits
// for an enemy in its range. The hero and enemies spray as soon as the cooldown has run out.
class SprayWeaponController : public WithStats<TargetingWeapon<SprayWeaponConfig>, Stat<IConeAngleVariableOwner, &SprayWeaponConfig::ConeAngle>,
                                               Stat<IAttackDurationVariableOwner, &SprayWeaponConfig::Duration>,
                                               Stat<ISweepCountVariableOwner, &SprayWeaponConfig::SweepCount>> {
public:
    static constexpr float Expand = 1.05f;  // the spray hits enemies up to this multiple of its range
    static void Describe(Engine::TypeBuilder<SprayWeaponController>& type);
    void DisableBehaviour() override;
    void Terminate() override;

protected:
    void OnInitialize(SprayWeaponConfig& config) override;
    Engine::Task<> ShootingRoutine() override;

private:
    Engine::Task<> WaitForCooldownAndAim();
    Engine::Task<> Spray();
    IUnit* FindTarget();
    bool TurnTowards(const IUnit& target);
    Engine::Quaternion RotationTo(const IUnit& target) const;
    Engine::Quaternion RotateTowards(const Engine::Quaternion& rotation, const IUnit& target) const;
    Engine::Quaternion GetSweepRotation(float progress) const;
    void Face(const Engine::Quaternion& rotation);
    void DamageTargets(const Engine::Vector3& direction);
    bool IsTargetInCone(const IUnit& unit, const Engine::Vector3& origin, const Engine::Vector3& direction) const;

    Engine::Ref<Engine::Transform> _fireOrigin;
    Engine::Ref<Engine::Transform> _rotationTransform;
    Engine::Ref<SprayWeaponVisualController> _sprayVisualController;
    float _damageInterval = 0;
    WeaponHitModifiers _hitModifiers;
    std::vector<UnitRef> _targets;
};

}  // namespace Entities::Level
