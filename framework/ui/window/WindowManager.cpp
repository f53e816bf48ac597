#include "framework/ui/window/WindowManager.h"

#include "engine/draw/Camera.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/core/loader/BaseLoaderController.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowErrors.h"

namespace Orvo::View {

using Core::AGame;
using Engine::RectTransform;

static const Engine::Described<WindowManager> described;

void WindowManager::Describe(Engine::TypeBuilder<WindowManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("mainCamera", &WindowManager::_mainCamera);
    type.Field("preloadEnabled", &WindowManager::_preloadEnabled);
    type.Field("preloadWindowsOnLoad", &WindowManager::_preloadWindowsOnLoad).FormerName("preloadWindowsOnStart");
    type.Field("moveCanvasesToRoot", &WindowManager::_moveCanvasesToRoot);
    type.Field("topUI", &WindowManager::_topUI);
    type.Field("mainUI", &WindowManager::_mainUI);
    type.Field("bottomUI", &WindowManager::_bottomUI);
    type.Field("disableBottomUIDuringLoading", &WindowManager::_disableBottomUIDuringLoading);
    type.Field("disableTopUIDuringLoading", &WindowManager::_disableTopUIDuringLoading);
    type.Field("windowPositionTranslator", &WindowManager::_windowPositionTranslator);
    type.Field("errorMessageWindowDefinition", &WindowManager::_errorMessageWindowDefinition);
    type.Field("rethrowErrorInWindows", &WindowManager::_rethrowErrorInWindows);
    type.Field("hideBottomUIWhenOccluded", &WindowManager::_hideBottomUIWhenOccluded);
    type.Field("disableBlurredBackgrounds", &WindowManager::_disableBlurredBackgrounds).FormerName("turnOffBlurredBackgrounds");
    type.Field("blurredBackgroundIgnoreLayers", &WindowManager::_blurredBackgroundIgnoreLayers);
}

Engine::Task<> WindowManager::LoadRoutine(Loader::ProgressCallback progressCallback) {
    PrepareCanvases();
    WindowDetail::WindowCloseRequest.AddListener({this, &WindowManager::OnWindowCloseRequest});
    if (_preloadWindowsOnLoad) co_await PreloadWindows(std::move(progressCallback));
    auto* loader = AGame::Service<Loader::IGameLoader>();
    if (loader) loader->LoadCompletedSignal().AddOnce({this, &WindowManager::ShowLayers});
    else ShowLayers();
}

void WindowManager::PrepareCanvases() {
    Engine::StageObject& top = _topUI->GetObject();
    Engine::StageObject& main = _mainUI->GetObject();
    Engine::StageObject& bottom = _bottomUI->GetObject();
    if (_disableTopUIDuringLoading) top.SetActive(false);
    if (_disableBottomUIDuringLoading) bottom.SetActive(false);

    // An event of a window climbs to both layers, and from the upper one to the root.
    _topLayerParentView = &top.GetOrAddComponent<ParentViewBehaviour>();
    _bottomLayerParentView = &bottom.GetOrAddComponent<ParentViewBehaviour>();
    _mainLayerViewEvents = &main.GetOrAddComponent<EventBehaviour>();
    _rootLayerViewEvents = &GetObject().GetOrAddComponent<EventBehaviour>();
    _topLayerParentView->AddChildBehaviour(*_mainLayerViewEvents);
    _bottomLayerParentView->AddChildBehaviour(*_mainLayerViewEvents);
    _rootLayerViewEvents->AddChildBehaviour(*_topLayerParentView);
    _topLayerParentView->OnShowView(nullptr);
    _bottomLayerParentView->OnShowView(nullptr);

    for (Engine::StageObject* layer : {&top, &main, &bottom}) {
        layer->GetOrAddComponent<Engine::Canvas>();
        if (!_moveCanvasesToRoot) continue;
        layer->SetParent(nullptr);
        layer->SetAsLastSibling();
    }

    Engine::StageObject& holder = Engine::StageObject::Create("WindowLoadTempParent", &main);
    holder.SetActive(false);
    RectTransform::Of(holder).Stretch();
    _windowLoadTempParent = &holder;
}

void WindowManager::ShowLayers() {
    if (_disableTopUIDuringLoading) _topUI->GetObject().SetActive(true);
    if (_disableBottomUIDuringLoading) _bottomUI->GetObject().SetActive(true);
}

WindowDetail* WindowManager::OpenWindowOnRoot(WindowDefinition* windowDefinition, const Core::Param& context, OnClosed onClosedCallback,
                                              OnOpened onOpenedCallback) {
    return OpenWindow(windowDefinition, nullptr, context, std::move(onClosedCallback), std::move(onOpenedCallback));
}

WindowDetail* WindowManager::OpenWindow(WindowDefinition* windowDefinition, WindowDetail* parent, const Core::Param& context,
                                        OnClosed onClosedCallback, OnOpened onOpenedCallback) {
    if (!windowDefinition) {
        Debug::LogError(fmt::format("{}OpenWindow - parameter windowDefinition is null!", LogHeader), this);
        return nullptr;
    }
    WindowDetail* pooled = _allWindows.FindPooled(*windowDefinition);
    WindowDetail& window = pooled ? *pooled : _allWindows.Take();
    window._use = WindowDetail::Use::Taken;
    if (onOpenedCallback) window.OnOpened.Add(std::move(onOpenedCallback));
    if (onClosedCallback) window.OnClosed.Add(std::move(onClosedCallback));
    Open(window, *windowDefinition, parent ? parent->GetWindowController() : nullptr, context);
    return &window;
}

WindowDetail* WindowManager::OpenErrorWindow(const Core::Param& message) {
    if (_errorMessageWindowDefinition) return OpenWindowOnRoot(_errorMessageWindowDefinition.Get(), message);
    Debug::LogError(fmt::format("{}Can't open error window, no error window definition found!", LogHeader), this);
    return nullptr;
}

Engine::Task<> WindowManager::Open(WindowDetail& window, WindowDefinition& definition, Engine::Ref<BaseWindowController> parent,
                                   Core::Param context) {
    if (!co_await LoadInstance(window, definition)) co_return;
    if (!StartOpening(window, parent.Get(), context)) co_return;
    if (!co_await window.GetWindowController()->AnimateOpening()) co_return;

    unsigned turn = window.Turn();
    window.SetState(WindowState::Opened);
    if (!window.IsTurn(turn)) co_return;
    Raise(WindowEventType::Open, &window);
    UpdateOcclusionStates();
    if (window.IsTurn(turn)) window.GetWindowController()->CheckReadyState();
}

Engine::Task<bool> WindowManager::LoadInstance(WindowDetail& window, WindowDefinition& definition) {
    unsigned turn = window.Turn();
    bool isPooled = window.State() == WindowState::Pooled;
    std::exception_ptr error;
    try {
        if (!definition.PreloadedAssets().IsEmpty()) co_await window.EnsurePreloadedAssets(definition);
        // Nothing of it wakes up before it is complete.
        if (!isPooled) window.Attach(definition, co_await definition.TemplateObjectReference().InstantiateAsync(&*_windowLoadTempParent), _mainUI->GetObject());
    } catch (const std::exception&) {
        error = std::current_exception();
    }
    if (!window.IsTurn(turn)) co_return false;  // somebody has destroyed it meanwhile
    if (!error) {
        if (!isPooled) _allWindows.AddWindowDetail(window);
        co_return true;
    }
    Debug::LogException(error, this);
    Debug::LogError(fmt::format("{}Window '{}' could not be loaded", LogHeader, definition.ID()), this);
    co_await Engine::NextFrame();  // so that whoever opened it has begun to wait for it
    window.FailWaits(error);
    _allWindows.RemoveWindowDetail(window);
    _allWindows.GiveBack(window);
    co_return false;
}

// False when it isn't to go on: it failed, or was closed by its own code.
bool WindowManager::StartOpening(WindowDetail& window, BaseWindowController* parent, const Core::Param& context) {
    BaseWindowController& controller = *window.GetWindowController();
    unsigned turn = window.BeginTurn();
    _openedWindows.push_back(&window);
    controller.WindowWillOpen(!_disableBlurredBackgrounds, ~_blurredBackgroundIgnoreLayers);
    AddWindowToParentView(window, parent);
    bool isPrepared = WindowErrors::Guard(window, " in method 'PrepareToOpenWindow' - Read previous exception!",
                                          [&] { controller.PrepareToOpenWindow(context); });
    if (!isPrepared && window.IsTurn(turn)) CloseWindowImmediately(window);
    if (!window.IsTurn(turn)) return false;

    window.SetState(WindowState::Opening);
    if (!window.IsTurn(turn)) return false;
    WindowErrors::Guard(window, " in method 'OnWindowOpening'. See previous exception.", [&] { controller.OnWindowOpening(); });
    if (!window.IsTurn(turn)) return false;
    Raise(WindowEventType::Opening, &window);
    if (!window.IsTurn(turn)) return false;
    UpdateFocus();
    UpdateOcclusionStates();
    if (!window.IsTurn(turn)) return false;
    window.Show();
    UpdateFocus();  // one that slept can only have it now
    return window.IsTurn(turn);
}

bool WindowManager::CloseWindow(WindowDetail& window, const Core::Param& result) {
    if (!IsWindowOpened(window)) {
        Debug::LogError(fmt::format("{}Can't close window '{}' (UID:{}), not found in open windows.", LogHeader, window.ID(), window.UniqueID()), this);
        return false;
    }
    if (result) window.SetResult(result);
    std::string_view refusal = window.State() == WindowState::Opening   ? "being opened"
                               : window.State() == WindowState::Closing ? "being closed"
                                                                        : "";
    if (!refusal.empty()) {
        Debug::LogWarning(fmt::format("{}Window '{}' (UID:{}) is already {}!", LogHeader, window.ID(), window.UniqueID(), refusal), this);
        return false;
    }
    unsigned turn = window.BeginTurn();
    if (!StartClosing(window)) return true;
    if (window.IsTurn(turn)) CloseAnimated(window);
    else FinishClosing(window);
    return true;
}

Engine::Task<> WindowManager::CloseAnimated(WindowDetail& window) {
    if (co_await window.GetWindowController()->AnimateClosing()) FinishClosing(window);
}

static BaseWindowController* LastChildWindow(const EventBehaviour& window) {
    return window.GetLastChildBehaviourOfType<BaseWindowController>();
}

bool WindowManager::CloseWindowImmediately(WindowDetail& window) {
    if (!IsWindowOpened(window)) return CloseWindow(window);  // says why not
    unsigned turn = window.BeginTurn();  // whoever still waits for an animation has been overtaken
    if (window._use == WindowDetail::Use::Leaving) return true;
    Engine::Ref<BaseWindowController> controller = window.GetWindowController();
    const BaseWindowController* previous = nullptr;  // each leaves the list when it closes
    for (auto* child = LastChildWindow(*controller); child && child != previous; child = LastChildWindow(*controller)) {
        previous = child;
        child->CloseWindowImmediately();
        if (!window.IsTurn(turn)) return true;
    }

    if (window.State() != WindowState::Closing && !StartClosing(window)) return true;
    turn = window.BeginTurn();
    controller->FinishAnimation();
    if (window.IsTurn(turn)) FinishClosing(window);
    return true;
}

// False when its own code has destroyed it.
bool WindowManager::StartClosing(WindowDetail& window) {
    Engine::Ref<BaseWindowController> controller = window.GetWindowController();
    window._use = WindowDetail::Use::Leaving;
    window.SetState(WindowState::Closing);
    if (!controller) return false;
    WindowErrors::Guard(window, " in method 'OnWindowClosing'. See previous exception.", [&] { controller->OnWindowClosing(); });
    if (!controller) return false;
    Raise(WindowEventType::Closing, &window);
    UpdateOcclusionStates();
    if (!controller) return false;
    window._use = WindowDetail::Use::Taken;
    return true;
}

void WindowManager::FinishClosing(WindowDetail& window) {
    Engine::Ref<BaseWindowController> controller = window.GetWindowController();
    window._use = WindowDetail::Use::Leaving;
    controller->OnAnimatedClose();
    window.Hide(false);
    if (!controller) return;  // its own code has destroyed it, here or below
    controller->RemoveFromParent();
    std::erase(_openedWindows, &window);
    UpdateFocus();
    if (!controller) return;
    bool isKept = IsKept(*window.GetWindowDefinition());
    window.SetState(isKept ? WindowState::Pooled : WindowState::Closed);
    UpdateOcclusionStates();
    if (!controller) return;
    if (!isKept) {
        WindowErrors::Guard(window, " in method 'OnWindowWillBeDestroyed'. See previous exception.", [&] { controller->OnWindowWillBeDestroyed(); });
        if (!controller) return;
        _allWindows.RemoveWindowDetail(window);
        window.Release();
    }
    TellClosed(window);
    if (!isKept) _allWindows.GiveBack(window);
}

void WindowManager::TellClosed(WindowDetail& window) {
    Raise(WindowEventType::Closed, &window);
    if (_openedWindows.empty()) Raise(WindowEventType::AllClosed, nullptr);
    window.DispatchOnClosed();
}

void WindowManager::OnWindowDestroyed(WindowDetail& window) {
    bool wasOpen = std::erase(_openedWindows, &window) > 0 || window._use == WindowDetail::Use::Leaving;
    _allWindows.RemoveWindowDetail(window);
    window.BeginTurn();
    window.Release();
    if (wasOpen) {
        UpdateFocus();
        UpdateOcclusionStates();
        TellClosed(window);
    }
    _allWindows.GiveBack(window);
}

bool WindowManager::CloseWindow(const WindowDefinition& windowDefinition, const Core::Param& result) {
    if (WindowDetail* window = GetOpenedWindow(windowDefinition)) return CloseWindow(*window, result);
    Debug::LogError(fmt::format("{}Can't close window with ID '{}', not found in open windows.", LogHeader, windowDefinition.ID()), this);
    return false;
}

bool WindowManager::CloseWindowImmediately(const WindowDefinition& windowDefinition) {
    WindowDetail* window = GetOpenedWindow(windowDefinition);
    return window ? CloseWindowImmediately(*window) : CloseWindow(windowDefinition);
}

void WindowManager::CloseAllWindows() {
    auto windows = _openedWindows;
    for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
        if (IsWindowOpened(**window)) CloseWindow(**window);
    }
}

void WindowManager::CloseAllWindowsImmediately() {
    auto windows = _openedWindows;
    for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
        if (IsWindowOpened(**window)) CloseWindowImmediately(**window);
    }
}

void WindowManager::OnWindowCloseRequest(WindowDetail& window, bool closeImmediately) {
    closeImmediately ? CloseWindowImmediately(window) : CloseWindow(window);
}

void WindowManager::Raise(WindowEventType type, WindowDetail* window) {
    try {
        WindowEventSignal.Dispatch(type, window);
    } catch (const std::exception&) {
        Debug::LogException(std::current_exception(), this);
    }
}

void WindowManager::DispatchException(const std::exception_ptr& error) {
    try {
        WindowErrorSignal.Dispatch(error);
    } catch (const std::exception&) {
        Debug::LogException(std::current_exception(), this);
    }
    if (_rethrowErrorInWindows) std::rethrow_exception(error);
}

WindowDefinition* WindowManager::GetWindowDefinitionFromID(std::string_view id) {
    auto* definitions = WindowDefinitionsProvider::Instance();
    return definitions ? definitions->GetDefinition(id) : nullptr;
}

}  // namespace Orvo::View
