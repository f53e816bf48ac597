#pragma once

#include "engine/objects/Scene.h"
#include "framework/core/assets/FetchablePreloadSet.h"
#include "framework/ui/screen/IScreenDetail.h"

namespace Orvo::View {

// In which order the new copy of a scene comes and the old one goes.
enum class SceneReloadMode {
    UnloadFullyBeforeLoad = 0,
    UnloadAsyncAndLoadWaitForBoth = 1,
    LoadThenUnloadAsync = 2,
    LoadThenWaitForUnloadAsync = 3,
};

// Loads the scene of one screen and gives it back, for the screen manager. Each step waits for the one before it, so a
// screen may be left and wanted again at any moment. Its steps keep it alive.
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
    bool IsOf(const IScreenDefinition& definition) const;  // the same screen with the same scene

    // False when it is loaded, or will be without that.
    bool TryStartLoading(bool hideLoadedScreen);
    // Done when it is loaded or can't be.
    Engine::Task<> WaitForLoadingFinished();
    std::exception_ptr LoadError() const { return _loadError; }  // of the last time, if it failed
    Engine::Task<> ReloadScene(SceneReloadMode mode);
    // Puts the screen out of sight, and gives back its scene and assets where that is wanted.
    Engine::Task<> DisposeScreen(bool unload);
    bool TrySetAsActiveScreen();

    // To its controller, where there is one.
    void TellOpened();
    void TellClosing();

private:
    Engine::Task<> Load(bool hideLoadedScreen);
    Engine::Task<> PreloadAssets();
    Engine::Task<> SetUp(bool hideLoadedScreen);
    Engine::Task<> Unload();
    Engine::Task<> Replace(SceneReloadMode mode);
    // From now on somebody else closes it.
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
