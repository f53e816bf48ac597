#pragma once

#include <typeinfo>

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "framework/ui/Fwd.h"

namespace Entities::Level {

// The parts of a level's scene with a getter, as type and name. Only the state controller, the hero, the grid, the spawner and the pools are
// required.
#define LEVEL_SCENE_PARTS(PART)                                                                                                                      \
    PART(LevelStateController, StateController)                                                                                                      \
    PART(Orvo::CustomUI::MultiViewMasterController, ViewController)                                                                                  \
    PART(GridController, GridController)                                                                                                             \
    PART(TowersManager, TowersManager)                                                                                                               \
    PART(TowerFactory, TowerFactory)                                                                                                                 \
    PART(ManualAimInputDetection, ManualAimInputDetection)                                                                                           \
    PART(Engine::CanvasGroup, MainUICanvasGroup)                                                                                                     \
    PART(EnemySpawnerController, EnemySpawnerController)                                                                                             \
    PART(Orvo::VisualPresets::VisualPresetDisplay, VisualSwitcher)                                                                                   \
    PART(Utils::TextureScroller, BackgroundScroller)                                                                                                 \
    PART(LevelPools, LevelPoolController)                                                                                                            \
    PART(PlayerController, PlayerController)                                                                                                         \
    PART(Engine::Transform, ProjectileRoot)                                                                                                          \
    PART(Engine::Transform, RectangleRangeStartPoint)

class EnemySpawnerController;
class GridController;
class LevelPools;
class LevelStateController;
class ManualAimInputDetection;
class PlayerController;
class TowerFactory;
class TowersManager;

// Gives access to the parts of a level's scene. Get finds further parts by their type, and returns null if the scene has none:
// scene.Get<PlayerLevelController>().
class LevelScene : public Engine::Component {
public:
#define PART(type, name)                                                                                                                             \
    class type* name() const { return _##name.Get(); }
    LEVEL_SCENE_PARTS(PART)
#undef PART

    template <class T>
    T* Get() const {
        return static_cast<T*>(Find(typeid(T)));
    }

protected:
    virtual void* Find(const std::type_info& type) const = 0;
    // Returns the name in data: StateController is "stateController".
    static std::string FieldOf(std::string part) {
        part[0] = static_cast<char>(std::tolower(part[0]));
        return part;
    }

#define PART(type, name) Engine::Ref<class type> _##name;
    LEVEL_SCENE_PARTS(PART)
#undef PART
};

}  // namespace Entities::Level
