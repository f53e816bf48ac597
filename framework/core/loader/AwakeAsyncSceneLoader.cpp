#include "framework/core/loader/AwakeAsyncSceneLoader.h"

#include <fmt/format.h>

#include "engine/Time.h"
#include "engine/content/AssetCatalogue.h"
#include "engine/objects/Scene.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::FetchableAssets {

using Engine::Scene;
using Engine::Time;

bool AwakeAsyncSceneLoader::CanBeFound() const {
    if (_sceneToLoad.Key().empty()) {
        Debug::LogError("[AwakeAsyncSceneLoader] _SceneToLoad is null. Aborting — game will stay on LaunchScene. Check the component reference in "
                        "the inspector.",
                        this);
    } else if (!_sceneToLoad.HasValidKey()) {
        Debug::LogError(fmt::format("[AwakeAsyncSceneLoader] _SceneToLoad runtime key is invalid (GUID='{}'). The scene isn't reachable through the "
                                    "loaded Fetchables catalog(s). Common cause: scene moved between groups (or into a PAD pack) and the build "
                                    "wasn't refreshed, or a PAD pack's catalog hasn't been registered yet.",
                                    _sceneToLoad.Key()),
                        this);
    } else {
        return true;
    }
    return false;
}

// This task ends with the component if the new scene replaces its scene.
Engine::Task<> AwakeAsyncSceneLoader::LoadScene() {
    if (!CanBeFound()) co_return;
    std::string id = Engine::AssetCatalogue::Current().IdOf(_sceneToLoad.Key());
    Engine::Task<Engine::Ref<Scene>> load = Scene::Load(id.substr(id.find('/') + 1), !_additive);
    for (double start = Time::RealSinceStart(); !load.IsDone(); co_await Engine::NextFrame()) {
        if (Time::RealSinceStart() - start <= LoadTimeoutSeconds) continue;
        Debug::LogError(fmt::format("[AwakeAsyncSceneLoader] Scene load timed out after {}s. Likely an unresolvable bundle dependency (missing local "
                                    "bundle, stale CRC, or PAD pack catalog not loaded).",
                                    LoadTimeoutSeconds),
                        this);
        co_return;
    }
    try {
        load.Result();
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("[AwakeAsyncSceneLoader] LoadSceneAsync failed with status 'Failed'. Exception: {}", error.what()), this);
    }
}

void AwakeAsyncSceneLoader::Describe(Engine::TypeBuilder<AwakeAsyncSceneLoader>& type) {
    type.Fields<&AwakeAsyncSceneLoader::_sceneToLoad, &AwakeAsyncSceneLoader::_additive>();
}

}  // namespace Orvo::FetchableAssets
