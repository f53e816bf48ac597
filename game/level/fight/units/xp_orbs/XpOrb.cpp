/*
 * Moves an experience orb through its life: it bursts out of a spawn point, bobs at its resting
 * place, and flies to a target once collected. The first two stages and the charge-up before the
 * flight are tweens, while the flight itself is calculated step by step in TickCollecting. Each
 * new stage stops the tweens of the one before, as two of them would fight over the same
 * transform. The resting place is shared by the burst, the merge animation and the shadow, which
 * takes its ground height from it.
 */
#include "game/level/fight/units/xp_orbs/XpOrb.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/world/Lines.h"
#include "engine/math/Random.h"
#include "engine/objects/StageObject.h"
#include "engine/tween/Animate.h"
#include "engine/tween/Sequence.h"
#include "engine/types/Type.h"
#include "framework/core/sound/ISoundManager.h"

namespace Entities::Level {

using Engine::Ease;
using Engine::Random;
using Engine::Vector3;

namespace {

// Serves as the smallest distance that still gives a usable direction, and as the shortest
// duration for several of the tweens.
constexpr float ShortestHop = 0.01f;
constexpr float Tau = 2 * glm::pi<float>();

Vector3 RandomHorizontalDirection() {
    float angle = Random::Range(0.0f, Tau);
    return {std::cos(angle), 0, std::sin(angle)};
}

Vector3 TurnedAboutY(const Vector3& offset, float degrees) { return glm::angleAxis(glm::radians(degrees), Vector3(0, 1, 0)) * offset; }

}  // namespace

// Must run before the first Tick and while the shadow still has its original look, since later
// changes are all calculated from these values.
void GroundShadow::Initialize(Engine::Transform& owner) {
    if (!_renderer) return;
    Engine::Transform& shadow = _renderer->GetTransform();
    _owner = &owner;
    _offset = shadow.Position() - owner.Position();
    _baseRotation = shadow.LocalRotation();
    _baseScale = shadow.LocalScale();
    _baseAlpha = _renderer->GetColor().a;
}

void GroundShadow::Tick(const Vector3& ownerPosition, float groundY) {
    if (!_renderer) return;
    // Is 1 on the ground and 0 at the height range or above. At height 0.5 with a range of 2 it is
    // 0.75, and a minimum scale of 0.6 then gives 0.6 + 0.75 * 0.4 = 0.9 of the base size.
    float nearness = 1 - std::clamp(std::max(ownerPosition.y - groundY, 0.0f) / _heightRange, 0.0f, 1.0f);
    Engine::Transform& shadow = _renderer->GetTransform();
    shadow.SetPosition({ownerPosition.x + _offset.x, groundY + _offset.y, ownerPosition.z + _offset.z});
    shadow.SetRotation(_baseRotation);
    Vector3 ownerScale = _owner ? _owner->LossyScale() : Vector3(1);
    // The scale is divided by that of the owner, so that the shadow keeps its own size. An axis of
    // 0 is replaced by 1 to avoid a division by zero.
    for (int axis = 0; axis < 3; ++axis) ownerScale[axis] = ownerScale[axis] == 0 ? 1 : ownerScale[axis];
    shadow.SetLocalScale(_baseScale * (_minScale + nearness * (1 - _minScale)) / ownerScale);
    _renderer->SetColor(_renderer->GetColor().WithAlpha(Opacity * _baseAlpha * (_minAlpha + nearness * (1 - _minAlpha))));
}

Engine::Transform& XpOrb::Visual() const { return _visual ? *_visual : GetTransform(); }
void XpOrb::OnCreate() { _shadow.Initialize(GetTransform()); }
// Uses the height of the resting place, not of the orb, so that the shadow stays on the ground
// during hops and flight.
void XpOrb::OnLateFrame() { _shadow.Tick(GetTransform().Position(), _restPosition.y); }

void XpOrb::OnDisable() {
    StopAnimations();
    SetTrail(false);
}

void XpOrb::SetTrail(bool emits) {
    if (!_trailRenderer) return;
    // Clearing first prevents a streak from the place where the orb was last used to the new one.
    _trailRenderer->Clear();
    _trailRenderer->IsEmitting = emits;
}

void XpOrb::StopAnimations() {
    if (_animation) _animation->Kill();
    Engine::Tweens::KillTarget(&GetTransform());
    Engine::Tweens::KillTarget(&Visual());
}

void XpOrb::Play(Engine::Sequence& sequence) {
    // The target lets StopAnimations find the sequence by the transform.
    sequence.SetTarget(&GetTransform());
    _animation = &sequence;
}

// A range of 1 to 3 with burst 0.5 gives 2, and a randomness of 0.1 spreads that over 1.8 to 2.2.
// The spread is applied after the blend, so results can lie slightly outside the range. Each call
// draws anew.
float XpOrb::GetBurstValue(const Range& range, float burst) const {
    float value = range.x + (range.y - range.x) * std::clamp(burst, 0.0f, 1.0f);
    return _spawnRandomness > 0 ? value * (1 + Random::Range(-_spawnRandomness, _spawnRandomness)) : value;
}

Vector3 XpOrb::TargetScale() const {
    if (!_scaleByXpValue) return Vector3(_fixedScale * _scaleMultiplier);
    float lowest = _xpValueRange.x, highest = std::max(lowest, _xpValueRange.y), value = static_cast<float>(_xpValue);
    // With values from 1 to 11, an orb worth 6 lies at 0.5, halfway between the two scales. If
    // both ends are equal there is nothing to divide by, so values below get the smallest scale
    // and the others the largest.
    float fraction = lowest < highest ? std::clamp((value - lowest) / (highest - lowest), 0.0f, 1.0f) : value < highest ? 0 : 1;
    return Vector3(_scaleMultiplier * (_scaleRange.x + fraction * (_scaleRange.y - _scaleRange.x)));
}

// The caller must first place the orb where it should come to rest: that position is read here
// before the orb is moved to the spawn point. Old tweens are stopped before the move, and the
// visual starts at scale 0, so that the burst can grow it.
void XpOrb::Initialize(int xpValue, const Vector3& spawnFrom, float burstStrength, float startDelay, float scaleMultiplier, float ejectMultiplier) {
    _speed = _countdown = _flightTime = 0;
    _isFinalApproach = _isCollecting = false;
    _initialDistance.reset();
    _xpValue = xpValue;
    _scaleMultiplier = scaleMultiplier;
    _ejectMultiplier = ejectMultiplier;
    _restPosition = GetTransform().Position();
    StopAnimations();
    GetTransform().SetPosition(spawnFrom);
    Visual().SetLocalRotation({1, 0, 0, 0});
    Visual().SetLocalScale(Vector3(0));
    SetTrail(false);
    PlaySpawnBurst(spawnFrom, std::clamp(burstStrength, 0.0f, 1.0f), std::max(startDelay, 0.0f));
}

void XpOrb::PlaySpawnBurst(const Vector3& from, float burst, float delay) {
    // Only the horizontal part counts, and an orb that spawns right above its resting place gets a
    // random direction instead of a division by almost zero.
    Vector3 offset = (_restPosition - from) * Vector3(1, 0, 1);
    float distance = glm::length(offset);
    Vector3 direction = distance < ShortestHop ? RandomHorizontalDirection() : offset / distance;
    float height = GetBurstValue(_spawnHopHeightRange, burst);
    float duration = std::max(GetBurstValue(_spawnHopDurationRange, burst), ShortestHop);
    float ejectDistance = GetBurstValue(_spawnEjectRange, burst) * _ejectMultiplier;
    float overshoot = _useSpawnOvershoot ? GetBurstValue(_spawnOvershootRange, burst) : 0;
    // A burst of 0 leaves the squash as it is, and a burst of 1 multiplies it by the full burst
    // scale.
    Vector3 squash = _landSquash * TargetScale() * (1 + burst * (_landSquashBurstScale - 1));
    bool bouncesAgain = _extraBounceChance > 0 && Random::Value() < _extraBounceChance;
    Vector3 landing = _restPosition + direction * ejectDistance;
    // Stored before the hop begins, so that a merge in mid-air already pulls the orb to the
    // landing place.
    _restPosition = landing;

    Engine::Transform& transform = GetTransform();
    Engine::Transform& visual = Visual();
    Engine::Sequence& sequence = Engine::NewSequence();
    if (delay > 0) sequence.AppendInterval(delay);
    // The hop goes past the landing place by the overshoot, and the move below brings it back.
    // Without an overshoot it ends there directly.
    sequence.Append(
        Engine::Jump(transform, landing + direction * overshoot, height, 1, duration).SetEase(bouncesAgain ? Ease::Linear : Ease::OutSine));
    sequence.Join(Engine::Scale(visual, TargetScale(), duration).SetEase(Ease::OutBack));
    auto createSquash = [&](const Vector3& strength, float seconds) -> Engine::Tween& {
        return Engine::PunchScale(visual, strength, std::max(seconds, ShortestHop), 1, 0.6f);
    };
    if (overshoot > 0) {
        sequence.Append(
            Engine::Move(transform, landing, std::max(GetBurstValue(_spawnSettleDurationRange, burst), ShortestHop)).SetEase(Ease::OutQuad));
        // The squash waits for the second hop if there is one, so that the orb isn't squashed
        // twice at the first landing.
        if (!bouncesAgain) sequence.Join(createSquash(squash, _landSquashDuration));
    } else if (!bouncesAgain) {
        sequence.Append(createSquash(squash, _landSquashDuration));
    }
    if (bouncesAgain) {
        if (_extraBounceSpreadAngle > 0) direction = TurnedAboutY(direction, Random::Range(-_extraBounceSpreadAngle, _extraBounceSpreadAngle));
        // The second hop is a fraction of the first: a distance of 2 plus 1 of ejection, with
        // factors 0.5 and 0.8, gives 3 * 0.5 * 0.8 = 1.2. The resting place moves along with it.
        _restPosition = landing + direction * ((distance + ejectDistance) * _extraBounceDurationFactor * _extraBounceDistanceFactor);
        float bounce = std::max(_extraBounceDurationFactor * duration, ShortestHop);
        sequence.Append(Engine::Jump(transform, _restPosition, _extraBounceHeightFactor * height, 1, bounce).SetEase(Ease::OutSine));
        sequence.Join(createSquash(squash, _landSquashDuration));
        sequence.Append(createSquash(squash * _extraBounceHeightFactor, _landSquashDuration * _extraBounceDurationFactor));
    }
    sequence.OnComplete({this, &XpOrb::StartIdleLoop});
    Play(sequence);
}

// Bobs upwards from the present position, so it must start at the resting place, where both the
// burst and the merge animation end. It repeats back and forth until it is stopped.
void XpOrb::StartIdleLoop() {
    Engine::Transform& transform = GetTransform();
    Engine::Sequence& sequence = Engine::NewSequence();
    sequence.Append(Engine::Move(transform, transform.Position() + Vector3(0, _idleBobHeight, 0), _idleBobDuration).SetEase(Ease::InOutSine));
    sequence.Join(Engine::Scale(Visual(), TargetScale() * (1 + _idlePulseAmount), _idleBobDuration).SetEase(Ease::InOutSine));
    sequence.SetLoops(-1, Engine::Loop::Yoyo);
    Play(sequence);
}

void XpOrb::MergeXp(int xpValue) {
    _xpValue += xpValue;
    // During collection only the value grows, because the animation would stop the charge-up and
    // pull the orb back to its resting place.
    if (!_isCollecting) PlayMergePunch();
}

void XpOrb::PlayMergePunch() {
    StopAnimations();
    Engine::Sequence& sequence = Engine::NewSequence();
    // Returns to the resting place first, since the orb may be anywhere in its bob or hop.
    // Otherwise the next idle loop would start too high, and the orb would climb with each merge.
    sequence.Append(Engine::Move(GetTransform(), _restPosition, _mergePunchDuration / 2).SetEase(Ease::InQuad));
    sequence.Join(Engine::Scale(Visual(), TargetScale(), _mergePunchDuration / 2).SetEase(Ease::OutBack));
    sequence.Append(Engine::PunchScale(Visual(), _mergePunch * TargetScale(), _mergePunchDuration, 1, 0.6f));
    sequence.OnComplete({this, &XpOrb::StartIdleLoop});
    Play(sequence);
}

void XpOrb::StartCollecting(float startDelay, float initialSpeed, const Vector3& target) {
    // Further calls are ignored, so that an orb in flight doesn't lose its speed and start again.
    if (std::exchange(_isCollecting, true)) return;
    _speed = initialSpeed;
    _flightTime = 0;
    _isFinalApproach = false;
    _initialDistance.reset();
    _linePosition = GetTransform().Position();
    StopAnimations();
    // Matches the length of the delay and the charge move: a delay of 0.1 and a charge of 0.3 give
    // 0.4. So that tween has finished with the position when the flight takes it over.
    _countdown = std::max(_chargeDuration, 0.0f) + startDelay;
    PlayChargeUp(startDelay, target);
    if (_countdown <= 0) BeginFlight();
}

// Pulls the orb back, away from the target, before it is launched. Without a charge duration only
// the punch in scale is played.
void XpOrb::PlayChargeUp(float delay, const Vector3& target) {
    Engine::Sequence& sequence = Engine::NewSequence();
    if (delay > 0) sequence.AppendInterval(delay);
    if (_chargeDuration <= 0) {
        sequence.Append(Engine::PunchScale(Visual(), _launchPunch * TargetScale(), _launchPopDuration, 1, 0.5f));
        return Play(sequence);
    }
    Vector3 fromTarget = _linePosition - target;
    float distance = glm::length(fromTarget);
    fromTarget = distance < ShortestHop ? RandomHorizontalDirection() : fromTarget / distance;
    sequence.Append(Engine::Move(GetTransform(), _linePosition + fromTarget * _chargeDistance, _chargeDuration).SetEase(Ease::OutQuad));
    sequence.Join(Engine::Scale(Visual(), TargetScale() * _chargeScale, _chargeDuration).SetEase(Ease::OutQuad));
    // Runs into the flight, which is fine because it changes only the scale and the flight only
    // the position.
    sequence.Append(Engine::Scale(Visual(), TargetScale(), _launchPopDuration).SetEase(Ease::OutBack));
    Play(sequence);
}

void XpOrb::BeginFlight() {
    // Read again, because the charge-up has moved the orb since StartCollecting.
    _linePosition = GetTransform().Position();
    SetTrail(true);
}

// Returns true when the orb arrives. The caller must then stop calling it, as the orb still counts
// as collecting and would arrive again.
bool XpOrb::TickCollecting(const Vector3& target, float deltaTime, const XpOrbFlightParams& flight) {
    if (!_isCollecting) return false;
    if (_countdown > 0) {
        _countdown -= deltaTime;
        if (_countdown <= 0) BeginFlight();
        return false;
    }
    Vector3 offset = target - _linePosition;
    float distance = glm::length(offset);
    // Measured in the first step of the flight, because the target may have moved during the
    // countdown. The side of the curve is fixed here too, so that it can't flip on the way.
    if (!_initialDistance) {
        _initialDistance = distance;
        _curveSide = _linePosition.x < target.x ? 1.0f : -1.0f;
    }
    _flightTime += deltaTime;
    // Once begun, the final approach lasts until arrival, even if the target moves away again.
    _isFinalApproach = _isFinalApproach || distance <= flight.FinalApproachDistance;
    float acceleration = _isFinalApproach ? flight.FinalApproachAcceleration : flight.Acceleration;
    _speed = std::min(_speed + acceleration * deltaTime, _isFinalApproach ? flight.FinalApproachMaxSpeed : flight.MaxSpeed);
    float step = _speed * deltaTime;
    // Also arrives when the next step would go past the target: at speed 20 and a time step of
    // 0.05, a distance of 0.8 is within the step of 1. The time limit ends a chase after a target
    // that keeps moving, and a limit of 0 turns this off.
    if (distance <= std::max(flight.ReachDistance, step) || (flight.MaxFlightDuration > 0 && _flightTime >= flight.MaxFlightDuration)) {
        _linePosition = target;
        GetTransform().SetPosition(target);
        if (_trailRenderer) _trailRenderer->IsEmitting = false;
        Orvo::Audio::ISoundManager::Play(_collectSound);
        return true;
    }
    // The straight path is kept apart from the visible position. If the curve were added to it,
    // the offset would pile up with each step.
    _linePosition += offset * (step / distance);
    GetTransform().SetPosition(_linePosition + CurveOffset(offset, distance));
    return false;
}

// Returns the sideways offset from the straight line. It is greatest in the middle and 0 at both ends.
Vector3 XpOrb::CurveOffset(const Vector3& offset, float distance) const {
    float initialDistance = _initialDistance.value_or(0);
    if (_flightCurveAmount <= 0 || initialDistance <= 1e-4f) return Vector3(0);
    float horizontalDistance = std::sqrt(offset.x * offset.x + offset.z * offset.z);
    // Turns the horizontal direction by a quarter turn. For a target almost straight above or
    // below there is no such direction, so the x axis is used.
    Vector3 side = horizontalDistance < ShortestHop ? Vector3(1, 0, 0) : Vector3(offset.z, 0, -offset.x) / horizontalDistance;
    // From a first distance of 10, a distance of 5 gives sin(pi / 2) = 1, the full amount, while
    // 10 and 0 give 0. If the target moves further away than at the start, the clamp keeps the
    // offset at 0.
    return side * (_flightCurveAmount * std::sin(glm::pi<float>() * (1 - std::clamp(distance / initialDistance, 0.0f, 1.0f))) * _curveSide);
}

void XpOrbFlightParams::Describe(Engine::TypeBuilder<XpOrbFlightParams>& type) {
    using Self = XpOrbFlightParams;
    type.Fields<&Self::Acceleration, &Self::MaxSpeed, &Self::ReachDistance, &Self::FinalApproachDistance, &Self::FinalApproachAcceleration,
                &Self::FinalApproachMaxSpeed, &Self::MaxFlightDuration>();
}

void GroundShadow::Describe(Engine::TypeBuilder<GroundShadow>& type) {
    using Self = GroundShadow;
    type.Fields<&Self::_renderer, &Self::_heightRange, &Self::Opacity>();
    // Within these limits the blend in Tick never makes the shadow larger or stronger than its
    // base values, apart from Opacity.
    type.Field<&Self::_minScale>().Between(0, 1);
    type.Field<&Self::_minAlpha>().Between(0, 1);
}

void XpOrb::Describe(Engine::TypeBuilder<XpOrb>& type) {
    type.Fields<&XpOrb::_visual, &XpOrb::_trailRenderer, &XpOrb::_shadow, &XpOrb::_scaleByXpValue, &XpOrb::_fixedScale, &XpOrb::_xpValueRange,
                &XpOrb::_scaleRange, &XpOrb::_spawnHopHeightRange, &XpOrb::_spawnHopDurationRange, &XpOrb::_spawnRandomness, &XpOrb::_spawnEjectRange,
                &XpOrb::_useSpawnOvershoot, &XpOrb::_spawnOvershootRange, &XpOrb::_spawnSettleDurationRange, &XpOrb::_extraBounceChance,
                &XpOrb::_extraBounceHeightFactor, &XpOrb::_extraBounceDurationFactor, &XpOrb::_extraBounceDistanceFactor,
                &XpOrb::_extraBounceSpreadAngle, &XpOrb::_landSquash, &XpOrb::_landSquashBurstScale, &XpOrb::_landSquashDuration,
                &XpOrb::_idleBobHeight, &XpOrb::_idleBobDuration, &XpOrb::_idlePulseAmount, &XpOrb::_chargeDuration, &XpOrb::_chargeDistance,
                &XpOrb::_chargeScale, &XpOrb::_launchPopDuration, &XpOrb::_launchPunch, &XpOrb::_flightCurveAmount, &XpOrb::_mergePunch,
                &XpOrb::_mergePunchDuration>();
    type.Field<&XpOrb::_collectSound>().Names("sound");
}

}  // namespace Entities::Level
