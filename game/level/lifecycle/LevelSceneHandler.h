/*
 * Holds references to the parts of a level's scene and gives each a getter. One list of type and
 * name pairs drives it: every expansion defines PART for its purpose, runs the list and undefines
 * PART again. A new entry therefore gets its field, its getter and its description together,
 * provided its type is declared before the class. The health bar displays are several of one kind,
 * so they stand outside the list as a vector.
 */
#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/types/TypeFwd.h"

namespace Engine {
// A declaration is enough for the pointers and references here. Parts from other namespaces need
// theirs ahead of the class, since a qualified name after the word class must already be known.
class CanvasGroup;
}
namespace Orvo::CustomUI {
class MultiViewMasterController;
}
namespace Orvo::VisualPresets {
class VisualPresetDisplay;
}
namespace Entities::Utils {
// The list calls it Utils::TextureScroller, which resolves to this namespace when looked up from
// Entities::Level.
class TextureScroller;
}

namespace Entities::Level {

// The parts of a level's scene that others reach through the handler: type, then name. All but the state controller, the
// hero, the grid, the spawner and the pools may be missing.
#define LEVEL_SCENE_PARTS(PART)                                  \
    PART(LevelStateController, StateController)                  \
    PART(Orvo::CustomUI::MultiViewMasterController, ViewController) \
    PART(GridController, GridController)                         \
    PART(TowersManager, TowersManager)                           \
    PART(TowerFactory, TowerFactory)                             \
    PART(ManualAimInputDetection, ManualAimInputDetection)       \
    PART(GameplayEventsManager, GameplayEventsManager)           \
    PART(ShieldDisplay, PlayerShieldDisplay)                     \
    PART(Engine::CanvasGroup, MainUICanvasGroup)                 \
    PART(LevelUiController, LevelUiController)                   \
    PART(TowerHudPanel, TowerHudPanel)                           \
    PART(EnemySpawnerController, EnemySpawnerController)         \
    PART(BoostAbilityController, BoostAbilityController)         \
    PART(ActiveAbilityManager, ActiveAbilityManager)             \
    PART(ActiveAbilitiesBarController, ActiveAbilitiesBarController) \
    PART(Orvo::VisualPresets::VisualPresetDisplay, VisualSwitcher) \
    PART(Utils::TextureScroller, BackgroundScroller)             \
    PART(LevelPools, LevelPoolController)                        \
    PART(PlayerController, PlayerController)                     \
    PART(PlayerLevelController, PlayerLevelController)           \
    PART(LevelCurrencyController, CurrencyController)            \
    PART(MagicButtonController, MagicButtonController)           \
    PART(Engine::Transform, ProjectileRoot)                      \
    PART(Engine::Transform, RectangleRangeStartPoint)

class ActiveAbilitiesBarController;
class ActiveAbilityManager;
class BoostAbilityController;
class LevelCurrencyController;
class EnemySpawnerController;
class GameplayEventsManager;
class GridController;
class LevelPools;
class LevelStateController;
class LevelUiController;
class MagicButtonController;
class ManualAimInputDetection;
class PlayerController;
class PlayerHealthBarDisplay;
class PlayerLevelController;
class ShieldDisplay;
class TowerFactory;
class TowerHudPanel;
class TowersManager;

// Stands on the root of a level's scene and holds its parts together. It tells the level manager of itself when enabled.
class LevelSceneHandler : public Engine::Component {
public:
    // A static member, so that it can reach the private fields it describes.
    static void Describe(Engine::TypeBuilder<LevelSceneHandler>& type);

// PART(LevelPools, LevelPoolController) becomes a getter LevelPoolController() that returns a
// LevelPools pointer. The word class is needed because many getters share the name of their type,
// and inside this class the plain name would then mean the function. A getter gives null for a
// part that is unset.
#define PART(type, name) \
    class type* name() const { return _##name.Get(); }
    LEVEL_SCENE_PARTS(PART)
#undef PART
    const std::vector<Engine::Ref<PlayerHealthBarDisplay>>& PlayerHealthBarDisplays() const { return _playerHealthBarDisplays; }

protected:
    void OnEnable() override;

private:
// Needs the word class for the same reason as the getters. The name tells fields apart, not the
// type: two of the parts are plain transforms.
#define PART(type, name) Engine::Ref<class type> _##name;
    LEVEL_SCENE_PARTS(PART)
#undef PART
    std::vector<Engine::Ref<PlayerHealthBarDisplay>> _playerHealthBarDisplays;
};

}  // namespace Entities::Level
