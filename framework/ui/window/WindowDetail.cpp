/*
 * Keeps the state of one window from the attachment of its object to its release, and informs the
 * opener of each step. Attach links the detail with the controller, and Show and Hide run the
 * controller's code through Call. SetState informs the controller first, then the state listeners,
 * then the callbacks and waits that are served once. DispatchOnClosed ends a use, after which the
 * detail can be opened again or emptied by Recycle. Nearly every step can run foreign code that
 * destroys, closes or reopens the window, so state is stored before such calls and tested again
 * after them.
 */
#include "framework/ui/window/WindowDetail.h"

#include "engine/objects/StageObject.h"
#include "framework/core/assets/AssetReferenceExtensions.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowErrors.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

namespace {

// Incremented before use, so the first window gets 1, and 0 marks a detail without a window.
int lastUniqueID = 0;
constexpr std::string_view InCallback = " in a callback of its opener. See previous exception.";

// Calls each callback once. Exceptions of one callback are logged and don't affect the others.
template <class... Args>
void CallOnce(const WindowDetail& window, Engine::Listeners<Engine::Action<Args...>>& callbacks, Engine::Passed<Args>... args) {
    callbacks.TakeEach([&](const Engine::AnyAction& callback) {
        // The arguments aren't moved or forwarded, because each callback needs them intact.
        WindowErrors::Guard(window, InCallback, [&] { callback.Call<Engine::Passed<Args>...>(args...); });
    });
}

template <class Wait, class... Value>
void CompleteWait(std::optional<Wait>& wait, const Value&... value) {
    // The wait is emptied before it is completed, so code that resumes at once and waits again
    // gets a new one.
    if (auto completed = std::exchange(wait, std::nullopt)) completed->Set(value...);
}

template <class Wait>
auto TaskOf(std::optional<Wait>& wait) {
    // The first request creates the completion, and later requests share it until it is completed.
    if (!wait) wait.emplace();
    return wait->GetTask();
}

template <class... Value>
auto Done(const Value&... value) {
    Engine::Completion<Value...> completion;
    completion.Set(value...);
    return completion.GetTask();
}

}  // namespace

Engine::Signal<WindowDetail&, bool> WindowDetail::WindowCloseRequest;

WindowTurn::WindowTurn(WindowDetail& window, Engine::Coroutine& task) : _window(window), _task(task) {
    // The new turn is entered before the previous one is cancelled. When the destructor of the
    // previous turn runs, it finds another turn in the window and leaves it alone; in the opposite
    // order it could clear the entry.
    if (WindowTurn* previous = std::exchange(window._turn, this)) previous->_task.CancelWithNested();
}

WindowTurn::~WindowTurn() {
    if (_window._turn == this) _window._turn = nullptr;
}

const std::string& WindowDetail::ID() const {
    // The method returns a reference, so the empty text must outlive the call.
    static const std::string none;
    return _windowDefinition ? _windowDefinition->ID() : none;
}

// The window may already be closed again when its opener calls this, because a pooled window can open immediately.
Engine::Task<> WindowDetail::WaitForOpened() {
    if (_use == Use::None) return Engine::Completion<>().GetTask();
    return _state == WindowState::Opened ? Done() : TaskOf(_waits.opened);
}
Engine::Task<WindowReturnData> WindowDetail::WaitForClosing() {
    // After a close _result is already cleared, so the answer comes from the copy that
    // DispatchOnClosed stored.
    if (_use == Use::None) return Done(_closedWith);
    return _state == WindowState::Closing ? Done(ReturnData()) : TaskOf(_waits.closing);
}
Engine::Task<WindowReturnData> WindowDetail::WaitForClosed() { return _use == Use::None ? Done(_closedWith) : TaskOf(_waits.closed); }

Engine::Task<> WindowDetail::EnsurePreloadedAssets(const WindowDefinition& definition) {
    return _preloadedAssets.EnsureLoadedAsync(definition.PreloadedAssets(), "window:" + definition.ID());
}

void WindowDetail::Attach(WindowDefinition& definition, Engine::StageObject* instance, Engine::StageObject& parent) {
    // Stored before the checks, so that Release can still dispose of the instance if one of them
    // throws.
    _rootStageObject = instance;
    if (!_rootStageObject) throw std::runtime_error("The window was destroyed before it was loaded");
    auto* controller = _rootStageObject->GetComponent<BaseWindowController>();
    if (!controller) {
        throw std::runtime_error(
            fmt::format("[WindowDetail] \"{}\" prefab \"{}\" does not contain WindowController - window will not load!", definition.ID(),
                        FetchableAssets::AssetReferenceExtensions::GetAssetNameIfAvailable(definition.TemplateObjectReference())));
    }
    _windowDefinition = &definition;
    _windowController = controller;
    _uniqueID = ++lastUniqueID;
    controller->_windowDetail = this;
    bool hides = definition.PoolingBehaviour() == WindowHidingBehaviour::Hide;
    _rootStageObject->SetActive(hides);
    _rootStageObject->SetParent(&parent, false);
    // Activating or moving the object can run code that destroys the window, so the controller is
    // tested again.
    if (hides && _windowController) _windowController->SetVisible(false);  // until Show is called
}

