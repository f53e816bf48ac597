#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/events/SafeSignal.h"

namespace Entities::Level {

class Battlefield;
class LevelScene;
class LevelStateController;
class PlayerVariables;
class RunInstance;

// The level that is played, for all who fight, draft or look on: who has nothing else at hand asks here. Outside a level there
// is neither a run nor a scene. It owns none of them.
class CurrentLevel {
public:
    static RunInstance* Run() { return _run.Get(); }
    // Who fights in it. Battlefield.h is small, while RunInstance.h knows all of a run.
    static Level::Battlefield* Battlefield() { return _battlefield.Get(); }
    static LevelScene* Scene() { return _scene.Get(); }
    static LevelStateController* States();
    // The player's, which outlast the level.
    static PlayerVariables* Variables() { return _variables.Get(); }

    // With this level's scene, or the next one's.
    static Engine::Promise<Engine::Ref<LevelScene>>& WhenSceneReady();
    static Engine::Signal<>& Loaded() { return _loaded; }
    static Engine::Signal<>& Unloaded() { return _unloaded; }

    // For those who bring levels up and take them down.
    static void SetRun(auto* run) {
        _run = run;
        _battlefield = Engine::Ref(run);
    }
    static void SetScene(const Engine::Ref<LevelScene>& scene);
    static void Forget();
    static void SetVariables(const Engine::Ref<PlayerVariables>& variables) { _variables = variables; }

private:
    static inline Engine::Ref<RunInstance> _run;
    static inline Engine::Ref<Level::Battlefield> _battlefield;
    static inline Engine::Ref<LevelScene> _scene;
    static inline Engine::Ref<PlayerVariables> _variables;
    static inline Orvo::Utils::SafeSignal<> _loaded;
    static inline Orvo::Utils::SafeSignal<> _unloaded;
};

}  // namespace Entities::Level
