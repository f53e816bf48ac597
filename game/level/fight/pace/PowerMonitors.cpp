/*
 * Keeps running totals for the two sides of a level as static state: the strength of the living
 * enemies and the power that the player has gained. Notifications change a total through
 * PowerCurve::Record, which also updates the peak and the history, and then signal Changed so that
 * listeners can read the new values.
 */
#include "game/level/fight/pace/PowerMonitors.h"

#include "framework/core/game/Reboot.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

void PowerCurve::Record(float power) {
    Power = power;
    Peak = std::max(Peak, power);
    // The history is a ring of 256 places: after index 255 comes 0, so the newest value overwrites
    // the oldest.
    History[HistoryHead] = power;
    HistoryHead = (HistoryHead + 1) % HISTORY_SIZE;
}

void RuntimeDifficultyMonitor::NotifyWaveStarted(int waveIndex) {
    _waveIndex = waveIndex;
    _isActive = true;
    Changed().Dispatch();
}

void RuntimeDifficultyMonitor::NotifySpawn(const EnemyDefinition* definition) {
    if (!definition) return;
    _alivePower.Record(_alivePower.Power + definition->UnitPower());
    Changed().Dispatch();
}

void RuntimeDifficultyMonitor::NotifyRemoved(const EnemyDefinition* definition) {
    if (!definition) return;
    // The end of a level sets the power to 0, so enemies removed afterwards would make it negative
    // without this limit.
    _alivePower.Record(std::max(0.0f, _alivePower.Power - definition->UnitPower()));
    Changed().Dispatch();
}

void RuntimeDifficultyMonitor::NotifyLevelEnded() {
    // Sets the power directly instead of recording it, so the peak and the history stay as they
    // were.
    _alivePower.Power = _closestEnemyDistance = 0;
    _isActive = false;
    Changed().Dispatch();
}

void RuntimeDifficultyMonitor::Reset() {
    _alivePower = {};
    _waveIndex = 0;
    _isActive = false;
    _closestEnemyDistance = 0;
}

void RuntimePlayerPowerMonitor::NotifyActivated() {
    _isActive = true;
    Changed().Dispatch();
}

void RuntimePlayerPowerMonitor::NotifyReset() {
    _player.Power = 0;
    _isActive = false;
    Changed().Dispatch();
}

void RuntimePlayerPowerMonitor::NotifyTowerPlaced(const ATowerDefinition* definition, float elementalMultiplier) {
    if (!definition) return;
    // Level 0 counts as level 1. A tower of level 3 with a multiplier of 2 adds (10 + 2 * 2) * 2 =
    // 28.
    int levels = std::max(definition->CurrentLoadoutLevel(), 1) - 1;
    Add((TOWER_BASE_POWER + META_LEVEL_POWER * static_cast<float>(levels)) * elementalMultiplier);
}

void RuntimePlayerPowerMonitor::NotifySkillSelected(int rarityNumber, bool isNewTower) {
    // Keeps the index inside RARITY_POWER: rarity 9 counts as 6 and adds 25, while rarity 3 with a
    // new tower adds 7 + 8 = 15.
    int rarity = std::clamp(rarityNumber, 1, static_cast<int>(RARITY_POWER.size()));
    Add(RARITY_POWER[rarity - 1] + (isNewTower ? NEW_TOWER_EXTRA_POWER : 0));
}

void RuntimePlayerPowerMonitor::Add(float power) {
    _player.Record(_player.Power + power);
    Changed().Dispatch();
}

void RuntimePlayerPowerMonitor::Reset() {
    _player = {};
    _isActive = false;
}

static const Orvo::Core::ExecuteOnReboot reset(0, [] {
    RuntimeDifficultyMonitor::Reset();
    RuntimePlayerPowerMonitor::Reset();
});

}  // namespace Entities::Level
