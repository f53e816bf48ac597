#pragma once

#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"
#include "game/level/fight/units/behaviours/Brains.h"

namespace Entities::Level {

class ASpawnPointController;

// A single behaviour of a brain. Modules are data of a component, so each enemy has its own copies.
class ABrainModule : public Engine::Tracked, public std::enable_shared_from_this<ABrainModule> {
public:
    virtual void OnModuleEnabled() {}
    virtual void OnModuleDisabled() {}
    virtual void ContinueAt(float age) {}  // called in an interrupted night; age is the age of the enemy in seconds
    virtual void CollectSpawns(std::vector<Offspring>& into) const {}
    Engine::Ref<BrainController> Brain;

protected:
    ABrainModule() = default;
    ABrainModule(const ABrainModule&) = default;
    RunInstance& Run() const { return *Brain->Run(); }
    Engine::Transform& Body() const { return Brain->GetTransform(); }
};

// A module that is called in every frame while it is enabled, even if its last call is still running.
class AExecutableBrainModule : public ABrainModule {
public:
    virtual Engine::Task<> Execute(std::stop_token cancellation) = 0;
    bool Enabled = false;
};

// Moves the enemy towards the hero, and slows it down at the end.
class ANavigationBrainModule : public AExecutableBrainModule {
public:
    void OnModuleEnabled() override;
    void OnModuleDisabled() override { Enabled = false; }
    virtual Engine::Vector3 GetPositionInTime(float seconds) const = 0;

protected:
    float SlowdownFactor() const;  // 0 before the slowdown zone, 1 where the enemy stops
    float CalculateSpeed(float base) const;
    void SteerVisualForward(const Engine::Vector3& direction) const;
    // Moves the enemy by displacement, multiplied by its speed, which effects can change.
    void Move(const Engine::Vector3& displacement) const;
    Engine::Vector3 KeepDistance(Engine::Vector3 position) const;

private:
    float _targetOffset = 0;
};

// Moves in a wave from side to side, and turns towards the hero at the end.
class BasicNavigationModule : public ANavigationBrainModule {
public:
    static void Describe(Engine::TypeBuilder<BasicNavigationModule>& type);
    void OnModuleEnabled() override;
    Engine::Task<> Execute(std::stop_token cancellation) override;
    Engine::Vector3 GetPositionInTime(float seconds) const override;

private:
    Engine::Vector3 DirectionIn(float seconds) const;
    float _speed = 0;
    float _sineAmplitude = 0;  // width of the wave
    float _sineFrequency = 0;  // radians per second
    float _timeOffset = 0;
};

// Starts in a random direction and turns towards the hero on the way.
class SteeringNavigationBrainModule : public ANavigationBrainModule {
public:
    static void Describe(Engine::TypeBuilder<SteeringNavigationBrainModule>& type);
    void OnModuleEnabled() override;
    Engine::Task<> Execute(std::stop_token cancellation) override;
    Engine::Vector3 GetPositionInTime(float seconds) const override;

private:
    float _radiansPerSecond = 0;
    float _speed = 0;
    Engine::Vector3 _direction{0, 0, 0};
};

// Moves straight ahead.
class StraigthNavigationBrainModule : public ANavigationBrainModule {
public:
    static void Describe(Engine::TypeBuilder<StraigthNavigationBrainModule>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;
    Engine::Vector3 GetPositionInTime(float seconds) const override;

private:
    float _speed = 0;
    bool _ignoreSlowdown = false;  // if true, the enemy keeps its speed until it stops
};

// Dodges projectiles to a random side. Near the edge of the screen it dodges towards the middle.
class DodgeBrainModule : public AExecutableBrainModule {
public:
    static constexpr const char* DODGE_LEFT_ANIMATION = "Dodge_L";
    static constexpr const char* DODGE_RIGHT_ANIMATION = "Dodge_R";
    static constexpr float DISTANCE_THRESHOLD = 0.1f;
    static constexpr float VIEWPORT_DODGE_THRESHOLD = 0.3f;
    static void Describe(Engine::TypeBuilder<DodgeBrainModule>& type);
    void OnModuleEnabled() override;
    void OnModuleDisabled() override { Enabled = false; }
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    bool AboutToBeHit() const;
    Engine::Task<> Dodge(std::stop_token cancellation);

    float _dodgeCooldown = 0;  // seconds between two dodges
    float _dodgeSpeed = 0;
    float _dodgeDistance = 0;
    Engine::Ref<Engine::Collider> _detector;  // projectiles inside this collider are dodged
    double _lastDodgeTime = -1000;
    bool _isDodging = false;
};

// A group of enemies that a brain spawns.
struct SpawnPreset {
    static void Describe(Engine::TypeBuilder<SpawnPreset>& type);
    Engine::Ref<EnemyDefinition> Definition;
    int Count = 0;
    float PresetDelay = 0;         // seconds from the start of the brain to the first enemy of this group
    float DelayBetweenSpawns = 0;  // seconds between two enemies of this group
};

// Spawns groups of enemies, one after the other.
class SpawnerBrainModule : public AExecutableBrainModule {
public:
    static void Describe(Engine::TypeBuilder<SpawnerBrainModule>& type);
    void OnModuleEnabled() override;
    void OnModuleDisabled() override { Enabled = false; }
    void ContinueAt(float age) override;
    void CollectSpawns(std::vector<Offspring>& into) const override;
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Task<> Spawn(SpawnPreset preset, std::stop_token cancellation);
    std::vector<SpawnPreset> _spawnPresets;
    Engine::Ref<ASpawnPointController> _localSpawnPointController;
    float _time = 0;
    std::size_t _currentPresetIndex = 0;
};

// Spawns enemies when this one dies.
class DeathSplitBrainModule : public ABrainModule {
public:
    static void Describe(Engine::TypeBuilder<DeathSplitBrainModule>& type);
    void OnModuleEnabled() override;
    void CollectSpawns(std::vector<Offspring>& into) const override {
        into.push_back({.unit = _spawnPreset.Definition.Get(), .count = _spawnPreset.Count, .isLeftAtDeath = true});
    }

private:
    void OnDeath();
    Engine::Task<> Spawn(Engine::Vector3 position, Engine::Ref<RunInstance> run);
    SpawnPreset _spawnPreset;
    float _spawnRadius = 0;
};

}  // namespace Entities::Level
