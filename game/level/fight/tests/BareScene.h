/*
 * Gives tests a scene type with the same described parts as a level, which makes itself the
 * current scene when it is enabled.
 */
#pragma once

#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/scene/TextureScroller.h"
#include "framework/ui/widgets/multiviews/MultiView.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/targeting/ManualAimInputDetection.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

// A level's scene that only contains the parts that a test sets.
class BareScene : public LevelScene {
public:
    static void Describe(Engine::TypeBuilder<BareScene>& type) { DescribeParts(type); }

protected:
    // Doesn't call the base class's OnEnable, so a test must start whatever else it needs by
    // itself.
    void OnEnable() override { CurrentLevel::SetScene(this); }
};
// Static in a header, so each source file that includes it has its own copy.
static const Engine::Described<BareScene> bareScene;

}  // namespace Entities::Level
