#pragma once

#include "engine/content/AssetReference.h"
#include "engine/objects/Component.h"

namespace Orvo::FetchableAssets {

// Loads the first scene of the game from a small launch scene. If that fails or takes too long, logs the reason.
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
    bool _additive = false;  // keeps the launch scene loaded
};

}  // namespace Orvo::FetchableAssets
