/*
 * Takes the scene of one screen through loading, setup, reloading and unloading. The tasks
 * _loading and _unloading show what is in progress, and loading and disposal wait for them before
 * they replace or release the scene. Loading fetches the assets, opens the scene and then sets up
 * its controller; the screen counts as loaded after all three. If a step fails, the partial result
 * is unloaded and callers find out through IsLoaded.
 */
#include "framework/ui/screen/ScreenDetail.h"

#include "engine/Application.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/scene/StageObjectExtensions.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/AdditionalScenes.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "framework/ui/screen/ScreenDefinition.h"
#include "framework/ui/screen/ScreenLoading.h"

namespace Orvo::View {

using Engine::Ref;
using Engine::Scene;
using Engine::Task;

namespace {

// Closes a scene. Does nothing if it is already closed.
Task<> CloseScene(Ref<Scene> scene) {
    if (scene) co_await Scene::Unload(scene);
}

// Waits for the end of the frame, because the objects of a closed scene keep their assets until then.
Task<> UnloadUnusedAssets() {
    co_await Engine::NextFrame();
    Engine::Assets::UnloadUnused();
}

// Copies the roots into references, because the code run for one root may add or remove others
// while the caller is still looping. Callers test each reference before use.
std::vector<Ref<Engine::StageObject>> RootsOf(const Scene& scene) {
    std::vector<Ref<Engine::StageObject>> roots;
    for (const auto& root : scene.Roots()) roots.emplace_back(root.get());
    return roots;
}

}  // namespace

BaseScreenController* ScreenDetail::ScreenController() const { return _controller.Get(); }

bool ScreenDetail::IsOf(const IScreenDefinition& definition) const {
    // A definition with the same ID but another scene doesn't match, nor does any if this screen's
    // own definition is gone.
    return definition.ID() == _id && _definition && definition.SceneAsset() == _definition->SceneAsset();
}

bool ScreenDetail::TryStartLoading(bool hideLoadedScreen) {
    if (IsLoaded() || IsLoading()) return false;
    _loading = Load(hideLoadedScreen);
    return true;
}

Task<> ScreenDetail::WaitForLoadingFinished() {
    if (IsLoading()) co_await _loading;
}

Task<> ScreenDetail::Load(bool hideLoadedScreen) {
    _setupProgress = 0;
    _isLoaded = false;
    _loadError = nullptr;
    try {
        // Lets a screen that is opened again during its unloading start only after the old scene
        // has closed.
        if (IsUnloading()) co_await _unloading;
        co_await PreloadAssets();
        _scene = co_await ScreenLoading::LoadScene(_definition);
        co_await SetUp(hideLoadedScreen);
        // Set after the setup, so a scene whose controller is still initializing doesn't count as
        // loaded.
        _isLoaded = true;
        co_return;
    } catch (const Engine::Cancelled&) {
        if (!Engine::Application::IsPlaying()) throw;  // otherwise the screen has cancelled its own loading, which counts as an error
    } catch (const std::exception& error) {
        Debug::LogException(error);
        // Kept for LoadError instead of being thrown, so those who wait for _loading continue
        // normally and must check IsLoaded.
        _loadError = std::current_exception();
    }
    Debug::LogError(fmt::format("[ScreenDetail] Screen '{}' could not be loaded", _id));
    // Stands after the handlers because C++ doesn't allow co_await inside a catch block. Also
    // works if no scene was opened yet.
    co_await Unload();
}

Task<> ScreenDetail::PreloadAssets() {
    auto* definition = Engine::As<View::ScreenDefinition>(_definition.Get());
    // Other kinds of definition, such as those made in code, have no list of assets to preload.
    if (definition) co_await _preloadedAssets.EnsureLoadedAsync(definition->PreloadedAssets(), "screen:" + _id);
}

Task<> ScreenDetail::SetUp(bool hideLoadedScreen) {
    for (const auto& root : RootsOf(*_scene)) {
        auto* loader = root ? root->GetComponent<IAdditionalSceneLoader>() : nullptr;
        // Awaited before the controller is initialized, so that InitializeScreen runs with the
        // additional scenes present.
        if (loader) co_await loader->LoadAdditionalScenes(_scene, {});
    }
    _controller = &FindOrCreateController();
    _setupProgress = 0.4f;
    if (hideLoadedScreen || _controller->_hideScreenOnLoad) _controller->HideScreenAfterLoad();
    for (const auto& root : RootsOf(*_scene)) {
        auto* child = root ? root->GetComponent<IChildScreenRootViewBehaviour>() : nullptr;
        // Linking needs the controller, so it follows the search above, and it precedes
        // InitializeScreen so that the linked views are known by then.
        if (child && child->LinkType() == ViewBehaviourLinkType::External) child->FindAndLinkToScreenController();
    }
    // An empty task means that the controller has nothing to wait for.
    if (Task<> initialization = _controller->InitializeScreen()) co_await initialization;
    _setupProgress = 1;
}

BaseScreenController& ScreenDetail::FindOrCreateController() {
    if (auto* controller = Core::SceneExtensionMethods::TryGetComponentOnRootGO<BaseScreenController>(*_scene)) return *controller;
    Debug::LogWarning(
        fmt::format("[ScreenDetail] ScreenController not found in {}! DefaultScreenController was added.", ScreenLoading::Describe(*_definition)));
    auto root = std::make_unique<Engine::StageObject>("ScreenController");
    return _scene->Add(std::move(root)).AddComponent<BaseScreenController>();
}

// Averages the parts of the work. Without preloaded assets, a half-loaded scene gives (0.5 + 0) /
// 2 = 0.25, and an open scene with setup at 0.4 gives 0.7. With fully loaded assets the latter is
// (1 + 1 + 0.4) / 3 = 0.8.
float ScreenDetail::LoadProgress() const {
    if (_isLoaded) return 1;
    if (!IsLoading()) return 0;
    float scene = _scene ? 1 : _definition ? ScreenLoading::Progress(*_definition) : 0;
    if (_preloadedAssets.IsEmpty()) return (scene + _setupProgress) / 2;
    return (_preloadedAssets.Progress() + scene + _setupProgress) / 3;
}

Ref<Scene> ScreenDetail::ReleaseScene() {
    // The hook runs first, while the controller and its scene still exist. The members are then
    // cleared before the caller closes the scene, so nobody gets a closing scene from this object.
    if (_controller) _controller->RunHook("OnScreenWillDestroy", [&] { _controller->OnScreenWillDestroy(); });
    _controller = nullptr;
    _isLoaded = false;
    return std::exchange(_scene, {});
}

Task<> ScreenDetail::Unload() {
    co_await CloseScene(ReleaseScene());
    // Released after the scene has closed, because its objects may use these assets until then.
    _preloadedAssets.ReleaseAll();
    UnloadUnusedAssets();
}

Task<> ScreenDetail::DisposeScreen(bool unload) {
    if (!_isLoaded && !IsLoading()) {
        Debug::LogWarning(fmt::format("[ScreenDetail] Screen '{}' is {}", _id, IsUnloading() ? "already being unloaded" : "not loaded"));
    }
    if (_controller) _controller->SetActive(false);
    // The scene stays loaded but hidden, so the screen can be shown again without loading.
    if (!unload) co_return;
    // Waits until loading has finished, because otherwise the scene would open after the screen was released.
    while (IsUnloading() || IsLoading()) co_await (IsUnloading() ? _unloading : _loading);
    // Checked after the waits, since loading may have failed or another call may have unloaded the
    // screen meanwhile. Storing the task lets a new load wait for it.
    if (_isLoaded) co_await (_unloading = Unload());
}

Task<> ScreenDetail::ReloadScene(SceneReloadMode mode) {
    if (IsLoading() || IsUnloading()) {
        Debug::LogError(fmt::format("[ScreenDetail] Screen '{}' can't be reloaded while it is being {}", _id, IsLoading() ? "loaded" : "unloaded"));
    } else if (!_scene) {
        Debug::LogError(fmt::format("[ScreenDetail] Screen '{}' can't be reloaded, since it isn't loaded", _id));
    } else {
        co_await Replace(mode);
    }
}

Task<> ScreenDetail::Replace(SceneReloadMode mode) {
    // Empties _scene and _isLoaded, as otherwise TryStartLoading would refuse to load again.
    Ref<Scene> old = ReleaseScene();
    Task<> closing;
    if (mode == SceneReloadMode::UnloadFullyBeforeLoad) _unloading = CloseScene(old);  // loading waits for this task
    if (mode == SceneReloadMode::UnloadAsyncAndLoadWaitForBoth) {
        closing = CloseScene(old);
        co_await Engine::NextFrame();  // otherwise the services of the new scene would find those of the old one still registered
    }
    TryStartLoading(false);
    co_await WaitForLoadingFinished();
    // Covers the two modes that load first. The old scene is closed even if loading the new one
    // failed.
    if (mode >= SceneReloadMode::LoadThenUnloadAsync) closing = CloseScene(old);
    // The task is empty for UnloadFullyBeforeLoad, whose closing was already awaited by the load.
    // LoadThenUnloadAsync leaves it running.
    if (closing && mode != SceneReloadMode::LoadThenUnloadAsync) co_await closing;
}

bool ScreenDetail::TrySetAsActiveScreen() {
    if (_scene) Scene::SetActive(*_scene);
    return static_cast<bool>(_scene);
}

void ScreenDetail::NotifyOpened() {
    if (_controller) _controller->RunHook("OnScreenOpened", [&] { _controller->OnScreenOpened(); });
}

void ScreenDetail::NotifyClosing() {
    if (!_controller) return;
    // Cleared before the hook, so the hook already sees the new value.
    _controller->_firstFocus = false;
    _controller->RunHook("OnScreenClosing", [&] { _controller->OnScreenClosing(); });
}

}  // namespace Orvo::View
