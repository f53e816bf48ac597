#pragma once

#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <stop_token>
#include <tuple>
#include <utility>
#include <vector>

namespace Engine {

class Coroutine;
class TaskOwner;
class TaskWait;

// Thrown by a co_await if the task was cancelled or its component destroyed. It isn't an error and isn't logged. It doesn't derive from
// std::exception, so that code that catches and logs errors doesn't catch it.
struct Cancelled {};

enum class TaskStatus : std::uint8_t { Pending, Succeeded, Failed, Cancelled };

// The point at which a coroutine waits. It is stored in the frame of the coroutine, and can be removed from the list of whatever would resume it.
class Wait {
public:
    Wait() = default;
    Wait(const Wait&) = delete;
    Wait& operator=(const Wait&) = delete;

protected:
    ~Wait() = default;

    // Starts waiting. Returns false if the coroutine was cancelled and must not wait.
    template <class Promise>
    bool BeginWait(std::coroutine_handle<Promise> handle);
    inline void Resume();
    Coroutine& WaitingCoroutine() const { return *_coroutine; }

private:
    friend class Coroutine;
    virtual void StopWaiting() noexcept = 0;
    virtual Coroutine* Awaited() const { return nullptr; }

    std::coroutine_handle<> _handle;
    Coroutine* _coroutine = nullptr;
};

// The state that a task shares with its owners and waiters: its result, and the waiting coroutines. Only use it on the main thread.
class TaskState {
public:
    TaskState(const TaskState&) = delete;
    TaskState& operator=(const TaskState&) = delete;

    TaskStatus Status() const { return _status; }
    bool IsDone() const { return _status != TaskStatus::Pending; }
    std::exception_ptr Error();
    void ThrowUnlessSucceeded();

    // Ends the task and resumes its waiters immediately, in the order in which they began to wait. Later calls have no effect and return false.
    bool Complete(TaskStatus status, std::exception_ptr error = nullptr);

    void Hold() { ++_holders; }
    void Release() {
        if (--_holders == 0) End();
    }
    std::uint32_t Holders() const { return _holders; }
    virtual Coroutine* Running() { return nullptr; }

protected:
    TaskState() = default;
    virtual ~TaskState() = default;
    virtual void Free() noexcept { delete this; }

    std::exception_ptr _error;

private:
    friend class TaskWait;
    void End() noexcept;

    TaskWait* _firstWait = nullptr;  // the first entry of a linked list; its _previous refers to the last entry
    std::uint32_t _holders = 1;
    TaskStatus _status = TaskStatus::Pending;
    bool _errorSeen = false;
};

template <class T>
class TaskResult : public TaskState {
public:
    // Stores the result. The compiler calls this for a co_return.
    template <class U = T>
    void return_value(U&& value) {
        _value.emplace(std::forward<U>(value));
    }
    T& Value() {
        ThrowUnlessSucceeded();
        return *_value;
    }

private:
    std::optional<T> _value;
};

template <>
class TaskResult<void> : public TaskState {
public:
    void return_void() const noexcept {}
    void Value() { ThrowUnlessSucceeded(); }
};

// Waits until another task is done.
class TaskWait : public Wait {
public:
    explicit TaskWait(TaskState& state) : _state(state) { _state.Hold(); }
    ~TaskWait() { _state.Release(); }

    bool await_ready() const { return _state.IsDone(); }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) {
        if (!BeginWait(handle)) return false;
        Enter();
        return true;
    }

private:
    friend class TaskState;
    void Enter();
    void StopWaiting() noexcept override;
    Coroutine* Awaited() const override { return _state.Running(); }

    TaskState& _state;
    TaskWait* _previous = nullptr;
    TaskWait* _next = nullptr;
};

// The running side of a task. If it is a member function of an engine object, it is cancelled when the object is destroyed. If it is a member
// function of an object in a std::shared_ptr, it keeps that object alive. A std::stop_token among its arguments can also cancel it.
class Coroutine {
public:
    // Makes the current co_await throw Cancelled, or the next one if the coroutine is running.
    void Cancel();
    // Cancels the coroutine. If it waits for another coroutine of the same object, that one is cancelled first.
    void CancelWithNested();
    // Cancels the coroutine when its object becomes inactive.
    void LapseWhenInactive() { _lapsesWhenInactive = true; }

    bool IsCancelled() const { return _cancelled; }

    // Called by an awaiter if the coroutine was cancelled. Returns false, so that the coroutine continues immediately and throws.
    static bool SkipWait() {
        Cancelling = true;
        return false;
    }
    // Called by an awaiter when the coroutine continues. Throws Cancelled if the coroutine was cancelled.
    static void ThrowIfCancelled() {
        if (Cancelling) [[unlikely]]
            ThrowCancelled();
    }

protected:
    template <class... Args>
    explicit Coroutine(Args&... args) {
        if constexpr (sizeof...(Args) > 0) Bind(args...);
        (ListenTo(args), ...);
    }
    ~Coroutine() { Retire(); }
    Coroutine(const Coroutine&) = delete;

