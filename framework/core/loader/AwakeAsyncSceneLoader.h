#pragma once

#include "engine/content/AssetReference.h"
#include "engine/objects/Component.h"

namespace Engine {
class Scene;
}

namespace Orvo::FetchableAssets {

// Stands in a small launch scene and opens the first real one, which may come from elsewhere. Says in the log what kept it.
class AwakeAsyncSceneLoader : public Engine::Component {
public:
    static constexpr double LoadTimeoutSeconds = 60;
    static void Describe(Engine::TypeBuilder<AwakeAsyncSceneLoader>& type);

protected:
    void OnStart() override { LoadScene(); }

private:
    bool CanBeFound() const;
    Engine::Task<> LoadScene();

    Engine::AssetReference<Engine::Scene> _sceneToLoad;
    bool _additive = false;  // beside this one instead of in its place
};

}  // namespace Orvo::FetchableAssets
