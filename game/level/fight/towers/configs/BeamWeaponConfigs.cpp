/*
 * Fills the settings of beam, laser, spray and touch weapons from attributes, estimates their
 * damage per second and describes their fields to the type system. The settings build on each
 * other: lasers and sprays extend the beam settings, which extend those of a weapon. Each
 * ApplyAttribute calls the one of its base class first and then tries the attributes it adds. The
 * descriptions follow the same layers through DescribeBeam and DescribeLaser.
 */
#include "game/level/fight/towers/configs/BeamWeaponConfigs.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/lasers/LaserBeamController.h"

namespace Entities::Level {

using A = GlobalAttributes;

// An attribute is tried as range only if it isn't the damage frequency.
void ABeamWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    constexpr float Shortest = 0.01f;  // with a much shorter time, the hits of a single frame would take minutes
    WeaponConfig::ApplyAttribute(attribute, value);
    if (!ApplyIfSame(A::DamageFrequency(), attribute, value, DamageFrequency)) ApplyIfSame(A::RelativeRange(), attribute, value, _relativeRange);
    // Despite its name, DamageFrequency is the time between two hits in seconds, so a smaller
    // value means more hits. A value of 0.001 becomes 0.01, while zero and negative values stay as
    // they are. The check runs after any attribute, not just after this one.
    if (DamageFrequency > 0) DamageFrequency = std::max(DamageFrequency, Shortest);
}

// The chain of || stops at the first attribute that matches, and its result isn't needed.
void ABaseLaserWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    ABeamWeaponConfig::ApplyAttribute(attribute, value);
    (void)(ApplyIfSame(A::ProjectileSize(), attribute, value, LaserWidth) ||
           ApplyIfSame(A::ConcurrentProjectileGain(), attribute, value, ConcurrentLaserCount) ||
           ApplyIfSame(A::ReflectionCount(), attribute, value, ReflectionCount) ||
           ApplyIfSame(A::SecondaryLaserDamageMultiplier(), attribute, value, SecondaryLaserDamageMultiplier) ||
           ApplyIfSame(A::SecondaryLaserSizeMultiplier(), attribute, value, SecondaryLaserSizeMultiplier));
}

// LaserType must be set before attributes are applied, because it decides which of them count. A
// sweeping laser takes a duration, an angle and a number of sweeps and ignores TotalHits; other
// types take TotalHits and ignore these three.
void DirectionalLaserWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    ABaseLaserWeaponConfig::ApplyAttribute(attribute, value);
    if (LaserType != Type::Sweeping) {
        ApplyIfSame(A::TotalHits(), attribute, value, TotalHits);
        return;
    }
    (void)(ApplyIfSame(A::AttackDuration(), attribute, value, Duration) || ApplyIfSame(A::SweepingAngle(), attribute, value, SweepingAngleRange) ||
           ApplyIfSame(A::SweepCount(), attribute, value, SweepCount));
}

// Unlike a directional laser, this takes all its attributes regardless of any mode, so the number
// of hits and the bounces can be set together.
void TrackingLaserWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    ABaseLaserWeaponConfig::ApplyAttribute(attribute, value);
    (void)(ApplyIfSame(A::TotalHits(), attribute, value, TotalHits) || ApplyIfSame(A::LaserBounceCount(), attribute, value, BounceCount) ||
           ApplyIfSame(A::LaserDamageBonusPerBounce(), attribute, value, DamageBonusPerBounce) ||
           ApplyIfSame(A::LaserBounceRange(), attribute, value, BounceRelativeRange) ||
           ApplyIfSame(A::LaserBounceDelay(), attribute, value, BounceDelay));
}

// Builds on the beam settings directly, so attributes of lasers such as reflections or secondary
// beams have no effect here.
void SprayWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    ABeamWeaponConfig::ApplyAttribute(attribute, value);
    (void)(ApplyIfSame(A::AttackDuration(), attribute, value, Duration) || ApplyIfSame(A::ConeAngle(), attribute, value, ConeAngle) ||
           ApplyIfSame(A::SweepingAngle(), attribute, value, SweepingAngleRange) || ApplyIfSame(A::SweepCount(), attribute, value, SweepCount));
}

namespace {

// Returns the damage per second of a weapon that fires for some time, then waits for its cooldown.
float DpsOf(const std::optional<std::vector<float>>& stats, std::string_view error) {
    // FindForDps has already logged which attributes are needed.
    if (!stats) return 0;
    // This order must match the lists that both GetWeaponDps methods pass to FindForDps.
    float damage = (*stats)[0], cooldown = (*stats)[1], secondsPerHit = (*stats)[2], duration = (*stats)[3];
    // One cycle is the firing time plus the cooldown. With damage 10, a hit every 0.1 seconds, 2
    // seconds of fire and a cooldown of 3, 20 hits deal 200 damage in 5 seconds, which gives 40.
    if (secondsPerHit > 0) return damage * (duration / secondsPerHit) / (cooldown + duration);
    Debug::LogError(std::string(error));
    return 0;
}

}  // namespace

