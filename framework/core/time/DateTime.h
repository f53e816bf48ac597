#pragma once

#include <algorithm>
#include <compare>
#include <stdexcept>

#include "framework/core/time/TimeSpan.h"

namespace Orvo {

enum class DateTimeKind { Unspecified = 0, Utc = 1, Local = 2 };

// A date and the time of that day, counted from the start of year 1. It says whose clock it was read from, but comparisons
// look at the count alone.
struct DateTime {
    static constexpr std::chrono::sys_days YearOne = std::chrono::January / 1 / 1;
    static constexpr TimeSpan End = std::chrono::sys_days(std::chrono::January / 1 / 10000) - YearOne;

    constexpr DateTime() = default;
    constexpr explicit DateTime(TimeSpan sinceYearOne, DateTimeKind kind = DateTimeKind::Unspecified) : ticks(sinceYearOne), kind(kind) {
        if (ticks < TimeSpan::zero() || ticks >= End) throw std::out_of_range("A date lies in the years 1 to 9999");
    }
    constexpr DateTime(std::chrono::year_month_day date, TimeSpan timeOfDay = {}, DateTimeKind kind = DateTimeKind::Unspecified)
        : DateTime(std::chrono::sys_days(date) - YearOne + timeOfDay, kind) {}

    // By the game's wall clock, which tests set.
    static DateTime UtcNow();
    static DateTime Now() { return UtcNow().ToLocal(); }

    std::chrono::year_month_day Date() const { return YearOne + std::chrono::floor<std::chrono::days>(ticks); }
    // On the other clock; local is the device's time zone. One of no kind counts as being on the clock that it is turned from.
    DateTime ToUtc() const;
    DateTime ToLocal() const;

    // "2024-05-01T10:00:00.0000000Z" reads back as the same ticks and kind. So do shorter forms: a fraction of fewer digits or
    // none, a date alone, and "05/01/2024 10:00". A text that tells its distance from UTC becomes local.
    std::string ToText() const;
    std::string ToShortText() const;  // without the zeros that end the fraction, as JSON holds it
    std::string ToInvariantText() const;  // "05/01/2024 10:00:00", which tells neither fraction nor kind
    static std::optional<DateTime> Parse(std::string_view text);

    auto operator<=>(const DateTime& other) const { return ticks <=> other.ticks; }
    bool operator==(const DateTime& other) const { return ticks == other.ticks; }
    friend TimeSpan operator-(const DateTime& end, const DateTime& start) { return end.ticks - start.ticks; }
    // What would lie beyond the years 1 to 9999 is their first or last moment: "for ever" is a long time, and no error.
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
