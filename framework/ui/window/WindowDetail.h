#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowTurn.h"

namespace Orvo::View {

class BaseWindowController;

// The runtime state of an opened window, for the caller that opened it. After OnClosed, the object can be reused for another window. UniqueID is
// different for each loaded window. It stays the same if a window that was kept loaded is opened again.
class WindowDetail : public Engine::Tracked {
public:
    enum class WindowState { Undefined = 0, Closed = 1, Opening = 2, Opened = 3, Closing = 4, Pooled = 5 };

    // Sent when the window has opened, when it starts to close and when it has closed. Each listener is called only once.
    Engine::Listeners<Engine::Action<WindowDetail&>> OnOpened;
    Engine::Listeners<Engine::Action<WindowDetail&, WindowReturnData>> OnClosing;
    Engine::Listeners<Engine::Action<WindowReturnData>> OnClosed;
    // Sent for every change of state, until the window has closed.
    Engine::Listeners<Engine::Action<WindowDetail&>> OnStateChange;

    // Sent when a window requests to be closed; true means without an animation.
    static Engine::Signal<WindowDetail&, bool> WindowCloseRequest;

    WindowDefinition* GetWindowDefinition() const { return _windowDefinition.Get(); }
    const std::string& ID() const;
    BaseWindowController* GetWindowController() const { return _windowController.Get(); }
    int UniqueID() const { return _uniqueID; }
    WindowState State() const { return _state; }
    // Returns true if the window was requested, but hasn't started to open.
    bool IsLoading() const { return _use == Use::Taken && (_state == WindowState::Undefined || _state == WindowState::Pooled); }
    bool IsOpeningOrOpened() const { return _state == WindowState::Opening || _state == WindowState::Opened; }
    bool HasFocus() const { return _hasFocus; }

    // Complete when the window has opened, begins to close or has closed. Call them right after opening the window, because they wait for the next
    // such event. They are cancelled if the event can no longer happen, and fail if the window can't be loaded. If the window has already closed,
    // waiting for that completes immediately.
    Engine::Task<> WaitForOpened();
    Engine::Task<WindowReturnData> WaitForClosing();
    Engine::Task<WindowReturnData> WaitForClosed();

private:
    friend class BaseWindowController;
    friend class WindowManager;
    friend class WindowsStorage;
    friend class WindowTurn;

    bool IsFree() const { return _state == WindowState::Pooled && _use == Use::None; }

    Engine::Task<> EnsurePreloadedAssets(const WindowDefinition& definition);
    // Attaches a new instance and activates it. Throws if the instance is null or has no window controller.
    void Attach(WindowDefinition& definition, Engine::StageObject* instance, Engine::StageObject& parent);

    MayCancel SetState(WindowState state);
    void SetFocus(bool hasFocus);
    // Stores the result of the window. Only the first answer counts: while the window closes, the player can still press the back key, so later
    // results are ignored.
    void SetResult(const Core::Param& result) {
        if (_use == Use::Taken && _state != WindowState::Closing) _result = result;
    }
    void RequestClose(bool immediately, const Core::Param& result, Engine::Action<WindowReturnData> onClosedCallback);
    WindowReturnData ReturnData() const { return {_windowDefinition, _uniqueID, _result}; }

    // Calls foreign code, such as a hook of the window's controller, and logs its exceptions.
    MayCancel Call(std::string_view hookName, Engine::FunctionRef<void()> hook);
    MayCancel Show();
    MayCancel Hide();
    void DispatchOnClosed();
    void FailWaits(const std::exception_ptr& error);
    // Release destroys the instance and its assets. Recycle also resets all other data.
    void Release();
    void Recycle();

    // Taken: from the call that opens the window until it closes. Leaving: listeners are being notified that it closes; closing it again only skips
    // the animation. Hidden: no longer visible, and ignored when the occlusion is updated. After OnClosed it is None again.
    enum class Use { None, Taken, Leaving, Hidden };
    struct Waits {
        std::optional<Engine::Completion<>> opened;
        std::optional<Engine::Completion<WindowReturnData>> closing, closed;
    };

    Engine::Ref<WindowDefinition> _windowDefinition;
    Engine::Ref<Engine::StageObject> _rootStageObject;
    Engine::Ref<BaseWindowController> _windowController;
    FetchableAssets::FetchablePreloadHandleSet _preloadedAssets;
    Waits _waits;
    Core::Param _result;
    WindowReturnData _closedWith;
    WindowState _state = WindowState::Undefined;
    int _uniqueID = 0;
    WindowTurn* _turn = nullptr;
    bool _hasFocus = false;
    bool _leavesAtOnce = false;  // true if the window must close without an animation, or before it opens if it is still loading
    Use _use = Use::None;
};

}  // namespace Orvo::View
