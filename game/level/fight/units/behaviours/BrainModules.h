#pragma once

#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"
#include "game/level/fight/units/behaviours/Brains.h"

namespace Entities::Level {

// One thing that a brain does. Modules are data; each brain has its own copies.
class ABrainModule : public Engine::Tracked, public std::enable_shared_from_this<ABrainModule> {
public:
    virtual void OnModuleEnabled() {}
    virtual void OnModuleDisabled() {}
    virtual void CollectSpawns(std::vector<Offspring>& into) const {}
    Engine::Ref<BrainController> Brain;

protected:
    ABrainModule() = default;
    ABrainModule(const ABrainModule&) = default;
    RunInstance& Run() const { return *Brain->Run(); }
    Engine::Transform& Body() const { return Brain->GetTransform(); }
};

// Called in every frame while it is enabled, whether or not its last call has ended.
class AExecutableBrainModule : public ABrainModule {
public:
    virtual Engine::Task<> Execute(std::stop_token cancellation) = 0;
    bool Enabled = false;
};

// Brings the unit to the hero, ever slower on the last piece.
class ANavigationBrainModule : public AExecutableBrainModule {
public:
    void OnModuleEnabled() override;
    void OnModuleDisabled() override { Enabled = false; }
    virtual Engine::Vector3 GetPositionInTime(float seconds) const = 0;

protected:
    float SlowdownFactor() const;  // 1 where it stops
    float CalculateSpeed(float base) const;
    void SteerVisualForward(const Engine::Vector3& direction) const;
    // Less far while something slows the enemy.
    void Move(const Engine::Vector3& usualWay) const;
    Engine::Vector3 NoNearerThanAllowed(Engine::Vector3 position) const;

private:
    float _targetOffset = 0;
};

// Weaves from side to side, and looks at the hero in the end.
class BasicNavigationModule : public ANavigationBrainModule {
public:
    static void Describe(Engine::TypeBuilder<BasicNavigationModule>& type);
    void OnModuleEnabled() override;
    Engine::Task<> Execute(std::stop_token cancellation) override;
    Engine::Vector3 GetPositionInTime(float seconds) const override;

private:
    Engine::Vector3 WeaveIn(float seconds) const;
    float _speed = 0;
    float _sineAmplitude = 0;
    float _sineFrequency = 0;
    float _timeOffset = 0;
};

// Sets out anywhere and turns towards the hero on its way.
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

class StraigthNavigationBrainModule : public ANavigationBrainModule {
public:
    static void Describe(Engine::TypeBuilder<StraigthNavigationBrainModule>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;
    Engine::Vector3 GetPositionInTime(float seconds) const override;

private:
    float _speed = 0;
    bool _ignoreSlowdown = false;
};

// Jumps aside from what is about to hit it, towards the middle of the screen where it stands near its edge.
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

    float _dodgeCooldown = 0;
    float _dodgeSpeed = 0;
    float _dodgeDistance = 0;
    Engine::Ref<Engine::Collider> _detector;
    double _lastDodgeTime = -1000;
    bool _isDodging = false;
};

struct SpawnPreset {
    static void Describe(Engine::TypeBuilder<SpawnPreset>& type);
    Engine::Ref<EnemyDefinition> Definition;
    int Count = 0;
    float PresetDelay = 0;  // from the moment when the brain is enabled
    float DelayBetweenSpawns = 0;
};

// Calls others, group after group.
class SpawnerBrainModule : public AExecutableBrainModule {
public:
    static void Describe(Engine::TypeBuilder<SpawnerBrainModule>& type);
    void OnModuleEnabled() override;
    void OnModuleDisabled() override { Enabled = false; }
    void CollectSpawns(std::vector<Offspring>& into) const override;
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Task<> Spawn(SpawnPreset preset, std::stop_token cancellation);
    std::vector<SpawnPreset> _spawnPresets;
    Engine::Ref<ASpawnPointController> _localSpawnPointController;
    float _time = 0;
    std::size_t _currentPresetIndex = 0;
};

// Others come out of it when it dies.
class DeathSplitBrainModule : public ABrainModule {
public:
    static void Describe(Engine::TypeBuilder<DeathSplitBrainModule>& type);
    void OnModuleEnabled() override;
    void CollectSpawns(std::vector<Offspring>& into) const override {
        into.push_back({.unit = _spawnPreset.Definition.Get(), .count = _spawnPreset.Count, .isLeftAtDeath = true});
    }

private:
    void OnDeath();
    Engine::Task<> Spawn(Engine::Vector3 place, Engine::Ref<RunInstance> run);
    SpawnPreset _spawnPreset;
    float _spawnRadius = 0;
};

}  // namespace Entities::Level
