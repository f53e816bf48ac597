#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/platform/DefaultMemoryTrimHandler.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "framework/ui/screen/ScreenChangeController.h"
#include "framework/ui/screen/ScreenDefinition.h"

namespace Orvo::View {

class ScreenManager;
class WindowManager;

// When the screens that want to be loaded ahead of their use are.
enum class ScreensPreloadTime { Disabled = 0, OnFirstScreenChange = 3, Manual = 4, InLoadingCoroutine = 5 };

// While somebody holds one, no screen or window stays loaded ahead of its use. It ends with its holder, or when that
// releases it, which is done when everything is loaded again.
class PreloadSuspension {
public:
    PreloadSuspension() = default;
    explicit PreloadSuspension(ScreenManager& screenManager);
    PreloadSuspension(PreloadSuspension&& other) noexcept : _screenManager(std::exchange(other._screenManager, {})) {}
    PreloadSuspension& operator=(PreloadSuspension&& other) noexcept;
    ~PreloadSuspension();

    Engine::Task<> Release();
    explicit operator bool() const { return static_cast<bool>(_screenManager); }

private:
    Engine::Ref<ScreenManager> _screenManager;
};

// Keeps the player on his screen for as long as it lives, since something is still being set up there.
class ScreenStay {
public:
    explicit ScreenStay(ScreenManager& screens);
    ScreenStay(ScreenStay&& other) noexcept : _screens(std::exchange(other._screens, {})) {}
    ~ScreenStay();

private:
    Engine::Ref<ScreenManager> _screens;
};

// Takes the player from one full-screen scene to another, one change at a time.
//
//     screens.ChangeScreen(*_levelScreen, {&context});
//     bool isThere = co_await screens.ChangeScreenAsync(*_menuScreen);
class ScreenManager : public Loader::ALoadableServiceManager<ScreenManager>, public Utils::IPreloadedScreens {
public:
    static void Describe(Engine::TypeBuilder<ScreenManager>& type);

    // False, with a word in the log, while another change is under way or when the definition names no scene. The parameters go
    // to the new screen's controller.
    bool ChangeScreen(IScreenDefinition& screenDefinition, Core::Params paramList = {});
    // False also when the new screen can't be loaded. Fails with the error of a new screen that can't be prepared. In both cases
    // the player stays where he was.
    Engine::Task<bool> ChangeScreenAsync(IScreenDefinition& screenDefinition, Core::Params paramList = {});

    // None before the first change.
    IScreenDetail* ActiveScreen() const { return _activeScreen.get(); }
    // All that the player has been to, and those on their way, with their progress; some are unloaded again.
    std::vector<IScreenDetail*> LoadedScreens() const;
    BaseScreenController* ActiveSceneController() const { return _activeScreen ? _activeScreen->ScreenController() : nullptr; }
    std::string CurrentScreenID() const { return _activeScreen ? _activeScreen->ID() : ""; }
    // Only during a change.
    IScreenDefinition* NextScreenDefinition() const { return _nextScreenDefinition.Get(); }
    // Where the player was before the last change.
    IScreenDefinition* PreviousScreenDefinition() const { return _previousScreenDefinition.Get(); }
    // In place of the screen, its windows and who took it before, this one hears of the back key, until it is gone or wants it no more.
    void SetTakesBackKey(IBackKeyHandler& handler, bool takesIt);
    int ScreenChangeCount() const { return _screenChangeCount; }
    bool IsChanging() const { return _isChanging; }
    bool IsOccluded() const { return _isOccluded; }  // by a window

    // In the order of a change. An error in a listener is logged.
    Utils::SafeSignal<> OnScreenWillChangeSignal;
    Utils::SafeSignal<IScreenDetail&> OnNewScreenShownSignal;
    Utils::SafeSignal<ScreenChangingData> OnScreenStartChangingSignal;
    Utils::SafeSignal<IScreenDetail&> OnOldScreenHiddenSignal;
    Utils::SafeSignal<IScreenDefinition&> OnScreenChangedSignal;
    // After each change that has begun, whether it has led anywhere or the player has stayed. Only the end of the game comes without it.
    Utils::SafeSignal<bool> OnScreenChangeEndedSignal;
    Utils::SafeSignal<> OnPreloadCompleteSignal;

