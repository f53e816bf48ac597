#pragma once

#include "engine/tasks/Task.h"

namespace Orvo::View {

class WindowDetail;

// The result of functions that call foreign code. co_await it: if that code has cancelled the calling task, the task ends there.
struct [[nodiscard]] MayCancel {
    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) const {
        return handle.promise().IsCancelled() && Engine::Coroutine::SkipWait();
    }
    void await_resume() const { Engine::Coroutine::ThrowIfCancelled(); }
};

// Ensures that only one task at a time loads, opens, closes or destroys a window. A new turn cancels the task of the previous one, so that tasks
// needn't check whether they may still use the window:
//
//     WindowTurn turn = co_await BeginTurn(window);
//     co_await window.SetState(WindowState::Opening);
//     co_await Raise(WindowEventType::Opening, &window);   // not reached if a listener of the previous line has closed the window
//
// Awaiting a task that is already complete doesn't check for a cancellation, so add co_await MayCancel() after it.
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
        return _task->IsCancelled() && Engine::Coroutine::SkipWait();
    }
    WindowTurn await_resume() {
        Engine::Coroutine::ThrowIfCancelled();
        return WindowTurn(_window, *_task);
    }

private:
    WindowDetail& _window;
    Engine::Coroutine* _task = nullptr;
};

}  // namespace Orvo::View
