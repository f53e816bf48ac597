#pragma once

#include "framework/core/game/AService.h"
#include "game/level/fight/run/RunEvents.h"

namespace Entities::Level {

// The damage of each kind of tower, in the order of their first hits.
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

// The statistics of one wave.
struct WaveAgregativeStats : ITowerDamageAggregator {
    int RerollCount = 0;
    std::vector<TowerEntry> EquippedTowers;  // towers on the grid; Level is the number of skills that upgrade them
    std::vector<TowerEntry> MergedTowers;    // towers that were merged and their new tiers
};

// The statistics of a run.
struct LevelAggregativeStats : ITowerDamageAggregator {
    std::vector<std::shared_ptr<WaveAgregativeStats>> WaveStats;
    int GetRerollCount() const;
    int GetMergeCount() const;
};

// Collects the statistics of a level, and sends an event after each wave.
class LevelAnalyticsController : public Orvo::Core::AService<LevelAnalyticsController> {
public:
    void TrackWaveStarted(RunInstance& run, int waveIndex);
    void TrackWaveCompleted(RunInstance& run, int waveIndex, WaveResultType result);
    void TrackTowerDamage(ATowerDefinition& tower, float damage);
    // Restores the damage of an interrupted run.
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
