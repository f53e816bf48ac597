/*
 * Describes the fields of a level scene to the engine's type system, here because the header only
 * declares the types of the parts.
 */
#include "game/level/fight/run/LevelScene.h"

#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/scene/TextureScroller.h"
#include "framework/ui/widgets/multiviews/MultiView.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/targeting/ManualAimInputDetection.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

void LevelScene::Describe(Engine::TypeBuilder<LevelScene>& type) {
    // DescribeParts in the header repeats this list for concrete scenes, so a new part belongs in
    // both. It must also be passed to FindIn if Get is to return it; the canvas group and the two
    // transforms have their own accessors instead.
    type.Fields<&LevelScene::_stateController, &LevelScene::_viewController, &LevelScene::_gridController, &LevelScene::_towersManager,
                &LevelScene::_towerFactory, &LevelScene::_manualAimInputDetection, &LevelScene::_mainUICanvasGroup,
                &LevelScene::_enemySpawnerController, &LevelScene::_visualSwitcher, &LevelScene::_backgroundScroller,
                &LevelScene::_levelPoolController, &LevelScene::_playerController, &LevelScene::_projectileRoot,
                &LevelScene::_rectangleRangeStartPoint>();
}

}  // namespace Entities::Level
