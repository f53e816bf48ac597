#pragma once

#include <concepts>

#include "framework/core/time/TimeSpan.h"

namespace Orvo::Timer {

// The duration of a timer: a duration of any unit, or a number of seconds as in designers' data.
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
