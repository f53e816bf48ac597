/*
 * Makes the scene of a level reachable for other code and sets the physics up for it. When
 * enabled, it registers in CurrentLevel, and Find then answers lookups by type, first from the
 * parts of LevelScene and then from its own. While it is enabled, objects within each layer of
 * _layersApart don't collide with each other.
 */
#include "game/level/night/lifecycle/LevelSceneHandler.h"

#include "engine/physics/Physics.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/scene/TextureScroller.h"
#include "framework/ui/widgets/multiviews/MultiView.h"
#include "game/level/draft/abilities/BoostAbilityController.h"
#include "game/level/draft/progression/PlayerLevelController.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/targeting/ManualAimInputDetection.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelCurrencyController.h"
#include "game/level/view/events/GameplayEventsManager.h"
#include "game/level/view/feedback/HealthBars.h"
#include "game/level/view/ui/ActiveAbilityViews.h"
#include "game/level/view/ui/LevelUiController.h"
#include "game/level/view/ui/MagicButton.h"
#include "game/level/view/ui/TowerHud.h"

namespace Entities::Level {

void LevelSceneHandler::OnEnable() {
    // LevelManager::OpenLevelScreen checks for this registration after waiting a frame, and throws
    // without it.
    CurrentLevel::SetScene(this);
    SetLayersApart(true);
}
// The collision settings belong to the physics and not to this object, so they have to be switched
// back here.
void LevelSceneHandler::OnDisable() { SetLayersApart(false); }

void LevelSceneHandler::SetLayersApart(bool apart) const {
    // Pairs each layer only with itself. With the layers 8 and 9, the pairs 8-8 and 9-9 change,
    // while 8-9 stays as it is.
    for (int layer : _layersApart) Engine::Physics::SetLayersCollide(layer, layer, !apart);
}

void* LevelSceneHandler::Find(TypeId type) const {
    void* common = LevelScene::Find(type);
    // A part known to the base class takes precedence over the fields below.
    if (common) return common;
    return FindIn(type, _gameplayEventsManager, _playerShieldDisplay, _levelUiController, _towerHudPanel, _boostAbilityController,
                  _activeAbilityManager, _activeAbilitiesBarController, _playerLevelController, _currencyController, _magicButtonController);
}

void LevelSceneHandler::Describe(Engine::TypeBuilder<LevelSceneHandler>& type) {
    DescribeParts(type);
    // A new part has to be added here and in Find, otherwise it is described but can't be looked
    // up by its type.
    type.Fields<&LevelSceneHandler::_gameplayEventsManager, &LevelSceneHandler::_playerShieldDisplay, &LevelSceneHandler::_levelUiController,
                &LevelSceneHandler::_towerHudPanel, &LevelSceneHandler::_boostAbilityController, &LevelSceneHandler::_activeAbilityManager,
                &LevelSceneHandler::_activeAbilitiesBarController, &LevelSceneHandler::_playerLevelController,
                &LevelSceneHandler::_currencyController, &LevelSceneHandler::_magicButtonController, &LevelSceneHandler::_playerHealthBarDisplays,
                &LevelSceneHandler::_layersApart>();
}

}  // namespace Entities::Level
