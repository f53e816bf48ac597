/*
 * Turns fractional milliseconds into ticks, refusing what doesn't fit, and splits a span into the
 * parts of a clock.
 */
#include "framework/core/TimeSpan.h"

#include <cmath>
#include <stdexcept>

namespace Orvo {

using namespace std::chrono;

TimeSpan ToTimeSpan(duration<double, std::milli> duration) {
    constexpr double longest = static_cast<double>(duration_cast<milliseconds>(TimeSpan::max()).count());
    double count = duration.count();
    if (std::isnan(count)) throw std::invalid_argument("A duration must be a number");
    // Infinity ends up here too. The check must precede the cast, which is undefined for values
    // out of range.
    if (std::abs(count) > longest) throw std::overflow_error("The duration is too long");
    // The cast cuts towards zero, so -1.5 becomes -2.0 and then -2.
    return milliseconds(static_cast<std::int64_t>(count + (count < 0 ? -0.5 : 0.5)));
}

// Each part is what the next larger unit leaves over: -90 seconds give -1 minute and -30 seconds.
// Ticks below a millisecond are dropped.
TimeParts::TimeParts(TimeSpan span)
    : days(static_cast<int>(span / std::chrono::days(1))),
      hours(static_cast<int>(span % std::chrono::days(1) / std::chrono::hours(1))),
      minutes(static_cast<int>(span % std::chrono::hours(1) / std::chrono::minutes(1))),
      seconds(static_cast<int>(span % std::chrono::minutes(1) / std::chrono::seconds(1))),
      milliseconds(static_cast<int>(span % std::chrono::seconds(1) / std::chrono::milliseconds(1))) {}

}  // namespace Orvo
