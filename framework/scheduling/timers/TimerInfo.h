#pragma once

#include "engine/Fwd.h"
#include "engine/objects/Tracked.h"
#include "framework/core/time/TimeSpan.h"

namespace Orvo::Timer {

// A named countdown timer. Only the timer service changes it. It is changed in place, so that references always see the current state.
// Other code uses the const type ITimerInfo.
class TimerInfoSO : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<TimerInfoSO>& type);

    TimerInfoSO() = default;
    TimerInfoSO(std::string id, std::string param, TimeSpan duration);

    bool IsPaused() const { return PauseTicks > TimeSpan::zero(); }
    bool IsDue() const;
    // Returns the remaining time. It is negative if the timer should already have expired.
    TimeSpan GetRemainingTimeSpan() const;
    // Returns the time from which the remaining time is measured: now, or the time at which the timer was paused.
    TimeSpan Clock() const;

    std::string ID;
    std::string Param;       // a value that the feature stores with the timer
    float Duration = 0;      // in seconds, including later additions and reductions
    TimeSpan ExpireTicks{};  // local time in ticks since the start of year 1; the same applies to PauseTicks
    TimeSpan PauseTicks{};
    bool IsExpired = false;
    bool IsConsumed = false;
};
using ITimerInfo = const TimerInfoSO;

}  // namespace Orvo::Timer
