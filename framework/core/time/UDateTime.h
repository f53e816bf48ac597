#pragma once

#include "framework/core/time/DateTime.h"

namespace Orvo::DataStructures {

// A date in saves and designers' data, which converts implicitly to DateTime. The default value is the start of 1970. If the text is
// missing or unreadable, it is the start of year 1.
class UDateTime {
public:
    static void Describe(Engine::TypeBuilder<UDateTime>& type);

    UDateTime() = default;
    UDateTime(const DateTime& dateTime) : _dateTime(dateTime) {}
    operator const DateTime&() const { return _dateTime; }

    DateTime UTC() const { return _dateTime.ToUtc(); }
    DateTime Local() const { return _dateTime.ToLocal(); }
    // Returns the date in the format of the player's language.
    std::string ToString() const;

    // Two UDateTimes are only equal if their kinds are, too. Other comparisons ignore the kind.
    bool operator==(const UDateTime& other) const { return _dateTime == other._dateTime && _dateTime.kind == other._dateTime.kind; }
    bool operator==(const DateTime& other) const { return _dateTime == other; }
    auto operator<=>(const UDateTime& other) const { return _dateTime <=> other._dateTime; }
    auto operator<=>(const DateTime& other) const { return _dateTime <=> other; }

private:
    void Clear() { _dateTime = {}; }

    DateTime _dateTime{std::chrono::January / 1 / 1970, {}, DateTimeKind::Utc};
};

namespace DateTimeExtensions {

// Converts a date to UTC. A date without a kind is assumed to be UTC already.
inline DateTime ConvertToUtc(const DateTime& dateTime) {
    return dateTime.kind == DateTimeKind::Unspecified ? DateTime(dateTime.ticks, DateTimeKind::Utc) : dateTime.ToUtc();
}
// Returns whether the date lies in the interval, including both ends. If start is after end, logs an error.
bool IsInInterval(const DateTime& dateTime, const DateTime& start, const DateTime& end);
// Returns the start of the day.
inline DateTime OnMidnight(const DateTime& dateTime) { return DateTime(dateTime.Date(), {}, dateTime.kind); }

}  // namespace DateTimeExtensions

}  // namespace Orvo::DataStructures

template <>
struct std::hash<Orvo::DataStructures::UDateTime> {
    std::size_t operator()(const Orvo::DateTime& dateTime) const noexcept { return std::hash<std::int64_t>()(dateTime.ticks.count()); }
};
