#pragma once

#include <deque>
#include <unordered_map>

#include "engine/callbacks/Signal.h"
#include "framework/saving/DirtyFlag.h"
#include "framework/scheduling/timers/TimerInfo.h"

namespace Orvo::Timer {

// All timers, as they lie in their file: each name once, in one of three lists.
class TimeManagerSO : public Saving::ASaveObjectDirty {
public:
    using TimerPtr = std::shared_ptr<TimerInfoSO>;
    using Timers = std::deque<TimerPtr>;  // the first ones go first
    static void Describe(Engine::TypeBuilder<TimeManagerSO>& type);
    void WriteDefaults() override;

    TimerPtr Find(const Timers& timers, std::string_view id) const;
    TimerPtr FindActive(std::string_view id) const;
    TimerPtr TakeOut(Timers& timers, std::string_view id);
    // Into the list that its state names. One that runs stands where its time belongs, after others of the same time.
    void Put(const TimerPtr& timer);
    // For one whose time has changed, if it runs at all.
    void Reorder(const TimerPtr& timer);
    std::vector<TimerPtr> GetDue() const;
    // None waits longer than it was meant to, which it would after the clock was turned back. True where one did.
    bool LimitWaits();
    // Running timers have as long to go as before, though the clock shows the time of another zone, or of summer. True where it does.
    bool FollowZone();
    void Clear(Timers& timers);

    Timers ExpiredTimers;  // in the order in which they expired
    Timers RunningTimers;  // the next to expire comes first
    Timers PausedTimers;   // in the order in which they were paused
    std::optional<std::int64_t> UtcOffset;  // of the clock by which they run, in seconds; unknown in older saves
    // What UniqueLoginDaysHandler has counted, so that it goes on on the player's other devices.
    int LoginDays = 0;
    std::int64_t LastLoginDate = 0;

    Engine::Signal<> OnReplaced;  // all at once, as by the cloud's copy

private:
    void AfterRead();
    const Timers& ListOf(const TimerInfoSO& timer) const;

    std::unordered_map<std::string_view, TimerPtr> _byID;  // those of all lists
};

}  // namespace Orvo::Timer
