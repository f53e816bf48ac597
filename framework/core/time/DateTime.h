#pragma once

#include <algorithm>
#include <compare>
#include <stdexcept>

#include "framework/core/time/TimeSpan.h"

namespace Orvo {

enum class DateTimeKind { Unspecified = 0, Utc = 1, Local = 2 };

// A date and time in ticks since the start of year 1. kind stores whether it is UTC or local time, but comparisons ignore it.
struct DateTime {
    static constexpr std::chrono::sys_days YearOne = std::chrono::January / 1 / 1;
    static constexpr TimeSpan End = std::chrono::sys_days(std::chrono::January / 1 / 10000) - YearOne;

    constexpr DateTime() = default;
    constexpr explicit DateTime(TimeSpan sinceYearOne, DateTimeKind kind = DateTimeKind::Unspecified) : ticks(sinceYearOne), kind(kind) {
        if (ticks < TimeSpan::zero() || ticks >= End) throw std::out_of_range("A date must be in the years 1 to 9999");
    }
    constexpr DateTime(std::chrono::year_month_day date, TimeSpan timeOfDay = {}, DateTimeKind kind = DateTimeKind::Unspecified)
        : DateTime(std::chrono::sys_days(date) - YearOne + timeOfDay, kind) {}

    // Return the current time of the game's clock, which tests can set.
    static DateTime UtcNow();
    static DateTime Now() { return UtcNow().ToLocal(); }

    std::chrono::year_month_day Date() const { return YearOne + std::chrono::floor<std::chrono::days>(ticks); }
    // Convert between UTC and the device's time zone. ToUtc treats a time without a kind as local time, ToLocal treats it as UTC.
    DateTime ToUtc() const;
    DateTime ToLocal() const;

    // Writes "2024-05-01T10:00:00.0000000Z", which Parse reads back without any loss. Parse also accepts fewer fraction digits, a date
    // alone, and "05/01/2024 10:00". A text with an offset from UTC is converted to local time.
    std::string ToText() const;
    std::string ToShortText() const;      // omits trailing zeros of the fraction; used in JSON
    std::string ToInvariantText() const;  // "05/01/2024 10:00:00", without fraction and kind
    static std::optional<DateTime> Parse(std::string_view text);

    auto operator<=>(const DateTime& other) const { return ticks <=> other.ticks; }
    bool operator==(const DateTime& other) const { return ticks == other.ticks; }
    friend TimeSpan operator-(const DateTime& end, const DateTime& start) { return end.ticks - start.ticks; }
    // Clamps the result to the years 1 to 9999, so that adding a very long duration isn't an error.
    friend DateTime operator+(const DateTime& time, TimeSpan span) {
        TimeSpan last = End - TimeSpan(1);
        return DateTime(span > last - time.ticks ? last : std::max(time.ticks + span, TimeSpan::zero()), time.kind);
    }
    friend DateTime operator-(const DateTime& time, TimeSpan span) { return time + (span == TimeSpan::min() ? TimeSpan::max() : -span); }

    TimeSpan ticks{};
    DateTimeKind kind = DateTimeKind::Unspecified;
};

void WriteJson(Engine::JsonWriter& writer, const DateTime& time);
void ReadJson(const Engine::JsonReader& reader, DateTime& time);

}  // namespace Orvo
