#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/platform/DefaultMemoryTrimHandler.h"
#include "framework/ui/window/WindowPositionTranslator.h"
#include "framework/ui/window/WindowsStorage.h"

namespace Orvo::View {

class EventBehaviour;
class ParentViewBehaviour;

enum class WindowEventType { Opening = 0, Open = 1, Closing = 2, Closed = 3, AllClosed = 4 };

// Opens and closes the windows of the game. They are placed on the main canvas, the newest one on top. The bottom UI is below them, and the top UI
// is above them.
//
//     windows.OpenWindowOnRoot(_shop.Get(), &offer, {this, &Hud::OnShopClosed});
//     WindowReturnData answer = co_await AnswerOf(windows.OpenWindowOnRoot(_confirm.Get()));
class WindowManager : public Loader::ALoadableServiceManager<WindowManager>, public Utils::IPreloadedWindows {
public:
    using OnClosed = Engine::Action<WindowReturnData>;
    using OnOpened = Engine::Action<WindowDetail&>;
    using Vector3 = Engine::Vector3;
    static constexpr std::string_view LogHeader = "[WindowManager] ";
    static void Describe(Engine::TypeBuilder<WindowManager>& type);

    // Opens a window above all others. Returns immediately, while the window is still opening. Returns null if windowDefinition is null.
    WindowDetail* OpenWindowOnRoot(WindowDefinition* windowDefinition, const Core::Param& context = {}, OnClosed onClosedCallback = {},
                                   OnOpened onOpenedCallback = {});
    // Opens the window directly above parent. If parent is closed without an animation, this window is closed, too.
    WindowDetail* OpenWindow(WindowDefinition* windowDefinition, WindowDetail* parent, const Core::Param& context = {},
                             OnClosed onClosedCallback = {}, OnOpened onOpenedCallback = {});
    // Opens the error window. message is a text or a BaseErrorWindowContext.
    WindowDetail* OpenErrorWindow(const Core::Param& message);

    // Close a window. Return true if it starts to close. A window that is still opening can only be closed immediately.
    bool CloseWindow(WindowDetail& window, const Core::Param& result = {});
    bool CloseWindow(const WindowDefinition& windowDefinition, const Core::Param& result = {});
    bool CloseWindowImmediately(WindowDetail& window);
    bool CloseWindowImmediately(const WindowDefinition& windowDefinition);
    void CloseAllWindows();
    // Also closes windows that are still loading, after PrepareToOpenWindow, so that the caller of each window gets an answer.
    void CloseAllWindowsImmediately();

    const std::vector<WindowDetail*>& OpenedWindows() const { return _openedWindows; }
    WindowDetail* GetOpenedWindow(const WindowDefinition& windowDefinition) const;
    bool IsWindowOpened(const WindowDefinition& windowDefinition) const { return GetOpenedWindow(windowDefinition); }
    bool IsWindowOpened(const WindowDetail& window) const;
    WindowDetail* GetTopWindow(const std::vector<WindowDefinition*>& windowsToIgnore = {}) const;
    WindowDetail* WindowDetailInFocus() const { return _windowInFocus; }
    // Returns true if an open window completely covers the screen.
    bool ViewOccluded() const { return _viewOccluded; }
    static WindowDefinition* GetWindowDefinitionFromID(std::string_view id);
    // Returns the window that contains the object, or null.
    static WindowDetail* GetParentWindowDetail(const Engine::StageObject& object);

    // Sent for each change of a window. For the event AllClosed, the window is null.
    Utils::SafeSignal<WindowEventType, WindowDetail*> WindowEventSignal;
    Utils::SafeSignal<std::exception_ptr> WindowErrorSignal;
    Utils::SafeSignal<bool> ViewOcclusionChangeSignal;
    Utils::SafeSignal<> WindowsPreloadedSignal;
    void DispatchException(const std::exception_ptr& error);
    // Called if the object of a window was destroyed by other code.
    Engine::Task<> OnWindowDestroyed(WindowDetail& window);

    // Preloading is allowed if the player's setting is on and nothing has disabled preloading until the game ends.
    static bool PreloadUserTurnedOn();
    static void SetPreloadUserTurnedOn(bool isOn);
    static bool PreloadAllowed();
    static void DisablePreloadForSession() { _preloadDisabledForSession = true; }
    Engine::Task<> PreloadWindows(Loader::ProgressCallback onProgressCallback = {});
    bool WindowsPreloadDone() const { return _windowsPreloadDone; }
    // Keeps a window loaded, regardless of its settings.
    Engine::Task<> AddPreloadOverride(WindowDefinition* windowDefinition);
    bool RemovePreloadOverride(WindowDefinition* windowDefinition);
    // Releases all preloaded windows without a preload override until ResumePreload is called. Calls are counted.
    void SuspendPreload();
    Engine::Task<> ResumePreload();
    WindowDetail* GetPreloadedWindow(const WindowDefinition& windowDefinition) const { return _allWindows.FindPooled(windowDefinition); }
    bool IsWindowPreloaded(const WindowDefinition& windowDefinition) const { return GetPreloadedWindow(windowDefinition); }
    // Release closed windows that are still loaded: all of them, or only those that were preloaded. Return the number of released windows.
    int ReleaseAllPooledWindows() override;
    int ReleasePreloadedPooledWindows();

