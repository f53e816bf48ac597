// Preloading of screens: which ones are loaded before their first use, and which stay loaded afterwards.
#include "engine/content/Preferences.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/ScreenDefinitionsTranslator.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

using Engine::Task;

static constexpr std::string_view SCREEN_PRELOAD_TURNED_ON = "Orvo_Screen_PreloadTurnedOn";

// Without a saved value the default 1 applies, so preloading is on until the player turns it off.
bool ScreenManager::PreloadUserTurnedOn() { return Engine::Preferences::GetInt(SCREEN_PRELOAD_TURNED_ON, 1) == 1; }

void ScreenManager::SetPreloadUserTurnedOn(bool isOn) {
    Engine::Preferences::SetInt(SCREEN_PRELOAD_TURNED_ON, isOn);
    Engine::Preferences::Save();
}

bool ScreenManager::PreloadAllowed() {
    return PreloadUserTurnedOn() && !_preloadDisabledForSession && !Utils::DefaultMemoryTrimHandler::IsPreloadDisabledForSession();
}

bool ScreenManager::IsKept(const ScreenDetail& screen) const {
    // Only UnloadOnExit rules a screen out by its setting. A screen needn't be marked Preload to
    // be kept.
    return screen.PreloadSetting() != ScreenPreloadType::UnloadOnExit && _preloadTime != ScreensPreloadTime::Disabled && PreloadAllowed() &&
           !IsPreloadSuspended();
}

Task<bool> ScreenManager::PreloadScreens() {
    if (_preloadTime != ScreensPreloadTime::Manual) co_return false;
    co_return co_await PreloadAll();
}

Task<bool> ScreenManager::PreloadAll() {
    if (!PreloadAllowed()) {
        Debug::LogWarning("ScreenManager.PreloadScreens() Preload is turned off by user or for this session!");
        co_return false;
    }
    if (_preloaded) {
        Debug::LogWarning("ScreenManager.PreloadScreens() called again. Preload is already completed!");
        co_return false;
    }
    std::vector<Task<>> loads;
    auto* translator = ScreenDefinitionsTranslator::Instance();
    for (const auto& definition : translator ? translator->GetDefinitions() : ScreenDefinitionsTranslator::Definitions()) {
        if (!definition || definition->PreloadType() != ScreenPreloadType::Preload) continue;
        Detail screen = GetOrCreateScreenDetail(*definition);
        // Starts each load before waiting for any of them, so the screens can load side by side.
        screen->TryStartLoading(true);
        loads.push_back(screen->WaitForLoadingFinished());  // a failed screen doesn't affect the others
    }
    co_await Engine::WhenAll(std::move(loads));
    // Set when all loads have ended, even if some screens failed. A later PreloadAll doesn't try
    // those again.
    _preloaded = true;
    OnPreloadCompleteSignal.Dispatch();
    co_return true;
}

Task<bool> ScreenManager::PreloadScreen(IScreenDefinition& screenDefinition) {
    if (_isDestroyed) co_return false;
    Detail screen = GetOrCreateScreenDetail(screenDefinition);
    screen->TryStartLoading(true);
    co_await screen->WaitForLoadingFinished();
    // The wait also ends after a failed load, so the result is read from the screen.
    co_return screen->IsLoaded();
}

bool ScreenManager::IsPreloadedInactiveScreen(const ScreenDetail& screen) const {
    BaseScreenController* controller = screen.ScreenController();
    return screen.PreloadSetting() == ScreenPreloadType::Preload && screen.IsLoaded() && !screen.IsUnloading() && &screen != _activeScreen.get() &&
           !(controller && controller->HasFocus());
}

int ScreenManager::ReleasePreloadedInactiveScreens() {
    // The running change may need one of these screens. NotifyChangeEnded calls this again
    // afterwards if preloading isn't allowed.
    if (_isChanging) return 0;
    int count = 0;
    // Loops over a copy and checks _isChanging for each screen, because disposing of one may run
    // code that adds a screen or starts a change.
    for (const Detail& screen : std::vector(_screenDetails)) {
        if (_isChanging || !IsPreloadedInactiveScreen(*screen)) continue;
        // Not awaited, so the returned number counts unloads that were started, not finished.
        screen->DisposeScreen(true);
        ++count;
    }
    return count;
}

