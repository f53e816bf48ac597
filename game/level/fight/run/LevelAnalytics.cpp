/*
 * Adds up damage, rerolls and merges for the running wave and for the whole level. A hit goes into
 * both aggregators and is then signalled, while a wave result is announced and the wave is
 * appended to the level's list. The running wave is a shared object, so the copy of the pointer in
 * the event and in the list still sees later hits. TrackWaveStarted must come before the hits of a
 * new wave, or they count for the old one.
 */
#include "game/level/fight/run/LevelAnalytics.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"

namespace Entities::Level {

float ITowerDamageAggregator::TotalDamageDealt() const {
    float total = 0;
    for (const TowerDamage& entry : _damageDealtPerTower) total += entry.Damage;
    return total;
}

float ITowerDamageAggregator::GetTowerDamageDealt(const ATowerDefinition& tower) const {
    auto entry = std::ranges::find_if(_damageDealtPerTower, [&](const TowerDamage& candidate) { return candidate.Tower == &tower; });
    return entry == _damageDealtPerTower.end() ? 0 : entry->Damage;
}

void ITowerDamageAggregator::AddTowerDamageDealt(ATowerDefinition& tower, float damage) {
    auto entry = std::ranges::find_if(_damageDealtPerTower, [&](const TowerDamage& candidate) { return candidate.Tower == &tower; });
    if (entry == _damageDealtPerTower.end()) _damageDealtPerTower.push_back({&tower, damage});
    else entry->Damage += damage;
}

int LevelAggregativeStats::GetRerollCount() const {
    int count = 0;
    for (const auto& wave : WaveStats) count += wave->RerollCount;
    return count;
}

int LevelAggregativeStats::GetMergeCount() const {
    int count = 0;
    for (const auto& wave : WaveStats) count += static_cast<int>(wave->MergedTowers.size());
    return count;
}

void LevelAnalyticsController::TrackWaveStarted(RunInstance&, int) { _currentWaveStats = std::make_shared<WaveAgregativeStats>(); }

void LevelAnalyticsController::TrackWaveCompleted(RunInstance& run, int waveIndex, WaveResultType result) {
    // A wave can get more than one result, so the tower list is built anew each time instead of
    // growing.
    _currentWaveStats->EquippedTowers.clear();
    for (const auto& tower : run.GridTowers()) {
        _currentWaveStats->EquippedTowers.push_back({tower->Definition(), tower->NumActiveSkillUpgrades()});
    }
    WaveCompletedEvent event;
    event.Run = run.shared_from_this();
    event.WaveIndex = waveIndex;
    event.Result = result;
    event.Stats = _currentWaveStats;
    Orvo::Core::Announce("A wave was completed", event);
    auto& waves = _levelAggregativeStats->WaveStats;
    // A second result without a new start in between must not add the same wave again, or its
    // rerolls and merges would be counted twice.
    if (waves.empty() || waves.back() != _currentWaveStats) waves.push_back(_currentWaveStats);
}

void LevelAnalyticsController::TrackTowerDamage(ATowerDefinition& tower, float damage) {
    _currentWaveStats->AddTowerDamageDealt(tower, damage);
    _levelAggregativeStats->AddTowerDamageDealt(tower, damage);
    _towerDamageUpdated.Dispatch(tower, damage);
}

void LevelAnalyticsController::Restore(const std::vector<ITowerDamageAggregator::TowerDamage>& damage) {
    for (const auto& [tower, dealt] : damage) {
        // Restored damage takes the path of a normal hit, so it also counts for the current wave
        // and reaches the listeners.
        if (tower && tower->IsValid()) TrackTowerDamage(*tower, dealt);
    }
}

void ITowerDamageAggregator::TowerDamage::Describe(Engine::TypeBuilder<TowerDamage>& type) {
    type.Saved("who", &TowerDamage::Tower);
    type.Saved<&TowerDamage::Damage>().AtLeast(0);
}
static const Engine::Described<LevelAnalyticsController> described;

}  // namespace Entities::Level
