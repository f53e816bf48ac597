#pragma once

#include <optional>

#include "framework/core/definitions/ToggleableField.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::Level {

class AnimationID;
class EnemyWarningUIController;
class SpawnAnticipationDefinition;

enum class SpawnLineOrder { Sequential = 0, Random = 1 };

// One group of enemies in a wave.
class EnemyDispersion {
public:
    static void Describe(Engine::TypeBuilder<EnemyDispersion>& type);

    Engine::Ref<EnemyID> EnemyType;  // the stage says which enemy that is
    Engine::Vector2 Range{0, 0};     // seconds of the wave, from the first to the last that comes
    int Count = 0;
    bool SpawnInLine = false;        // one after the other, side by side
    bool OverrideSpawnInLinePointOffset = false;
    int SpawnInLinePointOffset = 1;
    SpawnLineOrder SpawnInLineOrder = SpawnLineOrder::Sequential;
    bool LimitMaxSizeOfWave = false;
    float PreferableMaxSize = 0.5f;  // the part of the group that may come at once
    bool OverrideSpawnPointType = false;
    SpawnZoneSelection SpawnZones;   // in place of the enemy's own
    Engine::Ref<AnimationID> SpawnAnimation;
    Engine::Ref<SpawnAnticipationDefinition> AnticipationDefinition;  // the enemy's own where there is none
    float AnticipationScale = 1;
};

// When a boss comes.
struct BossSpawnConfig {
    static void Describe(Engine::TypeBuilder<BossSpawnConfig>& type);
    Engine::Ref<EnemyID> EnemyType;
    float TimeToSpawn = 0;
};

class WavePreset {
public:
    static void Describe(Engine::TypeBuilder<WavePreset>& type);

    float Duration = 1;  // until the next one, whoever still lives
    std::vector<EnemyDispersion> Enemies;
    Orvo::Utils::ToggleableField<Engine::Ref<EnemyWarningUIController>> EnemyClassWarning;
};

// What is still to come of a group that has set out.
struct LateGroup {
    static void Describe(Engine::TypeBuilder<LateGroup>& type);
    int Wave = 0;
    int Index = 0;
    int Count = 0;
    float Age = 0;  // seconds since its wave began
};

// And of a wave that has begun, with the last ones of those before it.
struct RestOfWave {
    static void Describe(Engine::TypeBuilder<RestOfWave>& type);
    int Wave = -1;
    float Duration = 0;
    std::vector<LateGroup> Groups;
};

// How much health a crowd has beside others of the same night.
struct HealthWeight {
    static void Describe(Engine::TypeBuilder<HealthWeight>& type);
    float Weight = 1;
    std::optional<float> OnHard;  // where that differs
    int FromMission = 0;
};

// The waves of a level.
class ALevelFlowDefinition {
public:
    static void Describe(Engine::TypeBuilder<ALevelFlowDefinition>& type);
    virtual ~ALevelFlowDefinition() = default;

    // None, and an error in the log, where there is no such wave.
    virtual const WavePreset* GetWavePreset(int waveIndex) const = 0;
    // -1 without an end.
    virtual int WaveCount() const = 0;
    // Each once, however often it comes.
    virtual std::vector<const WavePreset*> AllWaves() const = 0;
    std::vector<EnemyID*> GetContainingEnemyTypes() const;
    // All the experience that its enemies leave.
    virtual int GetTotalXp(const std::vector<WorldUnitRecord>& units, int missionIndex) const = 0;

    float HealthWeightIn(int missionIndex, bool isHard) const;

    std::vector<HealthWeight> HealthWeights;  // each from its mission on, the first also before
    float DefaultSpawnTick = 2;     // seconds between two arrivals of a group
    float RandomTickDeviation = 0;  // either way
};

class ClassicLevelFlowDefinition : public ALevelFlowDefinition {
public:
    static void Describe(Engine::TypeBuilder<ClassicLevelFlowDefinition>& type);
    const WavePreset* GetWavePreset(int waveIndex) const override;
    int WaveCount() const override { return static_cast<int>(WavePresets.size()); }
    int GetTotalXp(const std::vector<WorldUnitRecord>& units, int missionIndex) const override;
    std::vector<const WavePreset*> AllWaves() const override;
    std::shared_ptr<ClassicLevelFlowDefinition> CreateTruncated(int lastWaveIndex) const;

    std::vector<std::shared_ptr<WavePreset>> WavePresets;
};

// Plays some waves once, and then others again and again.
class EndlessLevelFlowDefinition : public ALevelFlowDefinition {
public:
    static void Describe(Engine::TypeBuilder<EndlessLevelFlowDefinition>& type);
    const WavePreset* GetWavePreset(int waveIndex) const override;
    int WaveCount() const override { return -1; }
    int GetTotalXp(const std::vector<WorldUnitRecord>&, int) const override { return std::numeric_limits<int>::max(); }
    std::vector<const WavePreset*> AllWaves() const override;

    std::vector<std::shared_ptr<WavePreset>> PredefinedWavePresets;
    std::vector<std::shared_ptr<WavePreset>> RepeatingWavePresets;
};

// The enemy that a stage has for this name in a mission, the number of the night from 0 on; none where it has none, or keeps it away.
EnemyDefinition* FindSpawnableEnemy(const std::vector<WorldUnitRecord>& units, const EnemyID* id, int missionIndex);

}  // namespace Entities::Level
