/*
 * Keeps a date as the ticks since the start of year 1 and converts it from and to calendar days.
 */
#include "framework/core/DateTime.h"

#include <stdexcept>

namespace Orvo {

using namespace std::chrono;

namespace {

constexpr sys_days YearOne = January / 1 / 1;
// The first tick that is too late.
constexpr TimeSpan End = sys_days(January / 1 / 10000) - YearOne;

}  // namespace

DateTime::DateTime(TimeSpan sinceYearOne, DateTimeKind kind) : ticks(sinceYearOne), kind(kind) {
    if (ticks < TimeSpan::zero() || ticks >= End) throw std::out_of_range("A date lies in the years 1 to 9999");
}

// The time is simply added, so 25 hours lead to 01:00 on the next day.
DateTime::DateTime(year_month_day date, TimeSpan timeOfDay, DateTimeKind kind)
    : DateTime(sys_days(date) - YearOne + timeOfDay, kind) {}

year_month_day DateTime::Date() const { return YearOne + floor<days>(ticks); }

}  // namespace Orvo
