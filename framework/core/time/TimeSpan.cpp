/*
 * Converts durations between ticks, fractional milliseconds, separate units, text and JSON. ToText
 * writes the units that TimeParts splits off, and ParseTimeSpan reads them back through a
 * TimeScanner without losing a tick. The JSON functions use the same pair.
 */
#include "framework/core/time/TimeSpan.h"

#include <fmt/compile.h>
#include <fmt/format.h>

#include <cmath>
#include <stdexcept>

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "framework/core/time/TimeScanner.h"

namespace Orvo {

using namespace std::chrono;

TimeSpan ToTimeSpan(duration<double, std::milli> duration) {
    constexpr double longest = static_cast<double>(duration_cast<milliseconds>(TimeSpan::max()).count());
    double count = duration.count();
    // This check is needed because comparisons with NaN are false, so NaN would pass the range
    // check below.
    if (std::isnan(count)) throw std::invalid_argument("A duration must be a number");
    if (std::abs(count) > longest) throw std::overflow_error("The duration is too long");
    // The cast truncates, so half a unit is added away from zero first: 2.5 becomes 3 and -2.5
    // becomes -3.
    return milliseconds(static_cast<std::int64_t>(count + (count < 0 ? -0.5 : 0.5)));
}

// Each remainder removes the larger units before the division. Both truncate towards zero, so -90
// minutes become -1 hour and -30 minutes.
TimeParts::TimeParts(TimeSpan span)
    : days(static_cast<int>(span / std::chrono::days(1))), hours(static_cast<int>(span % std::chrono::days(1) / std::chrono::hours(1))),
      minutes(static_cast<int>(span % std::chrono::hours(1) / std::chrono::minutes(1))),
      seconds(static_cast<int>(span % std::chrono::minutes(1) / std::chrono::seconds(1))),
      milliseconds(static_cast<int>(span % std::chrono::seconds(1) / std::chrono::milliseconds(1))) {}

std::string ToText(TimeSpan span) {
    TimeParts parts(span);
    std::string text = span < TimeSpan::zero() ? "-" : "";
    if (parts.days != 0) text += fmt::format(FMT_COMPILE("{}."), std::abs(parts.days));
    text += fmt::format(FMT_COMPILE("{:02}:{:02}:{:02}"), std::abs(parts.hours), std::abs(parts.minutes), std::abs(parts.seconds));
    // Taken from the ticks instead of parts.milliseconds, which would lose the last four digits.
    // 1.5 seconds end in ".5000000".
    if (std::int64_t fraction = std::abs((span % seconds(1)).count())) text += fmt::format(FMT_COMPILE(".{:07}"), fraction);
    return text;
}

std::optional<TimeSpan> ParseTimeSpan(std::string_view text) {
    constexpr int mostDays = duration_cast<days>(TimeSpan::max()).count();
    TimeScanner scanner(text);
    bool isNegative = scanner.Skip('-');
    // A leading number can mean days or hours, which only the next character tells. "5" and
    // "5.10:00" start with days; for "05:00" the scan returns to this copy and reads the text
    // again as a time of day.
    TimeScanner start = scanner;
    TimeSpan backwards = -days(scanner.Number(mostDays));  // calculated as a negative number, because its range is larger by one tick
    if (scanner.Skip('.')) {
        backwards -= scanner.TimeOfDay();
    } else if (!scanner.IsAtEnd()) {
        scanner = start;
        backwards = -scanner.TimeOfDay();
    }
    // TimeSpan::min() has no positive counterpart, so it is accepted only with a minus sign.
    bool fits = backwards <= TimeSpan::zero() && (isNegative || backwards != TimeSpan::min());
    if (!fits || !scanner.IsAtEnd() || scanner.HasFailed()) return std::nullopt;
    return isNegative ? backwards : -backwards;
}

}  // namespace Orvo

namespace Engine {

void WriteJson(JsonWriter& writer, const Orvo::TimeSpan& span) { writer.Text(Orvo::ToText(span)); }

void ReadJson(const JsonReader& reader, Orvo::TimeSpan& span) {
    std::optional<Orvo::TimeSpan> parsed = Orvo::ParseTimeSpan(reader.Text());
    // Unreadable text is reported here, whereas UTimeSpan replaces it with zero.
    if (!parsed) reader.Fail(fmt::format("'{}' isn't a duration such as 1.12:30:00.", reader.Text()));
    span = *parsed;
}

}  // namespace Engine