// Needs all four attributes, also for lasers that are limited by TotalHits; without an attack
// duration the result is 0. Secondary lasers, bounces and critical hits don't enter the estimate.
float ABaseLaserWeaponConfig::GetWeaponDps(const AttributeFields& fields, int level) const {
    return DpsOf(FindForDps(fields, level, {A::Damage(), A::Cooldown(), A::DamageFrequency(), A::AttackDuration()},
                            "Damage, Cooldown, DamageFrequency or SweepDuration"),
                 "DamageFrequency for  must be greater than zero");
}

// The cone angle and the sweeps don't enter the estimate, so it doesn't grow with the number of
// enemies that a spray may reach.
float SprayWeaponConfig::GetWeaponDps(const AttributeFields& fields, int level) const {
    return DpsOf(FindForDps(fields, level, {A::Damage(), A::Cooldown(), A::DamageFrequency(), A::AttackDuration()},
                            "Damage, Cooldown, DamageFrequency or AttackDuration"),
                 "DamageFrequency for spray weapon must be greater than zero");
}

// A template, because each concrete weapon passes a builder of its own type. For the same reason,
// calls with explicit template arguments need the word template.
void ABeamWeaponConfig::DescribeBeam(auto& type) {
    using C = ABeamWeaponConfig;
    // Names WeaponConfig as the base although other classes lie between. Their fields are
    // therefore described anew for each concrete type, by this method and DescribeLaser.
    type.template Base<WeaponConfig>();
    // This limit belongs to the described field; ApplyAttribute doesn't check it.
    type.template Field<&C::_relativeRange>().Between(0, 2);
    type.template Field<&C::_weaponRelativeMinimalRange>().Between(0, 2);
    type.template Fields<&C::_weaponRangeAreaType, &C::_targetResolver, &C::RotationDurationPer180Degrees, &C::RotationAccelerationDuration>();
    type.Saved("RelativeRange", &C::_relativeRange);
    type.Saved("MinRelativeRange", &C::_weaponRelativeMinimalRange);
    type.Saved("WeaponRangeAreaType", &C::_weaponRangeAreaType);
    type.template Saved<&C::_targetResolver>();
    type.Saved("RotSpd", &C::RotationDurationPer180Degrees);
    type.Saved("RotAccDur", &C::RotationAccelerationDuration);
}

void ABaseLaserWeaponConfig::DescribeLaser(auto& type) {
    using C = ABaseLaserWeaponConfig;
    DescribeBeam(type);
    type.template Fields<&C::LaserBeamPrefab, &C::ConcurrentLaserBeamPrefabOverride>();
    // The former name lets data that still uses it find this field.
    type.template Field<&C::SecondaryLaserSizeMultiplier>().FormerName("concurrentLaserSizeMultiplier");
    type.template Fields<&C::SecondaryLaserDamageMultiplier, &C::ReflectSecondaryLasers>();
    type.template Field<&C::LaserFadeInDuration>().Between(0, 1);
    type.template Field<&C::LaserFadeOutDuration>().Between(0, 1);
    DescribeSounds(type);
}

// Duration, TotalHits and SweepingAngleRange aren't described here; ApplyAttribute sets them from
// attributes.
void DirectionalLaserWeaponConfig::Describe(Engine::TypeBuilder<DirectionalLaserWeaponConfig>& type) {
    using C = DirectionalLaserWeaponConfig;
    DescribeLaser(type);
    type.Field<&C::ConcurrentLaserArcAngles>();
    type.BothCapitalized<&C::LaserType, &C::Piercing, &C::UnlimitedLaserLength>();
    type.Saved("ConcurrentProjectileArcAngles", &C::ConcurrentLaserArcAngles);
    type.Field<&C::SweepCount>().AtLeast(1);
}
void TrackingLaserWeaponConfig::Describe(Engine::TypeBuilder<TrackingLaserWeaponConfig>& type) {
    using C = TrackingLaserWeaponConfig;
    DescribeLaser(type);
    type.Fields<&C::LaserBounceType, &C::LaserBounceVisualType, &C::BounceCurveResolutionPerSegment, &C::RetargetDuringAttack,
                &C::RetargetToClosestEnemies, &C::RetargetRangeMultiplier, &C::HideEachBounceIndividually>();
    type.Field<&C::LoopSoundStopDelay>().AtLeast(0);
}
// Describes the angle and number of sweeps, which attributes may later overwrite. Duration and
// ConeAngle are left to attributes alone.
void SprayWeaponConfig::Describe(Engine::TypeBuilder<SprayWeaponConfig>& type) {
    DescribeBeam(type);
    type.Fields<&SprayWeaponConfig::WeaponType, &SprayWeaponConfig::SweepingAngleRange>();
    type.Field<&SprayWeaponConfig::SweepCount>().AtLeast(1);
}
// Skips DescribeBeam, so the range, targeting and rotation settings of beams aren't described for
// this weapon.
void TouchWeaponConfig::Describe(Engine::TypeBuilder<TouchWeaponConfig>& type) {
    type.Base<WeaponConfig>();
    type.Fields<&TouchWeaponConfig::TerminateOnHit, &TouchWeaponConfig::HitParticles>();
}

}  // namespace Entities::Level
