#pragma once

#include <typeinfo>

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "framework/ui/Fwd.h"

namespace Entities::Level {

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
    static void Describe(Engine::TypeBuilder<LevelScene>& type);

    // Only the state controller, the hero, the grid, the spawner and the pools are required.
    LevelStateController* StateController() const { return _stateController.Get(); }
    Orvo::CustomUI::MultiViewMasterController* ViewController() const { return _viewController.Get(); }
    class GridController* GridController() const { return _gridController.Get(); }
    class TowersManager* TowersManager() const { return _towersManager.Get(); }
    class TowerFactory* TowerFactory() const { return _towerFactory.Get(); }
    class ManualAimInputDetection* ManualAimInputDetection() const { return _manualAimInputDetection.Get(); }
    Engine::CanvasGroup* MainUICanvasGroup() const { return _mainUICanvasGroup.Get(); }
    class EnemySpawnerController* EnemySpawnerController() const { return _enemySpawnerController.Get(); }
    Orvo::VisualPresets::VisualPresetDisplay* VisualSwitcher() const { return _visualSwitcher.Get(); }
    Utils::TextureScroller* BackgroundScroller() const { return _backgroundScroller.Get(); }
    LevelPools* LevelPoolController() const { return _levelPoolController.Get(); }
    class PlayerController* PlayerController() const { return _playerController.Get(); }
    Engine::Transform* ProjectileRoot() const { return _projectileRoot.Get(); }
    Engine::Transform* RectangleRangeStartPoint() const { return _rectangleRangeStartPoint.Get(); }

    template <class T>
    T* Get() const {
        return static_cast<T*>(Find(typeid(T)));
    }

protected:
    virtual void* Find(const std::type_info& type) const = 0;

private:
    Engine::Ref<LevelStateController> _stateController;
    Engine::Ref<Orvo::CustomUI::MultiViewMasterController> _viewController;
    Engine::Ref<class GridController> _gridController;
    Engine::Ref<class TowersManager> _towersManager;
    Engine::Ref<class TowerFactory> _towerFactory;
    Engine::Ref<class ManualAimInputDetection> _manualAimInputDetection;
    Engine::Ref<Engine::CanvasGroup> _mainUICanvasGroup;
    Engine::Ref<class EnemySpawnerController> _enemySpawnerController;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visualSwitcher;
    Engine::Ref<Utils::TextureScroller> _backgroundScroller;
    Engine::Ref<LevelPools> _levelPoolController;
    Engine::Ref<class PlayerController> _playerController;
    Engine::Ref<Engine::Transform> _projectileRoot;
    Engine::Ref<Engine::Transform> _rectangleRangeStartPoint;
};

}  // namespace Entities::Level
