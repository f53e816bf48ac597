/*
 * Converts DateTime values between UTC, local time and text. Ticks count from the start of year
 * one, and Epoch links them to the system's time functions, which count from 1970. The kind
 * decides which zone mark is written, and Parse derives the kind from that mark again. JSON uses
 * the short text and the same parser, so both must change together.
 */
#include "framework/core/time/DateTime.h"

#include <fmt/format.h>

#include <ctime>

#include "engine/Time.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "framework/core/time/TimeScanner.h"

namespace Orvo {

using namespace std::chrono;

namespace {

constexpr TimeSpan Epoch = sys_days(January / 1 / 1970) - DateTime::YearOne;

// Returns the offset of the device's time zone at a UTC time.
TimeSpan OffsetAt(TimeSpan utc) {
    // Rounds down and not towards zero, so that times before 1970 also get the second they lie in.
    std::time_t moment = floor<seconds>(utc - Epoch).count();
    std::tm local{};
    localtime_r(&moment, &local);
    return seconds(local.tm_gmtoff);
}

// Returns the offset of the device's time zone at a local time. If an hour occurs twice because summer time ends, the second one is
// assumed. In the hour that is skipped when summer time begins, the offset before the change is used.
TimeSpan OffsetOfLocal(TimeSpan local) {
    // A day on either side finds the offsets before and after a nearby change. On other days both
    // are equal.
    auto [winter, summer] = std::minmax({OffsetAt(local - days(1)), OffsetAt(local + days(1))});
    // If the offset falls from +2 to +1 at 01:00 UTC, 02:30 local minus 1 is 01:30 UTC, where +1
    // applies, so winter is chosen. If it rises at 01:00 UTC, neither offset fits 02:30, and
    // winter remains.
    bool isSummer = OffsetAt(local - winter) != winter && OffsetAt(local - summer) == summer;
    return isSummer ? summer : winter;
}

// Adding an offset near the first or last representable time could leave the range, so the result
// is clamped to it.
DateTime Nearest(TimeSpan ticks, DateTimeKind kind) { return DateTime(std::clamp(ticks, TimeSpan::zero(), DateTime::End - TimeSpan(1)), kind); }

std::string TextWith(std::string_view fraction, const DateTime& time) {
    year_month_day date = time.Date();
    TimeParts clock(time.ticks);
    std::string text = fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}{}", static_cast<int>(date.year()), static_cast<unsigned>(date.month()),
                                   static_cast<unsigned>(date.day()), clock.hours, clock.minutes, clock.seconds, fraction);
    if (time.kind == DateTimeKind::Utc) text += 'Z';
    // An unspecified time gets no mark, so that Parse doesn't assign it to a zone.
    if (time.kind != DateTimeKind::Local) return text;
    auto offset = duration_cast<minutes>(OffsetOfLocal(time.ticks)).count();
    // The sign is written separately, because both parts of -210 minutes would otherwise be
    // negative. The result is "-03:30".
    return text + fmt::format("{}{:02}:{:02}", offset < 0 ? '-' : '+', std::abs(offset) / 60, std::abs(offset) % 60);
}

// The leading zeros carry the value: 5000 ticks are ".0005000".
std::string FractionOf(const DateTime& time) { return fmt::format(".{:07}", (time.ticks % seconds(1)).count()); }

// Reads "2024-05-01" or "05/01/2024".
year_month_day ParseDate(TimeScanner& scanner) {
    int first = scanner.Number(9999);
    bool isYearFirst = scanner.Skip('-');
    // An empty date isn't valid, so Parse rejects it with its ok() check, like a month 13 or 30
    // February.
    if (!isYearFirst && !scanner.Skip('/')) return {};
    unsigned second = scanner.Number(31);
    if (!scanner.Skip(isYearFirst ? '-' : '/')) return {};
    int third = scanner.Number(9999);
    if (isYearFirst) return {year(first), month(second), day(third)};
    return {year(third), month(first), day(second)};
}

}  // namespace

DateTime DateTime::UtcNow() { return DateTime(Epoch + floor<TimeSpan>(Engine::Time::UtcNow().time_since_epoch()), DateTimeKind::Utc); }

DateTime DateTime::ToUtc() const {
    if (kind == DateTimeKind::Utc) return *this;
    // Here an unspecified time is taken as local, while ToLocal takes it as UTC.
    return Nearest(ticks - OffsetOfLocal(ticks), DateTimeKind::Utc);
}

DateTime DateTime::ToLocal() const {
    if (kind == DateTimeKind::Local) return *this;
    return Nearest(ticks + OffsetAt(ticks), DateTimeKind::Local);
}

std::string DateTime::ToText() const { return TextWith(FractionOf(*this), *this); }

std::string DateTime::ToShortText() const {
    std::string fraction = FractionOf(*this);
    // ".5000000" becomes ".5". If there are only zeros, npos + 1 is 0, and the dot disappears too.
    fraction.resize(fraction.find_last_not_of(".0") + 1);
    return TextWith(fraction, *this);
}

std::string DateTime::ToInvariantText() const {
    year_month_day date = Date();
    TimeParts clock(ticks);
    // The month comes first, as ParseDate expects with '/'. Fraction and zone are lost.
    return fmt::format("{:02}/{:02}/{:04} {:02}:{:02}:{:02}", static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()),
                       static_cast<int>(date.year()), clock.hours, clock.minutes, clock.seconds);
}

std::optional<DateTime> DateTime::Parse(std::string_view text) {
    TimeScanner scanner(text);
    year_month_day date = ParseDate(scanner);
    // Ticks can't represent a time before year one.
    if (!date.ok() || date.year() < year(1)) return std::nullopt;
    bool hasTime = scanner.Skip('T') || scanner.Skip(' ');
    TimeSpan ticks = sys_days(date) - YearOne + (hasTime ? scanner.TimeOfDay() : TimeSpan::zero());

    DateTime time(ticks, scanner.Skip('Z') ? DateTimeKind::Utc : DateTimeKind::Unspecified);
    // The '-' is tried only if there is no '+'.
    if (bool isAhead = scanner.Skip('+'); isAhead || scanner.Skip('-')) {
        TimeSpan offset = scanner.TimeOfDay();
        // A zone that is ahead has an earlier UTC time: 10:00+02:00 is 08:00 UTC. The result is
        // then converted to the device's zone, so the written offset isn't kept.
        time = Nearest(isAhead ? ticks - offset : ticks + offset, DateTimeKind::Utc).ToLocal();
    }
    // Checked once at the end for all the numbers read above. Text after the date also makes it
    // invalid.
    if (!scanner.IsAtEnd() || scanner.HasFailed()) return std::nullopt;
    return time;
}

void WriteJson(Engine::JsonWriter& writer, const DateTime& time) { writer.Text(time.ToShortText()); }

void ReadJson(const Engine::JsonReader& reader, DateTime& time) {
    std::optional<DateTime> parsed = DateTime::Parse(reader.Text());
    // The next line needs a value, so this relies on Fail not returning.
    if (!parsed) reader.Fail(fmt::format("'{}' isn't a date such as 2024-05-01T10:00:00Z.", reader.Text()));
    time = *parsed;
}

}  // namespace Orvo
