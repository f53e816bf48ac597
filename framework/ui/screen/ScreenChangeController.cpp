/*
 * Moves the game from one screen to another in steps that share the old and the new screen as
 * members. The change starts from the manager's active screen, loads the new one, prepares its
 * controller, and then hides and unloads the old one. The old screen's pointer turns null once
 * that screen is given up, and later steps take null to mean that there is nothing to hide or
 * return to. The steps rely on their order: preparation needs a loaded screen, and the change must
 * be announced before the old screen is disposed of.
 */
#include "framework/ui/screen/ScreenChangeController.h"

#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

using Engine::Task;

namespace {

// Usually gives loading a larger part of each frame, because the player can't play during a change of screens.
class ScopedLoadPriority {
public:
    // Stores the previous priority while setting the new one, so that the destructor can restore
    // it however the scope ends.
    explicit ScopedLoadPriority(Engine::LoadPriority priority) : _before(std::exchange(Engine::LoadingTime::Priority, priority)) {}
    ~ScopedLoadPriority() { Engine::LoadingTime::Priority = _before; }

private:
    Engine::LoadPriority _before;
};

}  // namespace

Engine::TaskOwner& OwnerOf(const AScreenChangeController& controller) {
    // The cast selects the overload for engine objects, since the controller isn't one itself.
    return OwnerOf(static_cast<const Engine::Object&>(controller._screenManager));
}

void AScreenChangeController::InitializeController(IScreenDefinition& screenDefinition) {
    _loadedOk = true;
    _isReload = false;
    _screenDefinition = &screenDefinition;
    _newScreen = nullptr;
    // Must be read before InitializeNewScreen, which overwrites the active screen.
    _oldScreen = _screenManager._activeScreen;
}

void AScreenChangeController::NotifyActiveScreenOfClosing() {
    if (_oldScreen) _oldScreen->NotifyClosing();
}

Task<> AScreenChangeController::LoadNewScreen() {
    _newScreen = _screenManager.GetOrCreateScreenDetail(*_screenDefinition);
    // If Home is active and is requested again, both pointers hold the same detail. Dropping the
    // old one keeps DisposeOldScreen from unloading the screen that is about to be shown.
    if (_newScreen == _oldScreen) _oldScreen = nullptr;
    _isReload = _newScreen == _screenManager._activeScreen && _newScreen->IsLoaded();
    // Lives until the coroutine ends, so the priority also covers the waits below.
    ScopedLoadPriority loadPriority(_screenDefinition->LoadPriority().value_or(_screenManager._defaultLoadThreadPriority));
    if (_isReload) {
        co_await _newScreen->ReloadScene(_waitForUnloadBeforeLoad ? SceneReloadMode::UnloadFullyBeforeLoad
                                                                  : SceneReloadMode::UnloadAsyncAndLoadWaitForBoth);
        co_return;
    }
    // Clears _oldScreen, so after this GoBack has no previous screen to return to.
    if (_waitForUnloadBeforeLoad) co_await DisposeOldScreen();
    // Does nothing if the screen is already loaded or being loaded. The wait below covers these
    // cases too.
    _newScreen->TryStartLoading(false);
    co_await _newScreen->WaitForLoadingFinished();
    co_await Engine::LoadingTime::WaitIfSpent(0.25);
}

bool AScreenChangeController::CheckNewScreenValid() {
    // ScreenDetail logs an ordinary loading error instead of passing it on, so the wait ends
    // normally and the result must be tested here.
    _loadedOk = _newScreen->IsLoaded();
    if (!_loadedOk) Debug::LogError(fmt::format("[ScreenManager] Couldn't load screen [{}] - screen changing aborted!", _newScreen->ID()));
    return _loadedOk;
}

void AScreenChangeController::InitializeNewScreen(const Core::Params& paramList) {
    Engine::Ref<BaseScreenController> controller = _newScreen->ScreenController();
    controller->SetOccluded(_screenManager._isOccluded);
    controller->SetActive(true);
    BaseScreenController* oldController = _oldScreen ? _oldScreen->ScreenController() : nullptr;
    if (oldController) oldController->SetFocus(false);
    // Set before the listeners and PrepareScreen run, so that code they call already finds the new
    // screen as the active one.
    _screenManager._activeScreen = _newScreen;

    NotifyPrepareListeners(*controller);
    controller->PrepareScreen(paramList);
    _screenManager.OnNewScreenShownSignal.Dispatch(*_newScreen);
}

