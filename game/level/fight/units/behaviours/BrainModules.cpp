/*
 * Moves enemies towards the hero, lets them dodge and spawns further enemies. The navigation
 * modules build a direction, scale it by a speed that usually falls near the hero and hand the
 * result to the shared Move, while GetPositionInTime estimates the same course without moving
 * anything. Enabling must come before Execute, because it draws random values and resets progress.
 * Dodges and spawn groups run as tasks of their own over later frames, so Execute returns without
 * waiting for them.
 */
#include "game/level/fight/units/behaviours/BrainModules.h"

#include "engine/Time.h"
#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/numbers/VectorExtensionMethods.h"
#include "framework/core/scene/CameraService.h"
#include "framework/core/scene/LayerExtensions.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/SpawnGrid.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/Descent.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Engine::Vector3;
using Orvo::Core::AGame;
using Vectors = Orvo::Core::VectorExtensionMethods;

namespace {

// Lower limit for lengths: keeps the slowdown zone from being a divisor of 0 and filters out
// directions too short to look along.
constexpr float Shortest = 0.00001f;

// Falls back to default values while no config is loaded. The instance is asked for on each call,
// so don't keep the reference for long.
const UnitNavigationConfig& Settings() {
    static const UnitNavigationConfig defaults;
    const UnitNavigationConfig* config = UnitNavigationConfig::Instance();
    return config ? *config : defaults;
}

// Returns the direction that results if from turns towards to by at most this angle in radians.
Vector3 TurnedTowards(const Vector3& from, const Vector3& to, float maxAngle) {
    Vector3 start = Vectors::Normalize(from), end = Vectors::Normalize(to), axis = Vectors::Normalize(glm::cross(start, end));
    // Rounding can push the dot product of two unit vectors slightly past 1, where acos would give
    // NaN, hence the clamp.
    float angle = std::acos(std::clamp(glm::dot(start, end), -1.0f, 1.0f));
    // Parallel and opposite directions have no cross product to turn around. Parallel ones are
    // within the angle and give the goal itself; opposite ones turn around the vertical axis
    // instead.
    if (angle <= maxAngle || axis == Vector3(0)) return angle <= maxAngle ? end : glm::angleAxis(maxAngle, Vector3(0, 1, 0)) * start;
    return glm::angleAxis(maxAngle, axis) * start;
}

EnemySpawnerController* Spawner() { return CurrentLevel::Get<EnemySpawnerController>(); }

}  // namespace

// The random offset gives each enemy its own stopping distance, so that a group doesn't halt in
// one line.
void ANavigationBrainModule::OnModuleEnabled() {
    Enabled = true;
    _targetOffset = Engine::Random::Range(0.0f, Settings().TargetOffsetRange);
}

// Returns 0 before the slowdown zone and 1 at the stopping place, with enemies coming from greater
// z. With a stop at z = 5 and a zone of 10, an enemy at z = 15 gets 0, at z = 10 it gets 0.5 and
// at z = 5 it gets 1.
float ANavigationBrainModule::SlowdownFactor() const {
    float stop = Run().Player()->GetFrontPosition().z + Settings().MoveDistanceFromTarget + _targetOffset;
    float zone = std::max(Settings().SlowdownZoneOffset, Shortest);
    return std::clamp((stop + zone - Body().Position().z) / zone, 0.0f, 1.0f);
}

// The eased factor is the share of speed that is lost: if the curve gives 0.25, a base of 8
// becomes 6.
float ANavigationBrainModule::CalculateSpeed(float base) const { return (1 - Engine::Evaluate(Settings().SlowdownEase, SlowdownFactor())) * base; }

void ANavigationBrainModule::SteerVisualForward(const Vector3& direction) const {
    Engine::Transform* visual = Brain->Enemy()->VisualParent();
    if (visual && glm::length(direction) > Shortest) {
        // The limit is one full turn per second: a frame of 0.02 seconds allows about 7 degrees.
        // Only the visual turns, so Forward of the body, which the navigation follows, stays the
        // same.
        visual->SetRotation(Engine::LookRotation(TurnedTowards(visual->Forward(), direction, 2 * std::numbers::pi_v<float> * FrameSeconds())));
    }
}

