#pragma once

#include "framework/core/time/TimeSpan.h"

namespace Orvo::DataStructures {

// A duration in saves and designers' data, which converts implicitly to TimeSpan: `UTimeSpan cooldown = 5min`. If the text is missing or
// unreadable, it is zero.
class UTimeSpan {
public:
    static void Describe(Engine::TypeBuilder<UTimeSpan>& type);

    UTimeSpan() = default;
    template <std::convertible_to<TimeSpan> Duration>
    UTimeSpan(const Duration& duration) : _timeSpan(duration) {}
    operator const TimeSpan&() const { return _timeSpan; }

    auto operator<=>(const UTimeSpan& other) const = default;
    friend TimeSpan operator+(const TimeSpan& first, const TimeSpan& second) { return first + second; }
    friend TimeSpan operator-(const TimeSpan& first, const TimeSpan& second) { return first - second; }
    friend TimeSpan operator*(const TimeSpan& span, std::int64_t times) { return span * times; }

private:
    TimeSpan _timeSpan{};
};

// A time interval that includes both ends.
class UTimeSpanRange {
public:
    static void Describe(Engine::TypeBuilder<UTimeSpanRange>& type);

    UTimeSpanRange() = default;
    explicit UTimeSpanRange(TimeSpan start) : UTimeSpanRange(start, start) {}
    UTimeSpanRange(TimeSpan start, TimeSpan end) : Start(start), End(end) {}

    TimeSpan Duration() const { return End - Start; }  // negative if End is before Start
    bool IsInRange(TimeSpan time) const { return Start <= time && time <= End; }

    UTimeSpan Start, End;
};

}  // namespace Orvo::DataStructures

template <>
struct std::hash<Orvo::DataStructures::UTimeSpan> {
    std::size_t operator()(Orvo::TimeSpan timeSpan) const noexcept { return std::hash<std::int64_t>()(timeSpan.count()); }
};
