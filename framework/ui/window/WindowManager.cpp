/*
 * Takes windows from a request through loading, opening and closing to the pool or to destruction.
 * Opening and closing are coroutines that the public methods start without waiting for them.
 * Opening loads or reuses an instance, enters the window in _openedWindows and runs the
 * controller's hooks between changes of state and events; closing undoes this. Other code can run
 * in between, so the coroutines take a turn with BeginTurn before they touch a window, and _use
 * tells a second close request how far the first has come.
 */
#include "framework/ui/window/WindowManager.h"

#include "engine/content/AssetLoading.h"
#include "engine/draw/Camera.h"
#include "engine/input/EventSystem.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LiftedCovers.h"
#include "framework/core/loader/BaseLoaderController.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/ClickLimiter.h"

namespace Orvo::View {

using Core::AGame;
using Engine::RectTransform;

void WindowManager::Describe(Engine::TypeBuilder<WindowManager>& type) {
    using Self = WindowManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_mainCamera, &Self::_preloadEnabled>();
    type.Field<&Self::_preloadWindowsOnLoad>().FormerName("preloadWindowsOnStart");
    type.Fields<&Self::_moveCanvasesToRoot, &Self::_topUI>();
    type.Field<&Self::_mainUI>().Needed();
    type.Fields<&Self::_bottomUI, &Self::_disableBottomUIDuringLoading, &Self::_disableTopUIDuringLoading, &Self::_windowPositionTranslator,
                &Self::_errorMessageWindowDefinition, &Self::_rethrowErrorInWindows, &Self::_hideBottomUIWhenOccluded>();
    type.Field<&Self::_disableBlurredBackgrounds>().FormerName("turnOffBlurredBackgrounds");
    type.Field<&Self::_blurredBackgroundIgnoreLayers>();
}

// PrepareCanvases comes first because it sets _windowLoadTempParent, below which LoadInstance
// creates windows. The hidden layers are shown when the game loader has finished or, without that
// service, at the end of this routine.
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

    // Windows send their events to the top and the bottom layer, and the top layer sends them on to the root.
    _topLayerParentView = &top.GetOrAddComponent<ParentViewBehaviour>();
    _bottomLayerParentView = &bottom.GetOrAddComponent<ParentViewBehaviour>();
    _mainLayerViewEvents = &main.GetOrAddComponent<EventBehaviour>();
    _rootLayerViewEvents = &GetObject().GetOrAddComponent<EventBehaviour>();
    _topLayerParentView->AddChildBehaviour(*_mainLayerViewEvents);
    _bottomLayerParentView->AddChildBehaviour(*_mainLayerViewEvents);
    _rootLayerViewEvents->AddChildBehaviour(*_topLayerParentView);
    _topLayerParentView->OnShowView(nullptr);
    _bottomLayerParentView->OnShowView(nullptr);

