#pragma once

#include "game/level/fight/run/ALevelContext.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {
class EnemyClassDefinition;
class EnemyController;
class EnemySpawnerController;
}  // namespace Entities::Level

namespace Entities::Seasonality {

struct BossDamage {
    float Damage = 0;
    int BarsDepleted = 0;
};

// Finds the first boss that comes in a battle, and knows how much of his health he has lost.
class BossDamageTracker : public Engine::Tracked {
public:
    // Without a class, whoever has a health bar at the edge of the screen is a boss.
    explicit BossDamageTracker(Engine::Ref<Level::EnemyClassDefinition> bossClass) : _bossClass(std::move(bossClass)) {}
    ~BossDamageTracker() override { End(); }

    void Begin();
    void End();
    // None before he has come.
    std::optional<BossDamage> TryGetResult() const;
    Engine::Signal<> BossDefeated;

private:
    void OnEnemySpawned(Level::EnemyController& enemy, Level::EnemyClassDefinition*);
    void OnBossDied();
    static BossDamage Measure(Level::EnemyController& boss);

    Engine::Ref<Level::EnemyClassDefinition> _bossClass;
    Engine::Ref<Level::EnemySpawnerController> _spawner;
    Engine::Ref<Level::EnemyController> _boss;
    Level::UnitRef _life;
    std::optional<BossDamage> _final;  // once he is dead: soon he lives again as another
};

// What a module is that cares for the boss of each battle.
class BossHooks : public Level::IRunStartingHook, public Level::IBattleExitingHook {
public:
    void OnRunStarting(Level::RunInstance& run) final;
    void OnBattleExiting(Level::RunInstance& run) final;

protected:
    virtual void OnBossFought(Level::RunInstance&, const BossDamage&) {}
    virtual void OnBossDefeated(Level::RunInstance&) {}
    Engine::Ref<Level::EnemyClassDefinition> _bossClass;

private:
    std::shared_ptr<BossDamageTracker> _tracker;  // during a battle
};

}  // namespace Entities::Seasonality
