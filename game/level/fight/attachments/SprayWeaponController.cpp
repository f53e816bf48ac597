/*
 * Runs a cone-shaped spray in a loop: wait for the cooldown and the aim, spray for the set
 * duration, then start the cooldown again. During a spray, each frame picks a direction by weapon
 * type, turns the weapon and deals damage at fixed intervals to the units inside the cone. The
 * visual component plays the matching particles and switches its own object off once they are
 * gone. Range and cone angle are read again while spraying, so changed stats take effect.
 */
#include "game/level/fight/attachments/SprayWeaponController.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Angles.h"
#include "engine/physics/Physics.h"
#include "engine/types/Type.h"
#include "game/level/fight/attachments/Turning.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

using Engine::Quaternion;
using Engine::Vector3;

// The object has to be activated first, since OnFrame deactivates it after each spray. Systems
// that still play are not restarted.
void SprayWeaponVisualController::Play() {
    GetObject().SetActive(true);
    for (const auto& particles : _particleSystems) {
        if (particles && !particles->IsPlaying()) particles->Play();
    }
}
// Leaves the object active, so that particles already in the air can finish. OnFrame deactivates
// it afterwards.
void SprayWeaponVisualController::Stop() {
    for (const auto& particles : _particleSystems) {
        if (particles) particles->Stop();
    }
}
void SprayWeaponVisualController::OnFrame() {
    if (std::ranges::none_of(_particleSystems, [](const auto& particles) { return particles && particles->IsAlive(); })) GetObject().SetActive(false);
}
void SprayWeaponVisualController::UpdateSprayRange(float coneAngle, float range) {
    for (const auto& particles : _particleSystems) {
        // The weapon gives the full opening angle, while the particle system takes the angle from
        // the axis: 40 becomes 20.
        if (particles) particles->ConeAngle = coneAngle / 2;
    }
    // Prevents a division by zero. Otherwise the scale is the ratio of the ranges, so a range of 6
    // with particles made for 4 gives 1.5.
    if (_particleSystems.empty() || _rangeAtUnitScale <= 0) return;
    (_parentTransform ? *_parentTransform : GetTransform()).SetLocalScale(Vector3(range / _rangeAtUnitScale));
}

// The base class goes first, because it sets up the range that is read at the end.
void SprayWeaponController::OnInitialize(SprayWeaponConfig& config) {
    TargetingWeapon::OnInitialize(config);
    StartStats(config);
    _damageInterval = config.DamageFrequency;
    // The base modifiers serve only as a fallback for a config without runtime modifiers.
    _hitModifiers.Initialize(config.RuntimeHitModifiers().empty() ? config.BaseHitModifiers() : config.RuntimeHitModifiers(), OwnerFilter(), *this);
    if (!_sprayVisualController) _sprayVisualController = GetObject().GetComponentInChildren<SprayWeaponVisualController>(true);
    if (!_sprayVisualController) return;
    _sprayVisualController->Stop();
    _sprayVisualController->UpdateSprayRange(config.ConeAngle, CalculateRealRange(CurrentRelativeRange()));
}

// The loop may be stopped in the middle of a spray and then doesn't reach the Stop at the end of
// Spray, so the particles are stopped here too.
void SprayWeaponController::DisableBehaviour() {
    TargetingWeapon::DisableBehaviour();
    if (_sprayVisualController) _sprayVisualController->Stop();
}

// The base class disables the behaviour through the virtual method, which also stops the
// particles. The modifiers are cleared only after that.
void SprayWeaponController::Terminate() {
    TargetingWeapon::Terminate();
    _hitModifiers.Clear();
}

// Progress 0 means ready, so the first attack needs no cooldown. Progress is set to 1 only after
// the spray, so its duration isn't part of the cooldown.
Engine::Task<> SprayWeaponController::ShootingRoutine() {
    SetCooldownProgress(0);
    while (true) {
        co_await WaitForCooldownAndAim();
        co_await Spray();
        ActionCompleted().Dispatch(*this);
        SetCooldownProgress(1);
        OnCooldownStarted();
        co_await NextFrame();
    }
}

// Turns towards the target while the cooldown still runs, so a tower can be aimed by the time it
// ends. Weapons without a tower or resolver count as aimed and wait for the cooldown alone.
Engine::Task<> SprayWeaponController::WaitForCooldownAndAim() {
    bool picksItsMoment = ParentTower() && _targetResolver;
    for (;;) {
        IUnit* target = picksItsMoment ? FindTarget() : nullptr;
        // A tower that finds no enemy is not aimed and keeps waiting, even with the cooldown over.
        bool isAimed = target ? TurnTowards(*target) : !picksItsMoment;
        if (CooldownProgress() <= 0 && isAimed) co_return;
        ChangeCooldown(FrameSeconds());
        ShowCooldown();
        co_await NextFrame();
    }
}

// Turns by one step for this frame and returns whether the rest is below 5 degrees. A weapon
// without a turning part is ready at once.
bool SprayWeaponController::TurnTowards(const IUnit& target) {
    constexpr float CloseEnough = 5;
    if (!_rotationTransform) return true;
    Face(RotateTowards(_rotationTransform->Rotation(), target));
    return Turning::AngleBetween(_rotationTransform->Rotation(), RotationTo(target)) < CloseEnough;
}

IUnit* SprayWeaponController::FindTarget() {
    if (ParentTower()) return FindInRange(_targetResolver.get());
    return _targetResolver && Run() ? Run()->GetTargetByFilter(*this, *_targetResolver, nullptr) : nullptr;
}

Quaternion SprayWeaponController::RotationTo(const IUnit& target) const {
    return Engine::LookRotation(target.GetFrontPosition() - GetTransform().Position());
}

