#pragma once

#include "framework/core/time/TimeSpan.h"

namespace Orvo::DataStructures {

// A duration in save files and designers' data, which may be used wherever a duration may: `UTimeSpan cooldown = 5min`. One
// whose text is missing or unreadable is zero.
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

// From a start to an end, both of which belong to it.
class UTimeSpanRange {
public:
    static void Describe(Engine::TypeBuilder<UTimeSpanRange>& type);

    UTimeSpanRange() = default;
    explicit UTimeSpanRange(TimeSpan start) : UTimeSpanRange(start, start) {}
    UTimeSpanRange(TimeSpan start, TimeSpan end) : Start(start), End(end) {}

    TimeSpan Duration() const { return End - Start; }  // negative when the end comes first
    bool IsInRange(TimeSpan time) const { return Start <= time && time <= End; }

    UTimeSpan Start, End;
};

}  // namespace Orvo::DataStructures

template <>
struct std::hash<Orvo::DataStructures::UTimeSpan> {
    std::size_t operator()(Orvo::TimeSpan timeSpan) const noexcept { return std::hash<std::int64_t>()(timeSpan.count()); }
};
