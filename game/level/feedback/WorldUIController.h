#pragma once

#include "framework/core/game/AService.h"
#include "game/level/feedback/HealthBars.h"

namespace Entities::Level {

class EnemyController;
class LevelPools;

// Hands out what is shown at a unit: health bars, and the large one for a boss.
class WorldUIController : public Orvo::Core::AService<WorldUIController> {
public:
    static void Describe(Engine::TypeBuilder<WorldUIController>& type);
    // By the enemy's own wishes, else those of its rank. The first boss gets the large bar.
    void ShowHpDisplay(EnemyController& enemy);
    bool IsScreenBossBarActive() const { return _activeScreenBossBar && _activeScreenBossBar->IsActive(); }
    void ShowScreenBossBar(IDamageable& target, Engine::StageObject& prefab, int barCount);

private:
    Engine::Ref<WorldUIHealthBarDisplay> _defaultHealthBarDisplayPrefab;
    Engine::Ref<LevelPools> _pools;
    Engine::Ref<Engine::Transform> _screenBossBarParent;
    Engine::Ref<ScreenBossHealthBarDisplay> _activeScreenBossBar;
};

}  // namespace Entities::Level
