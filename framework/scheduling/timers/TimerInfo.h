#pragma once

#include "engine/objects/Tracked.h"
#include "engine/types/TypeFwd.h"
#include "framework/core/time/TimeSpan.h"

namespace Orvo::Timer {

// One named countdown, counted by the local wall clock. The timer service alone changes it, in place, so whoever remembers
// it sees how it stands now. Everyone else knows it as ITimerInfo.
class TimerInfoSO : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<TimerInfoSO>& type);

    TimerInfoSO() = default;
    TimerInfoSO(std::string id, std::string param, TimeSpan duration);

    bool IsPaused() const { return PauseTicks > TimeSpan::zero(); }
    bool IsDue() const;
    // Below zero for one that is overdue.
    TimeSpan GetRemainingTimeSpan() const;
    // What its time is counted from: now, or the moment at which it was paused.
    TimeSpan Clock() const;

    std::string ID;
    std::string Param;  // whatever the feature wants to remember with it
    float Duration = 0;  // seconds, with all that was added or taken away since it started
    TimeSpan ExpireTicks{};  // these two since the start of year 1
    TimeSpan PauseTicks{};
    bool IsExpired = false;
    bool IsConsumed = false;
};
using ITimerInfo = const TimerInfoSO;

// How long a timer runs: a duration of any unit, or a plain number of seconds, as designers write it.
class TimerDuration {
public:
    template <std::convertible_to<TimeSpan> Duration>
    TimerDuration(const Duration& duration) : _span(duration) {}
    template <class Number>
        requires std::is_arithmetic_v<Number>
    TimerDuration(Number seconds) : _span(ToTimeSpan(std::chrono::duration<double>(seconds))) {}
    operator TimeSpan() const { return _span; }

private:
    TimeSpan _span;
};

}  // namespace Orvo::Timer
