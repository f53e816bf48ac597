/*
 * Moves enemies towards lower z until they reach a final position in front of the player. Enabling
 * a movement module fixes that position; each call of Behaviour then chooses a velocity, lets an
 * active separation module bend it, and writes it to the rigidbody. Subclasses supply the velocity
 * through GetVelocity and GetSideVelocity, and the walking ones can also predict a future
 * position. The separation module keeps the pushes that CrowdSpacing last gave it and applies them
 * in Steer.
 */
#include "game/level/fight/units/behaviours/MovementModules.h"

#include "engine/Time.h"
#include "engine/math/Random.h"
#include "engine/objects/StageObject.h"
#include "engine/physics/Rigidbody.h"
#include "engine/types/Type.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/behaviours/ActionModules.h"
#include "game/level/fight/units/presentation/SpriteSheetController.h"

namespace Entities::Level {

namespace {

// Never overshoots: from 1 towards 3 by 0.5 gives 1.5, and a target within the distance is
// returned exactly.
template <class T>
T MoveTowards(const T& from, const T& to, float distance) {
    T difference = to - from;
    float length;
    if constexpr (std::is_same_v<T, float>) length = std::abs(difference);
    else length = glm::length(difference);
    return length <= distance || length == 0 ? to : from + difference * (distance / length);
}

}  // namespace

float AMovementBehaviourModuleInstance::ArenaSize() const { return Controller().Run() ? Controller().Run()->ArenaSize : 0; }

// A greater z is farther from the player. The stop is where the enemy's front meets the player's
// front, less the safe buffer, plus the distances for weapon range and settings. The enemy never
// gets a stop behind itself, and without a player it stays where it is.
float AMovementBehaviourModuleInstance::FindFinalZ() const {
    const EnemyController& unit = Controller();
    const EnemyDefinition& definition = unit.Definition();
    const PlayerController* player = unit.Run() ? unit.Run()->Player() : nullptr;
    float currentZ = unit.Position().z;
    if (!player) return currentZ;
    float stop = player->GetFrontPosition().z + std::abs(currentZ - unit.GetFrontPosition().z) - BehaviourModule().SafeBuffer();
    if (definition.StopMovingWhenInRangeToAttack()) {
        float range = std::numeric_limits<float>::max();
        for (const auto& module : unit.Behaviours()) {
            auto* weapon = Engine::As<WeaponBehaviourModuleInstance>(module.get());
            if (auto* ranged = weapon ? weapon->WeaponWithRange() : nullptr) range = std::min(range, ranged->CurrentRelativeRange());
        }
        // The shortest range counts, so that the other ranged weapons reach too. The variance only
        // brings the enemy closer: with an arena of 20, a range of 0.5 and a variance of 0.2, it
        // adds 8 to 10.
        if (range < std::numeric_limits<float>::max()) {
            float stopDistance = ArenaSize() * range;
            stop += stopDistance - Engine::Random::Range(0.0f, stopDistance * std::clamp(definition.StopMovingRangeVariance(), 0.0f, 1.0f));
        }
    }
    stop += ArenaSize() * BehaviourModule().StopRelativeDistanceFromPlayer();
    return std::min(stop, currentZ);
}

// If another module has moved the enemy past its final position, the enemy stays there. Otherwise it would jump back.
void AMovementBehaviourModuleInstance::OnBehaviourEnabled() { _finalZ = std::min(_finalZ ? *_finalZ : FindFinalZ(), Controller().Position().z); }

void AMovementBehaviourModuleInstance::OnBehaviourDisabled() {
    if (auto* sprites = Controller().SpriteSheet()) sprites->SetIdle();
}

Engine::Task<> AMovementBehaviourModuleInstance::Behaviour() {
    EnemyController& unit = Controller();
    if (!unit.Rigidbody()) return {};
    Engine::Rigidbody& body = *unit.Rigidbody();
    Engine::Vector3 position = unit.Position();
    // An enemy that is pushed back from its final position walks there again.
    bool hasArrived = position.z <= _finalZ && body.Velocity.z <= 0;
    // Corrects an overshoot in z only, so a sideways shift by the crowd is kept.
    if (hasArrived && position.z < _finalZ) body.MovePosition({position.x, position.y, *_finalZ});
    auto* separation = unit.Separation();
    if (separation && !separation->IsActive()) separation = nullptr;
    // After arrival, a pushed enemy keeps its side speed, because Steer builds it up gradually
    // from the current value. Without a push it stops at once.
    Engine::Vector3 velocity =
        hasArrived ? Engine::Vector3(separation && separation->IsPushed() ? body.Velocity.x : 0, 0, 0) : GetVelocity(body.Velocity);
    if (separation) velocity = separation->Steer(velocity);
    body.Velocity = velocity;
    if (auto* sprites = unit.SpriteSheet()) sprites->UpdateLocomotion(velocity, unit.MovementSpeed(), StepSeconds());
    return {};
}

void SimpleMovementBehaviourModuleInstance::Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data) {
    AMovementBehaviourModuleInstance::Initialize(controller, module, data);
    const SimpleMovementBehaviourModule& settings = Settings();
    _targetSpeed = settings.Speed;
    if (!settings.UseDynamicSpeed) return;
    // The lower limit keeps the division below from producing extreme speeds. An arena of 20 and a
    // duration of 5 give a speed of 4.
    _targetDuration = std::max(Engine::Random::Range(settings.MinTimeToReachPlayer, settings.MaxTimeToReachPlayer), 0.1f);
    _targetSpeed = ArenaSize() / _targetDuration;
}

