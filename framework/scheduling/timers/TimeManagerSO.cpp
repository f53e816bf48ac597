/*
 * Keeps the timers in three lists by state and finds them by ID through one shared map. A timer's
 * flags tell which list it belongs to, so flags, lists and map must change together: TakeOut,
 * change the state, then Put. RunningTimers is sorted by expiration time, on which GetDue and the
 * binary searches rely. After a save is read, AfterRead rebuilds the map and repairs flags and
 * order.
 */
#include "framework/scheduling/timers/TimeManagerSO.h"

#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

static TimeSpan ExpireTicks(const TimeManagerSO::TimerPtr& timer) { return timer->ExpireTicks; }

const TimeManagerSO::Timers& TimeManagerSO::ListOf(const TimerInfoSO& timer) const {
    return timer.IsExpired ? ExpiredTimers : timer.IsPaused() ? PausedTimers : RunningTimers;
}

TimeManagerSO::TimerPtr TimeManagerSO::Find(const Timers& timers, std::string_view id) const {
    // Compares addresses, so `timers` must be one of this object's own lists; a copy never
    // matches.
    auto found = _byID.find(id);
    return found != _byID.end() && &ListOf(*found->second) == &timers ? found->second : nullptr;
}

TimeManagerSO::TimerPtr TimeManagerSO::FindActive(std::string_view id) const {
    TimerPtr running = Find(RunningTimers, id);
    return running ? running : Find(PausedTimers, id);
}

TimeManagerSO::TimerPtr TimeManagerSO::TakeOut(Timers& timers, std::string_view id) {
    TimerPtr timer = Find(timers, id);
    if (!timer) return nullptr;
    _byID.erase(timer->ID);
    // The binary search needs the time by which the timer was sorted. The search by pointer then
    // tells timers with equal times apart.
    auto first = &timers == &RunningTimers ? std::ranges::lower_bound(timers, timer->ExpireTicks, {}, ExpireTicks) : timers.begin();
    auto found = std::find(first, timers.end(), timer);
    if (found != timers.end()) timers.erase(found);
    return timer;
}

void TimeManagerSO::Put(const TimerPtr& timer) {
    // The key is a view of the timer's own ID string. Assigning to an existing entry keeps its old
    // key, so a different timer with this ID must be taken out first.
    _byID[timer->ID] = timer;
    if (timer->IsExpired) return ExpiredTimers.push_back(timer);
    if (timer->IsPaused()) return PausedTimers.push_back(timer);
    RunningTimers.insert(std::ranges::upper_bound(RunningTimers, timer->ExpireTicks, {}, ExpireTicks), timer);
}

void TimeManagerSO::Reorder(const TimerPtr& timer) {
    // Scans the whole list, because the changed time rules out a binary search.
    if (std::erase(RunningTimers, timer) > 0) Put(timer);
}

void TimeManagerSO::Clear(Timers& timers) {
    std::erase_if(_byID, [&](const auto& entry) { return &ListOf(*entry.second) == &timers; });
    timers.clear();
}

std::vector<TimeManagerSO::TimerPtr> TimeManagerSO::GetDue() const {
    TimeSpan now = TimerUtils::Now().ticks;
    if (RunningTimers.empty() || RunningTimers.front()->ExpireTicks > now) return {};
    // With times 10, 20, 20 and 30, a `now` of 20 gives the first three. The result is a copy, so
    // the caller can change the list meanwhile.
    return {RunningTimers.begin(), std::ranges::upper_bound(RunningTimers, now, {}, ExpireTicks)};
}

bool TimeManagerSO::LimitRemainingTimes() {
    bool hasChanged = false;
    for (const TimerPtr& timer : RunningTimers) {
        constexpr double Rounding = 60;  // in seconds; needed because Duration is a float, which can't store long durations exactly
        // A timer of 300 seconds that has 3900 left, after the clock went back an hour, gets 300
        // again.
        if (TotalOf<std::chrono::seconds>(timer->GetRemainingTimeSpan()) <= timer->Duration + Rounding) continue;
        timer->ExpireTicks = timer->Clock() + ToTimeSpan(std::chrono::duration<double>(timer->Duration));
        hasChanged = true;
    }
    if (hasChanged) std::ranges::stable_sort(RunningTimers, {}, ExpireTicks);
    return hasChanged;
}

bool TimeManagerSO::AdjustToTimeZone() {
    DateTime utc = TimerUtils::UtcNow();
    std::int64_t offset = std::chrono::floor<std::chrono::seconds>(utc.ToLocal().ticks - utc.ticks).count();
    // Without an old offset the result is zero. From 3600 to 7200, running timers move an hour
    // later. Paused timers stay, since their remaining time doesn't depend on now.
    std::chrono::seconds moved(offset - std::exchange(UtcOffset, offset).value_or(offset));
    if (moved == moved.zero()) return false;
    for (const TimerPtr& timer : RunningTimers) timer->ExpireTicks = (DateTime(timer->ExpireTicks) + moved).ticks;
    return true;
}

void TimeManagerSO::WriteDefaults() {
    for (Timers* timers : {&ExpiredTimers, &RunningTimers, &PausedTimers}) Clear(*timers);
    LoginDays = 0;
    LastLoginDate = 0;
    OnReplaced.Dispatch();
}

void TimeManagerSO::AfterRead() {
    _byID.clear();
    for (Timers* timers : {&RunningTimers, &PausedTimers, &ExpiredTimers}) {
        // emplace fails for an ID that is already present, so a running timer wins over a paused
        // or expired one.
        std::erase_if(*timers, [&](const TimerPtr& timer) { return !timer || !_byID.emplace(timer->ID, timer).second; });
        for (const TimerPtr& timer : *timers) {  // derives the state from the list, since a damaged timer might never expire
            timer->IsExpired = timers == &ExpiredTimers;
            if (timers != &PausedTimers) timer->PauseTicks = TimeSpan::zero();
            else if (!timer->IsPaused()) timer->PauseTicks = TimerUtils::Now().ticks;
        }
    }
    std::ranges::stable_sort(RunningTimers, {}, ExpireTicks);
    // Moves the timers if the save comes from another time zone. OnReplaced follows last, so that
    // listeners find finished lists.
    AdjustToTimeZone();
    OnReplaced.Dispatch();
}

void TimeManagerSO::Describe(Engine::TypeBuilder<TimeManagerSO>& type) {
    constexpr double day = 86'400;
    type.Saved("ExpiredTimers", &TimeManagerSO::ExpiredTimers).Replace();
    type.Saved("RunningTimers", &TimeManagerSO::RunningTimers).Replace();
    type.Saved("PausedTimers", &TimeManagerSO::PausedTimers).Replace();
    type.Saved("UtcOffset", &TimeManagerSO::UtcOffset).Between(-day, day);
    type.Saved("LoginDays", &TimeManagerSO::LoginDays).AtLeast(0);
    type.Saved("LastLoginDate", &TimeManagerSO::LastLoginDate);
    type.AfterRead(&TimeManagerSO::AfterRead);
}

}  // namespace Orvo::Timer
