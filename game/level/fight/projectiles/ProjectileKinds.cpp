/*
 * Moves the projectiles of weapons: straight ones, growing rings, bars, guided ones, arcs and
 * carriers of area effects. OnInitialize prepares the state of one flight, and Fly or OnFixedStep
 * then advances it by StepSeconds(). The guided kinds call FindTarget() at the start of Fly, which
 * keeps a valid target or searches for another one. Changes that a flight makes to scales, timers
 * and flags are undone in OnSpawned, OnInitialize or OnDespawned, so that the same object can fly
 * again.
 */
#include "game/level/fight/projectiles/ProjectileKinds.h"

#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/area_effects/AAreaEffect.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/attachments/Turning.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "glm/gtc/noise.hpp"

namespace Entities::Level {

using Engine::Quaternion;
using Engine::Vector3;

void ExpandingProjectile::OnInitialize() {
    GetTransform().SetLocalScale({1, 1, 1});
    _currentSize = 1;
}

// Moves first, then grows. With the default values the ring goes from scale 1 to 4 in 1.5 seconds.
// Only the applied size is capped, while _currentSize keeps growing.
void ExpandingProjectile::OnFixedStep() {
    AStraightPathProjectile::OnFixedStep();
    _currentSize += _expandingSpeed * StepSeconds();
    float size = std::min(_currentSize, _maxSize);
    GetTransform().SetLocalScale({size, size, 0});
}

Vector3 LineProjectile::CurrentProjectileDimensions() const { return _projectileBaseDimensions * Scaled().LocalScale(); }

// The first call sets the scale itself, the second one the scale that makes the bar as long as
// size. With size 6 and a base dimension of 2, the second gives 3. If both change the same axis of
// the same transform, the second wins. Base dimensions must not be 0 on axes that use it.
void LineProjectile::ApplyProjectileSize(float size) {
    auto scale = [](Engine::Transform& part, bool x, bool y, bool z, const Vector3& to) {
        Vector3 currentScale = part.LocalScale();
        part.SetLocalScale({x ? to.x : currentScale.x, y ? to.y : currentScale.y, z ? to.z : currentScale.z});
    };
    scale(Scaled(), _modifyScaleX, _modifyScaleY, _modifyScaleZ, Vector3(size));
    scale(GetTransform(), _modifySizeX, _modifySizeY, _modifySizeZ, size / _projectileBaseDimensions);
}

void AGuidedProjectile::OnSpawned() {
    AProjectile::OnSpawned();
    // Lets a new flight search at once, without the waiting time of the last one.
    _nextSearch = 0;
}

bool AGuidedProjectile::HasValidTarget() const { return Target() && Target()->IsAlive() && CombatUtility::IsWeaponTarget(Target()); }

bool AGuidedProjectile::TryRetarget() {
    float now = Now();
    if (!_retargetOnTargetLost || now < _nextSearch) return false;
    // Set before the search, so that failed searches also wait: after one at 3.0 seconds, the next
    // is at 3.2 at the earliest.
    _nextSearch = now + RETARGET_SEARCH_INTERVAL;
    Battlefield* field = CurrentLevel::Battlefield();
    Vector3 position = GetTransform().Position();
    // Without a battlefield there is no arena size, so the limited range is used even if the limit
    // is off.
    CombatUtility::GetTargetsInRange(position, _limitRetargetRange || !field ? _retargetRange : field->ArenaSize, CollisionMask, _candidates);
    std::erase_if(_candidates, [this](IDamageable* candidate) { return !candidate->IsAlive() || (!_canRetargetHitEnemies && HasHit(*candidate)); });
    if (_candidates.empty()) return false;
    IDamageable* nearest =
        *std::ranges::min_element(_candidates, {}, [&](IDamageable* candidate) { return glm::distance(candidate->Position(), position); });
    SetTarget(&nearest->Unit());
    // Comes after SetTarget, so that overrides already see the new target.
    OnRetargeted();
    return true;
}

void GuidedArcProjectile::OnInitialize() {
    _delay = Engine::Random::Range(_guidanceStartDelayMinMax.x, _guidanceStartDelayMinMax.y);
    _currentStrength = _guidanceStrength;
    _currentSpeed = _initialSpeedMultiplier * ProjectileSpeed();
    _hasTurnedOnTarget = false;
    _lastTargetPosition = Target() ? Target()->Position() : GetTransform().Position() + GetTransform().Forward();
}

// Moves before it steers, so a turn only affects the next step. While there is a target, the delay
// runs down first and the speed grows linearly. Without a target, the delay stands still and the
// projectile accelerates straight ahead.
void GuidedArcProjectile::Fly() {
    constexpr float AlignedAngle = 5;
    bool hasTarget = FindTarget();
    MoveForward(_currentSpeed);
    if (hasTarget && _delay > 0) {
        _delay -= StepSeconds();
        _currentSpeed += _initialAcceleration * StepSeconds();
        return;
    }
    if (hasTarget) _lastTargetPosition = Target()->Position();
    // Steering ends once the heading has been within AlignedAngle of the target. From then on the
    // projectile flies straight, even if the target moves away, until OnRetargeted clears the
    // flag.
    if (hasTarget && !_hasTurnedOnTarget) {
        Quaternion rotation = GetTransform().Rotation(), towardsTarget = Engine::LookRotation(_lastTargetPosition - GetTransform().Position());
        _hasTurnedOnTarget = Turning::AngleBetween(rotation, towardsTarget) < AlignedAngle;
        GetTransform().SetRotation(Turning::Limited(rotation, towardsTarget, _currentStrength * StepSeconds()));
    }
    // The exponent makes growth per second independent of the step length. With a heading
    // acceleration of 5, the strength grows tenfold per second and the speed fivefold, up to
    // ProjectileSpeed().
    if (hasTarget) _currentStrength *= std::pow(2 * _headingAcceleration, StepSeconds());
    _currentSpeed = std::min(ProjectileSpeed(), _currentSpeed * std::pow(_headingAcceleration, StepSeconds()));
}

// Random seeds give each projectile a path of its own. The two values are separate so that x and z
// don't swing together.
void GuidedNoiseProjectile::OnInitialize() { _seed = {Engine::Random::Range(0.0f, 1000.0f), Engine::Random::Range(0.0f, 1000.0f)}; }

void GuidedNoiseProjectile::Fly() {
    constexpr float TurnRate = 10;
    if (!FindTarget()) return MoveForward(ProjectileSpeed());
    _noiseTime += StepSeconds() * _noiseSpeed;
    Vector3 position = GetTransform().Position(), targetPosition = Target()->Position();
    // Shrinks the noise near the target, so that the projectile can still reach it. At distance 2
    // of 5 this is 0.4, which reduces a noise size of 3 to 1.2. A start distance of 0 turns the
    // noise off.
    float nearness =
        _distanceToStartShrinkingNoise > 0 ? std::min(glm::distance(position, targetPosition) / _distanceToStartShrinkingNoise, 1.0f) : 0;
    Vector3 noise(glm::perlin(Engine::Vector2(_seed.x, _noiseTime)), 0, glm::perlin(Engine::Vector2(_seed.y, _noiseTime)));
    Vector3 offset = targetPosition + noise * (nearness * _noiseMaxSize) - position;
    float distance = glm::length(offset);
    // At the goal there is no direction to look in, and the division below would fail.
    if (distance < 1e-5f) return;
    GetTransform().SetRotation(glm::slerp(GetTransform().Rotation(), Engine::LookRotation(offset), std::min(StepSeconds() * TurnRate, 1.0f)));
    // Moves along the offset and not along the rotation, which only follows gradually. The minimum
    // prevents flying past the goal.
    GetTransform().SetPosition(position + offset / distance * std::min(distance, ProjectileSpeed() * StepSeconds()));
}

void BallisticProjectile::OnInitialize() {
    constexpr float Blind = 5;
    // Stored only once, because Fly changes the scale.
    if (!_baseScale) _baseScale = GetTransform().LocalScale();
    _start = GetTransform().Position();
    IUnit* target = Target();
    _landingPoint = target ? target->GetRandomTargetPosition(_start) : _start + GetTransform().Forward() * Blind;
    // Keeps the chosen point relative to the target, so that the arc follows a moving target
    // without choosing a new point.
    _aimOffset = target ? _landingPoint - target->Position() : Vector3(0, 0, 0);
    _end = _landingPoint;
    _lastSeen = _elapsed = 0;
    // The lower limit of the speed prevents a division by 0. A distance of 10 at speed 20 takes
    // 0.5 seconds.
    _flightDuration = std::max(glm::distance(_start, _landingPoint) / std::max(ProjectileSpeed(), 0.01f), _minFlightDuration);
}

void BallisticProjectile::Fly() {
    // The duration is 0 before OnInitialize and after OnDespawned. It is also the divisor below.
    if (_flightDuration <= 0) return;
    _elapsed += StepSeconds();
    float progress = std::clamp(_elapsed / _flightDuration, 0.0f, 1.0f);
    IUnit* target = Target();
    bool hasTarget = target && target->IsAlive();
    if (hasTarget) {
        _end = target->Position() + _aimOffset;
        _lastSeen = progress;
    }
    // If the target has died, the projectile moves back to its first landing point during the rest of the flight.
    Vector3 end = progress > _lastSeen ? glm::mix(_end, _landingPoint, (progress - _lastSeen) / (1 - _lastSeen)) : _end;
    float peakHeight = _scaleHeightWithDistance ? glm::distance(_start, end) * _heightPerDistance : _arcHeight;
    // A parabola that is 0 at both ends and 1 in the middle, for example 0.75 at a quarter of the
    // flight.
    float heightFraction = 4 * progress * (1 - progress);
    Vector3 nextPosition = glm::mix(_start, end, progress) + Vector3(0, peakHeight * heightFraction, 0),
            movement = nextPosition - GetTransform().Position();
    // Tiny movements give no reliable direction, so the last rotation stays.
    if (glm::length(movement) > 0.01f) GetTransform().SetRotation(Engine::LookRotation(movement));
    GetTransform().SetPosition(nextPosition);
    GetTransform().SetLocalScale(*_baseScale * (1 + (peakHeight > 0 ? heightFraction : 0) * _perspectiveScaleAtPeak));
    if (progress < 1) return;
    // Only a target that is still alive on landing takes this damage. The projectile ends in
    // either case.
    if (hasTarget && CombatUtility::IsWeaponTarget(target)) DamageTarget(*target);
    DestroyProjectile(true);
}

void BallisticProjectile::OnDespawned() {
    if (_baseScale) GetTransform().SetLocalScale(*_baseScale);
    // Makes Fly do nothing until OnInitialize sets a new duration.
    _flightDuration = 0;
    AProjectile::OnDespawned();
}

void AreaEffectCarrierProjectile::OnSpawned() {
    AProjectile::OnSpawned();
    _isStopped = _hasWarned = false;
    _sizeMultiplier = 1;
    _stretch = {0, 0, 0};
    if (_baseScale) GetTransform().SetLocalScale(*_baseScale);
}

void AreaEffectCarrierProjectile::OnInitialize() {
    ApplyScale();
    AttachAreaEffects();
}

void AreaEffectCarrierProjectile::AttachAreaEffects() {
    auto* config = Weapon() ? Engine::As<IAreaEffectCarrierConfig>(Weapon()->BaseConfig()) : nullptr;
    if (!config) {
        return Debug::LogError(
            fmt::format("[{}] Carrier projectile is used by a weapon whose config does not implement IAreaEffectCarrierConfig - it will do nothing.",
                        Name()),
            this);
    }
    // Only logs. The loop below then has nothing to attach.
    if (config->CarriedAreaEffects().empty()) {
        Debug::LogError(fmt::format("[{}] Carrier projectile has no area effects authored on the weapon config - it will do nothing.", Name()), this);
    }
    for (const CarriedAreaEffect& carried : config->CarriedAreaEffects()) AttachAreaEffect(carried, *this);
}

void AreaEffectCarrierProjectile::ApplyProjectileSize(float size) {
    // A size of 0 or less counts as 1, so the carrier can't vanish or be mirrored.
    _sizeMultiplier = size > 0 ? size : 1;
    ApplyScale();
}

// Calculates from the stored base scale, so repeated calls don't add up. The stretch is added
// after the multiplication: base 1, size 2 and stretch 0.5 give 2.5.
void AreaEffectCarrierProjectile::ApplyScale() {
    if (!_baseScale) _baseScale = GetTransform().LocalScale();
    GetTransform().SetLocalScale(*_baseScale * _sizeMultiplier + _stretch);
}

// Returning false keeps the projectile alive, and _isStopped ends its movement in Fly.
bool AreaEffectCarrierProjectile::EndsAtMaxDistance() {
    if (!_stopAtMaxDistance) return true;
    MaxDistance = 0;
    _isStopped = true;
    return false;
}

void AreaEffectCarrierProjectile::Fly() {
    // The exchange limits this check to the first step after a spawn, so the error isn't logged at
    // every step.
    if (!std::exchange(_hasWarned, true) && MaxLifetime <= 0 && (_stopAtMaxDistance || ProjectileSpeed() <= 0)) {
        Debug::LogError(
            fmt::format(
                "[{}] Carrier projectile stays in place but has no max lifetime - it will never despawn. Set MaxProjectileLifetime on the weapon.",
                Name()),
            this);
    }
    if (!_isStopped && ProjectileSpeed() > 0) MoveForward(ProjectileSpeed());
    if (_stretchSpeed == Vector3(0, 0, 0)) return;
    // Stretching goes on after the carrier has stopped. An axis with a maximum of 0 or less isn't
    // stretched. Speed 2 and maximum 3 take 1.5 seconds.
    for (int axis = 0; axis < 3; ++axis)
        _stretch[axis] = _maxStretch[axis] <= 0 ? 0 : std::min(_stretch[axis] + _stretchSpeed[axis] * StepSeconds(), _maxStretch[axis]);
    ApplyScale();
}

// Guided kinds call this instead of naming their base, so shared fields are listed once. The
// template's body is here, so only code in this .cpp can use it.
void AGuidedProjectile::DescribeGuided(auto& type) {
    type.template Base<AProjectile>();
    type.template Fields<&AGuidedProjectile::_retargetOnTargetLost, &AGuidedProjectile::_limitRetargetRange, &AGuidedProjectile::_retargetRange,
                         &AGuidedProjectile::_canRetargetHitEnemies>();
}
void ExpandingProjectile::Describe(Engine::TypeBuilder<ExpandingProjectile>& type) {
    // AStraightPathProjectile is left out of the chain, as it has no fields.
    type.Base<AProjectile>();
    type.Fields<&ExpandingProjectile::_expandingSpeed, &ExpandingProjectile::_maxSize>();
}
void LineProjectile::Describe(Engine::TypeBuilder<LineProjectile>& type) {
    using P = LineProjectile;
    type.Base<AProjectile>();
    type.Fields<&P::_modifyScaleX, &P::_modifyScaleY, &P::_modifyScaleZ, &P::_modifySizeX, &P::_modifySizeY, &P::_modifySizeZ,
                &P::_customModifyTransform, &P::_projectileBaseDimensions>();
}
void GuidedArcProjectile::Describe(Engine::TypeBuilder<GuidedArcProjectile>& type) {
    using P = GuidedArcProjectile;
    DescribeGuided(type);
    type.Fields<&P::_initialSpeedMultiplier, &P::_initialAcceleration, &P::_headingAcceleration, &P::_guidanceStartDelayMinMax,
                &P::_guidanceStrength>();
}
void GuidedNoiseProjectile::Describe(Engine::TypeBuilder<GuidedNoiseProjectile>& type) {
    using P = GuidedNoiseProjectile;
    DescribeGuided(type);
    type.Fields<&P::_distanceToStartShrinkingNoise, &P::_noiseMaxSize, &P::_noiseSpeed>();
}
void BallisticProjectile::Describe(Engine::TypeBuilder<BallisticProjectile>& type) {
    using P = BallisticProjectile;
    type.Base<AProjectile>();
    type.Fields<&P::_scaleHeightWithDistance, &P::_arcHeight, &P::_heightPerDistance, &P::_minFlightDuration, &P::_perspectiveScaleAtPeak>();
}
void AreaEffectCarrierProjectile::Describe(Engine::TypeBuilder<AreaEffectCarrierProjectile>& type) {
    type.Base<AProjectile>();
    type.Fields<&AreaEffectCarrierProjectile::_stopAtMaxDistance, &AreaEffectCarrierProjectile::_stretchSpeed,
                &AreaEffectCarrierProjectile::_maxStretch>();
}
void ProjectileShadow::Describe(Engine::TypeBuilder<ProjectileShadow>& type) {
    type.Fields<&ProjectileShadow::_shadow, &ProjectileShadow::_groundY>();
}
// These two kinds add no fields and have no Describe of their own.
static const Engine::Described<SimpleProjectile, SplashDamageProjectile> described;

}  // namespace Entities::Level
