#pragma once

#include "framework/core/game/AService.h"
#include "game/level/fight/run/RunEvents.h"

namespace Entities::Level {

// How much each kind of tower has done, in the order in which they first hit.
class ITowerDamageAggregator {
public:
    struct TowerDamage {
        static void Describe(Engine::TypeBuilder<TowerDamage>& type);
        Engine::Ref<ATowerDefinition> Tower;
        float Damage = 0;
    };
    const std::vector<TowerDamage>& DamageDealtPerTower() const { return _damageDealtPerTower; }
    float TotalDamageDealt() const;
    float GetTowerDamageDealt(const ATowerDefinition& tower) const;
    void AddTowerDamageDealt(ATowerDefinition& tower, float damage);

private:
    std::vector<TowerDamage> _damageDealtPerTower;
};

struct TowerEntry {
    Engine::Ref<ATowerDefinition> Tower;
    int Level = 0;
};

// The statistics of the wave that is fought.
struct WaveAgregativeStats : ITowerDamageAggregator {
    int RerollCount = 0;
    std::vector<TowerEntry> EquippedTowers;  // on the grid
    std::vector<TowerEntry> MergedTowers;    // two that became one, and the tier of that
};

// Those of a run so far.
struct LevelAggregativeStats : ITowerDamageAggregator {
    std::vector<std::shared_ptr<WaveAgregativeStats>> WaveStats;
    int GetRerollCount() const;
    int GetMergeCount() const;
};

// Counts what the towers do in a level, and tells of each wave that is over.
class LevelAnalyticsController : public Orvo::Core::AService<LevelAnalyticsController> {
public:
    void TrackWaveStarted(RunInstance& run, int waveIndex);
    void TrackWaveCompleted(RunInstance& run, int waveIndex, WaveResultType result);
    void TrackTowerDamage(ATowerDefinition& tower, float damage);
    // What they had done before the game ended in the middle of it.
    void Restore(const std::vector<ITowerDamageAggregator::TowerDamage>& damage);

    const std::shared_ptr<Level::LevelAggregativeStats>& LevelAggregativeStats() const { return _levelAggregativeStats; }
    const std::shared_ptr<WaveAgregativeStats>& CurrentWaveStats() const { return _currentWaveStats; }
    Engine::Signal<ATowerDefinition&, float>& TowerDamageUpdated() { return _towerDamageUpdated; }

private:
    std::shared_ptr<Level::LevelAggregativeStats> _levelAggregativeStats = std::make_shared<Level::LevelAggregativeStats>();
    std::shared_ptr<WaveAgregativeStats> _currentWaveStats = std::make_shared<WaveAgregativeStats>();
    Engine::Signal<ATowerDefinition&, float> _towerDamageUpdated;
};

}  // namespace Entities::Level
