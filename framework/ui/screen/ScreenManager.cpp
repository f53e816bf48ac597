/*
 * Runs one change of screens at a time, and passes window events, occlusion and the back key on to
 * the active screen. ChangeScreen and ChangeScreenAsync both ask CanChangeTo and then call Start,
 * which runs DoChangeScreen. That wraps TryChange, where a controller does the actual work, and
 * afterwards updates the focus, sends the closing signals and opens the home screen if no screen
 * is left. While _isChanging is set, new changes are refused and changes of focus wait for
 * UpdateFocus. After DestroyManager no change can start.
 */
#include "framework/ui/screen/ScreenManager.h"

#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/game/UniversalCrashAnalytics.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/screen/transitions/TransitionManager.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

using Core::AGame;
using Engine::Ref;
using Engine::Task;

static constexpr const char* SCREEN_CRASH_KEY = "Screen";

// Looks the manager up when the reboot runs, so nothing happens if it doesn't exist by then.
static Task<> OnReboot() {
    if (auto* screens = AGame::Service<ScreenManager>()) co_await screens->DestroyManager();
}
static const Core::ExecuteOnReboot unloadScreens(Core::RebootPhase::ScreensUnload, OnReboot);

void ScreenManager::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    dependencies.insert(typeid(WindowManager));
}

Task<> ScreenManager::LoadRoutine(Loader::ProgressCallback) {
    // Called by hand, as OnLoadedCalledManually announces, and ahead of the waits below.
    // _windowManager can therefore still be null afterwards, which UpdateFocus and SuspendPreload
    // check.
    OnLoaded();
    WindowManager& windows = co_await AGame::WaitForService<WindowManager>();
    _windowManager = &windows;
    windows.WindowEventSignal.AddListener({this, &ScreenManager::OnWindowEvent});
    windows.ViewOcclusionChangeSignal.AddListener({this, &ScreenManager::OnViewOcclusionChange});
    if (_preloadTime == ScreensPreloadTime::InLoadingCoroutine) co_await PreloadAll();
}

// A counter instead of a flag, so that several stays can overlap. CanChangeTo accepts a change
// again when the last one is gone.
ScreenStay::ScreenStay(ScreenManager& screens) : _screens(&screens) { ++screens._stays; }
ScreenStay::~ScreenStay() {
    // A stay that was moved from has a null reference, so each stay is subtracted only once.
    if (_screens) --_screens->_stays;
}

bool ScreenManager::CanChangeTo(const IScreenDefinition& screen) const {
    if (_isDestroyed) {
        Debug::LogWarning(fmt::format("[ScreenManager] No change to screen [{}]: the game is ending", screen.ID()));
    } else if (_isChanging) {
        Debug::LogWarning(fmt::format("[ScreenManager] Trying to change screen to [{}] while the screen is already being changed to [{}]",
                                      screen.ID(), _nextScreenDefinition ? _nextScreenDefinition->ID() : ""));
    } else if (_stays > 0) {
        Debug::LogWarning(fmt::format("[ScreenManager] No change to screen [{}]: [{}] is still being set up", screen.ID(), CurrentScreenID()));
    } else if (screen.SceneAsset().Key().empty()) {
        bool isListed = Engine::Is<const LegacyScreenDefinition>(&screen);
        Debug::LogError(fmt::format("ScreenManager.ChangeScreen: screenDefinition.{} is null or empty!", isListed ? "ScenePath" : "SceneAsset"));
    } else {
        return true;
    }
    return false;
}

// True means only that the change has started. Its outcome arrives through
// OnScreenChangeEndedSignal.
bool ScreenManager::ChangeScreen(IScreenDefinition& screenDefinition, Core::Params paramList) {
    if (!CanChangeTo(screenDefinition)) return false;
    Start(screenDefinition, std::move(paramList));
    return true;
}

Task<bool> ScreenManager::ChangeScreenAsync(IScreenDefinition& screenDefinition, Core::Params paramList) {
    if (!CanChangeTo(screenDefinition)) co_return false;
    co_return co_await Start(screenDefinition, std::move(paramList));
}

