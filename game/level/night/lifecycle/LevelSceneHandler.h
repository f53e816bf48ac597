#pragma once

#include "game/level/fight/run/LevelScene.h"

namespace Entities::Level {

class ActiveAbilitiesBarController;
class ActiveAbilityManager;
class BoostAbilityController;
class GameplayEventsManager;
class LevelCurrencyController;
class LevelUiController;
class MagicButtonController;
class PlayerHealthBarDisplay;
class PlayerLevelController;
class ShieldDisplay;
class TowerHudPanel;

// Must be placed on the root of a level's scene. Registers itself as the scene of the current level when it is enabled.
class LevelSceneHandler : public LevelScene {
public:
    static void Describe(Engine::TypeBuilder<LevelSceneHandler>& type);

    const std::vector<Engine::Ref<PlayerHealthBarDisplay>>& PlayerHealthBarDisplays() const { return _playerHealthBarDisplays; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void* Find(TypeId type) const override;

private:
    void SetLayersApart(bool apart) const;

    // Get finds these parts. They may be missing.
    Engine::Ref<GameplayEventsManager> _gameplayEventsManager;
    Engine::Ref<ShieldDisplay> _playerShieldDisplay;
    Engine::Ref<LevelUiController> _levelUiController;
    Engine::Ref<TowerHudPanel> _towerHudPanel;
    Engine::Ref<BoostAbilityController> _boostAbilityController;
    Engine::Ref<ActiveAbilityManager> _activeAbilityManager;
    Engine::Ref<ActiveAbilitiesBarController> _activeAbilitiesBarController;
    Engine::Ref<PlayerLevelController> _playerLevelController;
    Engine::Ref<LevelCurrencyController> _currencyController;
    Engine::Ref<MagicButtonController> _magicButtonController;

    std::vector<Engine::Ref<PlayerHealthBarDisplay>> _playerHealthBarDisplays;
    std::vector<int> _layersApart;  // layers whose objects never collide with each other, such as projectiles
};

}  // namespace Entities::Level