    // What is loaded ahead, and what stays loaded.
    static bool PreloadUserTurnedOn();
    static void SetPreloadUserTurnedOn(bool isOn);
    static bool PreloadAllowed();
    static void DisablePreloadForSession() { _preloadDisabledForSession = true; }
    // For a manager that doesn't do it by itself. The answer is whether it was done.
    Engine::Task<bool> PreloadScreens();
    // Loads one screen ahead, whatever its settings say. The answer is whether it is loaded.
    Engine::Task<bool> PreloadScreen(IScreenDefinition& screenDefinition);
    bool Preloaded() const { return _preloaded; }
    Engine::Task<PreloadSuspension> SuspendPreload();
    bool IsPreloadSuspended() const { return _preloadSuspendCount > 0; }
    // How many they were.
    int ReleasePreloadedInactiveScreens() override;

    // Closes every screen, and takes no more changes.
    Engine::Task<> DestroyManager();

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    bool OnLoadedCalledManually() const override { return true; }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void OnFrame() override;

private:
    friend class AScreenChangeController;
    friend class PreloadSuspension;
    friend class ScreenStay;
    using Detail = std::shared_ptr<ScreenDetail>;
    class ChangeEnd;

    bool CanChangeTo(const IScreenDefinition& screenDefinition) const;
    Engine::Task<bool> Start(IScreenDefinition& screenDefinition, Core::Params paramList);
    Engine::Task<bool> DoChangeScreen(Engine::Ref<IScreenDefinition> next, Core::Params paramList);
    Engine::Task<bool> TryChange(Engine::Ref<IScreenDefinition> next, Core::Params paramList);
    std::shared_ptr<AScreenChangeController> ChooseController(const IScreenDefinition& next);
    Detail GetOrCreateScreenDetail(IScreenDefinition& screenDefinition);
    // What was held back during the change.
    void UpdateFocus();
    void TellChangeEnded(bool hasChanged);

    void OnWindowEvent(WindowEventType eventType, WindowDetail* window);
    void OnViewOcclusionChange(bool occluded);

    bool IsKept(const ScreenDetail& screen) const;
    bool IsPreloadedInactiveScreen(const ScreenDetail& screen) const;
    Engine::Task<bool> PreloadAll();
    Engine::Task<> UnloadScreensForSuspension();
    Engine::Task<> UnloadSuspendedScreen(Detail screen);
    static Engine::Task<> ResumePreload(Engine::Ref<ScreenManager> self);
    void ForgetPreloading();

    // Designers' settings.
    bool _useTransitionManager = true;
    int _defaultWaitFramesAfterLoad = 2;
    ScreensPreloadTime _preloadTime = ScreensPreloadTime::OnFirstScreenChange;

    Engine::Ref<ScreenDefinition> _homeScreen;  // where the player comes when a change leaves him nowhere

    Engine::Ref<WindowManager> _windowManager;
    std::vector<Engine::Ref<IBackKeyHandler>> _backKeyHandlers;
    std::vector<Detail> _screenDetails;
    Detail _activeScreen;
    Engine::Ref<IScreenDefinition> _nextScreenDefinition;
    Engine::Ref<IScreenDefinition> _previousScreenDefinition;
    int _screenChangeCount = 0;
    bool _isChanging = false;
    int _stays = 0;
    bool _isOccluded = false;
    bool _isDestroyed = false;
    Engine::Task<bool> _change;
    std::shared_ptr<AScreenChangeController> _screenChangeController;

    static inline bool _preloadDisabledForSession = false;
    bool _preloaded = false;
    int _preloadSuspendCount = 0;
    std::vector<Detail> _suspendedScreens;
    Engine::Ref<WindowManager> _suspendedWindowManager;
    PreloadSuspension _activeScreenSuspension;
};

}  // namespace Orvo::View