    // Add or remove UI elements of other features above or below all windows.
    void AddViewToTopUI(Engine::StageObject& root, EventBehaviour& rootBehaviour, bool asFirstChild = false);
    void AddViewToBottomUI(Engine::StageObject& root, EventBehaviour& rootBehaviour, bool asFirstChild = false);
    void RemoveViewFromTopUI(EventBehaviour& rootBehaviour);
    void RemoveViewFromBottomUI(EventBehaviour& rootBehaviour);
    EventBehaviour* RootViewEventBehaviour() const { return _rootLayerViewEvents.Get(); }

    Vector3 TransformScreenPositionToWindowSpace(Vector3 screenPosition, bool clampToZPlane) const;
    Vector3 TransformScreenPositionToTopUI(const Vector3& screenPosition, bool clampToZPlane) const {
        return TransformScreenPositionToWindowSpace(screenPosition, clampToZPlane);
    }
    Vector3 TransformWorldPositionToWindowSpace(const Vector3& worldPosition, const Engine::Camera& worldCamera) const;

    Engine::Camera* MainCamera() const { return _mainCamera.Get(); }
    Engine::RectTransform* TopUI() const { return _topUI.Get(); }
    Engine::RectTransform* MainUI() const { return _mainUI.Get(); }
    Engine::RectTransform* BottomUI() const { return _bottomUI.Get(); }
    View::WindowPositionTranslator* WindowPositionTranslator() const { return _windowPositionTranslator.Get(); }

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    using WindowState = WindowDetail::WindowState;

    void PrepareCanvases();
    void ShowLayers();

    Engine::Task<> Open(WindowDetail& window, WindowDefinition& definition, Engine::Ref<BaseWindowController> parent, Core::Param context);
    Engine::Task<bool> LoadInstance(WindowDetail& window, WindowDefinition& definition);
    Engine::Task<> Close(WindowDetail& window, bool immediately);
    void OnWindowCloseRequest(WindowDetail& window, bool closeImmediately);
    MayCancel Raise(WindowEventType type, WindowDetail* window);

    void AddWindowToParentView(WindowDetail& window, BaseWindowController* parent);
    void RemoveWindowFromParentView(BaseWindowController& controller);
    MayCancel UpdateFocus();
    MayCancel UpdateOcclusionStates();
    void SetViewOccluded(bool isOccluded);

    bool IsKept(const WindowDefinition& definition) const;
    bool IsStoredByPreloadSetting(const WindowDefinition& definition) const;
    Engine::Task<> Preload(WindowDefinition& definition, std::function<void()> onDone = {});
    Engine::Task<> LoadIntoPool(WindowDetail& window, WindowDefinition& definition);
    bool HasPreloadOverride(const WindowDefinition* definition) const;
    Engine::Task<> DestroyPooledWindow(WindowDetail& window);
    int DestroyPooledWindows(Engine::FunctionRef<bool(const WindowDetail&)> filter);

    // Settings of the designers.
    Engine::Ref<Engine::Camera> _mainCamera;
    bool _preloadEnabled = true;
    bool _preloadWindowsOnLoad = true;
    bool _moveCanvasesToRoot = true;
    Engine::Ref<Engine::RectTransform> _topUI, _mainUI, _bottomUI;
    bool _disableBottomUIDuringLoading = true;
    bool _disableTopUIDuringLoading = true;
    Engine::Ref<View::WindowPositionTranslator> _windowPositionTranslator;
    Engine::Ref<WindowDefinition> _errorMessageWindowDefinition;
    bool _rethrowErrorInWindows = false;
    bool _hideBottomUIWhenOccluded = true;
    bool _disableBlurredBackgrounds = false;
    std::uint32_t _blurredBackgroundIgnoreLayers = 0;

    WindowsStorage _allWindows;
    std::vector<WindowDetail*> _openedWindows;  // in the order of opening
    WindowDetail* _windowInFocus = nullptr;
    bool _viewOccluded = false;
    unsigned _occlusionPass = 0;
    Engine::Ref<Engine::StageObject> _windowLoadTempParent;
    Engine::Ref<ParentViewBehaviour> _topLayerParentView, _bottomLayerParentView;
    Engine::Ref<EventBehaviour> _mainLayerViewEvents, _rootLayerViewEvents;

    static inline bool _preloadDisabledForSession = false;
    bool _windowsPreloadDone = false;
    std::vector<Engine::Ref<WindowDefinition>> _preloadOverrides;
    int _preloadSuspendCount = 0;
    std::vector<Engine::Ref<WindowDefinition>> _suspendedWindows;
};

}  // namespace Orvo::View
