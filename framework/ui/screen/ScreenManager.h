#pragma once

#include "engine/content/AssetLoading.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/platform/DefaultMemoryTrimHandler.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "framework/ui/screen/ScreenChangeController.h"
#include "framework/ui/screen/ScreenDefinition.h"

namespace Orvo::View {

class ScreenManager;
class WindowManager;

// Defines when screens are preloaded.
enum class ScreensPreloadTime { Disabled = 0, OnFirstScreenChange = 3, Manual = 4, InLoadingCoroutine = 5 };

// While an instance exists, no screens or windows stay preloaded. Release ends the suspension, and completes when everything is loaded again.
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

// While an instance exists, the player can't leave the current screen, because it is still being set up.
class ScreenStay {
public:
    explicit ScreenStay(ScreenManager& screens);
    ScreenStay(ScreenStay&& other) noexcept : _screens(std::exchange(other._screens, {})) {}
    ~ScreenStay();

private:
    Engine::Ref<ScreenManager> _screens;
};

// Changes between the full-screen scenes of the game. Only one change can run at a time.
//
//     screens.ChangeScreen(*_levelScreen, {&context});
//     bool isThere = co_await screens.ChangeScreenAsync(*_menuScreen);
class ScreenManager : public Loader::ALoadableServiceManager<ScreenManager>, public Utils::IPreloadedScreens {
public:
    static void Describe(Engine::TypeBuilder<ScreenManager>& type);

    // Starts a change to another screen and passes paramList to its controller. Returns false and logs the reason if another change is running, if a
    // ScreenStay exists, or if the definition has no scene.
    bool ChangeScreen(IScreenDefinition& screenDefinition, Core::Params paramList = {});
    // Changes to another screen and completes at the end of the change. Returns false if the change can't start or the new screen can't be loaded.
    // Throws if the new screen fails to prepare. The player then stays on the current screen, if that is still loaded.
    Engine::Task<bool> ChangeScreenAsync(IScreenDefinition& screenDefinition, Core::Params paramList = {});

    // Returns the current screen. Returns null before the first change, and while a change has already unloaded the old screen.
    IScreenDetail* ActiveScreen() const { return _activeScreen.get(); }
    // Returns all screens that were opened or are being loaded, with their progress. Some of them may have been unloaded since then.
    std::vector<IScreenDetail*> LoadedScreens() const;
    BaseScreenController* ActiveSceneController() const { return _activeScreen ? _activeScreen->ScreenController() : nullptr; }
    std::string CurrentScreenID() const { return _activeScreen ? _activeScreen->ID() : ""; }
    // Returns the screen that is being opened, or null if no change is running.
    IScreenDefinition* NextScreenDefinition() const { return _nextScreenDefinition.Get(); }
    // The screen before the last change.
    IScreenDefinition* PreviousScreenDefinition() const { return _previousScreenDefinition.Get(); }
    // Sends the back key to this handler instead of the screen and its windows. The most recently added handler gets the key. It is removed when it
    // is destroyed or when isTaken is false.
    void SetTakesBackKey(IBackKeyHandler& handler, bool isTaken);
    int ScreenChangeCount() const { return _screenChangeCount; }
    bool IsChanging() const { return _isChanging; }
    bool IsOccluded() const { return _isOccluded; }  // true if a window covers the whole screen

    // Sent during a change, in this order. If the old screen is unloaded before the new one is loaded, OnOldScreenHiddenSignal is sent earlier.
    // Exceptions of listeners are logged.
    Utils::SafeSignal<> OnScreenWillChangeSignal;
    Utils::SafeSignal<IScreenDetail&> OnNewScreenShownSignal;
    Utils::SafeSignal<ScreenChangingData> OnScreenStartChangingSignal;
    Utils::SafeSignal<IScreenDetail&> OnOldScreenHiddenSignal;
    Utils::SafeSignal<IScreenDefinition&> OnScreenChangedSignal;
    // Sent at the end of each change, with true if it succeeded. Not sent if the game is closing.
    Utils::SafeSignal<bool> OnScreenChangeEndedSignal;
    Utils::SafeSignal<> OnPreloadCompleteSignal;

    // Preloading is allowed if the player's setting is on and nothing has disabled preloading until the game ends.
    static bool PreloadUserTurnedOn();
    static void SetPreloadUserTurnedOn(bool isOn);
    static bool PreloadAllowed();
    static void DisablePreloadForSession() { _preloadDisabledForSession = true; }
    // Loads all screens that are marked for preloading, and returns true if it did. Only needed with ScreensPreloadTime::Manual, because the manager
    // otherwise does this itself.
    Engine::Task<bool> PreloadScreens();
    // Preloads a single screen, regardless of its settings. Returns true if it is loaded.
    Engine::Task<bool> PreloadScreen(IScreenDefinition& screenDefinition);
    bool Preloaded() const { return _preloaded; }
    Engine::Task<PreloadSuspension> SuspendPreload();
    bool IsPreloadSuspended() const { return _preloadSuspendCount > 0; }
    // Unloads all preloaded screens except the active one, and returns their number.
    int ReleasePreloadedInactiveScreens() override;

    // Unloads all screens, and rejects further changes.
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
    // Applies changes of focus and occlusion that were delayed during the change of screens.
    void UpdateFocus();
    void NotifyChangeEnded(bool hasChanged);

    void OnWindowEvent(WindowEventType eventType, WindowDetail* window);
    void OnViewOcclusionChange(bool occluded);

    bool IsKept(const ScreenDetail& screen) const;
    bool IsPreloadedInactiveScreen(const ScreenDetail& screen) const;
    Engine::Task<bool> PreloadAll();
    Engine::Task<> UnloadScreensForSuspension();
    Engine::Task<> UnloadSuspendedScreen(Detail screen);
    static Engine::Task<> ResumePreload(Engine::Ref<ScreenManager> self);
    void ForgetPreloading();

    // Settings of the designers.
    bool _useTransitionManager = true;
    Engine::LoadPriority _defaultLoadThreadPriority = Engine::LoadPriority::High;  // while a screen is opened
    int _defaultWaitFramesAfterLoad = 2;
    ScreensPreloadTime _preloadTime = ScreensPreloadTime::OnFirstScreenChange;

    Engine::Ref<ScreenDefinition> _homeScreen;  // opened if a failed change leaves the player without a screen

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