// Lets the next enabling measure the distance again, since a new state may begin at another place.
void SimpleMovementBehaviourModuleInstance::OnStateEntered() {
    AMovementBehaviourModuleInstance::OnStateEntered();
    _isLegSpeedKnown = false;
}

void SimpleMovementBehaviourModuleInstance::OnBehaviourEnabled() {
    AMovementBehaviourModuleInstance::OnBehaviourEnabled();
    // The exchange comes last, so the flag is set only if both settings apply. Enabling the module
    // again in the same state then keeps the speed, instead of stretching the shorter remaining
    // way over the full duration. From z 12 to 2 in 5 seconds, the speed is 2.
    if (!Settings().UseDynamicSpeed || !Settings().TimeIsForOwnLeg || std::exchange(_isLegSpeedKnown, true)) return;
    _targetSpeed = (Controller().Position().z - FinalZ()) / _targetDuration;
}

float SimpleMovementBehaviourModuleInstance::CurrentSpeed() const { return _targetSpeed * Controller().MovementSpeed(); }

Engine::Vector3 SimpleMovementBehaviourModuleInstance::GetVelocity(const Engine::Vector3& current) {
    float speed = CurrentSpeed();
    // Changes the whole velocity gradually, so a knockback fades instead of ending abruptly. An
    // acceleration of 10 and a step of 0.02 seconds allow a change of 0.2. The side speed is
    // damped towards 0 as well, unless GetSideVelocity replaces it.
    Engine::Vector3 velocity = MoveTowards(current, Engine::Vector3(0, 0, -speed), Settings().Acceleration * StepSeconds());
    velocity.x = GetSideVelocity(velocity.x, speed);
    return velocity;
}

Engine::Vector3 SimpleMovementBehaviourModuleInstance::GetPositionInTime(float seconds) const {
    Engine::Vector3 position = Controller().Position();
    if (!IsActive()) return position;
    position += Controller().GetTransform().Forward() * (CurrentSpeed() * seconds);
    position.z = std::max(position.z, FinalZ());
    return position;
}

namespace {

// Drops any velocity at once instead of damping it. An active separation module can still push the
// enemy aside afterwards.
class StationaryMovementBehaviourModuleInstance final : public AMovementBehaviourModuleInstance {
protected:
    Engine::Vector3 GetVelocity(const Engine::Vector3&) override { return Engine::Vector3(0); }
};

class ZigZagMovementBehaviourModuleInstance final : public SimpleMovementBehaviourModuleInstance {
public:
    void Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data) override {
        SimpleMovementBehaviourModuleInstance::Initialize(controller, module, data);
        // A random phase keeps enemies that appear together from weaving in step.
        _phaseOffset = Engine::Random::Range(0.0f, 2 * glm::pi<float>());
        if (auto* spawner = CurrentLevel::Get<EnemySpawnerController>()) _bounds = spawner->SpawnHorizontalBounds();
        if (_bounds) _bounds = {_bounds->first + BoundMargin, _bounds->second - BoundMargin};
    }