// Keeps the running change in _change, so that DestroyManager can cancel it. A listener of the
// final signals may start the next change inside this call, and that inner Start has then already
// stored its own task.
Task<bool> ScreenManager::Start(IScreenDefinition& screenDefinition, Core::Params paramList) {
    Task<bool> change = DoChangeScreen(&screenDefinition, std::move(paramList));
    // If the change has finished immediately, _change may already refer to the next one.
    if (!change.IsDone()) _change = change;
    return change;
}

// Cleans up at the end of a change, even if it was cancelled or has failed.
class ScreenManager::ChangeEnd {
public:
    explicit ChangeEnd(ScreenManager& manager) : _manager(manager) { _manager._isChanging = true; }
    ~ChangeEnd() { End(); }
    void End() {
        // End runs before the final signals and again in the destructor. Without this check, the
        // second run would reset the state of a change that a listener has started in between.
        if (std::exchange(_hasEnded, true)) return;
        if (auto controller = std::exchange(_manager._screenChangeController, nullptr)) controller->Clear();
        _manager._nextScreenDefinition = nullptr;
        _manager._isChanging = false;
    }

private:
    ScreenManager& _manager;
    bool _hasEnded = false;
};

Task<bool> ScreenManager::DoChangeScreen(Ref<IScreenDefinition> next, Core::Params paramList) {
    ChangeEnd change(*this);
    // Keeps the older value, so that a failed change can restore it. Example: the player came from
    // A to B and now goes to C. The previous screen becomes B and last holds A. If C fails, the
    // previous screen is A again.
    Ref<IScreenDefinition> last = std::exchange(_previousScreenDefinition, _activeScreen ? _activeScreen->ScreenDefinition() : nullptr);
    _nextScreenDefinition = next;
    ++_screenChangeCount;

    bool hasChanged = false;
    std::exception_ptr error;
    try {
        hasChanged = co_await TryChange(next, std::move(paramList));
    } catch (const std::exception&) {
        // Kept until the current screen is open again and the listeners know about the failure,
        // then rethrown to the caller.
        error = std::current_exception();
    }
    // DestroyManager has already dropped the active screen, so nothing is reopened and no signal
    // is sent. The destructor of ChangeEnd still cleans up.
    if (_isDestroyed) co_return false;
    // The controller is still null if preloading or its suspension threw before one was chosen.
    if (!hasChanged && _screenChangeController) _screenChangeController->GoBack();
    // The current screen has already received OnScreenClosing, so it is opened again. It must lose the focus first, because OnScreenReady is called
    // only when it gets the focus.
    if (!hasChanged && _activeScreen && _activeScreen->ScreenController()) _activeScreen->ScreenController()->SetFocus(false);
    if (_activeScreen) _activeScreen->NotifyOpened();
    UpdateFocus();
    if (!hasChanged) {
        Debug::LogWarning(fmt::format("[ScreenManager] Screen change to [{}] failed, active screen is [{}]", next ? next->ID() : "",
                                      _activeScreen ? _activeScreen->ID() : "N/A"));
        _previousScreenDefinition = last;
        // Ended before the signal, so that its listeners can already start another change. That is
        // why _isChanging is checked again before going home.
        change.End();
        NotifyChangeEnded(false);
        // If the home screen itself has just failed, it isn't opened again, because that could
        // repeat without end.
        if (!_activeScreen && !_isChanging && _homeScreen && _homeScreen != next) ChangeScreen(*_homeScreen);
        if (error) std::rethrow_exception(error);
        co_return false;
    }
    // Read before the signals, because a listener may start another change that replaces the
    // active screen.
    std::string id = _activeScreen->ID();
    change.End();
    OnScreenChangedSignal.Dispatch(*next);
    NotifyChangeEnded(true);
    UniversalCrashAnalytics::SetCustomKey(SCREEN_CRASH_KEY, id);
    co_return true;
}

