/*
 * Lets tasks wait for a phase of the frame or for a condition. Each phase has two lists: waits
 * enter the one being filled, while Run flips the turn and works through the other. A wait that
 * begins during a pass, or whose check fails, therefore comes up at the next pass at the earliest.
 */
#include "engine/FrameWaits.h"

#include "engine/Time.h"

namespace Engine {

FrameQueue FrameQueue::Queues[FramePhaseCount];

void FrameWait::Enter(Check check) {
    FrameQueue& queue = FrameQueue::Queues[static_cast<std::size_t>(_phase)];
    std::vector<FrameQueue::Entry>& entries = queue._entries[queue._turn];
    _turn = queue._turn;
    _place = static_cast<std::uint32_t>(entries.size());
    entries.push_back({this, check});
}

// Blanks the entry instead of erasing it, because erasing would shift the places that other waits
// remember and disturb a pass under way.
void FrameWait::Leave() noexcept { FrameQueue::Queues[static_cast<std::size_t>(_phase)]._entries[_turn][_place].wait = nullptr; }

void FrameQueue::Run(FramePhase phase) {
    FrameQueue& queue = Queues[static_cast<std::size_t>(phase)];
    std::vector<Entry>& entries = queue._entries[queue._turn];
    queue._turn = !queue._turn;
    for (std::size_t i = 0; i < entries.size(); ++i) {
        Entry entry = entries[i];
        if (!entry.wait) continue;
        if (entry.check && !entry.check(*entry.wait)) {
            if (entries[i].wait) entry.wait->Enter(entry.check);  // its check may have cancelled it
            continue;
        }
        if (entries[i].wait) entry.wait->Resume();
    }
    entries.clear();
}

void FrameQueue::Clear() {
    for (FrameQueue& queue : Queues) {
        for (std::vector<Entry>& entries : queue._entries) {
            // Goes by index, because a cancelled task may enter a new wait into this list, which
            // can reallocate it.
            for (std::size_t i = 0; i < entries.size(); ++i) {
                if (FrameWait* wait = entries[i].wait) wait->Cancel();
            }
            entries.clear();
        }
    }
}

ConditionWait<std::function<bool()>> Frames(int count) {
    // Counts from the call, not from the co_await: Frames(2) called in frame 10 holds from frame
    // 12 on.
    return Until(std::function<bool()>([last = Time::FrameCount() + count] { return Time::FrameCount() >= last; }));
}

ConditionWait<ClockTest> Seconds(double seconds) { return Until(ClockTest{Time::Now, Time::Now() + seconds}); }
ConditionWait<ClockTest> UnscaledSeconds(double seconds) {
    return Until(ClockTest{Time::UnscaledNow, Time::UnscaledNow() + seconds});
}

}  // namespace Engine