// Moves the enemy, but not further to the side than the field, because the player could hardly see or hit it there.
void ANavigationBrainModule::Move(const Vector3& displacement) const {
    constexpr float SideMargin = 0.5f;
    auto* body = Brain->GetComponent<Engine::Rigidbody>();
    Vector3 currentPosition = body ? body->Position() : Body().Position();
    Vector3 position = currentPosition + displacement * Brain->Enemy()->MovementSpeed().CurrentValue();
    EnemySpawnerController* spawner = Spawner();
    auto sides = spawner ? spawner->SpawnHorizontalBounds() : std::nullopt;
    // The limits are widened to the current x, so an enemy that is already outside isn't pulled in
    // at once but can't go further out. With sides at -5 and 5, the right limit is 4.5, but for an
    // enemy at x = 6 it is 6.
    if (sides)
        position.x =
            std::clamp(position.x, std::min(sides->first + SideMargin, currentPosition.x), std::max(sides->second - SideMargin, currentPosition.x));
    body ? body->SetPosition(position) : Body().SetPosition(position);
}

// Stops a prediction from running through the hero: z can't fall below the hero's front plus the
// set distance.
Vector3 ANavigationBrainModule::KeepDistance(Vector3 position) const {
    position.z = std::max(position.z, Run().Player()->GetFrontPosition().z + Settings().MoveDistanceFromTarget);
    return position;
}

void BasicNavigationModule::OnModuleEnabled() {
    ANavigationBrainModule::OnModuleEnabled();
    // A random phase of the sine wave, so that enemies of one kind don't sway in step.
    _timeOffset = Engine::Random::Range(0.0f, 2 * std::numbers::pi_v<float>);
}

// Forward plus a sideways sine wave. Execute asks for 0 seconds ahead and the prediction for later
// times, so both follow the same wave.
Vector3 BasicNavigationModule::DirectionIn(float seconds) const {
    float time = Brain->Enemy()->ActiveTime() + seconds;
    return Body().Forward() + Vector3(_sineAmplitude * std::sin((time + _timeOffset) * _sineFrequency), 0, 0);
}

Engine::Task<> BasicNavigationModule::Execute(std::stop_token) {
    Vector3 offset = Vectors::Normalize(DirectionIn(0));
    Move(offset * CalculateSpeed(_speed) * FrameSeconds());
    Vector3 toHero = Vectors::Normalize(Run().Player()->Position() - Body().Position());
    // Looks along the path while far away and turns to the hero as the enemy slows down; at a
    // factor of 1 it faces the hero.
    SteerVisualForward(Vectors::Normalize(glm::mix(offset, toHero, SlowdownFactor())));
    return {};
}

Vector3 BasicNavigationModule::GetPositionInTime(float seconds) const {
    constexpr float Step = 0.05f;
    Vector3 position = Body().Position();
    if (!Enabled) return position;
    float speed = CalculateSpeed(_speed);
    // Adds up short steps, because the direction changes along the wave; one second takes about 20
    // of them. The speed is that of the present place.
    for (float ahead = 0; ahead < seconds; ahead += Step) position += DirectionIn(ahead) * (speed * Step);
    return KeepDistance(position);
}

void SteeringNavigationBrainModule::OnModuleEnabled() {
    ANavigationBrainModule::OnModuleEnabled();
    float sideways = 2 * (Engine::Random::Value() - 0.5f);
    // Starts in a random direction to either side with z of 0 or more; Execute then bends it
    // towards Forward bit by bit.
    _direction = Vectors::Normalize({sideways, 0, Engine::Random::Value()});
}