    // Releases its object and its stop token.
    void Retire() noexcept;

    // Reuses the memory of ended coroutines of the same size, because coroutines are created very often.
    static void* TakeFrame(std::size_t size);
    static void GiveFrame(void* frame, std::size_t size) noexcept;

private:
    friend class Wait;
    friend class FrameQueue;
    friend class TaskOwner;
    struct CancelCall {
        Coroutine* coroutine;
        void operator()() const { coroutine->Cancel(); }
    };

    // Rarely used data, stored separately, because every frame iterates over thousands of coroutines.
    struct Ties {
        std::shared_ptr<const void> keptAlive;
        std::optional<std::stop_callback<CancelCall>> stop;
    };
    Ties& OwnTies();

    // Lambdas that capture are the only callables that can be copied but not assigned.
    template <class F>
    static constexpr bool Captures = requires { &F::operator(); } && std::is_copy_constructible_v<F> && !std::is_copy_assignable_v<F>;

    template <class First, class... Rest>
    void Bind(First& first, Rest&...) {
        if constexpr (requires { OwnerOf(first); }) {
            JoinOwner(OwnerOf(first));
        } else if constexpr (requires { first.weak_from_this(); }) {
            if (std::shared_ptr<const void> owner = first.weak_from_this().lock()) OwnTies().keptAlive = std::move(owner);
        } else {
            static_assert(!Captures<std::remove_const_t<First>>,
                          "A coroutine lambda must not capture: its captures die with the lambda, not with the task. Pass arguments.");
        }
    }
    template <class Arg>
    void ListenTo(Arg& arg) {
        if constexpr (std::is_same_v<std::remove_const_t<Arg>, std::stop_token>) {
            if (arg.stop_possible()) OwnTies().stop.emplace(arg, CancelCall{this});
        }
    }
    void JoinOwner(TaskOwner& owner);
    void LeaveOwner() noexcept;

    [[noreturn]] static void ThrowCancelled();

    static constexpr std::uint32_t Nowhere = ~0u;
    static inline bool Cancelling = false;  // true between the cancellation of a wait and its exception

    TaskOwner* _owner = nullptr;
    Coroutine* _previous = nullptr;
    Coroutine* _next = nullptr;
    std::unique_ptr<Ties> _ties;

    Wait* _wait = nullptr;                  // the current wait, or null if it waits in a queue of the frame
    std::uint32_t _placeInFrame = Nowhere;  // the index of the coroutine in the queue of the frame in which it waits
    bool _cancelled = false;
    bool _lapsesWhenInactive = false;

protected:
    TaskStatus _outcome = TaskStatus::Succeeded;
};

// The coroutines of one engine object. They are cancelled when it is destroyed.
class TaskOwner {
public:
    TaskOwner() = default;
    TaskOwner(const TaskOwner&) = delete;
    ~TaskOwner() { CancelAll(); }

    // Cancels all tasks. A task that is started afterwards ends at its first wait.
    void CancelAll();
    void CancelLapsing();
    bool HasTasks() const { return _first; }

private:
    friend class Coroutine;
    Coroutine* _first = nullptr;
    bool _hasEnded = false;
};

template <class T>
class TaskPromise;

// Work that takes several frames. It starts immediately and runs to its first co_await of something that isn't done yet. Tasks can be copied, and
// several coroutines can await the same task. If all copies are dropped, the work continues, and its errors are logged.
template <class T = void>
class Task {
public:
    using promise_type = TaskPromise<T>;

    Task() = default;
    explicit Task(TaskResult<T>& state) : _state(&state) { state.Hold(); }
    Task(const Task& other) : _state(other._state) {
        if (_state) _state->Hold();
    }
    Task(Task&& other) noexcept : _state(std::exchange(other._state, nullptr)) {}
    Task& operator=(Task other) noexcept {
        std::swap(_state, other._state);
        return *this;
    }
    ~Task() {
        if (_state) _state->Release();
    }

    explicit operator bool() const { return _state; }
    bool IsDone() const { return !_state || _state->IsDone(); }
    TaskStatus Status() const { return _state ? _state->Status() : TaskStatus::Succeeded; }
    std::exception_ptr Error() const { return _state ? _state->Error() : nullptr; }
    // Returns the result of a finished task, or throws its error.
    decltype(auto) Result() const { return _state->Value(); }

    // Cancels the coroutine, after the nested tasks of the same component.
    void Cancel() const {
        if (Coroutine* running = _state && !_state->IsDone() ? _state->Running() : nullptr) running->CancelWithNested();
    }
    void LapseWhenInactive() const {
        if (Coroutine* running = _state && !_state->IsDone() ? _state->Running() : nullptr) running->LapseWhenInactive();
    }