    Engine::Vector3 GetPositionInTime(float seconds) const override {
        constexpr float Step = 0.05f;
        Engine::Vector3 position = SimpleMovementBehaviourModuleInstance::GetPositionInTime(seconds);
        float speed = CurrentSpeed();
        if (HasReachedFinalPosition() || speed <= 0) return position;
        float end = std::min(seconds, (Controller().Position().z - FinalZ()) / speed);
        // Adds up the side speed in short steps until the time is over or the enemy arrives. The
        // last step is shortened: 0.12 seconds are split into 0.05, 0.05 and 0.02.
        for (float time = 0; time < end; time += Step) position.x += std::min(Step, end - time) * speed * Settings().SideSpeedRatio * Wave(time);
        // Unlike std::clamp, this stays defined if the margins have made the lower bound greater
        // than the upper one.
        if (_bounds) position.x = std::min(std::max(position.x, _bounds->first), _bounds->second);
        return position;
    }

protected:
    float GetSideVelocity(float damped, float speed) override {
        if (HasReachedFinalPosition()) return damped;
        float sideSpeed = Settings().SideSpeedRatio * speed * Wave(0);
        float x = Controller().Position().x;
        // Turns only if the enemy is heading outwards; otherwise it would flip in each step while
        // still at the edge. Half a turn of phase negates the wave, so the following steps
        // continue in the returned direction.
        if (!_bounds || !((sideSpeed < 0 && x <= _bounds->first) || (sideSpeed > 0 && x >= _bounds->second))) return sideSpeed;
        _phaseOffset += glm::pi<float>();  // the enemy turns back at the side of the field
        return -sideSpeed;
    }

private:
    static constexpr float BoundMargin = 0.25f;
    const ZigZagMovementBehaviourModule& Settings() const { return static_cast<const ZigZagMovementBehaviourModule&>(Module()); }
    // Returns -1 to 1. Only the fraction of the turns enters the sine, which keeps it precise
    // after a long time. A smoothness below 1 flattens the wave towards full side speed: 0.25 with
    // a smoothness of 0.5 becomes 0.5. The sign is applied separately, because a negative base
    // with a fractional exponent gives NaN.
    float Wave(float ahead) const {
        const ZigZagMovementBehaviourModule& settings = Settings();
        if (settings.WeavePeriod <= 0) return 0;
        float turns = (Controller().ActiveTime() + ahead) / settings.WeavePeriod;
        float wave = std::sin(_phaseOffset + (turns - std::floor(turns)) * 2 * glm::pi<float>());
        return settings.Smoothness >= 1 ? wave : glm::sign(wave) * std::pow(std::abs(wave), settings.Smoothness);
    }

    float _phaseOffset = 0;
    std::optional<std::pair<float, float>> _bounds;
};

class WalkAnimationOverrideBehaviourModuleInstance final : public UnitBehaviourOf<WalkAnimationOverrideBehaviourModule> {
protected:
    void OnBehaviourEnabled() override {
        auto* sprites = Controller().SpriteSheet();
        if (sprites && !BehaviourModule().AnimationKey.empty()) sprites->SetWalkOverride(BehaviourModule().AnimationKey);
    }
    void OnBehaviourDisabled() override {
        if (auto* sprites = Controller().SpriteSheet()) sprites->ClearWalkOverride();
    }
};

}  // namespace

void SimpleMovementBehaviourModule::CreateInstances(Instances& into) { Create<SimpleMovementBehaviourModuleInstance>(into); }
void StationaryMovementBehaviourModule::CreateInstances(Instances& into) { Create<StationaryMovementBehaviourModuleInstance>(into); }
void ZigZagMovementBehaviourModule::CreateInstances(Instances& into) { Create<ZigZagMovementBehaviourModuleInstance>(into); }
void SeparationBehaviourModule::CreateInstances(Instances& into) { Create<SeparationBehaviourModuleInstance>(into); }
void WalkAnimationOverrideBehaviourModule::CreateInstances(Instances& into) { Create<WalkAnimationOverrideBehaviourModuleInstance>(into); }

// The scaled radius is read only here, so a later change of scale counts from the next enabling.
// Old pushes are dropped, but a lane that is already known is kept.
void SeparationBehaviourModuleInstance::OnBehaviourEnabled() {
    _radius = BehaviourModule().Radius * Controller().GetTransform().LossyScale().x;
    _push = _blocked = 0;
    if (!_laneX) _laneX = Controller().Position().x;
}

// The values stay until the next update of the crowd, so steps in between steer with the same
// push.
void SeparationBehaviourModuleInstance::SetPush(float push, float blocked) {
    _push = push;
    _blocked = blocked;
}

