#pragma once

#include "game/level/fight/run/LevelScene.h"

namespace Entities::Level {

// Parts of a level's scene that may be missing. Each entry is the type of the part and the name of its field in LevelSceneHandler.
#define LEVEL_SCENE_SURROUNDINGS(PART)                                                                                                               \
    PART(GameplayEventsManager, GameplayEventsManager)                                                                                               \
    PART(ShieldDisplay, PlayerShieldDisplay)                                                                                                         \
    PART(LevelUiController, LevelUiController)                                                                                                       \
    PART(TowerHudPanel, TowerHudPanel)                                                                                                               \
    PART(BoostAbilityController, BoostAbilityController)                                                                                             \
    PART(ActiveAbilityManager, ActiveAbilityManager)                                                                                                 \
    PART(ActiveAbilitiesBarController, ActiveAbilitiesBarController)                                                                                 \
    PART(PlayerLevelController, PlayerLevelController)                                                                                               \
    PART(LevelCurrencyController, CurrencyController)                                                                                                \
    PART(MagicButtonController, MagicButtonController)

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
    void* Find(const std::type_info& type) const override;

private:
#define PART(type, name) Engine::Ref<type> _##name;
    LEVEL_SCENE_SURROUNDINGS(PART)
#undef PART
    void SetLayersApart(bool apart) const;

    std::vector<Engine::Ref<PlayerHealthBarDisplay>> _playerHealthBarDisplays;
    std::vector<int> _layersApart;  // layers whose objects never collide with each other, such as projectiles
};

}  // namespace Entities::Level
