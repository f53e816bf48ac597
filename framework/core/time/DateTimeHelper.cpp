/*
 * Turns durations into short text and converts dates to Unix time and back. ToFormattedString
 * picks a formatter by enum value; each one splits the duration with TimeParts, which drops
 * fractions, and they differ in which units they write. FormatTimeIntervalDigital takes seconds as
 * a float and does its own split. Nothing here keeps state, so calls can come in any order.
 */
#include "framework/core/time/DateTimeHelper.h"

#include <fmt/ranges.h>

#include <vector>

#include "engine/math/Truncate.h"

namespace Orvo::Utils {

namespace {

// Writes at least two digits, not counting the sign.
std::string TwoDigits(int value) { return fmt::format("{}{:02}", value < 0 ? "-" : "", std::abs(value)); }

}  // namespace

std::string DateTimeHelper::ToFormattedString(TimeSpan timeSpan, TimeDisplayFormat format, std::string_view divider) {
    switch (format) {
        case TimeDisplayFormat::Full: return TimeSpanToString(timeSpan, divider);
        case TimeDisplayFormat::RelevantValues: return TimeSpanToStringRelevantValues(timeSpan, divider);
        case TimeDisplayFormat::HighestTwo: return TimeSpanToStringHighest2(timeSpan, divider);
        case TimeDisplayFormat::HighestOne: return TimeSpanToStringHighestOne(timeSpan);
        case TimeDisplayFormat::Digital: return TimeSpanToIntervalDigital(timeSpan);
    }
    // Reached only by a number outside the enum, since each named format has returned above.
    throw std::out_of_range(fmt::format("Unknown TimeDisplayFormat {}", static_cast<int>(format)));
}

std::string DateTimeHelper::TimeSpanToString(TimeSpan timeSpan, std::string_view divider) {
    TimeParts time(timeSpan);
    return fmt::format("{1}d{0}{2}h{0}{3}m{0}{4}s", divider, TwoDigits(time.days), TwoDigits(time.hours), TwoDigits(time.minutes),
                       TwoDigits(time.seconds));
}

// Units at zero or below are left out, so a duration of less than one second gives an empty text.
// With a space as divider, 1 hour and 5 seconds become "1h 5s".
std::string DateTimeHelper::TimeSpanToStringRelevantValues(TimeSpan timeSpan, std::string_view divider) {
    TimeParts time(timeSpan);
    std::vector<std::string> groups;
    for (auto [value, unit] : {std::pair(time.days, 'd'), {time.hours, 'h'}, {time.minutes, 'm'}, {time.seconds, 's'}}) {
        if (value > 0) groups.push_back(fmt::format("{}{}", value, unit));
    }
    return fmt::format("{}", fmt::join(groups, divider));
}

// The largest unit above zero decides the pair, and the second unit is written even if it is zero:
// exactly one hour gives "1h00m". Below one minute there is no pair, so the divider isn't used.
std::string DateTimeHelper::TimeSpanToStringHighest2(TimeSpan timeSpan, std::string_view divider) {
    TimeParts time(timeSpan);
    if (time.days > 0) return fmt::format("{}d{}{:02}h", time.days, divider, time.hours);
    if (time.hours > 0) return fmt::format("{}h{}{:02}m", time.hours, divider, time.minutes);
    if (time.minutes > 0) return fmt::format("{}m{}{:02}s", time.minutes, divider, time.seconds);
    return fmt::format("{}s", time.seconds);
}

std::string DateTimeHelper::TimeSpanToStringHighestOne(TimeSpan timeSpan) {
    TimeParts time(timeSpan);
    if (time.days > 0) return fmt::format("{}d", time.days);
    if (time.hours > 0) return fmt::format("{}h", time.hours);
    if (time.minutes > 0) return fmt::format("{}m", time.minutes);
    return fmt::format("{}s", time.seconds);
}

std::string DateTimeHelper::TimeSpanToIntervalDigital(TimeSpan timeSpan, std::string_view divider) {
    // Negative durations must end here, because each of their parts would carry its own minus sign
    // below.
    if (timeSpan <= TimeSpan::zero()) return "00:00";
    TimeParts time(timeSpan);
    std::vector<int> groups;
    if (time.days > 0) groups.push_back(time.days);
    // Zero hours are kept once there are days, so that each position keeps its meaning: 1 day and
    // 5 minutes give "01:00:05:00", 5 minutes alone give "05:00".
    if (time.days > 0 || time.hours > 0) groups.push_back(time.hours);
    groups.insert(groups.end(), {time.minutes, time.seconds});
    return fmt::format("{:02}", fmt::join(groups, divider));
}

// Hours aren't split into days: 93845 seconds are 26 hours, 1564 % 60 = 4 minutes and 5 seconds.
// Fractions are cut off and negative input counts as zero.
std::string DateTimeHelper::FormatTimeIntervalDigital(float seconds) {
    int wholeSeconds = std::max(0, Engine::Truncate<int>(seconds));
    std::string minutes = fmt::format("{:02}:{:02}", wholeSeconds / 60 % 60, wholeSeconds % 60);
    return wholeSeconds < 3600 ? minutes : fmt::format("{:02}:{}", wholeSeconds / 3600, minutes);
}

std::int64_t DateTimeHelper::ToEpochTimeMilliseconds(const DateTime& dateTime) {
    return std::chrono::duration_cast<std::chrono::milliseconds>(ToEpochTime(dateTime)).count();
}

// The cast truncates towards zero, so half a second before 1970 gives 0, not -1.
std::int64_t DateTimeHelper::ToEpochTimeInSeconds(const DateTime& dateTime) {
    return std::chrono::duration_cast<std::chrono::seconds>(ToEpochTime(dateTime)).count();
}

// The result has no kind, because the sum keeps that of EpochDateTime. ToUtc would therefore take
// it for local time.
DateTime DateTimeHelper::FromEpochTime(std::int64_t milliseconds) { return EpochDateTime + std::chrono::milliseconds(milliseconds); }

}  // namespace Orvo::Utils
