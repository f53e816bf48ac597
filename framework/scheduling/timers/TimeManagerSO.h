#pragma once

#include <deque>
#include <unordered_map>

#include "engine/callbacks/Signal.h"
#include "framework/saving/DirtyFlag.h"
#include "framework/scheduling/timers/TimerInfo.h"

namespace Orvo::Timer {

// The save object with all timers. Each ID occurs once, in one of three lists.
class TimeManagerSO : public Saving::ASaveObjectDirty {
public:
    using TimerPtr = std::shared_ptr<TimerInfoSO>;
    using Timers = std::deque<TimerPtr>;
    static void Describe(Engine::TypeBuilder<TimeManagerSO>& type);
    void WriteDefaults() override;

    TimerPtr Find(const Timers& timers, std::string_view id) const;
    TimerPtr FindActive(std::string_view id) const;
    TimerPtr TakeOut(Timers& timers, std::string_view id);
    // Adds the timer to the list for its state. A running timer is inserted by its expiration time, after timers with the same time.
    void Put(const TimerPtr& timer);
    // Moves a running timer to its new place in RunningTimers. Call this after the expiration time was changed. Does nothing if the timer isn't
    // running.
    void Reorder(const TimerPtr& timer);
    std::vector<TimerPtr> GetDue() const;
    // Limits the remaining time of all running timers to their duration, since setting the clock back makes it longer. Returns true if any
    // was changed.
    bool LimitRemainingTimes();
    // Adjusts running timers to a new time zone or summer time, so that the remaining time doesn't change. Returns true if the offset has changed.
    bool AdjustToTimeZone();
    void Clear(Timers& timers);

    Timers ExpiredTimers;                   // in the order in which they expired
    Timers RunningTimers;                   // the next to expire comes first
    Timers PausedTimers;                    // in the order in which they were paused
    std::optional<std::int64_t> UtcOffset;  // offset of the local clock in seconds; nullopt in a new save
    // The state of UniqueLoginDaysHandler, so that it continues on the player's other devices.
    int LoginDays = 0;
    std::int64_t LastLoginDate = 0;

    Engine::Signal<> OnReplaced;  // all timers were replaced, for example by the cloud save

private:
    void AfterRead();
    const Timers& ListOf(const TimerInfoSO& timer) const;

    std::unordered_map<std::string_view, TimerPtr> _byID;  // the timers of all lists
};

}  // namespace Orvo::Timer
