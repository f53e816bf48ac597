#include "game/level/fight/towers/configs/BeamWeaponConfigs.h"

#include "engine/Log.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/lasers/LaserBeamController.h"

namespace Entities::Level {

using A = GlobalAttributes;

void ABeamWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    WeaponConfig::ApplyAttribute(attribute, value);
    if (!TakeFor(A::DamageFrequency(), attribute, value, DamageFrequency)) TakeFor(A::RelativeRange(), attribute, value, _relativeRange);
}

void ABaseLaserWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    ABeamWeaponConfig::ApplyAttribute(attribute, value);
    (void)(TakeFor(A::ProjectileSize(), attribute, value, LaserWidth) ||
           TakeFor(A::ConcurrentProjectileGain(), attribute, value, ConcurrentLaserCount) ||
           TakeFor(A::ReflectionCount(), attribute, value, ReflectionCount) ||
           TakeFor(A::SecondaryLaserDamageMultiplier(), attribute, value, SecondaryLaserDamageMultiplier) ||
           TakeFor(A::SecondaryLaserSizeMultiplier(), attribute, value, SecondaryLaserSizeMultiplier));
}

void DirectionalLaserWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    ABaseLaserWeaponConfig::ApplyAttribute(attribute, value);
    if (LaserType != Type::Sweeping) {
        TakeFor(A::TotalHits(), attribute, value, TotalHits);
        return;
    }
    (void)(TakeFor(A::AttackDuration(), attribute, value, Duration) || TakeFor(A::SweepingAngle(), attribute, value, SweepingAngleRange) ||
           TakeFor(A::SweepCount(), attribute, value, SweepCount));
}

void TrackingLaserWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    ABaseLaserWeaponConfig::ApplyAttribute(attribute, value);
    (void)(TakeFor(A::TotalHits(), attribute, value, TotalHits) || TakeFor(A::LaserBounceCount(), attribute, value, BounceCount) ||
           TakeFor(A::LaserDamageBonusPerBounce(), attribute, value, DamageBonusPerBounce) ||
           TakeFor(A::LaserBounceRange(), attribute, value, BounceRelativeRange) || TakeFor(A::LaserBounceDelay(), attribute, value, BounceDelay));
}

void SprayWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    ABeamWeaponConfig::ApplyAttribute(attribute, value);
    (void)(TakeFor(A::AttackDuration(), attribute, value, Duration) || TakeFor(A::ConeAngle(), attribute, value, ConeAngle) ||
           TakeFor(A::SweepingAngle(), attribute, value, SweepingAngleRange) || TakeFor(A::SweepCount(), attribute, value, SweepCount));
}

namespace {

// Damage per second of a weapon that works for some time and rests for its cooldown.
float DpsOf(const std::optional<std::vector<float>>& found, std::string_view error, bool isPerSecond) {
    if (!found) return 0;
    float damage = (*found)[0], cooldown = (*found)[1], frequency = (*found)[2], duration = (*found)[3];
    if (frequency > 0) return damage * (isPerSecond ? duration * frequency : duration / frequency) / (cooldown + duration);
    Engine::Log::Error(std::string(error));
    return 0;
}

}  // namespace

float ABaseLaserWeaponConfig::GetWeaponDps(const AttributeFields& fields, int level) const {
    return DpsOf(FindForDps(fields, level, {A::Damage(), A::Cooldown(), A::DamageFrequency(), A::AttackDuration()},
                            "Damage, Cooldown, DamageFrequency or SweepDuration"),
                 "DamageFrequency for  must be greater than zero", false);
}

float SprayWeaponConfig::GetWeaponDps(const AttributeFields& fields, int level) const {
    return DpsOf(FindForDps(fields, level, {A::Damage(), A::Cooldown(), A::DamageFrequency(), A::AttackDuration()},
                            "Damage, Cooldown, DamageFrequency or AttackDuration"),
                 "DamageFrequency for spray weapon must be greater than zero", true);
}