Engine::Task<> SteeringNavigationBrainModule::Execute(std::stop_token) {
    _direction = TurnedTowards(_direction, Body().Forward(), _radiansPerSecond * FrameSeconds());
    SteerVisualForward(_direction);
    Move(_direction * CalculateSpeed(_speed) * FrameSeconds());
    return {};
}

Vector3 SteeringNavigationBrainModule::GetPositionInTime(float seconds) const {
    Vector3 position = Body().Position(), direction = _direction;
    float speed = CalculateSpeed(_speed);  // close to 0 near the hero; otherwise shots would miss an enemy that hovers there
    for (float ahead = 0; ahead < seconds; ahead += StepSeconds()) {
        // Blending stands in for the exact turn of Execute. The weight is capped at 1, so that a
        // fast turn doesn't shoot past Forward.
        direction = Vectors::Normalize(glm::mix(direction, Body().Forward(), std::min(StepSeconds() * _radiansPerSecond, 1.0f)));
        position += direction * (StepSeconds() * speed);
    }
    return KeepDistance(position);
}

Engine::Task<> StraigthNavigationBrainModule::Execute(std::stop_token) {
    Move(Body().Forward() * (_ignoreSlowdown ? _speed : CalculateSpeed(_speed)) * FrameSeconds());
    return {};
}

Vector3 StraigthNavigationBrainModule::GetPositionInTime(float seconds) const {
    float speed = _ignoreSlowdown ? _speed : CalculateSpeed(_speed);
    // The direction is constant, so a single multiplication replaces the stepwise sum of the other
    // modules.
    return Enabled ? KeepDistance(Body().Position() + Body().Forward() * (speed * seconds)) : Body().Position();
}

void DodgeBrainModule::OnModuleEnabled() {
    Enabled = true;
    _isDodging = false;  // the last dodge may have been interrupted
}

bool DodgeBrainModule::AboutToBeHit() const {
    if (!_detector) return false;
    std::array<Engine::Collider*, 64> buffer;
    // Looks through all layers and includes triggers; the projectile's own mask then decides
    // whether it can hit this enemy at all.
    for (Engine::Collider* collider : Engine::Physics::Overlap(_detector->GetShape(), ~0u, buffer, Engine::TriggerQuery::Collide)) {
        auto* projectile = collider->GetComponent<AProjectile>();
        if (projectile && Orvo::Utils::LayerExtensions::IsInLayerMask(*Brain, projectile->CollisionMask)) return true;
    }
    return false;
}

Engine::Task<> DodgeBrainModule::Execute(std::stop_token cancellation) {
    // The flag is needed besides the cooldown, because the cooldown counts from the start of a
    // dodge and may be over before the dodge is.
    if (!_isDodging && Engine::Time::Now() >= _lastDodgeTime + _dodgeCooldown && AboutToBeHit()) Dodge(cancellation);
    return {};
}