// Must be called after ChangeEnd::End, because ReleasePreloadedInactiveScreens does nothing while
// _isChanging is set.
void ScreenManager::NotifyChangeEnded(bool hasChanged) {
    if (!PreloadAllowed()) ReleasePreloadedInactiveScreens();  // a memory warning during the change couldn't release them
    OnScreenChangeEndedSignal.Dispatch(hasChanged);
}

Task<bool> ScreenManager::TryChange(Ref<IScreenDefinition> next, Core::Params paramList) {
    OnScreenWillChangeSignal.Dispatch();
    // A completed PreloadAll sets _preloaded, so later changes skip this wait. While preloading
    // isn't allowed, the flag stays false and the next change asks again.
    if (!_preloaded && _preloadTime == ScreensPreloadTime::OnFirstScreenChange) co_await PreloadAll();

    auto* definition = Engine::As<ScreenDefinition>(next.Get());
    bool suspends = definition && definition->SuspendPreloadedViews();
    PreloadSuspension suspension;  // resumes preloading if the change fails
    // If the current screen already holds a suspension, it is carried over to the next one instead
    // of being counted twice.
    if (suspends && !_activeScreenSuspension) suspension = co_await SuspendPreload();

    _screenChangeController = ChooseController(*next);
    co_await _screenChangeController->Run(*next, std::move(paramList));
    if (!_screenChangeController->LoadedOk()) co_return false;

    // Stored only after success. On the failed path the local suspension is destroyed and
    // preloading resumes.
    if (suspension) _activeScreenSuspension = std::move(suspension);
    // Waits until the preloaded screens are back before the change counts as done. If no
    // suspension is held, Release has nothing to do and completes at once.
    if (!suspends) co_await PreloadSuspension(std::move(_activeScreenSuspension)).Release();
    co_return true;
}

std::shared_ptr<AScreenChangeController> ScreenManager::ChooseController(const IScreenDefinition& next) {
    // The first change has no screen to make a transition from, so it uses the default controller
    // and the designers' number of frames.
    auto* transitions = _useTransitionManager && _activeScreen ? AGame::Service<IScreenTransitionManager>() : nullptr;
    if (!transitions) return std::make_shared<DefaultScreenChangeController>(*this, false, _defaultWaitFramesAfterLoad);
    // Prepared in either case, but the preset's values are used only if there is no custom
    // controller.
    TransitionPreset preset = transitions->PrepareTransition(_activeScreen->ID(), next.ID());
    if (auto custom = transitions->GetCustomController(*this)) return custom;
    return std::make_shared<DefaultScreenChangeController>(*this, preset.WaitForUnloadBeforeLoad, preset.WaitFramesAfterLoad);
}

ScreenManager::Detail ScreenManager::GetOrCreateScreenDetail(IScreenDefinition& screenDefinition) {
    // Reuses the existing detail, so that PreloadAll and PreloadScreen work on the same loading
    // state of a screen.
    auto found = std::ranges::find_if(_screenDetails, [&](const Detail& screen) { return screen->IsOf(screenDefinition); });
    if (found != _screenDetails.end()) return *found;
    return _screenDetails.emplace_back(std::make_shared<ScreenDetail>(screenDefinition));
}

std::vector<IScreenDetail*> ScreenManager::LoadedScreens() const {
    std::vector<IScreenDetail*> screens;
    for (const Detail& screen : _screenDetails) screens.push_back(screen.get());
    return screens;
}

void ScreenManager::UpdateFocus() {
    BaseScreenController* controller = ActiveSceneController();
    if (!controller) return;
    // The screen has the focus only if no window is open. Before the WindowManager is known, it
    // gets the focus as well.
    controller->SetFocus(!_windowManager || _windowManager->OpenedWindows().empty());
    controller->SetOccluded(_isOccluded);
}

