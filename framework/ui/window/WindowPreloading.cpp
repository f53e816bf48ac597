// Preloading of windows: which ones are loaded before their first use, and which stay loaded afterwards.
#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

static constexpr std::string_view WINDOW_PRELOAD_TURNED_ON = "Orvo_Window_PreloadTurnedOn";

// Preloading counts as turned on until the user has stored a choice, because the default is 1.
bool WindowManager::PreloadUserTurnedOn() { return Engine::Preferences::GetInt(WINDOW_PRELOAD_TURNED_ON, 1) == 1; }

// The bool is stored as 1 or 0, which PreloadUserTurnedOn compares with 1. Windows that are
// already in the pool are not touched; the new value takes effect when PreloadAllowed is next
// asked.
void WindowManager::SetPreloadUserTurnedOn(bool isOn) {
    Engine::Preferences::SetInt(WINDOW_PRELOAD_TURNED_ON, isOn);
    Engine::Preferences::Save();
}

bool WindowManager::PreloadAllowed() {
    return PreloadUserTurnedOn() && !_preloadDisabledForSession && !Utils::DefaultMemoryTrimHandler::IsPreloadDisabledForSession();
}

// Tells whether the definition's own setting is enough to keep the window in the pool. While
// preload is suspended this is false for every definition.
bool WindowManager::IsStoredByPreloadSetting(const WindowDefinition& definition) const {
    return _preloadEnabled && PreloadAllowed() && _preloadSuspendCount == 0 && definition.PreloadSetting() != WindowPreloadSetting::LoadAndDestroy;
}

bool WindowManager::HasPreloadOverride(const WindowDefinition* definition) const { return Engine::Holds(_preloadOverrides, definition); }

// An override keeps a window even if preloading is turned off, disallowed or suspended, and even
// if its setting is LoadAndDestroy.
bool WindowManager::IsKept(const WindowDefinition& definition) const {
    return IsStoredByPreloadSetting(definition) || HasPreloadOverride(&definition);
}

Engine::Task<> WindowManager::PreloadWindows(Loader::ProgressCallback onProgressCallback) {
    // A call that returns here reports no progress and doesn't dispatch WindowsPreloadedSignal.
    // The done flag stays unset if preloading wasn't allowed, so a later call can still do the
    // work.
    if (!_preloadEnabled || !PreloadAllowed() || _windowsPreloadDone) co_return;
    co_await Engine::NextFrame();
    auto* provider = WindowDefinitionsProvider::Instance();
    std::vector<WindowDefinition*> definitions;
    if (provider)
        definitions =
            provider->GetDefinitions([](const WindowDefinition& definition) { return definition.PreloadSetting() == WindowPreloadSetting::Preload; });

    // Each load gets its own copy of this function, so the counter is shared through a pointer.
    // With 4 definitions, the third finished load reports 3 / 4 = 0.75. The captured references
    // stay valid because this coroutine waits for all loads below.
    auto report = [&, loaded = std::make_shared<int>()] {
        if (onProgressCallback) onProgressCallback(static_cast<float>(++*loaded) / static_cast<float>(definitions.size()));
    };
    std::vector<Engine::Task<>> loads;
    for (WindowDefinition* definition : definitions) loads.push_back(Preload(*definition, report));
    co_await Engine::WhenAll(std::move(loads));

    // Reports the end even if there was no window to preload, in which case the function above was
    // never called.
    if (onProgressCallback) onProgressCallback(1);
    _windowsPreloadDone = true;
    WindowsPreloadedSignal.Dispatch();
}

// Preloads a window. Errors are logged and don't affect other windows.
Engine::Task<> WindowManager::Preload(WindowDefinition& definition, std::function<void()> onDone) {
    try {
        co_await LoadIntoPool(_allWindows.Take(), definition);
    } catch (const Engine::Cancelled&) {  // the window was destroyed by its own code
    }
    // Is also reached after the cancellation caught above, so that such a window still counts
    // towards the progress.
    co_await MayCancel();
    if (onDone) onDone();
}

// Brings a window into the pool without opening it. It is marked as taken during the whole process
// and is released for use only in the last step, after its controller has handled OnWindowClosed.
// The turn is held until the method ends, so it covers all steps after loading.
Engine::Task<> WindowManager::LoadIntoPool(WindowDetail& window, WindowDefinition& definition) {
    window._use = WindowDetail::Use::Taken;
    if (!co_await LoadInstance(window, definition)) co_return;
    WindowTurn turn = co_await BeginTurn(window);
    co_await window.SetState(WindowState::Pooled);
    co_await window.Hide();
    co_await window.Call(" in method 'OnWindowClosed'. See previous exception.", [&] { window.GetWindowController()->OnWindowClosed(true); });
    window._use = WindowDetail::Use::None;
}