Engine::Task<> DodgeBrainModule::Dodge(std::stop_token) {
    _lastDodgeTime = Engine::Time::Now();
    _isDodging = true;
    auto* view = AGame::Service<Utils::CameraService>();
    float viewportX = view && view->Camera() ? view->Camera()->WorldToViewport(Body().Position()).x : 0.5f;
    bool isInMiddle = viewportX >= VIEWPORT_DODGE_THRESHOLD && viewportX <= 1 - VIEWPORT_DODGE_THRESHOLD;
    // Near an edge of the screen the enemy dodges inwards, in the middle at random. With a
    // threshold of 0.3, a viewport x of 0.2 goes right and 0.8 goes left. Without a camera, 0.5 is
    // assumed.
    bool goesRight = isInMiddle ? Engine::Random::Value() <= 0.5f : viewportX < VIEWPORT_DODGE_THRESHOLD;
    Brain->RequestAnimation(goesRight ? DODGE_RIGHT_ANIMATION : DODGE_LEFT_ANIMATION);
    float goal = Body().Position().x + (goesRight ? _dodgeDistance : -_dodgeDistance);
    constexpr float SlowestPart = 0.1f;  // of the speed, so that a dodge ends even if the curve begins at 0
    while (Brain) {
        // Reads the position anew at each step and changes only x, so that movement by other
        // modules in the meantime is kept.
        Vector3 position = Body().Position();
        float distance = std::abs(position.x - goal);
        if (distance <= DISTANCE_THRESHOLD) break;
        const Engine::AnimationCurve& curve = Settings().DodgeSmoothCurve;
        // The curve is read at the finished part of the way: with 0.5 of 2 units left, at 0.75. An
        // empty curve means full speed.
        float fraction = curve.IsEmpty() ? 1 : curve.Evaluate(1 - std::clamp(distance / _dodgeDistance, 0.0f, 1.0f));
        float speed = _dodgeSpeed * std::max(fraction, SlowestPart);
        // The step is at most the remaining distance, so the enemy can't overshoot the goal and
        // swing back.
        position.x += std::copysign(std::min(distance, speed * StepSeconds()), goal - position.x);
        auto* body = Brain->GetComponent<Engine::Rigidbody>();
        body ? body->SetPosition(position) : Body().SetPosition(position);
        // Pauses the dodge while the enemy is held, and also wakes up if the brain is gone, so
        // that the loop can end.
        co_await Engine::Until([this] { return !Brain || !Brain->Enemy()->IsHeld(); }, Engine::FramePhase::FixedStep);
    }
    _isDodging = false;
}

void SpawnerBrainModule::OnModuleEnabled() {
    Enabled = true;
    _time = 0;
    _currentPresetIndex = 0;
    // Execute looks only at the next preset, so they must be in order of delay. Equal delays keep
    // their listed order.
    std::ranges::stable_sort(_spawnPresets, {}, &SpawnPreset::PresetDelay);
}

// Must follow OnModuleEnabled, which sorts the presets and would reset this progress. With delays
// of 2, 5, 5 and 9 and an age of 6, three are done and the index points to the 9.
void SpawnerBrainModule::ContinueAt(float age) {
    _time = age;
    auto isDone = [age](const SpawnPreset& preset) { return preset.PresetDelay <= age; };
    _currentPresetIndex = std::ranges::count_if(_spawnPresets, isDone);
}

Engine::Task<> SpawnerBrainModule::Execute(std::stop_token cancellation) {
    if (_currentPresetIndex >= _spawnPresets.size()) return {};
    _time += FrameSeconds();
    // Starts at most one preset per call, so presets with equal delays begin in successive calls.
    if (_time >= _spawnPresets[_currentPresetIndex].PresetDelay) Spawn(_spawnPresets[_currentPresetIndex++], cancellation);
    return {};
}

Engine::Task<> SpawnerBrainModule::Spawn(SpawnPreset preset, std::stop_token) {
    if (!Spawner()) co_return;
    auto group = Spawner()->AddCalledGroup({preset.Definition.Get(), Body().Position(), preset.Count});
    while (group->count > 0 && preset.Definition && Brain && Spawner()) {
        // Counted down before the spawn, so the group registered with the spawner holds just the
        // enemies still to come.
        --group->count;
        Spawner()->SpawnEnemy(Run(), *preset.Definition, _localSpawnPointController.Get(), SpawnRequest::Create(*preset.Definition));
        // Tested again after the spawn, because the wait below goes through the brain's enemy.
        if (!Brain) co_return;
        co_await Brain->Enemy()->ActiveSeconds(preset.DelayBetweenSpawns);
    }
}

void SpawnerBrainModule::CollectSpawns(std::vector<Offspring>& into) const {
    for (const SpawnPreset& preset : _spawnPresets) into.push_back({preset.Definition.Get(), preset.Count});
}