void ScreenManager::OnWindowEvent(WindowEventType eventType, WindowDetail* window) {
    // Held as a Ref, because the callback may destroy the controller, and the check after it must
    // notice that.
    Ref<BaseScreenController> controller = ActiveSceneController();
    if (auto* callback = Engine::As<IWindowManagerUpdateCallback>(controller.Get())) {
        Engine::Guarded("OnWindowManagerUpdate", [&] { callback->OnWindowManagerUpdate(eventType, window); });
    }
    if (!controller || _isChanging) return;
    // The first window takes the focus, but only AllClosed gives it back. If one of two open
    // windows closes, the screen stays without focus.
    if (eventType == WindowEventType::Opening) controller->SetFocus(false);
    if (eventType == WindowEventType::AllClosed) controller->SetFocus(true);
}

void ScreenManager::OnViewOcclusionChange(bool occluded) {
    // Stored even during a change, so that UpdateFocus can apply the latest value to the screen
    // that is active at the end.
    _isOccluded = occluded;
    BaseScreenController* controller = ActiveSceneController();
    if (controller && !_isChanging) controller->SetOccluded(occluded);
}

void ScreenManager::SetTakesBackKey(IBackKeyHandler& handler, bool isTaken) {
    // Removing the handler first prevents duplicates and moves it to the end. With A and B
    // registered, adding A again gives B, A, so A gets the next key.
    std::erase(_backKeyHandlers, &handler);
    if (isTaken) _backKeyHandlers.emplace_back(&handler);
}

// Offers the key to one receiver at a time: the latest handler, then the screen if it has the
// focus, then the window in focus. The first match ends the search.
void ScreenManager::OnFrame() {
    // The key also ends typing. Only the next press may close the window.
    if (!Engine::Input::WasReleased(Engine::Key::Escape) || Engine::Input::WasTyped(Engine::Key::Escape)) return;
    auto* cover = AGame::Service<LoadingOverlay>();
    if (cover && cover->CurrentState()) return;  // the player can't see what the key would do
    // Handlers that were destroyed have become null references, and back() must not return one of
    // them.
    std::erase(_backKeyHandlers, nullptr);
    if (!_backKeyHandlers.empty()) return _backKeyHandlers.back()->HandleBackKeyPress();
    BaseScreenController* controller = ActiveSceneController();  // null during the first start, which already opens windows
    if (controller && controller->HasFocus()) return controller->HandleBackKeyPress();
    auto* windows = AGame::Service<WindowManager>();
    WindowDetail* window = windows ? windows->WindowDetailInFocus() : nullptr;
    // A window that is still opening can't be closed yet, but it would store the answer of the back key and return it when it is closed later. A window
    // that is already closing has its answer.
    if (!window || window->State() != WindowDetail::WindowState::Opened) return;
    if (BaseWindowController* open = window->GetWindowController()) open->HandleBackKeyPress();
}

Task<> ScreenManager::DestroyManager() {
    // Set before the cancellation, so that a change that still resumes stops early in
    // DoChangeScreen, and nobody can start a new one.
    _isDestroyed = true;
    _change.Cancel();
    ForgetPreloading();
    _activeScreen = nullptr;
    OnScreenChangedSignal.RemoveAllListeners();
    OnPreloadCompleteSignal.RemoveAllListeners();
    OnScreenStartChangingSignal.RemoveAllListeners();

    std::vector<Task<>> unloads;
    // The list is emptied first, so code that runs during the unloads can't alter the vector of
    // this loop.
    for (const Detail& screen : std::exchange(_screenDetails, {})) {
        if (screen->IsLoaded() || screen->IsLoading() || screen->IsUnloading()) unloads.push_back(screen->DisposeScreen(true));
    }
    co_await Engine::WhenAll(std::move(unloads));
}

void ScreenManager::Describe(Engine::TypeBuilder<ScreenManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&ScreenManager::_useTransitionManager, &ScreenManager::_defaultLoadThreadPriority, &ScreenManager::_preloadTime,
                &ScreenManager::_homeScreen, &ScreenManager::_defaultWaitFramesAfterLoad>();
}

}  // namespace Orvo::View