Task<PreloadSuspension> ScreenManager::SuspendPreload() {
    PreloadSuspension suspension(*this);
    // The suspension above has already counted itself, so 1 means that it is the first. Further
    // ones return at once, even if the first is still unloading.
    if (_preloadSuspendCount == 1) {
        _suspendedWindowManager = _windowManager;
        if (_windowManager) Engine::Guarded("WindowManager.SuspendPreload", [&] { _windowManager->SuspendPreload(); });
        co_await UnloadScreensForSuspension();
    }
    co_return std::move(suspension);
}

Task<> ScreenManager::UnloadScreensForSuspension() {
    std::vector<Task<>> unloads;
    for (const Detail& screen : std::vector(_screenDetails)) {
        if (screen->PreloadSetting() == ScreenPreloadType::UnloadOnExit || !(screen->IsLoaded() || screen->IsLoading())) continue;
        // Listed even if UnloadSuspendedScreen then leaves the screen loaded, because that is
        // decided only later.
        _suspendedScreens.push_back(screen);
        unloads.push_back(UnloadSuspendedScreen(screen));
    }
    co_await Engine::WhenAll(std::move(unloads));
}

// Checks again after the screen has finished loading, because the player may be going there now, or the suspension may have ended.
Task<> ScreenManager::UnloadSuspendedScreen(Detail screen) {
    // Reads the manager's state anew at each call, so the second check sees changes made during
    // the wait.
    auto isWanted = [&] {
        return !IsPreloadSuspended() || screen == _activeScreen || (_nextScreenDefinition && screen->IsOf(*_nextScreenDefinition));
    };
    if (isWanted()) co_return;
    co_await screen->WaitForLoadingFinished();
    if (screen->IsLoaded() && !isWanted()) co_await screen->DisposeScreen(true);
}

Task<> ScreenManager::ResumePreload(Engine::Ref<ScreenManager> self) {
    // Only the last release loads anything. With two suspensions, the first release lowers the
    // count from 2 to 1 and returns, and the second reaches 0 and goes on. A count that is already
    // 0 was reset by ForgetPreloading and must not become negative.
    if (!self || self->_preloadSuspendCount == 0 || --self->_preloadSuspendCount > 0) co_return;
    std::vector<Task<>> loads;
    if (WindowManager* windows = std::exchange(self->_suspendedWindowManager, {}).Get()) loads.push_back(windows->ResumePreload());
    // Takes the list away before loading, so a suspension that begins during the reload collects
    // its own screens.
    for (const Detail& screen : std::exchange(self->_suspendedScreens, {})) {
        // Preloading may have been disallowed since the suspension began. The screen then stays
        // unloaded.
        if (!self->IsKept(*screen)) continue;
        screen->TryStartLoading(true);
        loads.push_back(screen->WaitForLoadingFinished());
    }
    try {
        co_await Engine::WhenAll(std::move(loads));
    } catch (const std::exception& error) {
        Debug::LogException(error);  // not rethrown, because the owner of the suspension can't handle it
    }
}

// Suspensions may still exist at this point. With the count at 0, their release does nothing.
void ScreenManager::ForgetPreloading() {
    _preloaded = false;
    _preloadSuspendCount = 0;
    _suspendedScreens.clear();
    _suspendedWindowManager = nullptr;
}

PreloadSuspension::PreloadSuspension(ScreenManager& screenManager) : _screenManager(&screenManager) { ++screenManager._preloadSuspendCount; }

PreloadSuspension& PreloadSuspension::operator=(PreloadSuspension&& other) noexcept {
    // The old suspension moves into other and is released when that is destroyed, so its count
    // isn't lost.
    std::swap(_screenManager, other._screenManager);
    return *this;
}

PreloadSuspension::~PreloadSuspension() {
    // Starts the reload without waiting for it. Call Release to wait.
    if (_screenManager) Release();
}

// Empties the suspension, so the destructor doesn't release it a second time.
Task<> PreloadSuspension::Release() { return ScreenManager::ResumePreload(std::exchange(_screenManager, {})); }

}  // namespace Orvo::View
