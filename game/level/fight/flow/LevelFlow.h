#pragma once

#include <optional>

#include "framework/core/definitions/ToggleableField.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::Level {

enum class SpawnLineOrder { Sequential = 0, Random = 1 };

// A group of enemies in a wave.
class EnemyDispersion {
public:
    static void Describe(Engine::TypeBuilder<EnemyDispersion>& type);

    Engine::Ref<EnemyID> EnemyType;                                   // placeholder that unitPresets of the stage maps to an enemy
    Engine::Vector2 Range{0, 0};                                      // seconds of the wave at which the first and the last enemy spawn
    int Count = 0;                                                    // number of enemies
    bool SpawnInLine = false;                                         // if true, the enemies spawn one by one, next to each other in a row
    bool OverrideSpawnInLinePointOffset = false;                      // if true, spawnInLinePointOffset replaces the setting of the level
    int SpawnInLinePointOffset = 1;                                   // free cells between two enemies of a line
    SpawnLineOrder SpawnInLineOrder = SpawnLineOrder::Sequential;     // the order in which the places of a line are filled
    bool LimitMaxSizeOfWave = false;                                  // if true, preferableMaxSize limits how many enemies spawn at once
    float PreferableMaxSize = 0.5f;                                   // greatest fraction of the group that spawns at once
    bool OverrideSpawnPointType = false;                              // if true, spawnZones replaces the enemy's own zones
    SpawnZoneSelection SpawnZones;                                    // zones of the arena in which the enemies spawn
    Engine::Ref<AnimationID> SpawnAnimation;                          // animation of the enemy's template while it appears
    Engine::Ref<SpawnAnticipationDefinition> AnticipationDefinition;  // marker on the ground before an enemy spawns; replaces the enemy's own marker
    float AnticipationScale = 1;                                      // size of this marker
};

// The time at which a boss should spawn. The game can read and save this class, but doesn't use it.
struct BossSpawnConfig {
    static void Describe(Engine::TypeBuilder<BossSpawnConfig>& type);
    Engine::Ref<EnemyID> EnemyType;
    float TimeToSpawn = 0;  // seconds
};

// A wave of a level.
class WavePreset {
public:
    static void Describe(Engine::TypeBuilder<WavePreset>& type);

    float Duration = 1;                    // seconds until the next wave, even if enemies are left
    std::vector<EnemyDispersion> Enemies;  // groups of enemies
    // Template of a warning that is shown when the wave starts.
    Orvo::Utils::ToggleableField<Engine::Ref<EnemyWarningUIController>> EnemyClassWarning;
};

// The enemies of a group that haven't spawned yet.
struct LateGroup {
    static void Describe(Engine::TypeBuilder<LateGroup>& type);
    int Wave = 0;   // index of the wave
    int Index = 0;  // index of the group in its wave
    int Count = 0;
    float Age = 0;  // seconds since its wave began
};

// The rest of a wave that has started, and of earlier waves that aren't finished. Saved with an unfinished level.
struct RestOfWave {
    static void Describe(Engine::TypeBuilder<RestOfWave>& type);
    int Wave = -1;
    float Duration = 0;  // seconds until the next wave
    std::vector<LateGroup> Groups;
};

// A factor of the enemies' health. It makes a difficult night easier, or an easy one harder.
struct HealthWeight {
    static void Describe(Engine::TypeBuilder<HealthWeight>& type);
    float Weight = 1;
    std::optional<float> OnHard;  // weight in the hard mode; if missing, the same weight as in the normal mode
    int FromMission = 0;          // index of the first mission with this weight, from 0
};

// The waves of a level.
class ALevelFlowDefinition {
public:
    static void Describe(Engine::TypeBuilder<ALevelFlowDefinition>& type);
    virtual ~ALevelFlowDefinition() = default;

    // Returns the wave with this index. Logs an error and returns null if it doesn't exist.
    virtual const WavePreset* GetWavePreset(int waveIndex) const = 0;
    // Returns the number of waves, or -1 if the waves never end.
    virtual int WaveCount() const = 0;
    // Returns each wave once, even if it repeats.
    virtual std::vector<const WavePreset*> AllWaves() const = 0;
    std::vector<EnemyID*> GetContainingEnemyTypes() const;
    // Returns the experience that all enemies of the level drop together, or the largest int if the waves never end.
    virtual int GetTotalXp(const std::vector<WorldUnitRecord>& units, int missionIndex) const = 0;

    float HealthWeightIn(int missionIndex, bool isHard) const;

    std::vector<HealthWeight> HealthWeights;  // sorted by fromMission; the first one also applies to earlier missions
    float DefaultSpawnTick = 2;               // seconds between two spawns of a group
    float RandomTickDeviation = 0;            // greatest number of seconds by which a spawn may be earlier or later
};

// Plays a list of waves once.
class ClassicLevelFlowDefinition : public ALevelFlowDefinition {
public:
    static void Describe(Engine::TypeBuilder<ClassicLevelFlowDefinition>& type);
    const WavePreset* GetWavePreset(int waveIndex) const override;
    int WaveCount() const override { return static_cast<int>(WavePresets.size()); }
    int GetTotalXp(const std::vector<WorldUnitRecord>& units, int missionIndex) const override;
    std::vector<const WavePreset*> AllWaves() const override;
    std::shared_ptr<ClassicLevelFlowDefinition> CreateTruncated(int lastWaveIndex) const;

    std::vector<std::shared_ptr<WavePreset>> WavePresets;  // in the order in which they are played
};

// Plays some waves once, then repeats others without end.
class EndlessLevelFlowDefinition : public ALevelFlowDefinition {
public:
    static void Describe(Engine::TypeBuilder<EndlessLevelFlowDefinition>& type);
    const WavePreset* GetWavePreset(int waveIndex) const override;
    int WaveCount() const override { return -1; }
    int GetTotalXp(const std::vector<WorldUnitRecord>&, int) const override { return std::numeric_limits<int>::max(); }
    std::vector<const WavePreset*> AllWaves() const override;

    std::vector<std::shared_ptr<WavePreset>> PredefinedWavePresets;  // waves that are played once, at the start
    std::vector<std::shared_ptr<WavePreset>> RepeatingWavePresets;   // waves that are repeated without end afterwards
};

// Returns the enemy for this ID in the mission, or null if the stage has none or the enemy must not spawn. missionIndex counts from 0.
EnemyDefinition* FindSpawnableEnemy(const std::vector<WorldUnitRecord>& units, const EnemyID* id, int missionIndex);

}  // namespace Entities::Level
