#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/events/SafeSignal.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/run/LevelScene.h"

namespace Entities::Level {

// Static access to the current level, for code that has no reference to it. Run and scene are null outside of levels. This class doesn't own
// them.
class CurrentLevel {
public:
    static RunInstance* Run() { return _run.Get(); }
    // Returns the units and the arena of the current run, or null outside of levels. Use this function if including RunInstance.h isn't necessary.
    static Level::Battlefield* Battlefield() { return _battlefield.Get(); }
    static LevelScene* Scene() { return _scene.Get(); }
    // Returns this part of the current scene, or null if there is none.
    template <class T>
    static T* Get() {
        return _scene ? _scene->Get<T>() : nullptr;
    }
    static LevelStateController* States() { return Get<LevelStateController>(); }
    // The player's variables. They also exist outside of levels.
    static PlayerVariables* Variables() { return _variables.Get(); }

    // Fulfilled with the scene of the current level. Outside of levels, it is fulfilled when the scene of the next level is ready.
    static Engine::Promise<Engine::Ref<LevelScene>>& WhenSceneReady();
    static Engine::Signal<>& Loaded() { return _loaded; }
    static Engine::Signal<>& Unloaded() { return _unloaded; }

    // Must only be called by LevelManager and the scene.
    static void SetRun(auto* run) {
        _run = run;
        _battlefield = Engine::Ref(run);
    }
    static void SetScene(const Engine::Ref<LevelScene>& scene);
    static void Clear();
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
