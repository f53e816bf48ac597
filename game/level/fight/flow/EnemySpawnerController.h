#pragma once

#include "engine/callbacks/Busy.h"
#include "framework/core/events/SafeSignal.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/behaviours/CrowdSpacing.h"

namespace Entities::Level {

// Enemies that another enemy calls, and that appear one after the other.
struct CalledGroup {
    EnemyDefinition* definition;
    Engine::Vector3 position;  // position of the calling enemy
    int count;                 // number of enemies that haven't appeared yet; reduced by the code that spawns them
    bool grantsXp = true;
};

// Spawns the enemies of all waves, and notifies listeners when the last one is dead.
class EnemySpawnerController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnemySpawnerController>& type);

    // Spawns a wave, and ends after the wave's duration, even if some groups are still spawning. If the run was interrupted in this wave, only spawns
    // the rest.
    Engine::Task<> SpawnWave(std::shared_ptr<RunInstance> run, const WavePreset& wave, std::stop_token token);
    // Continues with another wave. Enemies that haven't spawned yet don't come any more. Returns false if no wave is running, or if the other one doesn't
    // exist.
    bool TryJumpToWave(RunInstance& run, int waveIndex);
    Engine::Task<> WaitForAllEnemiesToDie(std::shared_ptr<RunInstance> run, std::stop_token token);
    // Returns whether such an enemy will still spawn in the groups that have started.
    bool WillSpawn(bool (*isWanted)(const EnemyDefinition&)) const;
    bool IsSpawningInProgress() const { return _isSpawning || !_groups.empty(); }
    // Returns whether all enemies of the current wave have spawned, although its time isn't over.
    bool IsWaitingForEndOfWave() const { return _isSpawning && _groups.empty(); }
    std::shared_ptr<Level::RestOfWave> RestOfWave(const RunInstance& run) const;

    // Spawns one enemy. spawnPoints chooses its position; if spawnPoints is null, the default controller does. Logs a warning and returns null if the
    // enemy has no template.
    EnemyController* SpawnEnemy(RunInstance& run, EnemyDefinition& definition, ASpawnPointController* spawnPoints, const SpawnRequest& request,
                                EnemyClassDefinition* spawnRank = nullptr, AnimationID* spawnAnimation = nullptr);
    EnemyController* SpawnEnemy(RunInstance& run, EnemyDefinition& definition, const Engine::Vector3& position,
                                EnemyClassDefinition* spawnRank = nullptr, AnimationID* spawnAnimation = nullptr);
    // Call this before restoring the enemies of an interrupted night. While the returned object exists, enemies don't call others, because these are
    // restored, too. Restored enemies also don't play their spawn animation.
    [[nodiscard]] Engine::Busy BeginRestoring() { return Engine::Busy(_isRestoring); }
    bool IsRestoring() const { return _isRestoring; }
    // Registers a group until the returned pointer is released, so that its remaining enemies are saved with the night.
    [[nodiscard]] std::shared_ptr<CalledGroup> AddCalledGroup(const CalledGroup& group);
    std::vector<CalledGroup> CalledGroups() const;
    // Returns all enemies to their pools.
    void ClearSpawnedEnemies();

    Engine::Task<> PreloadAllWaves(std::shared_ptr<RunInstance> run);
    std::vector<EnemyDefinition*> GetSpawnableEnemyDefinitions(const RunInstance& run) const;

    // Returns the z coordinate below which enemies can be targeted.
    float EnemiesSetTargetableBound() const { return _enemiesSetTargetableBound; }
    std::optional<std::pair<float, float>> SpawnHorizontalBounds() const;

    Engine::Signal<EnemyController&, EnemyClassDefinition*>& EnemySpawnedSignal() { return _enemySpawned; }
    Engine::Signal<EnemyController&>& EnemyDiedSignal() { return _enemyDied; }
    Engine::Signal<EnemyController&>& EnemyTerminatedSignal() { return _enemyTerminated; }
    Engine::Signal<>& AllEnemiesDiedSignal() { return _allEnemiesDied; }
    // Sent when a warning appears in the middle of the screen.
    Engine::Signal<>& WarningShown() { return _warningShown; }

protected:
    void OnFixedStep() override;

private:
    struct SpawnGroup;
    void StartGroup(std::shared_ptr<RunInstance> run, EnemyDispersion group, const LateGroup& lateGroup, std::stop_token token);
    void StartLateGroup(std::shared_ptr<RunInstance> run, const LateGroup& lateGroup, std::stop_token token);
    Engine::Task<> RunSpawnGroup(std::shared_ptr<RunInstance> run, std::shared_ptr<SpawnGroup> group, std::stop_token token);
    Engine::Task<> SpawnEnemyGroup(std::shared_ptr<RunInstance> run, std::shared_ptr<SpawnGroup> group);
    Engine::Task<> SpawnEnemyWithAnticipation(std::shared_ptr<RunInstance> run, std::shared_ptr<SpawnGroup> group, Engine::Vector3 place);
    Engine::Task<> PlayAnticipation(Engine::Ref<SpawnAnticipationController> marker);
    Engine::Task<> ShowWarning(EnemyWarningUIController& prefab, const EnemyDefinition* leader);
    void PlanSpawns(const RunInstance& run, SpawnGroup& group);
    void FindPlaces(SpawnGroup& group, int count);
    void Spawn(RunInstance& run, SpawnGroup& group, const Engine::Vector3& place);
    void ResolveSpawnPositions(const EnemyDefinition& enemy, ASpawnPointController* spawnPoints, const SpawnRequest& request,
                               std::vector<Engine::Vector3>& results) const;
    EnemyController* CreateEnemyInstance(RunInstance& run, EnemyDefinition& definition, EnemyClassDefinition* rank, const Engine::Vector3& position,
                                         AnimationID* animation);
    void OnEnemyGone(EnemyController& enemy, bool hasDied);
    void NotifyIfAllAreDead(const RunInstance& run);

    Engine::Ref<ASpawnPointController> _spawnPointController;
    Engine::Ref<Engine::Transform> _spawnRoot;
    Engine::Ref<Engine::StageObject> _enemyWarningParent;
    float _enemiesSetTargetableBound = 0;
    bool _isRestoring = false;
    bool _isSpawning = false;
    std::vector<std::shared_ptr<SpawnGroup>> _groups;  // groups that are still spawning
    std::vector<std::weak_ptr<CalledGroup>> _calledGroups;
    Engine::Ref<RunInstance> _scheduledRun;
    int _scheduledWave = 0;
    float _waveDeadline = 0;
    CrowdSpacing _spacing;
    int _stepsWithSpacing = 0;
    std::vector<Engine::Vector3> _singleSpawnPosition;
    Orvo::Utils::SafeSignal<EnemyController&, EnemyClassDefinition*> _enemySpawned;
    Orvo::Utils::SafeSignal<EnemyController&> _enemyDied;
    Orvo::Utils::SafeSignal<EnemyController&> _enemyTerminated;
    Orvo::Utils::SafeSignal<> _allEnemiesDied;
    Orvo::Utils::SafeSignal<> _warningShown;
};

}  // namespace Entities::Level