    // Each layer gets a canvas, even if it isn't moved. The moved layers end up in the order top,
    // main, bottom, because each one in turn becomes the last sibling.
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
    // A kept detail can still have this flag from its last close, and Open would then close the
    // window right after Prepare.
    window._leavesAtOnce = false;
    // The listeners are added before Open runs, so they also hear an event that is sent before
    // Open returns.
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

namespace {

// Blocks all touches while a window is loading, because a double tap should open it only once. Ends after one second, even if loading takes longer.
class TouchPause {
public:
    explicit TouchPause(bool isNeeded) : _filter(isNeeded ? ClickLimiter::CreateNew() : nullptr) {
        constexpr double LongestPause = 1;
        if (_filter) Core::SceneComponentExtensions::InvokeAfterTimeRealtime(*_filter, {_filter.Get(), &ClickLimiter::DestroySelf}, LongestPause);
    }
    ~TouchPause() {
        if (_filter) Engine::DestroyNow(&_filter->GetObject());
    }
    TouchPause(const TouchPause&) = delete;

private:
    Engine::Ref<ClickLimiter> _filter;
};

}  // namespace

Engine::Task<> WindowManager::Open(WindowDetail& window, WindowDefinition& definition, Engine::Ref<BaseWindowController> parent,
                                   Core::Param context) {
    // Read before the first co_await, because the tap that opened the window may no longer be in
    // progress after loading.
    bool answersTap = Engine::EventSystem::IsHandlingTap();
    {
        // The task is started first, so that IsDone can tell whether a pause is needed: a pooled
        // window without assets to preload may be ready at once. If the result is false,
        // LoadInstance has already given the detail back, and it must not be used here any more.
        Engine::Task<bool> loading = LoadInstance(window, definition);
        TouchPause pause(!loading.IsDone());
        if (!co_await loading) co_return;
    }
    WindowTurn turn = co_await BeginTurn(window);
    BaseWindowController& controller = *window.GetWindowController();
    _openedWindows.push_back(&window);
    // The second argument is the complement of the layers to ignore: 0b0101 becomes 0xFFFFFFFA,
    // and the default 0 sets all 32 bits.
    controller.WindowWillOpen(!_disableBlurredBackgrounds, ~_blurredBackgroundIgnoreLayers);
    AddWindowToParentView(window, parent.Get());
    // Call logs an exception from Prepare, so this flag, set as the last step of the hook, is what
    // tells Open that Prepare has failed.
    bool isPrepared = false;
    co_await window.Call(" in method 'PrepareToOpenWindow' - Read previous exception!", [&] {
        controller.Prepare(context);
        isPrepared = true;
    });
    // _leavesAtOnce can be set here if CloseAllWindowsImmediately ran while the window was
    // loading. Close then raises Closing and Closed although Opening was never raised, so
    // listeners can't rely on pairs.
    if (!isPrepared || window._leavesAtOnce) {
        CloseWindowImmediately(window);
        co_return;
    }

    co_await window.SetState(WindowState::Opening);
    co_await window.Call(" in method 'OnWindowOpening'. See previous exception.", [&] { controller.OnWindowOpening(); });
    co_await Raise(WindowEventType::Opening, &window);
    co_await UpdateFocus();
    co_await UpdateOcclusionStates();
    co_await window.Show();
    co_await UpdateFocus();  // a window that was inactive until Show couldn't get the focus before
    co_await controller.AnimateOpening();
    co_await MayCancel();
    controller.UpdateInteractiveState();
    if (!answersTap && controller.IgnoresEarlyTaps()) Engine::LiftedCovers::AddArrival(controller.GetObject());
    co_await window.Call(" in method 'BaseWindowController.OnWindowOpened', Read Exception above", [&] { controller.OnWindowOpened(); });

    co_await window.SetState(WindowState::Opened);
    co_await Raise(WindowEventType::Open, &window);
    // The earlier update still saw the state Opening, so the occlusion is computed again now that
    // the window is Opened.
    co_await UpdateOcclusionStates();
    controller.CheckReadyState();
}

Engine::Task<bool> WindowManager::LoadInstance(WindowDetail& window, WindowDefinition& definition) {
    WindowTurn turn = co_await BeginTurn(window);
    bool isPooled = window.State() == WindowState::Pooled;
    // C++ doesn't allow co_await in a catch block, so the exception is kept and handled after it.
    std::exception_ptr error;
    try {
        if (!definition.PreloadedAssets().IsEmpty()) co_await window.EnsurePreloadedAssets(definition);
        // The instance is created below an inactive parent, so that its components start only when it is complete.
        if (!isPooled) {
            Engine::Ref<Engine::StageObject> instance = co_await definition.TemplateObjectReference().InstantiateAsync(&*_windowLoadTempParent);
            co_await Engine::LoadingTime::WaitIfSpent(0.25);
            window.Attach(definition, instance.Get(), _mainUI->GetObject());
            co_await Engine::LoadingTime::WaitIfSpent(0.25);
        }
    } catch (const std::exception&) {
        error = std::current_exception();
    }
    co_await MayCancel();
    if (!error) {
        if (!isPooled) _allWindows.AddWindowDetail(window);
        co_return true;
    }
    Debug::LogException(error, this);
    Debug::LogError(fmt::format("{}Window '{}' could not be loaded", LogHeader, definition.ID()), this);
    co_await Engine::NextFrame();  // gives the caller time to wait for the window first
    // The waits must fail before GiveBack, after which the detail can serve another window. No
    // Closed event is raised, because the window was never in _openedWindows.
    window.FailWaits(error);
    _allWindows.RemoveWindowDetail(window);
    _allWindows.GiveBack(window);
    co_return false;
}

bool WindowManager::CloseWindow(WindowDetail& window, const Core::Param& result) {
    if (!IsWindowOpened(window)) {
        Debug::LogError(fmt::format("{}Can't close window '{}' (UID:{}), not found in open windows.", LogHeader, window.ID(), window.UniqueID()),
                        this);
        return false;
    }
    // A result is stored even if the window can't close yet because it is opening. If a call with
    // the result 5 comes during Opening, it returns false, but a later call without a result still
    // closes the window with 5.
    if (result) window.SetResult(result);
    std::string_view refusal = window.State() == WindowState::Opening ? "being opened" : window.State() == WindowState::Closing ? "being closed" : "";
    if (!refusal.empty()) {
        Debug::LogWarning(fmt::format("{}Window '{}' (UID:{}) is already {}!", LogHeader, window.ID(), window.UniqueID(), refusal), this);
        return false;
    }
    Close(window, false);
    return true;
}

bool WindowManager::CloseWindowImmediately(WindowDetail& window) {
    if (!IsWindowOpened(window)) return CloseWindow(window);  // logs why the window can't be closed
    // Leaving and Hidden are the last values of Use, and in both a Close is already running. It
    // reads the flag after its listeners were notified; a Hidden window has no animation left to
    // skip.
    if (window._use >= WindowDetail::Use::Leaving) window._leavesAtOnce = true;
    else Close(window, true);
    return true;
}

static BaseWindowController* LastChildWindow(const EventBehaviour& window) { return window.GetLastChildBehaviourOfType<BaseWindowController>(); }

// Moves the child windows to the main layer, because they stay open. The window can later be opened as a child of one of them.
void WindowManager::RemoveWindowFromParentView(BaseWindowController& controller) {
    controller.RemoveFromParent();
    while (auto* child = LastChildWindow(controller)) {
        controller.RemoveChildBehaviour(child);
        _mainLayerViewEvents->AddChildBehaviour(*child);
    }
}

Engine::Task<> WindowManager::Close(WindowDetail& window, bool immediately) {
    WindowTurn turn = co_await BeginTurn(window);
    co_await window.Call({}, [] {});  // checks whether the window was destroyed in the meantime
    BaseWindowController& controller = *window.GetWindowController();
    const BaseWindowController* previous = nullptr;  // ends the loop if closing a child hasn't removed it from the list
    // Only an immediate close takes the child windows along, the last one first. The last child is
    // looked up again each time: with children A and B, B is closed, and then A is found. If B
    // were still there, it would equal previous and end the loop.
    for (auto* child = LastChildWindow(controller); immediately && child && child != previous; child = LastChildWindow(controller)) {
        previous = child;
        child->CloseWindowImmediately();
        co_await MayCancel();
    }

    // From here, a listener that calls CloseWindowImmediately only sets _leavesAtOnce, which is
    // tested after the notifications, so no second Close starts among them.
    window._use = WindowDetail::Use::Leaving;
    if (window.State() != WindowState::Closing) {
        co_await window.SetState(WindowState::Closing);
        co_await window.Call(" in method 'OnWindowClosing'. See previous exception.", [&] {
            controller._subscriptionsWhileOpen.End();
            controller.OnWindowClosing();
        });
        co_await Raise(WindowEventType::Closing, &window);
        co_await UpdateOcclusionStates();
    }
    if (!immediately && !window._leavesAtOnce) {
        // While the animation plays, CloseWindowImmediately must be able to start a second Close,
        // and with Taken it does. That Close finds the state Closing, skips the notifications and
        // calls FinishAnimation.
        window._use = WindowDetail::Use::Taken;
        co_await controller.AnimateClosing();
        co_await MayCancel();
        window._use = WindowDetail::Use::Leaving;
    } else {
        co_await controller.FinishAnimation();
    }

    controller.OnAnimatedClose();
    window._use = WindowDetail::Use::Hidden;
    co_await window.Hide();
    co_await window.Call(" in method 'OnWindowClosed'. See previous exception.", [&] { controller.OnWindowClosed(false); });
    RemoveWindowFromParentView(controller);
    std::erase(_openedWindows, &window);
    co_await UpdateFocus();
    // Asked once, because listeners called below could change the answer, and the state, the
    // release and GiveBack must agree.
    bool isKept = IsKept(*window.GetWindowDefinition());
    co_await window.SetState(isKept ? WindowState::Pooled : WindowState::Closed);
    co_await UpdateOcclusionStates();
    if (!isKept) {
        co_await window.Call(" in method 'OnWindowWillBeDestroyed'. See previous exception.", [&] { controller.OnWindowWillBeDestroyed(); });
        _allWindows.RemoveWindowDetail(window);
        // The controller must not be used after this. Release keeps the definition, the ID and the
        // result, which OnClosed still needs, so GiveBack has to wait until the end.
        window.Release();
    }
    co_await Raise(WindowEventType::Closed, &window);
    // The list is read after the Closed event, so AllClosed isn't raised if a listener has already
    // added another window. OnClosed comes after both.
    if (_openedWindows.empty()) co_await Raise(WindowEventType::AllClosed, nullptr);
    window.DispatchOnClosed();
    if (!isKept) _allWindows.GiveBack(window);
}

Engine::Task<> WindowManager::OnWindowDestroyed(WindowDetail& window) {
    WindowTurn turn = co_await BeginTurn(window);
    // Close erases the window from _openedWindows before it raises Closed. If the object is
    // destroyed in between, _use is Hidden and the window still counts as open, so its listeners
    // get their answer. A pooled window that nobody has opened again is released without events.
    bool wasOpen = std::erase(_openedWindows, &window) > 0 || window._use >= WindowDetail::Use::Leaving;
    _allWindows.RemoveWindowDetail(window);
    window.Release();
    if (wasOpen) {
        co_await UpdateFocus();
        co_await UpdateOcclusionStates();
        co_await Raise(WindowEventType::Closed, &window);
        if (_openedWindows.empty()) co_await Raise(WindowEventType::AllClosed, nullptr);
        window.DispatchOnClosed();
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
    // Closing erases entries from _openedWindows, so the loop goes through a copy, the newest
    // window first. Closing one window can lead to others being closed, so each is checked again.
    auto windows = _openedWindows;
    for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
        if (IsWindowOpened(**window)) CloseWindow(**window);
    }
}

void WindowManager::CloseAllWindowsImmediately() {
    // A loading window may not be in _openedWindows yet, so it is flagged, and Open closes it
    // after Prepare. A window that a listener opens while the others close isn't flagged.
    for (WindowDetail& window : _allWindows.All()) {
        if (window.IsLoading()) window._leavesAtOnce = true;
    }
    auto windows = _openedWindows;
    for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
        if (IsWindowOpened(**window)) CloseWindowImmediately(**window);
    }
}

void WindowManager::OnWindowCloseRequest(WindowDetail& window, bool closeImmediately) {
    closeImmediately ? CloseWindowImmediately(window) : CloseWindow(window);
}

MayCancel WindowManager::Raise(WindowEventType type, WindowDetail* window) {
    WindowEventSignal.Dispatch(type, window);
    return {};
}

void WindowManager::DispatchException(const std::exception_ptr& error) {
    // The signal comes first, so its listeners get the error even if it is thrown again below. In
    // that case error must not be null.
    WindowErrorSignal.Dispatch(error);
    if (_rethrowErrorInWindows) std::rethrow_exception(error);
}

WindowDefinition* WindowManager::GetWindowDefinitionFromID(std::string_view id) {
    auto* definitions = WindowDefinitionsProvider::Instance();
    return definitions ? definitions->GetDefinition(id) : nullptr;
}

}  // namespace Orvo::View
