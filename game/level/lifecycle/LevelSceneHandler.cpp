/*
 * Makes the scene's handler known to the current level when it is enabled, and describes its parts
 * to the type system. Both the description and the lookup by type are spelled out by macros over
 * the part lists, so they follow the lists without edits here.
 */
#include "game/level/lifecycle/LevelSceneHandler.h"

#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/scene/TextureScroller.h"
#include "framework/ui/widgets/multiviews/MultiView.h"
#include "game/level/abilities/ActiveAbilityViews.h"
#include "game/level/abilities/BoostAbilityController.h"
#include "game/level/events/GameplayEventsManager.h"
#include "game/level/feedback/HealthBars.h"
#include "game/level/flow/EnemySpawnerController.h"
#include "game/level/lifecycle/LevelCurrencyController.h"
#include "game/level/pooling/LevelPools.h"
#include "game/level/progression/PlayerLevelController.h"
#include "game/level/run/CurrentLevel.h"
#include "game/level/states/LevelStateController.h"
#include "game/level/targeting/ManualAimInputDetection.h"
#include "game/level/towers/TowersManager.h"
#include "game/level/ui/LevelUiController.h"
#include "game/level/ui/MagicButton.h"
#include "game/level/ui/TowerHud.h"
#include "game/level/units/PlayerController.h"

namespace Entities::Level {

void LevelSceneHandler::OnEnable() { CurrentLevel::SetScene(this); }

// Compares exact types, so asking for a base class finds nothing. Null means either a type that
// isn't listed or a part that is unset, and of two entries with one type the first wins.
void* LevelSceneHandler::Find(const std::type_info& type) const {
#define PART(kind, name) \
    if (type == typeid(kind)) return _##name.Get();
    LEVEL_SCENE_SURROUNDINGS(PART)
#undef PART
    return nullptr;
}

void LevelSceneHandler::Describe(Engine::TypeBuilder<LevelSceneHandler>& type) {
// The key comes from the part's name in the list, so renaming a part also changes its key.
#define PART(kind, name) type.Field(FieldOf(#name), &LevelSceneHandler::_##name);
    LEVEL_SCENE_PARTS(PART)
    LEVEL_SCENE_SURROUNDINGS(PART)
#undef PART
    type.Field("playerHealthBarDisplays", &LevelSceneHandler::_playerHealthBarDisplays);
}
static const Engine::Described<LevelSceneHandler> handler;

}  // namespace Entities::Level