Engine::Vector3 SeparationBehaviourModuleInstance::Steer(Engine::Vector3 velocity) {
    // Must be set even if the settings have no effect below, because CrowdSpacing treats an enemy
    // that hasn't steered as standing still.
    _hasSteered = true;
    const SeparationBehaviourModule& settings = BehaviourModule();
    if (settings.MaxSideSpeed <= 0 && settings.BlockedSpeedRatio >= 1) return velocity;
    float sidePush = std::clamp(_push, -1.0f, 1.0f);
    float x = Controller().Position().x, drift = x - _laneX.value_or(x);
    // Weakens only a push that leads farther from the lane; one that leads back keeps its
    // strength. With a MaxLaneDrift of 2, a drift of 0.5 leaves 0.75 of the push, and a drift of 2
    // leaves none.
    if (sidePush * drift > 0) sidePush *= settings.MaxLaneDrift > 0 ? 1 - std::min(std::abs(drift) / settings.MaxLaneDrift, 1.0f) : 0;
    // Fully blocked, the factor equals BlockedSpeedRatio. With a ratio of 0.4 and half blocked, it
    // is 0.7.
    if (_blocked > 0) velocity.z *= 1 + std::min(_blocked, 1.0f) * (settings.BlockedSpeedRatio - 1);
    if (sidePush != 0) velocity.x = MoveTowards(velocity.x, sidePush * settings.MaxSideSpeed, settings.SideAcceleration * StepSeconds());
    return velocity;
}

void AMovementBehaviourModule::Describe(Engine::TypeBuilder<AMovementBehaviourModule>& type) {
    type.Base<AUnitBehaviourModule>();
    type.Field<&AMovementBehaviourModule::_moveDistanceFromPlayerSafeBuffer>();
    type.BothCapitalized<&AMovementBehaviourModule::_stopRelativeDistanceFromPlayer>().Between(0, 1);
}
void SimpleMovementBehaviourModule::Describe(Engine::TypeBuilder<SimpleMovementBehaviourModule>& type) {
    using Self = SimpleMovementBehaviourModule;
    type.SaveName("SimpleMovementBehaviour").Base<AMovementBehaviourModule>();
    type.Fields<&Self::UseDynamicSpeed, &Self::Speed>();
    type.BothCapitalized<&Self::MinTimeToReachPlayer>().AtLeast(0.1);
    type.BothCapitalized<&Self::MaxTimeToReachPlayer>().AtLeast(0.1);
    type.Fields<&Self::TimeIsForOwnLeg, &Self::Acceleration>();
}
void StationaryMovementBehaviourModule::Describe(Engine::TypeBuilder<StationaryMovementBehaviourModule>& type) {
    type.SaveName("StationaryMovementBehaviour").Base<AMovementBehaviourModule>();
}
void ZigZagMovementBehaviourModule::Describe(Engine::TypeBuilder<ZigZagMovementBehaviourModule>& type) {
    using Self = ZigZagMovementBehaviourModule;
    type.SaveName("ZigZagMovementBehaviour").Base<SimpleMovementBehaviourModule>();
    // These have no limits here; Wave itself handles a period of 0 or less and a smoothness above
    // 1.
    type.BothCapitalized<&Self::SideSpeedRatio, &Self::WeavePeriod, &Self::Smoothness>();
}
void SeparationBehaviourModule::Describe(Engine::TypeBuilder<SeparationBehaviourModule>& type) {
    using Self = SeparationBehaviourModule;
    type.SaveName("SeparationBehaviour").Base<AUnitBehaviourModule>();
    type.Field<&Self::Radius>().AtLeast(0);
    type.BothCapitalized<&Self::Weight>().AtLeast(0);
    type.BothCapitalized<&Self::MaxSideSpeed>().AtLeast(0);
    type.BothCapitalized<&Self::SideAcceleration, &Self::MaxLaneDrift>();
    type.BothCapitalized<&Self::BlockedSpeedRatio>().Between(0, 1);
}
void WalkAnimationOverrideBehaviourModule::Describe(Engine::TypeBuilder<WalkAnimationOverrideBehaviourModule>& type) {
    type.SaveName("WalkAnimationOverrideBehaviour").Base<AUnitBehaviourModule>();
    type.BothCapitalized<&WalkAnimationOverrideBehaviourModule::AnimationKey>();
}

}  // namespace Entities::Level