void ABeamWeaponConfig::DescribeBeam(auto& type) {
    using C = ABeamWeaponConfig;
    type.template Base<WeaponConfig>();
    type.Field("relativeRange", &C::_relativeRange);
    type.Field("weaponRelativeMinimalRange", &C::_weaponRelativeMinimalRange);
    type.Field("weaponRangeAreaType", &C::_weaponRangeAreaType);
    type.Field("targetResolver", &C::_targetResolver);
    type.Field("rotationDurationPer180Degrees", &C::RotationDurationPer180Degrees);
    type.Field("rotationAccelerationDuration", &C::RotationAccelerationDuration);
    type.Saved("RelativeRange", &C::_relativeRange);
    type.Saved("MinRelativeRange", &C::_weaponRelativeMinimalRange);
    type.Saved("WeaponRangeAreaType", &C::_weaponRangeAreaType);
    type.Saved("targetResolver", &C::_targetResolver);
    type.Saved("RotSpd", &C::RotationDurationPer180Degrees);
    type.Saved("RotAccDur", &C::RotationAccelerationDuration);
}

void ABaseLaserWeaponConfig::DescribeLaser(auto& type) {
    using C = ABaseLaserWeaponConfig;
    DescribeBeam(type);
    type.Field("laserBeamPrefab", &C::LaserBeamPrefab);
    type.Field("concurrentLaserBeamPrefabOverride", &C::ConcurrentLaserBeamPrefabOverride);
    type.Field("secondaryLaserSizeMultiplier", &C::SecondaryLaserSizeMultiplier).FormerName("concurrentLaserSizeMultiplier");
    type.Field("secondaryLaserDamageMultiplier", &C::SecondaryLaserDamageMultiplier);
    type.Field("reflectSecondaryLasers", &C::ReflectSecondaryLasers);
    type.Field("laserFadeInDuration", &C::LaserFadeInDuration).AtLeast(0);
    type.Field("laserFadeOutDuration", &C::LaserFadeOutDuration).AtLeast(0);
    DescribeSounds(type);
}

void DirectionalLaserWeaponConfig::Describe(Engine::TypeBuilder<DirectionalLaserWeaponConfig>& type) {
    using C = DirectionalLaserWeaponConfig;
    DescribeLaser(type);
    type.Field("laserType", &C::LaserType);
    type.Field("piercing", &C::Piercing);
    type.Field("unlimitedLaserLength", &C::UnlimitedLaserLength);
    type.Field("concurrentLaserArcAngles", &C::ConcurrentLaserArcAngles);
    type.Saved("LaserType", &C::LaserType);
    type.Saved("Piercing", &C::Piercing);
    type.Saved("UnlimitedLaserLength", &C::UnlimitedLaserLength);
    type.Saved("ConcurrentProjectileArcAngles", &C::ConcurrentLaserArcAngles);
    type.Field("sweepCount", &C::SweepCount).AtLeast(0);
}
void TrackingLaserWeaponConfig::Describe(Engine::TypeBuilder<TrackingLaserWeaponConfig>& type) {
    using C = TrackingLaserWeaponConfig;
    DescribeLaser(type);
    type.Field("laserBounceType", &C::LaserBounceType);
    type.Field("laserBounceVisualType", &C::LaserBounceVisualType);
    type.Field("bounceCurveResolutionPerSegment", &C::BounceCurveResolutionPerSegment);
    type.Field("retargetDuringAttack", &C::RetargetDuringAttack);
    type.Field("retargetToClosestEnemies", &C::RetargetToClosestEnemies);
    type.Field("retargetRangeMultiplier", &C::RetargetRangeMultiplier);
    type.Field("hideEachBounceIndividually", &C::HideEachBounceIndividually);
    type.Field("loopSoundStopDelay", &C::LoopSoundStopDelay).AtLeast(0);
}
void SprayWeaponConfig::Describe(Engine::TypeBuilder<SprayWeaponConfig>& type) {
    DescribeBeam(type);
    type.Field("weaponType", &SprayWeaponConfig::WeaponType);
    type.Field("sweepingAngleRange", &SprayWeaponConfig::SweepingAngleRange);
    type.Field("sweepCount", &SprayWeaponConfig::SweepCount).AtLeast(0);
}
void TouchWeaponConfig::Describe(Engine::TypeBuilder<TouchWeaponConfig>& type) {
    type.Base<WeaponConfig>();
    type.Field("terminateOnHit", &TouchWeaponConfig::TerminateOnHit);
    type.Field("hitParticles", &TouchWeaponConfig::HitParticles);
}
static const Engine::Described<DirectionalLaserWeaponConfig> directional;
static const Engine::Described<TrackingLaserWeaponConfig> tracking;
static const Engine::Described<SprayWeaponConfig> spray;
static const Engine::Described<TouchWeaponConfig> touch;

}  // namespace Entities::Level
