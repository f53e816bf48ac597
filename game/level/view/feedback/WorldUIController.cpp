/*
 * Takes bars and price labels from pools, ties them to a place in the world and arranges their
 * return. An enemy gets either the large bar on the screen or a small bar above it. The small bars
 * and labels signal when they are done, and a listener added here then hands them back. The large
 * bar isn't pooled: one instance is kept and shown again for later targets.
 */
#include "game/level/view/feedback/WorldUIController.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/view/feedback/WorldUIComponent.h"

namespace Entities::Level {

void WorldUIController::RegisterService() {
    // Registers the service under its own type first, then as IEnemyBars. UnregisterService undoes
    // this in reverse order.
    AService::RegisterService();
    RegisterAs<IEnemyBars>();
}

void WorldUIController::UnregisterService() {
    UnregisterAs<IEnemyBars>();
    AService::UnregisterService();
}

// Shows the bars of hurt enemies again after a crowd has become smaller.
void WorldUIController::OnLateFrame() {
    // Stores the new state and gets the old one in one step, so the bars are updated just in the
    // frame in which the crowd ends, not in each frame.
    bool wasCrowded = std::exchange(_isCrowded, _defaultHealthBarDisplayPrefab && _defaultHealthBarDisplayPrefab->IsCrowd());
    if (!wasCrowded || _isCrowded) return;
    for (auto* bar : GetObject().GetComponentsInChildren<WorldUIHealthBarDisplay>()) bar->UpdateHealth(false);
}

void WorldUIController::ShowHpDisplay(EnemyController& enemy) {
    const EnemyDefinition& definition = enemy.Definition();
    const EnemyClassDefinition* rank = enemy.SpawnRank();
    // For both kinds of bar, the enemy's definition goes before its rank, and the rank can be
    // null.
    Engine::StageObject* screenBar = definition.ScreenHpBarPrefabOverride();
    if (!screenBar && rank) screenBar = rank->ScreenHpBarPrefab();
    // While the large bar is in use, a second boss goes on to the code below and gets a small bar.
    if (screenBar && !IsScreenBossBarActive()) return ShowScreenBossBar(enemy, *screenBar, definition.HealthBarCount());

    Engine::StageObject* barPrefab = definition.HpBarPrefabOverride();
    if (!barPrefab && rank) barPrefab = rank->HpBarPrefab();
    WorldUIHealthBarDisplay* prefab = barPrefab ? barPrefab->GetComponent<WorldUIHealthBarDisplay>() : _defaultHealthBarDisplayPrefab.Get();
    // Follows the enemy's own transform if it names no position for the bar.
    Engine::Transform& transform = enemy.HealthBarPosition() ? *enemy.HealthBarPosition() : enemy.GetTransform();
    auto* bar = _pools ? _pools->GetInstance(prefab, transform.Position(), {1, 0, 0, 0}, &GetTransform()) : nullptr;
    if (!bar) return;
    bar->GetTransform().SetLocalRotation({1, 0, 0, 0});
    bar->Initialize(enemy);
    bar->SetMultiBarConfig(definition.HealthBarCount());
    // The bar may have served another enemy. Listeners from that use must go, or they would run
    // along with the new one.
    bar->DestroySignal().RemoveAllListeners();
    // Runs once per use, so the bar isn't returned twice. The lambda holds its own reference to
    // the pools and tests it, because they may be gone by then.
    bar->DestroySignal().AddOnce({bar, [pools = _pools, bar] {
                                      if (pools) pools->ReturnInstance(bar);
                                  }});
    bar->SetTransformToFollow(transform, 1);
}

void WorldUIController::ShowScreenBossBar(IDamageable& target, Engine::StageObject& prefab, int barCount) {
    // Creates the bar at first need, below _screenBossBarParent or, if that isn't set, below this
    // object.
    if (!_activeScreenBossBar) {
        Engine::Transform& parent = _screenBossBarParent ? *_screenBossBarParent : GetTransform();
        _activeScreenBossBar = Engine::Instantiate(prefab, &parent.GetObject()).GetComponent<ScreenBossHealthBarDisplay>();
    }
    if (_activeScreenBossBar) _activeScreenBossBar->Show(target, barCount);
}

CellUnlockCostDisplay* WorldUIController::GetCellUnlockDisplay(Engine::Transform& place, float scale) {
    auto* label = _pools ? _pools->GetInstance(_cellUnlockCostDisplayPrefab.Get(), place.Position(), {1, 0, 0, 0}, &GetTransform()) : nullptr;
    if (!label) return nullptr;
    label->Initialize(place, scale);
    // Added after the label has been taken from the pool, because WorldUIComponent removes its
    // listeners in OnSpawned. It removes them in OnDespawned too, so this one lasts for a single
    // use.
    label->ShouldDespawnSignal().AddListener({label, [pools = _pools, label] {
                                                  if (pools) pools->ReturnInstance(label);
                                              }});
    return label;
}

void WorldUIController::Describe(Engine::TypeBuilder<WorldUIController>& type) {
    type.Fields<&WorldUIController::_defaultHealthBarDisplayPrefab, &WorldUIController::_cellUnlockCostDisplayPrefab, &WorldUIController::_pools,
                &WorldUIController::_screenBossBarParent>();
}

}  // namespace Entities::Level