void AScreenChangeController::NotifyPrepareListeners(BaseScreenController& controller) {
    std::vector<Engine::Ref<IOnScreenPrepareListener>> listeners;
    Engine::Ref<Engine::Scene> scene = _newScreen->LoadedScene();
    for (const auto& root : scene->Roots()) {
        if (auto* listener = root->GetComponent<IOnScreenPrepareListener>()) listeners.emplace_back(listener);
    }
    // The sort is stable: priorities 5, 0, 5 run as 0 and then both fives in the order of their
    // root objects.
    std::ranges::stable_sort(listeners, {}, [](const auto& listener) { return listener->GetScreenPreparePriority(); });
    for (const auto& listener : listeners) {
        // Tested before each call, because an earlier listener may have destroyed this one.
        if (listener) listener->OnScreenAwake(controller);
    }
    for (const auto& listener : listeners) {
        if (listener) listener->OnScreenStart(controller);
    }
}

void AScreenChangeController::DispatchScreenChangingSignal() {
    // Needs _oldScreen, which DisposeOldScreen clears.
    ScreenChangingData data(*_screenDefinition, _oldScreen ? _oldScreen->ScreenDefinition() : nullptr);
    _screenManager.OnScreenStartChangingSignal.Dispatch(data);
}

Task<> AScreenChangeController::DisposeOldScreen() {
    if (!_oldScreen) co_return;
    // Emptying the member first makes a second call return at once. The local pointer keeps the
    // detail for the rest of the coroutine, even if Clear runs meanwhile.
    Detail old = std::exchange(_oldScreen, nullptr);
    BaseScreenController* controller = old->ScreenController();
    if (controller) controller->SetFocus(false);
    _screenManager.OnOldScreenHiddenSignal.Dispatch(*old);
    // Read again, because a receiver of the signal may have changed it.
    controller = old->ScreenController();
    if (controller && _screenManager._windowManager) controller->RemoveChildBehaviour(_screenManager._windowManager->RootViewEventBehaviour());
    // Applies if the old screen goes before the new one is loaded. Otherwise the new screen has
    // already taken this place.
    if (_screenManager._activeScreen == old) _screenManager._activeScreen = nullptr;
    co_await old->DisposeScreen(!_screenManager.IsKept(*old));
}

void AScreenChangeController::ActivateNewScreen() {
    _newScreen->TrySetAsActiveScreen();
    EventBehaviour* windows = _screenManager._windowManager ? _screenManager._windowManager->RootViewEventBehaviour() : nullptr;
    BaseScreenController* controller = _newScreen->ScreenController();
    if (windows && controller) controller->AddChildBehaviour(*windows);
}

// Chooses by how far the change came. A new screen that isn't loaded just stops being the active
// one. If it is loaded and the old one is still held, the old one becomes active again and the new
// one is disposed of. Without an old one, the new screen stays and its activation is completed.
void AScreenChangeController::GoBack() {
    if (!_newScreen) return;
    Detail& active = _screenManager._activeScreen;
    if (!_newScreen->IsLoaded()) {
        if (active == _newScreen) active = nullptr;
    } else if (_oldScreen) {
        active = _oldScreen;
        _newScreen->DisposeScreen(!_screenManager.IsKept(*_newScreen));
    } else if (active == _newScreen) {
        ActivateNewScreen();
    }
}

void AScreenChangeController::Clear() {
    _oldScreen = nullptr;
    _newScreen = nullptr;
    _screenDefinition = nullptr;
}

Task<> DefaultScreenChangeController::Run(IScreenDefinition& screenDefinition, Core::Params paramList) {
    InitializeController(screenDefinition);
    // Runs while the old screen is still loaded, so its closing hook can use the scene.
    NotifyActiveScreenOfClosing();
    co_await LoadNewScreen();
    if (!CheckNewScreenValid()) co_return;
    if (_loadDelay > 0 && !IsReload()) co_await Engine::Frames(_loadDelay);
    InitializeNewScreen(paramList);
    DispatchScreenChangingSignal();
    // Not awaited, so the new screen is activated without waiting for the old scene to unload.
    // Returns at once if the old screen was already disposed of.
    DisposeOldScreen();
    ActivateNewScreen();
}

}  // namespace Orvo::View