Quaternion SprayWeaponController::RotateTowards(const Quaternion& rotation, const IUnit& target) const {
    float duration = Config().RotationDurationPer180Degrees;
    // The largest turn in this frame. With 2 seconds per 180 degrees and a frame of 0.02 seconds
    // it is 1.8 degrees. A duration of 0 allows 360, which is more than any turn needs.
    float maxAngle = duration > 0 ? 180 / duration * FrameSeconds() : 360;
    return Turning::Limited(rotation, RotationTo(target), maxAngle);
}

void SprayWeaponController::Face(const Quaternion& rotation) {
    if (_rotationTransform) _rotationTransform->SetRotation(rotation);
}

Engine::Task<> SprayWeaponController::Spray() {
    const SprayWeaponConfig& config = Config();
    bool isSweeping = config.WeaponType == SprayWeaponType::Sweeping;
    IUnit* target = isSweeping ? nullptr : FindTarget();
    // The spray starts exactly at the target, without the turning limit. Sweeping weapons ignore
    // the target and swing about the rotation of this object.
    Quaternion rotation = target ? RotationTo(*target) : GetTransform().Rotation();
    Face(rotation);
    if (_sprayVisualController) {
        _sprayVisualController->UpdateSprayRange(ConeAngle(), CalculateRealRange(CurrentRelativeRange()));
        _sprayVisualController->Play();
    }
    float duration = Duration(), sinceDamage = 0;
    for (float elapsed = 0; elapsed < duration;) {
        float delta = FrameSeconds();
        elapsed += delta;
        sinceDamage += delta;
        if (isSweeping) {
            rotation = GetSweepRotation(elapsed / duration);
        } else if (IUnit* followed = config.WeaponType == SprayWeaponType::Tracking ? FindTarget() : nullptr) {
            rotation = RotateTowards(rotation, *followed);
        }
        Face(rotation);
        // Without an interval, damage is dealt once per frame.
        if (_damageInterval <= 0) DamageTargets(rotation * Vector3(0, 0, 1));
        // Catches up on long frames and carries the rest over: at an interval of 0.2, a frame of
        // 0.5 seconds deals damage twice and leaves 0.1. The first damage therefore comes after
        // one full interval.
        for (; _damageInterval > 0 && sinceDamage >= _damageInterval; sinceDamage -= _damageInterval) DamageTargets(rotation * Vector3(0, 0, 1));
        co_await NextFrame();
    }
    if (_sprayVisualController) _sprayVisualController->Stop();
}

Quaternion SprayWeaponController::GetSweepRotation(float progress) const {
    return GetTransform().Rotation() *
           Engine::FromEuler({0, Turning::SweepAngle(Config().SweepingAngleRange, SweepCount().CurrentValue(), progress), 0});
}

// Collects the units first and hits them afterwards. A unit with several colliders is entered
// once, so it takes damage once per call.
void SprayWeaponController::DamageTargets(const Vector3& direction) {
    Vector3 origin = (_fireOrigin ? *_fireOrigin : GetTransform()).Position();
    float range = CalculateRealRange(CurrentRelativeRange()) * Expand;
    _targets.clear();
    for (Engine::Collider* collider : CombatUtility::OverlapSphere(origin, range, TargetMask(), Engine::TriggerQuery::UseGlobal)) {
        IDamageable* target = CombatUtility::TryGetWeaponTargetFromCollider(*collider);
        IUnit* unit = target && target->IsAlive() ? &target->Unit() : nullptr;
        if (!unit || unit == OwnerUnit() || !IsTargetInCone(*unit, origin, direction)) continue;
        if (std::ranges::find(_targets, UnitRef(unit)) == _targets.end()) _targets.emplace_back(unit);
    }
    AttackInfo attack = GetAttackInfo();
    for (std::size_t i = 0; i < _targets.size(); ++i) {
        IUnit* unit = _targets[i].Get();
        // An earlier hit in this loop may have removed the unit.
        if (!unit) continue;
        WeaponHitModifiers::Hit(_hitModifiers.All(), OwnerUnit(), *unit, attack);
        CountAttack();
    }
}

bool SprayWeaponController::IsTargetInCone(const IUnit& unit, const Vector3& origin, const Vector3& direction) const {
    // Hides the class constant of the same name. A cone of 40 degrees hits up to 20 * 1.1025 =
    // 22.05 degrees to each side.
    constexpr float Expand = 1.05f * 1.05f;
    Vector3 offset = unit.GetRandomTargetPosition(origin) - origin;
    // Compares directions on the ground only, so a difference in height doesn't put a unit outside
    // the cone.
    float angle = Turning::Difference(Turning::YawOf(Engine::LookRotation({direction.x, 0, direction.z})),
                                      Turning::YawOf(Engine::LookRotation({offset.x, 0, offset.z})));
    return std::abs(angle) <= ConeAngle() / 2 * Expand;
}

void SprayWeaponVisualController::Describe(Engine::TypeBuilder<SprayWeaponVisualController>& type) {
    type.Fields<&SprayWeaponVisualController::_particleSystems, &SprayWeaponVisualController::_parentTransform,
                &SprayWeaponVisualController::_rangeAtUnitScale>();
}
void SprayWeaponController::Describe(Engine::TypeBuilder<SprayWeaponController>& type) {
    type.Base<AAttachmentController>();
    DescribeRange(type);
    type.Fields<&SprayWeaponController::_fireOrigin, &SprayWeaponController::_rotationTransform, &SprayWeaponController::_sprayVisualController>();
}

}  // namespace Entities::Level
