#include "framework/scheduling/timers/TimeManagerSO.h"

#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

static TimeSpan ExpireTicks(const TimeManagerSO::TimerPtr& timer) { return timer->ExpireTicks; }

static auto Place(const TimeManagerSO::Timers& timers, std::string_view id) {
    return std::ranges::find_if(timers, [id](const TimeManagerSO::TimerPtr& timer) { return timer->ID == id; });
}

TimeManagerSO::TimerPtr TimeManagerSO::Find(const Timers& timers, std::string_view id) {
    auto place = Place(timers, id);
    return place != timers.end() ? *place : nullptr;
}

TimeManagerSO::TimerPtr TimeManagerSO::FindActive(std::string_view id) const {
    TimerPtr running = Find(RunningTimers, id);
    return running ? running : Find(PausedTimers, id);
}

TimeManagerSO::TimerPtr TimeManagerSO::TakeOut(Timers& timers, std::string_view id) {
    auto place = Place(timers, id);
    if (place == timers.end()) return nullptr;
    TimerPtr timer = *place;
    timers.erase(place);
    return timer;
}

void TimeManagerSO::Run(TimerPtr timer) {
    auto place = std::ranges::upper_bound(RunningTimers, timer->ExpireTicks, {}, ExpireTicks);
    RunningTimers.insert(place, std::move(timer));
}

void TimeManagerSO::Reorder(const TimerPtr& timer) {
    if (std::erase(RunningTimers, timer) > 0) Run(timer);
}

TimeManagerSO::Timers TimeManagerSO::GetDue() const {
    TimeSpan now = TimerUtils::Now().ticks;
    if (RunningTimers.empty() || RunningTimers.front()->ExpireTicks > now) return {};
    return {RunningTimers.begin(), std::ranges::upper_bound(RunningTimers, now, {}, ExpireTicks)};
}

bool TimeManagerSO::LimitWaits() {
    bool hasChanged = false;
    for (const TimerPtr& timer : RunningTimers) {
        constexpr double Rounding = 60;  // of long durations
        if (TotalOf<std::chrono::seconds>(timer->GetRemainingTimeSpan()) <= timer->Duration + Rounding) continue;
        timer->ExpireTicks = timer->Clock() + ToTimeSpan(std::chrono::duration<double>(timer->Duration));
        hasChanged = true;
    }
    if (hasChanged) std::ranges::stable_sort(RunningTimers, {}, ExpireTicks);
    return hasChanged;
}

bool TimeManagerSO::Stop(const TimerPtr& timer) {
    auto ofItsTime = std::ranges::equal_range(RunningTimers, timer->ExpireTicks, {}, ExpireTicks);
    auto place = std::ranges::find(ofItsTime, timer);
    if (place == ofItsTime.end()) return false;
    RunningTimers.erase(place);
    return true;
}

void TimeManagerSO::WriteDefaults() {
    for (Timers* timers : {&ExpiredTimers, &RunningTimers, &PausedTimers}) timers->clear();
    OnReplaced.Dispatch();
}

void TimeManagerSO::AfterRead() {
    std::unordered_set<std::string_view> known;
    for (Timers* timers : {&RunningTimers, &PausedTimers, &ExpiredTimers}) {
        std::erase_if(*timers, [&](const TimerPtr& timer) { return !timer || !known.insert(timer->ID).second; });
        for (const TimerPtr& timer : *timers) {  // damaged ones would run for ever; their list says how they are
            timer->IsExpired = timers == &ExpiredTimers;
            if (timers != &PausedTimers) timer->PauseTicks = TimeSpan::zero();
            else if (!timer->IsPaused()) timer->PauseTicks = TimerUtils::Now().ticks;
        }
    }
    std::ranges::stable_sort(RunningTimers, {}, ExpireTicks);
    OnReplaced.Dispatch();
}

void TimeManagerSO::Describe(Engine::TypeBuilder<TimeManagerSO>& type) {
    type.Saved("ExpiredTimers", &TimeManagerSO::ExpiredTimers).Replace();
    type.Saved("RunningTimers", &TimeManagerSO::RunningTimers).Replace();
    type.Saved("PausedTimers", &TimeManagerSO::PausedTimers).Replace();
    type.AfterRead(&TimeManagerSO::AfterRead);
}
static const Engine::Described<TimeManagerSO> described;

}  // namespace Orvo::Timer
