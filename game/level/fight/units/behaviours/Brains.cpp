/*
 * Moves enemies towards the hero along falling z, in one of two ways. SimpleMoveBrainController
 * steers a rigidbody itself in fixed steps, and enables its weapon when the hero comes within
 * range. BrainController leaves the movement to its modules, whose executable ones it calls in
 * every frame. Both need Initialize before they are enabled, because the run or the enemy set
 * there is used from then on. Each enabling makes a new stop source for its routine, and disabling
 * requests a stop on it.
 */
#include "game/level/fight/units/behaviours/Brains.h"

#include "engine/Log.h"
#include "engine/physics/Rigidbody.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/behaviours/BrainModules.h"

namespace Entities::Level {

using Engine::Vector3;

void ABrainController::Initialize(RunInstance& run) { _run = &run; }

void ATaskBrainController::EnableBehaviour() {
    // Before the first enabling, the source has no stop state and this does nothing. Later it must
    // come before the replacement, since the old token can't be reached through the new source.
    _cancellation.request_stop();
    _cancellation = std::stop_source();
    _isEnabled = true;
    BehaviourRoutine(_cancellation.get_token());
}

void ATaskBrainController::DisableBehaviour() {
    _cancellation.request_stop();
    _isEnabled = false;
}

// Step asks this in every fixed step, so a weapon that is already running isn't enabled again.
bool SimpleMoveBrainController::WeaponCanBeEnabled() const { return _rangedWeapon && !_rangedWeapon->IsBehaviourEnabled(); }
float SimpleMoveBrainController::RelativeRange() const { return _rangedWeapon ? _rangedWeapon->CurrentRelativeRange() : 0; }

Vector3 SimpleMoveBrainController::GetFrontPosition() const {
    IUnit* owner = _rangedWeapon ? _rangedWeapon->OwnerUnit() : nullptr;
    return owner ? owner->GetFrontPosition() : GetTransform().Position();
}

// Returns the z coordinate at which the enemy stops. The front of the enemy must stop at the weapon's range, so the distance between its front and
// its position is added.
float SimpleMoveBrainController::GetFinalPosition() const {
    float toFront = std::abs(GetTransform().Position().z - GetFrontPosition().z);
    // With a relative range of 0.5, an arena of 20, the hero's front at 2, toFront 1 and a buffer
    // of 0.05, the enemy stops at 12.95. Its front is then 9.95 away, just inside the range of 10.
    return RelativeRange() * _run->ArenaSize + _run->Player()->GetFrontPosition().z + toFront - _moveDistanceFromPlayerSafeBuffer;
}

// Fixes the stopping point once, before the routine uses it. A later change of the weapon's range
// or the hero's position has no effect on it until the next enabling. The run must already have a
// player.
void SimpleMoveBrainController::EnableBehaviour() {
    _finalZ = GetFinalPosition();
    ATaskBrainController::EnableBehaviour();
}

void SimpleMoveBrainController::DisableBehaviour() {
    ATaskBrainController::DisableBehaviour();
    if (_rangedWeapon) _rangedWeapon->DisableBehaviour();
}

Engine::Task<> SimpleMoveBrainController::BehaviourRoutine(std::stop_token) {
    for (;;) {
        bool isHeld = _unitController && _unitController->IsHeld();
        // A held enemy skips the whole step, but the loop goes on, so it resumes in the first
        // fixed step after its release.
        if (_run && _run->Player() && _rigidbody && !isHeld) Step();
        co_await Engine::NextFixedStep();
    }
}

void SimpleMoveBrainController::Step() {
    float distance = (GetFrontPosition().z - _run->Player()->GetFrontPosition().z) / _run->ArenaSize;
    Vector3 position = _rigidbody->Position();
    // An enemy with a positive z velocity, such as after a push away from the hero, hasn't arrived
    // even if it is past the line. Otherwise the push would be cancelled at once.
    bool hasArrived = position.z <= _finalZ && _rigidbody->Velocity.z <= 0;
    if (WeaponCanBeEnabled() && (hasArrived || RelativeRange() > distance)) _rangedWeapon->EnableBehaviour();
    if (hasArrived) {
        _rigidbody->Velocity = {0, 0, 0};
        // Corrects the overshoot of the last step, so that the enemy rests exactly on the line.
        return _rigidbody->SetPosition({position.x, position.y, _finalZ});
    }
    float speed = _unitController ? _speed * _unitController->MovementSpeed() : _speed;
    // Limits the change of velocity per step. From rest, with speed 2, acceleration 5 and steps of
    // 0.02 s, the change is 2 long but only 0.1 is allowed, so full speed takes 20 steps. Sideways
    // velocity fades in the same way.
    Vector3 change = Vector3(0, 0, -speed) - _rigidbody->Velocity;
    float length = glm::length(change), maxChange = _acceleration * StepSeconds();
    _rigidbody->Velocity += length > maxChange ? change * (maxChange / length) : change;
}

void SimpleMoveBrainController::SetSpeed(float speed) {
    _speed = speed;
    if (_rigidbody) _rigidbody->Velocity = {0, 0, -speed};
}

Vector3 SimpleMoveBrainController::GetPositionInTime(float seconds) const {
    Vector3 position = GetTransform().Position();
    if (!IsBehaviourEnabled()) return position;
    position += GetTransform().Forward() * (_speed * seconds);
    // Never predicts a point beyond the stop: from z 10 at speed 2 straight towards the hero, 3 s
    // give 4, but a stop at 6 gives 6.
    position.z = std::max(position.z, _finalZ);
    return position;
}

void BrainController::CollectSpawns(std::vector<Offspring>& into) const {
    for (const auto& module : _brainModules) module->CollectSpawns(into);
}

RunInstance* BrainController::Run() const { return _enemy ? _enemy->Run() : nullptr; }

void BrainController::Initialize(EnemyController& enemy) {
    _enemy = &enemy;
    for (const auto& module : _brainModules) module->Brain = this;
}

void BrainController::EnableBehaviour() {
    // Gives modules that are still enabled their OnModuleDisabled before they are enabled again.
    DisableBehaviour();
    for (const auto& module : _brainModules) module->OnModuleEnabled();
    _cancellation = std::stop_source();
    BehaviourRoutine(_cancellation.get_token());
}

void BrainController::DisableBehaviour() {
    // True only for the first request on a source that has a stop state. The modules are therefore
    // not disabled twice, nor before the first enabling.
    if (!_cancellation.request_stop()) return;
    for (const auto& module : _brainModules) module->OnModuleDisabled();
}

Engine::Task<> BrainController::BehaviourRoutine(std::stop_token cancellation) {
    for (;;) {
        for (const auto& module : _brainModules) {
            // Checked again for each module, so if one module's call makes the enemy held, the
            // modules after it are skipped in the same frame.
            auto* acting = _enemy && _enemy->IsHeld() ? nullptr : Engine::As<AExecutableBrainModule>(module.get());
            if (acting && acting->Enabled) Engine::Guarded("A module of a brain", [&] { acting->Execute(cancellation); });
        }
        co_await Engine::NextFrame();
    }
}

Vector3 BrainController::GetPositionInTime(float seconds) const {
    auto* navigation = GetBrainModule<ANavigationBrainModule>();
    // Scales the time instead of the speed, so modules can calculate with their own base speed. At
    // a movement speed of 0.5, a question about 4 s becomes one about 2 s.
    return navigation ? navigation->GetPositionInTime(seconds * _enemy->MovementSpeed()) : GetTransform().Position();
}

// Measures from the enemy's position, not its front, and only along z.
float BrainController::GetAbsoluteDistanceFromTarget() const { return GetTransform().Position().z - Run()->Player()->GetFrontPosition().z; }
float BrainController::GetRelativeDistanceFromTarget() const { return GetAbsoluteDistanceFromTarget() / Run()->ArenaSize; }

void SimpleMoveBrainController::Describe(Engine::TypeBuilder<SimpleMoveBrainController>& type) {
    using Self = SimpleMoveBrainController;
    type.Fields<&Self::_rigidbody, &Self::_rangedWeapon, &Self::_unitController, &Self::_acceleration, &Self::_moveDistanceFromPlayerSafeBuffer>();
    type.Field<&Self::_speed>().Between(0, 50);
}

void UnitNavigationConfig::Describe(Engine::TypeBuilder<UnitNavigationConfig>& type) {
    using Self = UnitNavigationConfig;
    type.Fields<&Self::MoveDistanceFromTarget, &Self::SlowdownZoneOffset, &Self::SlowdownEase, &Self::TargetOffsetRange, &Self::DodgeSmoothCurve>();
}

void BrainController::Describe(Engine::TypeBuilder<BrainController>& type) { type.Field<&BrainController::_brainModules>(); }

}  // namespace Entities::Level
