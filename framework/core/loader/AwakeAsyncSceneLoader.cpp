/*
 * Starts a scene load together with the component and checks it once a frame until it is done or
 * the time limit has passed. LoadScene asks CanBeFound first, so that a reference without a usable
 * key ends the attempt before a load is started. A failure leads to a log entry and not to another
 * attempt.
 */
#include <fmt/format.h>

#include "engine/Time.h"
#include "engine/content/AssetCatalogue.h"
#include "engine/content/AssetReference.h"
#include "engine/objects/Scene.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::FetchableAssets {

using Engine::Scene;
using Engine::Time;

// Loads the first scene of the game from a small launch scene. If that fails or takes too long, logs the reason.
class AwakeAsyncSceneLoader : public Engine::Component {
public:
    static constexpr double LoadTimeoutSeconds = 60;
    static void Describe(Engine::TypeBuilder<AwakeAsyncSceneLoader>& type) {
        type.Field<&AwakeAsyncSceneLoader::_sceneToLoad>().Needed(
            "[AwakeAsyncSceneLoader] _SceneToLoad is null. Aborting — game will stay on LaunchScene. Check the component reference in the inspector.");
        type.Field<&AwakeAsyncSceneLoader::_additive>();
    }

protected:
    void OnStart() override { LoadScene(); }

private:
    // Tells an empty key from one that is set but not valid. Only the second is logged here.
    bool CanBeFound() const {
        if (_sceneToLoad.HasValidKey()) return true;
        if (_sceneToLoad.Key().empty()) return false;  // this was reported when the component was loaded
        Debug::LogError(fmt::format("[AwakeAsyncSceneLoader] _SceneToLoad runtime key is invalid (GUID='{}'). The scene isn't reachable through the "
                                    "loaded Fetchables catalog(s). Common cause: scene moved between groups (or into a PAD pack) and the build "
                                    "wasn't refreshed, or a PAD pack's catalog hasn't been registered yet.",
                                    _sceneToLoad.Key()),
                        this);
        return false;
    }

    // This task ends with the component if the new scene replaces its scene.
    Engine::Task<> LoadScene() {
        if (!CanBeFound()) co_return;
        std::string id = Engine::AssetCatalogue::Current().IdOf(_sceneToLoad.Key());
        // Drops everything up to the first slash, so "a/b/c" gives "b/c". Without a slash, find
        // returns npos, and npos + 1 wraps to 0, which keeps the whole id.
        std::string name = id.substr(id.find('/') + 1);
        Engine::Task<Engine::Ref<Scene>> load = Scene::Load(name, !_additive);
        // The wait is in the step of the loop, so that continue also passes through it and each
        // check happens in a new frame. A load that is done at once skips the loop.
        for (double start = Time::RealSinceStart(); !load.IsDone(); co_await Engine::NextFrame()) {
            if (Time::RealSinceStart() - start <= LoadTimeoutSeconds) continue;
            // Find may return null here; the progress is then logged as 0.
            const Scene* scene = Scene::Find(name);
            Debug::LogError(fmt::format("[AwakeAsyncSceneLoader] Scene load timed out after {}s at PercentComplete={:.2f}. Likely an unresolvable "
                                        "bundle dependency (missing local bundle, stale CRC, or PAD pack catalog not loaded).",
                                        LoadTimeoutSeconds, scene ? scene->LoadProgress() : 0),
                            this);
            co_return;
        }
        try {
            // Called only for its exception: a failed load throws here, and the scene itself isn't
            // needed.
            load.Result();
        } catch (const std::exception& error) {
            Debug::LogError(fmt::format("[AwakeAsyncSceneLoader] LoadSceneAsync failed with status 'Failed'. Exception: {}", error.what()), this);
        }
    }

    Engine::AssetReference<Scene> _sceneToLoad;
    bool _additive = false;  // keeps the launch scene loaded
};

}  // namespace Orvo::FetchableAssets
