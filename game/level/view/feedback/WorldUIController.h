#pragma once

#include "framework/core/game/AService.h"
#include "game/level/fight/flow/IEnemyBars.h"
#include "game/level/view/feedback/HealthBars.h"

namespace Entities::Level {

class CellUnlockCostDisplay;
class EnemyController;
class LevelPools;

// Hands out what is shown at a place of the world: health bars, the large one for a boss, prices.
class WorldUIController : public Orvo::Core::AService<WorldUIController>, public IEnemyBars {
public:
    static void Describe(Engine::TypeBuilder<WorldUIController>& type);
    // By the enemy's own wishes, else those of its rank. The first boss gets the large bar.
    void ShowHpDisplay(EnemyController& enemy) override;
    bool IsScreenBossBarActive() const { return _activeScreenBossBar && _activeScreenBossBar->IsActive(); }
    void ShowScreenBossBar(IDamageable& target, Engine::StageObject& prefab, int barCount);
    // What it costs to clear that place, until it despawns. None where there is no such label.
    CellUnlockCostDisplay* GetCellUnlockDisplay(Engine::Transform& place, float scale);

protected:
    void RegisterService() override;
    void UnregisterService() override;

private:
    Engine::Ref<WorldUIHealthBarDisplay> _defaultHealthBarDisplayPrefab;
    Engine::Ref<CellUnlockCostDisplay> _cellUnlockCostDisplayPrefab;
    Engine::Ref<LevelPools> _pools;
    Engine::Ref<Engine::Transform> _screenBossBarParent;
    Engine::Ref<ScreenBossHealthBarDisplay> _activeScreenBossBar;
};

}  // namespace Entities::Level
