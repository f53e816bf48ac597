#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowTurn.h"

namespace Orvo::View {

class BaseWindowController;

// One instance of a window, for whoever opened it. Once OnClosed was called it may come to stand for another window; the
// unique ID tells them apart.
class WindowDetail : public Engine::Tracked {
public:
    enum class WindowState { Undefined = 0, Closed = 1, Opening = 2, Opened = 3, Closing = 4, Pooled = 5 };

    // Each listener is called once, the next time that it happens.
    Engine::Listeners<Engine::Action<WindowDetail&>> OnOpened;
    Engine::Listeners<Engine::Action<WindowDetail&, WindowReturnData>> OnClosing;
    Engine::Listeners<Engine::Action<WindowReturnData>> OnClosed;
    // On every change, until it has closed.
    Engine::Listeners<Engine::Action<WindowDetail&>> OnStateChange;

    // Where every window asks to be closed; true means at once.
    static Engine::Signal<WindowDetail&, bool> WindowCloseRequest;

    WindowDefinition* GetWindowDefinition() const { return _windowDefinition.Get(); }
    const std::string& ID() const;
    BaseWindowController* GetWindowController() const { return _windowController.Get(); }
    int UniqueID() const { return _uniqueID; }
    WindowState State() const { return _state; }
    // It is wanted and will open as soon as it can.
    bool IsLoading() const { return _use == Use::Taken && (_state == WindowState::Undefined || _state == WindowState::Pooled); }
    bool IsOpeningOrOpened() const { return _state == WindowState::Opening || _state == WindowState::Opened; }
    bool HasFocus() const { return _hasFocus; }

    // The next time that it happens, so ask right after opening. Cancelled if it can't happen any more. A window may have
    // closed before its opener could ask; the wait for that is over at once.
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
    // Wakes a new instance. Throws when there is none, or when it is no window.
    void Attach(WindowDefinition& definition, Engine::StageObject* instance, Engine::StageObject& parent);

    MayCancel SetState(WindowState state);
    void SetFocus(bool hasFocus);
    // The first answer counts: the player may still press the back key while the window fades. And one that comes later still is
    // none to whoever opens it next.
    void SetResult(const Core::Param& result) {
        if (_use == Use::Taken && _state != WindowState::Closing) _result = result;
    }
    void RequestClose(bool immediately, const Core::Param& result, Engine::Action<WindowReturnData> onClosedCallback);
    WindowReturnData ReturnData() const { return {_windowDefinition, _uniqueID, _result}; }

    // One of the hooks of its own code.
    MayCancel Call(std::string_view where, Engine::FunctionRef<void()> hook);
    MayCancel Show();
    MayCancel Hide();
    void DispatchOnClosed();
    void FailWaits(const std::exception_ptr& error);
    // Gives the instance and its assets back.
    void Release();
    void Recycle();

    // From the call that opens it until its close is told. While it leaves, others hear of it, and another close changes nothing
    // but that it goes at once. At last it is out of sight, whatever comes to lie above it.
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
    bool _leavesAtOnce = false;
    Use _use = Use::None;
};

}  // namespace Orvo::View
