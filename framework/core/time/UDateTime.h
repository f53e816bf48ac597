#pragma once

#include "framework/core/time/DateTime.h"

namespace Orvo::DataStructures {

// A date in save files and designers' data, which may be used wherever a date may. A new one holds the start of 1970; one
// whose text is missing or unreadable holds the start of year 1.
class UDateTime {
public:
    static void Describe(Engine::TypeBuilder<UDateTime>& type);

    UDateTime() = default;
    UDateTime(const DateTime& dateTime) : _dateTime(dateTime) {}
    operator const DateTime&() const { return _dateTime; }

    DateTime UTC() const { return _dateTime.ToUtc(); }
    DateTime Local() const { return _dateTime.ToLocal(); }
    // As the player's language writes it.
    std::string ToString() const;

    // Two are equal on the same clock only, while the order and a plain date look at the count alone.
    bool operator==(const UDateTime& other) const { return _dateTime == other._dateTime && _dateTime.kind == other._dateTime.kind; }
    bool operator==(const DateTime& other) const { return _dateTime == other; }
    auto operator<=>(const UDateTime& other) const { return _dateTime <=> other._dateTime; }
    auto operator<=>(const DateTime& other) const { return _dateTime <=> other; }

private:
    void Clear() { _dateTime = {}; }

    DateTime _dateTime{std::chrono::January / 1 / 1970, {}, DateTimeKind::Utc};
};

class DateTimeExtensions {
public:
    // One of no kind is taken to be UTC already.
    static DateTime ConvertToUtc(const DateTime& dateTime) {
        return dateTime.kind == DateTimeKind::Unspecified ? DateTime(dateTime.ticks, DateTimeKind::Utc) : dateTime.ToUtc();
    }
    // Both ends belong to it. A start after the end is an error in the log.
    static bool IsInInterval(const DateTime& dateTime, const DateTime& start, const DateTime& end);
    // The beginning of its day.
    static DateTime OnMidnight(const DateTime& dateTime) { return DateTime(dateTime.Date(), {}, dateTime.kind); }
};

}  // namespace Orvo::DataStructures

template <>
struct std::hash<Orvo::DataStructures::UDateTime> {
    std::size_t operator()(const Orvo::DateTime& dateTime) const noexcept { return std::hash<std::int64_t>()(dateTime.ticks.count()); }
};
