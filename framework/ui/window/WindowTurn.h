#pragma once

#include "engine/tasks/Task.h"

namespace Orvo::View {

class WindowDetail;

// What calls the code of others returns this. Whoever awaits it ends there, if that code has ended him.
struct [[nodiscard]] MayCancel {
    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) const {
        return handle.promise().IsCancelled() && Engine::Coroutine::RefuseToStand();
    }
    void await_resume() const { Engine::Coroutine::GoOn(); }
};

// A window is loaded, opened, closed or taken down by one task at a time. The next one to begin a turn with it cancels the one
// before, wherever that stands, so none has to ask whether the window is still its own:
//
//     WindowTurn turn = co_await BeginTurn(window);
//     co_await window.SetState(WindowState::Opening);
//     co_await Raise(WindowEventType::Opening, &window);   // not if a listener of the line before has closed it
//
// Only the wait for a task that is done already goes on all the same, so co_await MayCancel() follows it.
class WindowTurn {
public:
    WindowTurn(WindowDetail& window, Engine::Coroutine& task);
    WindowTurn(const WindowTurn&) = delete;
    ~WindowTurn();

private:
    WindowDetail& _window;
    Engine::Coroutine& _task;
};

class BeginTurn {
public:
    explicit BeginTurn(WindowDetail& window) : _window(window) {}

    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) {
        _task = &handle.promise();
        return _task->IsCancelled() && Engine::Coroutine::RefuseToStand();
    }
    WindowTurn await_resume() {
        Engine::Coroutine::GoOn();
        return WindowTurn(_window, *_task);
    }

private:
    WindowDetail& _window;
    Engine::Coroutine* _task = nullptr;
};

}  // namespace Orvo::View