Engine::Task<> WindowManager::AddPreloadOverride(WindowDefinition* windowDefinition) {
    if (!windowDefinition) {
        Debug::LogError(fmt::format("{}AddPreloadOverride - parameter windowDefinition is null!", LogHeader), this);
        co_return;
    }
    // The override is stored before loading, so that IsKept already sees it. Overrides aren't
    // counted: adding one twice and removing it once leaves none.
    if (!HasPreloadOverride(windowDefinition)) _preloadOverrides.emplace_back(windowDefinition);
    if (IsWindowPreloaded(*windowDefinition)) co_return;
    co_await Preload(*windowDefinition);
    // The override may have been removed while the window was loading. Nothing would keep the
    // window then, so it is destroyed again.
    if (!IsKept(*windowDefinition))
        DestroyPooledWindows([&](const WindowDetail& window) { return window.GetWindowDefinition() == windowDefinition; });
}

bool WindowManager::RemovePreloadOverride(WindowDefinition* windowDefinition) {
    // The order matters: the override is erased before the setting is checked. So false can also
    // mean that the override is gone but the window stays pooled because of its setting.
    if (!windowDefinition || std::erase(_preloadOverrides, windowDefinition) == 0 || IsStoredByPreloadSetting(*windowDefinition)) return false;
    WindowDetail* pooled = GetPreloadedWindow(*windowDefinition);
    if (pooled) DestroyPooledWindow(*pooled);
    return pooled;
}

void WindowManager::SuspendPreload() {
    // Suspensions are counted, and only the first one empties the pool. After two calls,
    // ResumePreload must be called twice before windows are loaded again.
    if (++_preloadSuspendCount > 1) return;
    auto isOnlyStored = [&](const WindowDetail& window) {
        const WindowDefinition* definition = window.GetWindowDefinition();
        return definition->PreloadSetting() != WindowPreloadSetting::LoadAndDestroy && !HasPreloadOverride(definition);
    };
    // Goes through all loaded windows, including those in use, and must run before the pooled ones
    // are destroyed. Several windows of one definition give a single entry.
    for (WindowDetail* window : _allWindows.Loaded()) {
        WindowDefinition* definition = window->GetWindowDefinition();
        if (isOnlyStored(*window) && !Engine::Holds(_suspendedWindows, definition)) _suspendedWindows.emplace_back(definition);
    }
    DestroyPooledWindows(isOnlyStored);
}

Engine::Task<> WindowManager::ResumePreload() {
    if (_preloadSuspendCount == 0) {
        Debug::LogError(fmt::format("{}ResumePreload - preload is not suspended!", LogHeader), this);
        co_return;
    }
    if (--_preloadSuspendCount > 0) co_return;
    // The list is emptied even if preloading is no longer allowed, so that the next suspension
    // starts with a fresh one.
    auto suspended = std::exchange(_suspendedWindows, {});
    if (!_preloadEnabled || !PreloadAllowed()) co_return;
    std::vector<Engine::Task<>> loads;
    for (const auto& definition : suspended) {
        // A definition that has got a window again in the meantime needs no second one.
        if (!_allWindows.HasWindowDetail(*definition)) loads.push_back(Preload(*definition));
    }
    co_await Engine::WhenAll(std::move(loads));
}

Engine::Task<> WindowManager::DestroyPooledWindow(WindowDetail& window) {
    WindowTurn turn = co_await BeginTurn(window);
    window._use = WindowDetail::Use::Taken;
    co_await window.Call(" in method 'OnWindowWillBeDestroyed'. See previous exception.",
                         [&] { window.GetWindowController()->OnWindowWillBeDestroyed(); });
    _allWindows.RemoveWindowDetail(window);
    _allWindows.GiveBack(window);
}

int WindowManager::DestroyPooledWindows(Engine::FunctionRef<bool(const WindowDetail&)> filter) {
    // The windows are collected first, because destroying one removes it from _allWindows, which
    // must not change during the loop over it.
    std::vector<WindowDetail*> pooled;
    for (WindowDetail* window : _allWindows.Loaded()) {
        if (window->IsFree() && filter(*window)) pooled.push_back(window);
    }
    int count = 0;
    for (WindowDetail* window : pooled) {
        if (!window->IsFree()) continue;  // code of another window has opened or destroyed it
        DestroyPooledWindow(*window);
        ++count;
    }
    return count;
}

int WindowManager::ReleaseAllPooledWindows() {
    // Without this, an AddPreloadOverride that is still loading would find its override afterwards
    // and keep its window.
    _preloadOverrides.clear();
    return DestroyPooledWindows([](const WindowDetail&) { return true; });
}

// Spares windows with an override, and also those that are pooled for another reason than the
// Preload setting.
int WindowManager::ReleasePreloadedPooledWindows() {
    return DestroyPooledWindows([&](const WindowDetail& window) {
        const WindowDefinition* definition = window.GetWindowDefinition();
        return definition->PreloadSetting() == WindowPreloadSetting::Preload && !HasPreloadOverride(definition);
    });
}

}  // namespace Orvo::View
