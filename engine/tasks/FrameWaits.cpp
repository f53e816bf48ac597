/*
 * Resumes waiting coroutines, with one queue for each phase of a frame. Add appends a coroutine
 * and notes its index, by which Remove finds it again. Entries that are taken out stay as gaps, so
 * the indices remain valid while Run goes through the queue, and CloseGaps removes them later.
 */
#include "engine/tasks/FrameWaits.h"

#include "engine/Time.h"

namespace Engine {

FrameQueue FrameQueue::Queues[FramePhaseCount];

void FrameQueue::Run(FramePhase phase) {
    FrameQueue& queue = Of(phase);
    // Coroutines that are added during this run wait for the next one.
    std::size_t count = queue._entries.size();
    for (std::size_t i = 0; i < count; ++i) {
        // Prefetches a later coroutine.
        if (i + 8 < count) __builtin_prefetch(queue._entries[i + 8].coroutine);
        // Copies the entry, because resuming may add entries and so move the array.
        auto [handle, coroutine] = queue._entries[i];
        if (!handle || (coroutine->_wait && !queue.IsDue(i))) continue;
        queue._running = coroutine;
        handle.resume();
        if (queue._running) queue.RemoveAt(i);
    }
    queue._running = nullptr;
    // Closing gaps visits all entries, so it waits until more than a quarter are gaps, such as 26
    // of 100.
    if (queue._gaps > queue._entries.size() / 4) queue.CloseGaps();
}

bool FrameQueue::IsDue(std::size_t index) {
    // Checks for a cancellation after the test, because the test may cancel its own coroutine.
    Coroutine& coroutine = *_entries[index].coroutine;
    _running = &coroutine;
    Wait* wait = std::exchange(coroutine._wait, nullptr);
    bool holds = static_cast<FrameTest*>(wait)->Holds();
    // Counts as due, so that Run resumes the coroutine while Cancelling is set.
    if (coroutine._cancelled) return Coroutine::Cancelling = true;
    if (holds) return true;
    coroutine._wait = wait;
    _running = nullptr;
    return false;
}

void FrameQueue::Add(std::coroutine_handle<> handle, Coroutine& coroutine) {
    if (_running == &coroutine) _running = this;  // the coroutine waits again: Run still removes its old entry, and Remove finds the new one
    coroutine._placeInFrame = static_cast<std::uint32_t>(_entries.size());
    _entries.push_back({handle, &coroutine});
}

// Returns null if the coroutine isn't found or is running; in the latter case Run removes the
// entry. The index doesn't tell the queue, so each one is checked at that place.
std::coroutine_handle<> FrameQueue::Remove(const Coroutine& coroutine) {
    std::size_t index = coroutine._placeInFrame;
    for (FrameQueue& queue : Queues) {
        if (index >= queue._entries.size()) continue;
        if (!queue._entries[index].handle || queue._entries[index].coroutine != &coroutine) continue;
        return queue._running == &coroutine ? nullptr : queue.RemoveAt(index);
    }
    return nullptr;
}

std::coroutine_handle<> FrameQueue::RemoveAt(std::size_t index) {
    ++_gaps;
    return std::exchange(_entries[index].handle, nullptr);
}

void FrameQueue::CloseGaps() {
    std::erase_if(_entries, [](const Entry& entry) { return !entry.handle; });
    for (std::size_t i = 0; i < _entries.size(); ++i) _entries[i].coroutine->_placeInFrame = static_cast<std::uint32_t>(i);
    _gaps = 0;
}

// A coroutine that is being resumed isn't cancelled, so that it can call this function.
void FrameQueue::Clear() {
    for (FrameQueue& queue : Queues) {
        // Uses indices because cancelling may change the entries.
        for (std::size_t i = 0; i < queue._entries.size(); ++i) {
            auto [handle, coroutine] = queue._entries[i];
            if (handle && queue._running != coroutine) coroutine->Cancel();
        }
        if (queue._running) continue;  // Run still uses the entries
        queue._entries.clear();
        queue._gaps = 0;
    }
}

ConditionWait<std::function<bool()>> Frames(int count) {
    // In frame 10, a count of 3 holds from frame 13 on. A count of 0 holds at the first test.
    return Until(std::function<bool()>([last = Time::FrameCount() + count] { return Time::FrameCount() >= last; }));
}

// The end is fixed when the function is called, not when the coroutine begins to wait.
ConditionWait<ClockTest> Seconds(double seconds) { return Until(ClockTest{Time::Now, Time::Now() + seconds}); }
ConditionWait<ClockTest> UnscaledSeconds(double seconds) { return Until(ClockTest{Time::UnscaledNow, Time::UnscaledNow() + seconds}); }

}  // namespace Engine
