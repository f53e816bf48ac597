#pragma once

#include "engine/tasks/FrameWaits.h"

namespace Engine {

// Ensures that only one task at a time runs a section: `auto lock = co_await _lock.Take();` locks it until `lock` goes out of scope. The next task
// continues in the next update that finds the section free, not immediately.
class TaskLock {
public:
    class Turn {
    public:
        explicit Turn(TaskLock& lock) : _lock(lock) { _lock._isTaken = true; }
        ~Turn() { _lock._isTaken = false; }
        Turn(const Turn&) = delete;

    private:
        TaskLock& _lock;
    };

    class TurnWait : public FrameTest {
    public:
        explicit TurnWait(TaskLock& lock) : FrameTest(FramePhase::Update), _lock(lock) {}
        bool await_ready() const { return !_lock._isTaken; }
        Turn await_resume() {
            FrameTest::await_resume();
            return Turn(_lock);
        }

    private:
        bool Holds() override { return !_lock._isTaken; }

        TaskLock& _lock;
    };

    TurnWait Take() { return TurnWait(*this); }
    bool IsTaken() const { return _isTaken; }

private:
    bool _isTaken = false;
};

}  // namespace Engine
