/*
 * Holds the promise through which other code waits for a level's scene. SetScene fulfils it, and a
 * fulfilled promise is replaced once its scene is gone.
 */
#include "game/level/fight/run/CurrentLevel.h"

namespace Entities::Level {

using SceneReady = Engine::Promise<Engine::Ref<LevelScene>>;
static std::unique_ptr<SceneReady> sceneReady;

SceneReady& CurrentLevel::WhenSceneReady() {
    bool isOver = !_scene && sceneReady && sceneReady->State() == Engine::PromiseState::Fulfilled;
    if (!sceneReady || isOver) sceneReady = std::make_unique<SceneReady>();
    return *sceneReady;
}

void CurrentLevel::SetScene(const Engine::Ref<LevelScene>& scene) {
    if (scene == _scene) return;
    // Must precede WhenSceneReady: with the old scene still set, its fulfilled promise would be
    // returned and dispatched again.
    _scene = nullptr;
    SceneReady& ready = WhenSceneReady();
    _scene = scene;
    if (scene) ready.Dispatch(scene);
}

void CurrentLevel::Clear() {
    _run = nullptr;
    _battlefield = nullptr;
    _scene = nullptr;
}

}  // namespace Entities::Level