    auto operator co_await() const& { return Awaiter<false>(State()); }
    auto operator co_await() && { return Awaiter<true>(State()); }

private:
    template <bool Taken>
    struct Awaiter : TaskWait {
        explicit Awaiter(TaskResult<T>& state) : TaskWait(state), result(state) {}
        T await_resume() {
            Coroutine::ThrowIfCancelled();
            if constexpr (std::is_void_v<T>) {
                result.Value();
            } else if constexpr (!std::is_copy_constructible_v<T>) {
                return std::move(result.Value());
            } else {
                bool lastReader = Taken && result.Holders() == 2;  // only the awaited task and this wait hold the result, so it can be moved
                return lastReader ? T(std::move(result.Value())) : T(result.Value());
            }
        }
        TaskResult<T>& result;
    };
    TaskResult<T>& State() const {
        if (!_state) throw std::logic_error("There is no task to wait for");
        return *_state;
    }

    TaskResult<T>* _state = nullptr;
};

template <class T>
class TaskPromise final : public TaskResult<T>, public Coroutine {
public:
    template <class... Args>
    explicit TaskPromise(Args&... args) : Coroutine(args...) {}

    Task<T> get_return_object() { return Task<T>(*this); }
    std::suspend_never initial_suspend() const noexcept { return {}; }
    auto final_suspend() const noexcept {
        struct End {
            bool await_ready() const noexcept { return false; }
            void await_suspend(std::coroutine_handle<TaskPromise> handle) const noexcept { handle.promise().Finish(); }
            void await_resume() const noexcept {}
        };
        return End();
    }
    void unhandled_exception() noexcept {
        try {
            throw;
        } catch (const Cancelled&) {
            _outcome = TaskStatus::Cancelled;
        } catch (...) {
            _outcome = TaskStatus::Failed;
            this->_error = std::current_exception();
        }
    }
    Coroutine* Running() override { return this; }

    static void* operator new(std::size_t size) { return TakeFrame(size); }
    static void operator delete(void* frame, std::size_t size) { GiveFrame(frame, size); }

private:
    void Free() noexcept override { std::coroutine_handle<TaskPromise>::from_promise(*this).destroy(); }
    // Releases the coroutine's variables before its waiters are resumed. Not inlined, because that would slow down every resumption.
    [[gnu::noinline]] void Finish() noexcept {
        Retire();
        this->Complete(_outcome, std::move(this->_error));
        this->Release();
    }
};

// A task that is finished by calling Set, Fail or Cancel. If it is destroyed before, its waiters are cancelled.
template <class T = void>
class Completion {
public:
    Completion() : _state(new TaskResult<T>) {}
    Completion(Completion&& other) noexcept : _state(std::exchange(other._state, nullptr)) {}
    Completion& operator=(Completion other) noexcept {
        std::swap(_state, other._state);
        return *this;
    }
    ~Completion() {
        if (!_state) return;
        _state->Complete(TaskStatus::Cancelled);
        _state->Release();
    }

    Task<T> GetTask() const { return Task<T>(*_state); }
    auto operator co_await() const { return GetTask().operator co_await(); }
    bool IsDone() const { return _state->IsDone(); }

    // Finish the task with a value, an error or a cancellation. Return false and have no effect if the task was already finished.
    template <class U = T>
        requires(!std::is_void_v<T>)
    bool Set(U&& value) {
        if (IsDone()) return false;
        _state->return_value(std::forward<U>(value));
        return _state->Complete(TaskStatus::Succeeded);
    }
    bool Set()
        requires std::is_void_v<T>
    {
        return _state->Complete(TaskStatus::Succeeded);
    }
    bool Fail(std::exception_ptr error) { return _state->Complete(TaskStatus::Failed, std::move(error)); }
    bool Cancel() { return _state->Complete(TaskStatus::Cancelled); }

private:
    TaskResult<T>* _state;
};

// Ends when all tasks are done, or fails as soon as one fails. The others continue.
Task<> WhenAll(std::vector<Task<>> tasks);
// Ends as soon as one task is done, and returns its index. The others continue.
Task<std::size_t> WhenAny(std::vector<Task<>> tasks);

template <class T>
Task<> WithoutResult(Task<T> task) {
    co_await task;
}

template <class T>
Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks) {
    std::vector<Task<>> bare;
    for (const Task<T>& task : tasks) bare.push_back(WithoutResult(task));
    co_await WhenAll(std::move(bare));
    std::vector<T> results;
    for (const Task<T>& task : tasks) results.push_back(task.Result());
    co_return results;
}

template <class... T>
    requires(sizeof...(T) > 1)
Task<std::tuple<T...>> WhenAll(Task<T>... tasks) {
    co_await WhenAll(std::vector<Task<>>{WithoutResult(tasks)...});
    co_return std::tuple<T...>(tasks.Result()...);
}

template <class Promise>
bool Wait::BeginWait(std::coroutine_handle<Promise> handle) {
    Coroutine& coroutine = handle.promise();
    if (coroutine._cancelled) return Coroutine::SkipWait();
    _handle = handle;
    _coroutine = &coroutine;
    coroutine._wait = this;
    return true;
}

inline void Wait::Resume() {
    _coroutine->_wait = nullptr;
    _handle.resume();
}

}  // namespace Engine
