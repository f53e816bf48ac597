#pragma once

#include "game/level/fight/Fwd.h"
#include "game/level/fight/run/ALevelContext.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Seasonality {

struct BossDamage {
    float Damage = 0;
    int BarsDepleted = 0;
};

// Finds the first boss that spawns in a battle, and tracks the damage that it takes.
class BossDamageTracker : public Engine::Tracked {
public:
    // If bossClass is null, every enemy with a health bar at the edge of the screen counts as a boss.
    explicit BossDamageTracker(Engine::Ref<Level::EnemyClassDefinition> bossClass) : _bossClass(std::move(bossClass)) {}

    void StartTracking();
    // Returns the damage that the boss has taken, or nullopt if no boss has spawned yet.
    std::optional<BossDamage> TryGetResult() const;
    Engine::Signal<> BossDefeated;

private:
    void OnEnemySpawned(Level::EnemyController& enemy, Level::EnemyClassDefinition*);
    void OnBossDied();
    static BossDamage Measure(Level::EnemyController& boss);

    Engine::Ref<Level::EnemyClassDefinition> _bossClass;
    Engine::Ref<Level::EnemyController> _boss;
    Level::UnitRef _livingBoss;              // null after the boss has died
    std::optional<BossDamage> _finalDamage;  // set when the boss dies, because its object is reused for other enemies
};

// Base class for modules that react to the boss of each battle.
class BossHooks : public Level::IRunStartingHook, public Level::IBattleExitingHook {
public:
    void OnRunStarting(Level::RunInstance& run) final;
    void OnBattleExiting(Level::RunInstance& run) final;

protected:
    virtual void OnBossFought(Level::RunInstance&, const BossDamage&) {}
    virtual void OnBossDefeated(Level::RunInstance&) {}
    Engine::Ref<Level::EnemyClassDefinition> _bossClass;  // the class of enemies that count as the boss

private:
    std::shared_ptr<BossDamageTracker> _tracker;  // null while no battle is running
};

}  // namespace Entities::Seasonality
