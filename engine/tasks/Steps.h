#pragma once

#include <coroutine>
#include <exception>
#include <utility>

namespace Engine {

// A coroutine that is resumed by its owner. Each call of Advance runs it to its next co_await NextStep().
//
//     Steps FadeOut() {
//         for (; _alpha > 0; _alpha -= 0.1f) co_await NextStep();
//     }
struct NextStep : std::suspend_always {};

class Steps {
public:
    struct promise_type {
        Steps get_return_object() { return Steps(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() const noexcept { return {}; }
        std::suspend_always final_suspend() const noexcept { return {}; }
        void return_void() const noexcept {}
        void unhandled_exception() noexcept { error = std::current_exception(); }
        std::exception_ptr error;
    };

    Steps() = default;
    Steps(Steps&& other) noexcept : _routine(std::exchange(other._routine, nullptr)) {}
    Steps& operator=(Steps other) noexcept {
        std::swap(_routine, other._routine);
        return *this;
    }
    ~Steps() {
        if (_routine) _routine.destroy();
    }

    explicit operator bool() const { return _routine != nullptr; }
    // Runs the coroutine to its next co_await NextStep(). Returns false if the coroutine has ended. Throws if the coroutine throws.
    bool Advance() {
        if (!_routine || _routine.done()) return false;
        _routine.resume();
        if (_routine.promise().error) std::rethrow_exception(std::exchange(_routine.promise().error, nullptr));
        return !_routine.done();
    }

private:
    explicit Steps(std::coroutine_handle<promise_type> routine) : _routine(routine) {}
    std::coroutine_handle<promise_type> _routine;
};

}  // namespace Engine