void DeathSplitBrainModule::OnModuleEnabled() { Brain->Enemy()->DiedSignal().AddOnce({this, &DeathSplitBrainModule::OnDeath}); }
void DeathSplitBrainModule::OnDeath() {
    const EnemyDefinition &dead = Brain->Enemy()->Definition(), *spawned = _spawnPreset.Definition.Get();
    // Starts the spawning without waiting for it. A missing definition also goes this way and ends
    // at the loop condition of Spawn.
    if (!spawned || !IsEndlessDescent(dead, *spawned)) return void(Spawn(Body().Position(), &Run()));
    Debug::LogError(
        fmt::format("[{}] can't leave enemies at its death that lead to the same enemy again, because the level would never end", dead.Name()));
}

// Takes copies of the values, because the dead enemy may be gone before the last one is spawned.
Engine::Task<> DeathSplitBrainModule::Spawn(Vector3 position, Engine::Ref<RunInstance> run) {
    if (!Spawner()) co_return;
    auto group = Spawner()->AddCalledGroup({_spawnPreset.Definition.Get(), position, _spawnPreset.Count});
    while (group->count > 0 && _spawnPreset.Definition && run && Spawner()) {
        --group->count;
        float sideways = Engine::Random::Value();
        Spawner()->SpawnEnemy(*run, *_spawnPreset.Definition, position + Vectors::Normalize({sideways, 0, Engine::Random::Value()}) * _spawnRadius);
        // Waits in plain seconds rather than in active time of the enemy, which is already dead
        // here.
        co_await Engine::Seconds(_spawnPreset.DelayBetweenSpawns);
    }
}

void BasicNavigationModule::Describe(Engine::TypeBuilder<BasicNavigationModule>& type) {
    type.Fields<&BasicNavigationModule::_sineAmplitude, &BasicNavigationModule::_sineFrequency>();
    type.Field<&BasicNavigationModule::_speed>().Between(0, 50);
}
void SteeringNavigationBrainModule::Describe(Engine::TypeBuilder<SteeringNavigationBrainModule>& type) {
    type.Field<&SteeringNavigationBrainModule::_radiansPerSecond>();
    type.Field<&SteeringNavigationBrainModule::_speed>().Between(0, 50);
}
void StraigthNavigationBrainModule::Describe(Engine::TypeBuilder<StraigthNavigationBrainModule>& type) {
    type.Field<&StraigthNavigationBrainModule::_ignoreSlowdown>();
    type.Field<&StraigthNavigationBrainModule::_speed>().Between(0, 50);
}
void DodgeBrainModule::Describe(Engine::TypeBuilder<DodgeBrainModule>& type) {
    type.Field<&DodgeBrainModule::_dodgeCooldown>().AtLeast(0);
    type.Field<&DodgeBrainModule::_detector>();
    // The distance isn't negative, so the side chosen in Dodge alone decides the direction.
    type.Field<&DodgeBrainModule::_dodgeDistance>().Between(0, 20);
    type.Field<&DodgeBrainModule::_dodgeSpeed>().Between(0, 50);
}
void SpawnPreset::Describe(Engine::TypeBuilder<SpawnPreset>& type) {
    type.Field<&SpawnPreset::Definition>();
    // A count of 0 is allowed and spawns nothing.
    type.Field<&SpawnPreset::Count>().Between(0, 50);
    type.Field<&SpawnPreset::PresetDelay>().AtLeast(0);
    type.Field<&SpawnPreset::DelayBetweenSpawns>().Between(0, 60);
}
void SpawnerBrainModule::Describe(Engine::TypeBuilder<SpawnerBrainModule>& type) {
    type.Fields<&SpawnerBrainModule::_spawnPresets, &SpawnerBrainModule::_localSpawnPointController>();
}
void DeathSplitBrainModule::Describe(Engine::TypeBuilder<DeathSplitBrainModule>& type) {
    // The radius scales a direction of length 1, so 0 puts the new enemies exactly where the old
    // one died.
    type.Fields<&DeathSplitBrainModule::_spawnPreset, &DeathSplitBrainModule::_spawnRadius>();
}

}  // namespace Entities::Level
