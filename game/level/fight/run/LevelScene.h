#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// Gives access to the parts of a level's scene by their type: scene.Get<GridController>(). CurrentLevel::Get does the same for the current scene.
class LevelScene : public Engine::Component {
public:
    // Returns null if the scene has no such part. Only the state controller, the hero, the grid, the spawner and the pools are required.
    template <class T>
    T* Get() const {
        return static_cast<T*>(Find(IdOf<T>()));
    }
    Engine::CanvasGroup* MainUICanvasGroup() const { return _mainUICanvasGroup.Get(); }
    Engine::Transform* ProjectileRoot() const { return _projectileRoot.Get(); }
    Engine::Transform* RectangleRangeStartPoint() const { return _rectangleRangeStartPoint.Get(); }

protected:
    // Identifies a type. Unlike typeid, it also works for types that are only declared.
    using TypeId = const void*;
    template <class T>
    static TypeId IdOf() {
        static constexpr char id = 0;
        return &id;
    }
    virtual void* Find(TypeId type) const {
        return FindIn(type, _stateController, _viewController, _gridController, _towersManager, _towerFactory, _manualAimInputDetection,
                      _enemySpawnerController, _visualSwitcher, _backgroundScroller, _levelPoolController, _playerController);
    }
    template <class... Parts>
    static void* FindIn(TypeId type, const Engine::Ref<Parts>&... parts) {
        void* found = nullptr;
        ((type == IdOf<Parts>() && (found = parts.Get())) || ...);
        return found;
    }

    // Describes the parts of this class. Concrete scenes call it, because they include the headers of the parts.
    template <class Scene>
    static void DescribeParts(Engine::TypeBuilder<Scene>& type) {
        type.template Fields<&LevelScene::_stateController, &LevelScene::_viewController, &LevelScene::_gridController, &LevelScene::_towersManager,
                             &LevelScene::_towerFactory, &LevelScene::_manualAimInputDetection, &LevelScene::_mainUICanvasGroup,
                             &LevelScene::_enemySpawnerController, &LevelScene::_visualSwitcher, &LevelScene::_backgroundScroller,
                             &LevelScene::_levelPoolController, &LevelScene::_playerController, &LevelScene::_projectileRoot,
                             &LevelScene::_rectangleRangeStartPoint>();
    }

private:
    Engine::Ref<LevelStateController> _stateController;
    Engine::Ref<Orvo::CustomUI::MultiViewMasterController> _viewController;
    Engine::Ref<GridController> _gridController;
    Engine::Ref<TowersManager> _towersManager;
    Engine::Ref<TowerFactory> _towerFactory;
    Engine::Ref<ManualAimInputDetection> _manualAimInputDetection;
    Engine::Ref<Engine::CanvasGroup> _mainUICanvasGroup;
    Engine::Ref<EnemySpawnerController> _enemySpawnerController;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visualSwitcher;
    Engine::Ref<Utils::TextureScroller> _backgroundScroller;
    Engine::Ref<LevelPools> _levelPoolController;
    Engine::Ref<PlayerController> _playerController;
    Engine::Ref<Engine::Transform> _projectileRoot;
    Engine::Ref<Engine::Transform> _rectangleRangeStartPoint;
};

}  // namespace Entities::Level
