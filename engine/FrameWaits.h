#pragma once

#include <functional>

#include "engine/FramePhase.h"
#include "engine/Task.h"

namespace Engine {

// Stands until a phase of the frame comes round again. With a test it stands until that holds, asked once per pass and
// for the first time at the next one.
class FrameWait : public Wait {
public:
    explicit FrameWait(FramePhase phase) : _phase(phase) {}

    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) {
        if (!Stand(handle)) return false;
        Enter(nullptr);
        return true;
    }
    void await_resume() { GoOn(); }

protected:
    using Check = bool (*)(FrameWait&);
    void Enter(Check check);

private:
    friend class FrameQueue;
    void Leave() noexcept override;

    FramePhase _phase;
    bool _turn = false;
    std::uint32_t _place = 0;
};

template <class Test>
class ConditionWait : public FrameWait {
public:
    ConditionWait(FramePhase phase, Test test) : FrameWait(phase), _test(std::move(test)) {}

    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) {
        if (!Stand(handle)) return false;
        Enter([](FrameWait& wait) { return static_cast<ConditionWait&>(wait).Holds(); });
        return true;
    }
    void await_resume() {
        GoOn();
        if (_error) std::rethrow_exception(_error);
    }

private:
    bool Holds() {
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

// Each names its clock. A wait of no time still ends at the next update.
ConditionWait<std::function<bool()>> Frames(int count);
struct ClockTest {
    double (*clock)();
    double due;
    bool operator()() const { return clock() >= due; }
};
ConditionWait<ClockTest> Seconds(double seconds);
ConditionWait<ClockTest> UnscaledSeconds(double seconds);

// What the frame resumes in one of its phases, in the order in which they began to wait.
class FrameQueue {
public:
    static void Run(FramePhase phase);
    // Cancels whatever still waits, so that nothing is left over from a world that ends.
    static void Clear();

private:
    friend class FrameWait;
    struct Entry {
        FrameWait* wait;
        FrameWait::Check check;
    };
    std::vector<Entry> _entries[2];
    bool _turn = false;  // which of the two is being filled

    static FrameQueue Queues[FramePhaseCount];
};

}  // namespace Engine
