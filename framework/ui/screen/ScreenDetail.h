#pragma once

#include "engine/objects/Scene.h"
#include "framework/core/assets/FetchablePreloadSet.h"
#include "framework/ui/screen/IScreenDetail.h"

namespace Orvo::View {

// The order of loading the new scene and unloading the old one.
enum class SceneReloadMode {
    UnloadFullyBeforeLoad = 0,
    UnloadAsyncAndLoadWaitForBoth = 1,
    LoadThenUnloadAsync = 2,
    LoadThenWaitForUnloadAsync = 3,
};

// Loads and unloads the scene of a screen for the screen manager. Each step waits for the previous one, so that a screen can be left and opened
// again at any moment. The steps keep this object alive.
class ScreenDetail : public IScreenDetail, public Engine::Tracked, public std::enable_shared_from_this<ScreenDetail> {
public:
    explicit ScreenDetail(IScreenDefinition& definition) : _definition(&definition), _id(definition.ID()) {}

    IScreenDefinition* ScreenDefinition() const override { return _definition.Get(); }
    BaseScreenController* ScreenController() const override;
    Engine::Scene* LoadedScene() const override { return _scene.Get(); }
    bool IsLoaded() const override { return _isLoaded && _scene; }
    bool IsLoading() const override { return !_loading.IsDone(); }
    bool IsUnloading() const override { return !_unloading.IsDone(); }
    float LoadProgress() const override;

    const std::string& ID() const { return _id; }
    ScreenPreloadType PreloadSetting() const { return _definition ? _definition->PreloadType() : ScreenPreloadType::UnloadOnExit; }
    bool IsOf(const IScreenDefinition& definition) const;  // true if the definition has the same ID and the same scene as this screen

    // Starts to load the screen. Returns false if it is already loaded or being loaded.
    bool TryStartLoading(bool hideLoadedScreen);
    // Completes when the screen is loaded or loading has failed.
    Engine::Task<> WaitForLoadingFinished();
    std::exception_ptr LoadError() const { return _loadError; }  // the error of the last attempt, or null
    Engine::Task<> ReloadScene(SceneReloadMode mode);
    // Hides the screen. With unload, also unloads its scene and assets.
    Engine::Task<> DisposeScreen(bool unload);
    bool TrySetAsActiveScreen();

    // Call the matching hooks of the controller, if there is one.
    void NotifyOpened();
    void NotifyClosing();

private:
    Engine::Task<> Load(bool hideLoadedScreen);
    Engine::Task<> PreloadAssets();
    Engine::Task<> SetUp(bool hideLoadedScreen);
    Engine::Task<> Unload();
    Engine::Task<> Replace(SceneReloadMode mode);
    // Returns the scene, which the caller must close.
    Engine::Ref<Engine::Scene> ReleaseScene();
    BaseScreenController& FindOrCreateController();

    Engine::Ref<IScreenDefinition> _definition;
    std::string _id;
    Engine::Ref<Engine::Scene> _scene;
    Engine::Ref<BaseScreenController> _controller;
    FetchableAssets::FetchablePreloadHandleSet _preloadedAssets;
    Engine::Task<> _loading;
    std::exception_ptr _loadError;
    Engine::Task<> _unloading;
    bool _isLoaded = false;
    float _setupProgress = 0;
};

}  // namespace Orvo::View
