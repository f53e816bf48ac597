#pragma once

#include "framework/core/game/AService.h"
#include "game/level/fight/flow/IEnemyBars.h"
#include "game/level/view/feedback/HealthBars.h"

namespace Entities::Level {

class CellUnlockCostDisplay;
class EnemyController;
class LevelPools;

// Creates UI elements for places in the world: health bars, the large health bar of a boss, and prices.
class WorldUIController : public Orvo::Core::AService<WorldUIController>, public IEnemyBars {
public:
    static void Describe(Engine::TypeBuilder<WorldUIController>& type);
    // Shows the enemy's health bar. Uses the bar that the enemy's definition names, otherwise the bar of its rank. A boss gets the large bar if no
    // other boss uses it.
    void ShowHpDisplay(EnemyController& enemy) override;
    bool IsCrowded() const { return _isCrowded; }
    bool IsScreenBossBarActive() const { return _activeScreenBossBar && _activeScreenBossBar->IsActive(); }
    void ShowScreenBossBar(IDamageable& target, Engine::StageObject& prefab, int barCount);
    // Returns a label for the price to clear a place. It is valid until it despawns. Returns null if no label is configured.
    CellUnlockCostDisplay* GetCellUnlockDisplay(Engine::Transform& place, float scale);

protected:
    void RegisterService() override;
    void UnregisterService() override;
    void OnLateFrame() override;

private:
    Engine::Ref<WorldUIHealthBarDisplay> _defaultHealthBarDisplayPrefab;
    Engine::Ref<CellUnlockCostDisplay> _cellUnlockCostDisplayPrefab;
    Engine::Ref<LevelPools> _pools;
    Engine::Ref<Engine::Transform> _screenBossBarParent;
    Engine::Ref<ScreenBossHealthBarDisplay> _activeScreenBossBar;
    bool _isCrowded = false;  // whether the small bars are hidden, because there are many enemies
};

}  // namespace Entities::Level
