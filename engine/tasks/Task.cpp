/*
 * Ends tasks, resumes what waits for them, cancels coroutines and recycles their memory. Ending a
 * task resumes its waiters on the same call stack, and these may end their own tasks in turn.
 * Cancelling takes a waiting coroutine out of its list or queue, sets the shared flag Cancelling
 * and resumes it, so that its co_await throws. Nothing here is locked.
 */
#include "engine/tasks/Task.h"

#include "engine/Log.h"
#include "engine/tasks/FrameWaits.h"

namespace Engine {

// An error that was asked for counts as seen, so End doesn't log it.
std::exception_ptr TaskState::Error() {
    _errorSeen = true;
    return _error;
}

void TaskState::ThrowUnlessSucceeded() {
    if (_status == TaskStatus::Succeeded) return;
    if (_status == TaskStatus::Cancelled) throw Cancelled();
    if (_status == TaskStatus::Failed) std::rethrow_exception(Error());
    throw std::logic_error("The task is not done yet");
}

bool TaskState::Complete(TaskStatus status, std::exception_ptr error) {
    if (IsDone()) return false;
    _status = status;
    _error = std::move(error);
    Hold();  // keeps this object alive, because a waiter may release the last reference
    // Reads the list anew each time, because a resumed coroutine can end others that wait here.
    // The wait lies in the coroutine's frame, so it must be unlinked before Resume, which may
    // destroy it.
    while (TaskWait* wait = _firstWait) {
        wait->StopWaiting();
        wait->Resume();
    }
    Release();
    return true;
}

void TaskState::End() noexcept {
    if (_status == TaskStatus::Failed && !_errorSeen) Log::Exception(_error);
    Free();
}

void TaskWait::Enter() {
    TaskWait*& first = _state._firstWait;
    // The first entry knows the last, so appending needs no search. With A and B waiting, C gets B
    // as _previous, then B._next and A._previous become C.
    _previous = first ? first->_previous : this;
    (first ? _previous->_next : first) = this;
    _state._firstWait->_previous = this;
}

void TaskWait::StopWaiting() noexcept {
    TaskWait*& first = _state._firstWait;
    if (_next) _next->_previous = _previous;
    else first->_previous = _previous;
    (first == this ? first : _previous->_next) = _next;
    _previous = _next = nullptr;
}

namespace {

#if defined(__SANITIZE_ADDRESS__) || (defined(__has_feature) && __has_feature(address_sanitizer))
constexpr std::size_t LargestKept = 0;  // 0, so that the sanitizer detects the use of an ended coroutine
#else
constexpr std::size_t LargestKept = 2048;
#endif
constexpr std::size_t SizeStep = 64;

struct SpareFrame {
    SpareFrame* next;
};
SpareFrame* SpareFrames[LargestKept / SizeStep + 1];

}  // namespace

// A frame of 100 bytes takes 2 steps, so it gets 128 bytes and can later serve any frame of 65 to
// 128 bytes.
void* Coroutine::TakeFrame(std::size_t size) {
    if (size > LargestKept) return ::operator new(size);
    std::size_t steps = (size + SizeStep - 1) / SizeStep;
    SpareFrame* spare = SpareFrames[steps];
    if (!spare) return ::operator new(steps * SizeStep);
    SpareFrames[steps] = spare->next;
    return spare;
}

void Coroutine::GiveFrame(void* frame, std::size_t size) noexcept {
    if (size > LargestKept) return ::operator delete(frame);
    // Must round like TakeFrame, or the frame would land in the list of another size.
    SpareFrame*& spare = SpareFrames[(size + SizeStep - 1) / SizeStep];
    spare = new (frame) SpareFrame{spare};
}

void Coroutine::Retire() noexcept {
    LeaveOwner();
    _ties.reset();
}

Coroutine::Ties& Coroutine::OwnTies() {
    if (!_ties) _ties = std::make_unique<Ties>();
    return *_ties;
}

// A running coroutine is in no list or queue, so it only gets the flag and throws at its next
// wait. A waiting one continues inside this call and may be gone when it returns.
void Coroutine::Cancel() {
    _cancelled = true;
    if (Wait* wait = _wait) {
        Cancelling = true;
        wait->StopWaiting();
        wait->Resume();
    } else if (std::coroutine_handle<> handle = FrameQueue::Remove(*this)) {
        Cancelling = true;
        handle.resume();
    }
}

void Coroutine::ThrowCancelled() {
    // Reset before the throw, or other coroutines that continue during the unwinding would throw,
    // too.
    Cancelling = false;
    throw Cancelled();
}

void Coroutine::CancelWithNested() {
    if (Coroutine* nested = _wait ? _wait->Awaited() : nullptr; nested && !nested->_cancelled && _owner && nested->_owner == _owner) {
        _cancelled = true;
        nested->CancelWithNested();  // the end of the nested coroutine resumes this one, which then ends, too
        return;
    }
    Cancel();
}

void Coroutine::JoinOwner(TaskOwner& owner) {
    _cancelled = owner._hasEnded;
    if (_cancelled) return;
    _owner = &owner;
    _next = owner._first;
    if (_next) _next->_previous = this;
    owner._first = this;
}

void Coroutine::LeaveOwner() noexcept {
    if (!_owner) return;
    (_previous ? _previous->_next : _owner->_first) = _next;
    if (_next) _next->_previous = _previous;
    _previous = _next = nullptr;
    _owner = nullptr;
}

void TaskOwner::CancelAll() {
    // Set first, so that coroutines started during the loop don't join the list.
    _hasEnded = true;
    while (Coroutine* coroutine = _first) {
        coroutine->LeaveOwner();
        coroutine->Cancel();
    }
}

void TaskOwner::CancelLapsing() {
    // Starts again after each cancellation, because it may end or start other coroutines.
    for (Coroutine* coroutine = _first; coroutine;) {
        // A running coroutine stays in the list after its cancellation. Without the test of
        // _cancelled, the restart would find it forever.
        if (coroutine->_lapsesWhenInactive && !coroutine->_cancelled) {
            coroutine->CancelWithNested();
            coroutine = _first;
        } else {
            coroutine = coroutine->_next;
        }
    }
}

static Task<> Watch(Task<> task, std::shared_ptr<Completion<>> whenAllDone, std::shared_ptr<std::size_t> remaining) {
    try {
        co_await task;
    } catch (const Cancelled&) {
        whenAllDone->Cancel();
    } catch (...) {
        whenAllDone->Fail(std::current_exception());
    }
    if (--*remaining == 0) whenAllDone->Set();
}

Task<> WhenAll(std::vector<Task<>> tasks) {
    auto whenAllDone = std::make_shared<Completion<>>();
    // Counts all tasks in advance, because Watch starts at once and counts a finished task down
    // immediately.
    auto remaining = std::make_shared<std::size_t>(tasks.size());
    if (tasks.empty()) whenAllDone->Set();
    for (Task<>& task : tasks) Watch(std::move(task), whenAllDone, remaining);
    co_await whenAllDone->GetTask();
}

static Task<> Race(Task<> task, std::shared_ptr<Completion<std::size_t>> whenAnyDone, std::size_t index) {
    try {
        co_await task;
        whenAnyDone->Set(index);
    } catch (const Cancelled&) {
        whenAnyDone->Cancel();
    } catch (...) {
        whenAnyDone->Fail(std::current_exception());
    }
}

Task<std::size_t> WhenAny(std::vector<Task<>> tasks) {
    auto whenAnyDone = std::make_shared<Completion<std::size_t>>();
    // If tasks 1 and 2 have already succeeded and task 0 is pending, the result is 1: each Race
    // runs immediately, and later calls of Set are ignored.
    for (std::size_t i = 0; i < tasks.size(); ++i) Race(std::move(tasks[i]), whenAnyDone, i);
    co_return co_await whenAnyDone->GetTask();
}

}  // namespace Engine
