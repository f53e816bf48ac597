/*
 * Picks one boss from the enemies that spawn in a battle and measures the damage it takes.
 * BossHooks creates a tracker when a run starts and lets go of it when the battle exits. Spawn
 * signals lead to the boss, its death fixes the result, and the exit reports either that stored
 * result or a fresh measurement of the living boss.
 */
#include "liveops/challenges/BossDamageTracker.h"

#include "framework/core/game/AGame.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Seasonality {

void BossDamageTracker::StartTracking() {
    if (auto* spawner = Level::CurrentLevel::Get<Level::EnemySpawnerController>())
        spawner->EnemySpawnedSignal().AddListener({this, &BossDamageTracker::OnEnemySpawned});
}

void BossDamageTracker::OnEnemySpawned(Level::EnemyController& enemy, Level::EnemyClassDefinition*) {
    Level::EnemyClassDefinition* rank = enemy.Definition().EnemyClass();
    bool isBoss = _bossClass ? rank == _bossClass.Get() : rank && rank->ScreenHpBarPrefab();
    // The first match stays the boss, so the damage to later ones isn't counted.
    if (_boss || !isBoss) return;
    _boss = &enemy;
    _livingBoss = &enemy;
    enemy.DiedSignal().AddListener({this, &BossDamageTracker::OnBossDied});
}

void BossDamageTracker::OnBossDied() {
    if (_finalDamage || !_boss) return;
    // Stored before the signal goes out, so that listeners asking for the result already get the
    // final one.
    _finalDamage = Measure(*_boss);
    BossDefeated.Dispatch();
}

BossDamage BossDamageTracker::Measure(Level::EnemyController& boss) {
    float health = boss.MaxHealth(), healthLeft = std::clamp(boss.CurrentHealth(), 0.f, health);
    int bars = std::max(boss.Definition().HealthBarCount(), 0);
    // Rounds up, so that a partly drained bar still counts as left: with 3 bars and 450 of 1000
    // health, 1.35 becomes 2, and 1 bar is depleted.
    int barsLeft = health > 0 ? static_cast<int>(std::ceil(healthLeft / health * static_cast<float>(bars))) : 0;
    return {health - healthLeft, bars - barsLeft};
}

std::optional<BossDamage> BossDamageTracker::TryGetResult() const {
    if (_finalDamage || !_boss || !_livingBoss) return _finalDamage;
    return Measure(*_boss);
}

void BossHooks::OnRunStarting(Level::RunInstance& run) {
    _tracker = std::make_shared<BossDamageTracker>(_bossClass);
    _tracker->BossDefeated.AddListener([this, run = Engine::Ref(&run)] {
        if (run) OnBossDefeated(*run);
    });
    _tracker->StartTracking();
}

void BossHooks::OnBattleExiting(Level::RunInstance& run) {
    auto tracker = std::exchange(_tracker, nullptr);
    bool counts = tracker && Orvo::Core::AGame::HasInstance();  // a battle doesn't count if the game is closed during it
    if (auto damage = counts ? tracker->TryGetResult() : std::nullopt) OnBossFought(run, *damage);
}

}  // namespace Entities::Seasonality