MayCancel WindowDetail::Call(std::string_view hookName, Engine::FunctionRef<void()> hook) {
    if (_windowController) WindowErrors::Guard(*this, hookName, hook);
    // An inactive window isn't notified of its own destruction, so check for it here.
    bool isDestroyed = _windowController.WasSet() && !_windowController;
    // The manager is informed only if the controller was set and is gone now, not if there was
    // none from the start.
    if (auto* windows = isDestroyed ? Core::AGame::Service<WindowManager>() : nullptr) windows->OnWindowDestroyed(*this);
    return {};
}

MayCancel WindowDetail::Show() {
    bool isHidden = _windowDefinition->PoolingBehaviour() == WindowHidingBehaviour::Hide;
    return Call(BaseWindowController::ErrorInShow, [&] { isHidden ? _windowController->ShowWindowInternal() : _windowController->ActivateWindow(); });
}

MayCancel WindowDetail::Hide() {
    bool staysActive = _windowDefinition->PoolingBehaviour() == WindowHidingBehaviour::Hide;
    return Call(BaseWindowController::ErrorInHide, [&] {
        _windowController->ClearOcclusion();
        // ClearOcclusion may run code that destroys the window, so the controller is tested once
        // more.
        if (_windowController) staysActive ? _windowController->HideWindowInternal() : _windowController->DeactivateWindow();
    });
}

void WindowDetail::DispatchOnClosed() {
    // Moves the callbacks and waits to local variables, because a listener may open the window again and add new ones.
    WindowReturnData data = _closedWith = ReturnData();
    auto callbacks = std::exchange(OnClosed, {});
    Waits waits = std::exchange(_waits, {});
    _result = {};
    // Set before the callbacks run, so that WaitForClosed in one of them finishes at once with
    // _closedWith instead of waiting for the next close.
    _use = Use::None;
    CallOnce(*this, callbacks, data);
    CompleteWait(waits.closing, data);  // still pending if the window was destroyed before it started to close
    CompleteWait(waits.closed, data);
}

void WindowDetail::FailWaits(const std::exception_ptr& error) {
    // Moved out first, because code that handles the error may wait again, and its new wait must
    // not fail too.
    Waits waits = std::exchange(_waits, {});
    if (waits.opened) waits.opened->Fail(error);
    if (waits.closing) waits.closing->Fail(error);
    if (waits.closed) waits.closed->Fail(error);
}

void WindowDetail::Release() {
    // The controller loses its link first, so that code which runs during its destruction doesn't
    // reach this detail.
    if (_windowController) _windowController->_windowDetail = nullptr;
    // ReleaseInstance returns false if it didn't take the object back, and then the object is
    // destroyed directly.
    if (_rootStageObject && !Engine::Assets::ReleaseInstance(*_rootStageObject)) Engine::Destroy(_rootStageObject.Get());
    _preloadedAssets.ReleaseAll();
    _rootStageObject = nullptr;
    _windowController = nullptr;
    // Assigned directly instead of through SetState, so nobody is notified.
    _state = WindowState::Undefined;
}

void WindowDetail::Recycle() {
    // Callbacks and waits are dropped below without being served. Call DispatchOnClosed or
    // FailWaits before this if someone still has to learn of the end.
    Release();
    OnOpened.Clear();
    OnClosing.Clear();
    OnClosed.Clear();
    OnStateChange.Clear();
    _windowDefinition = nullptr;
    _result = {};
    _uniqueID = 0;
    _hasFocus = false;
    _use = Use::None;
    _turn = nullptr;
    _waits = {};
}

MayCancel WindowDetail::SetState(WindowState state) {
    if (_state == state) return {};
    _state = state;
    if (_windowController) _windowController->NotifyStateChange();
    OnStateChange.ForEach(
        [&](const Engine::AnyAction& callback) { WindowErrors::Guard(*this, InCallback, [&] { callback.Call<WindowDetail&>(*this); }); });
    // A listener may have changed the state in a nested call, which has then served its own
    // callbacks. If a listener closes the window during Opened, the state is Closing here, and
    // OnOpened must not be called for a window that is no longer open.
    if (_state != state) return {};
    if (state == WindowState::Opened) {
        CallOnce(*this, OnOpened, *this);
        CompleteWait(_waits.opened);
    } else if (state == WindowState::Closing) {
        // Read once, so that all callbacks and the wait get the same data even if one of them
        // changes the result.
        WindowReturnData data = ReturnData();
        CallOnce(*this, OnClosing, *this, data);
        CompleteWait(_waits.closing, data);
    } else if (state == WindowState::Closed || state == WindowState::Pooled) {
        OnOpened.Clear();  // not called yet if the window was closed while it opened
        // These listeners last for one use, so a pooled window reopens without those of its
        // previous opener.
        OnStateChange.Clear();
    }
    return {};
}

void WindowDetail::SetFocus(bool hasFocus) {
    _hasFocus = hasFocus;
    if (_windowController) _windowController->NotifyFocusChange();
}

void WindowDetail::RequestClose(bool immediately, const Core::Param& result, Engine::Action<WindowReturnData> onClosedCallback) {
    // Stored before the request is sent, so that its listeners can already read the result.
    SetResult(result);
    // A window that isn't in use has no close ahead, and the callback would wrongly remain for the
    // next use.
    if (onClosedCallback && _use != Use::None) OnClosed.Add(std::move(onClosedCallback));
    // Nothing is closed here. The signal is shared by all windows, and its listeners carry out the
    // request for the window they are given.
    WindowCloseRequest.Dispatch(*this, immediately);
}

}  // namespace Orvo::View
