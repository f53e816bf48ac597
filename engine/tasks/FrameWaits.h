#pragma once

#include <functional>

#include "engine/tasks/FramePhase.h"
#include "engine/tasks/Task.h"

namespace Engine {

// The coroutines that one phase of the frame resumes, oldest first. Every enemy, weapon and effect runs a loop that waits here, so a coroutine that
// waits again keeps its place, and almost nothing is written.
class FrameQueue {
public:
    static void Run(FramePhase phase);
    // Cancels all waiting coroutines. Called when the game ends, and when it restarts without ending the program.
    static void Clear();

private:
    friend class Coroutine;
    friend class FrameWait;
    friend class FrameTest;
    struct Entry {
        std::coroutine_handle<> handle;  // null if the coroutine was removed
        Coroutine* coroutine;
    };
    static FrameQueue& Of(FramePhase phase) { return Queues[static_cast<std::size_t>(phase)]; }

    // Returns true if the coroutine is the one that is being resumed and now waits in this queue again. It then keeps its place.
    bool Keep(const Coroutine& coroutine) {
        if (_running != &coroutine || coroutine._placeInFrame == Coroutine::Nowhere) return false;
        _running = nullptr;
        return true;
    }
    void Add(std::coroutine_handle<> handle, Coroutine& coroutine);
    // Removes a coroutine and returns its handle, or null if it isn't in this queue.
    static std::coroutine_handle<> Remove(const Coroutine& coroutine);
    std::coroutine_handle<> RemoveAt(std::size_t index);
    bool IsDue(std::size_t place);
    void CloseGaps();

    std::vector<Entry> _entries;
    std::size_t _gaps = 0;
    const void* _running = nullptr;  // the coroutine that is being resumed; null once it waits in this queue again

    static FrameQueue Queues[FramePhaseCount];
};

// Waits until a phase of the frame begins.
class FrameWait {
public:
    explicit FrameWait(FramePhase phase) : _phase(phase) {}

    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) {
        Coroutine& coroutine = handle.promise();
        if (coroutine.IsCancelled()) return Coroutine::SkipWait();
        FrameQueue& queue = FrameQueue::Of(_phase);
        if (!queue.Keep(coroutine)) queue.Add(handle, coroutine);
        return true;
    }
    void await_resume() { Coroutine::ThrowIfCancelled(); }

private:
    FramePhase _phase;
};

// Waits until a test succeeds. The test runs once in each pass of its phase, for the first time in the next pass.
class FrameTest : public Wait {
public:
    explicit FrameTest(FramePhase phase) : _phase(phase) {}

    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) {
        if (!BeginWait(handle)) return false;
        FrameQueue& queue = FrameQueue::Of(_phase);
        if (!queue.Keep(handle.promise())) queue.Add(handle, handle.promise());
        return true;
    }
    void await_resume() { Coroutine::ThrowIfCancelled(); }
    virtual bool Holds() = 0;

private:
    void StopWaiting() noexcept override { FrameQueue::Remove(WaitingCoroutine()); }

    FramePhase _phase;
};

template <class Test>
class ConditionWait : public FrameTest {
public:
    ConditionWait(FramePhase phase, Test test) : FrameTest(phase), _test(std::move(test)) {}

    void await_resume() {
        FrameTest::await_resume();
        if (_error) std::rethrow_exception(_error);
    }

private:
    bool Holds() override {
        try {
            return _test();
        } catch (...) {
            _error = std::current_exception();
            return true;
        }
    }

    Test _test;
    std::exception_ptr _error;
};

inline FrameWait Next(FramePhase phase) { return FrameWait(phase); }
inline FrameWait NextFrame() { return FrameWait(FramePhase::Update); }
inline FrameWait NextFixedStep() { return FrameWait(FramePhase::FixedStep); }
inline FrameWait EndOfFrame() { return FrameWait(FramePhase::EndOfFrame); }

template <class Test>
ConditionWait<Test> Until(Test test, FramePhase phase = FramePhase::Update) {
    return {phase, std::move(test)};
}
template <class Test>
auto While(Test test, FramePhase phase = FramePhase::Update) {
    return Until([test = std::move(test)]() mutable { return !test(); }, phase);
}

// Wait for a number of frames, or for a time by the game's clock or the real clock. Even if the number or the time is 0, they wait until the next
// update.
ConditionWait<std::function<bool()>> Frames(int count);
struct ClockTest {
    double (*clock)();
    double due;
    bool operator()() const { return clock() >= due; }
};
ConditionWait<ClockTest> Seconds(double seconds);
ConditionWait<ClockTest> UnscaledSeconds(double seconds);

}  // namespace Engine
