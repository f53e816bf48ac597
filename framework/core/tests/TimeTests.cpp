#include <gtest/gtest.h>

#include "framework/core/DateTime.h"

namespace Orvo {
namespace {

using namespace std::chrono;
using Seconds = duration<double>;

TEST(TimeSpan, RoundsAFractionToMilliseconds) {
    EXPECT_EQ(ToTimeSpan(Seconds(0.0004)), TimeSpan::zero());
    EXPECT_EQ(ToTimeSpan(Seconds(0.0005)), milliseconds(1));
    EXPECT_EQ(ToTimeSpan(Seconds(-0.0005)), milliseconds(-1));
    EXPECT_THROW(ToTimeSpan(Seconds(std::nan(""))), std::invalid_argument);
    EXPECT_THROW(ToTimeSpan(Seconds(1e12)), std::overflow_error);
}

TEST(TimeSpan, PartsCarryItsSign) {
    TimeParts parts(seconds(-90));
    EXPECT_EQ(parts.minutes, -1);
    EXPECT_EQ(parts.seconds, -30);
    EXPECT_EQ(TimeParts(hours(26)).days, 1);
}

TEST(DateTime, CountsFromYearOneToTheEndOf9999) {
    DateTime last(year(9999) / 12 / 31, TimeSpan(days(1)) - TimeSpan(1));
    EXPECT_EQ(last.ticks.count(), 3'155'378'975'999'999'999);
    EXPECT_EQ(last.Date(), year(9999) / 12 / 31);
    EXPECT_EQ(DateTime().Date(), year(1) / 1 / 1);
    EXPECT_THROW(last + TimeSpan(1), std::out_of_range);
    EXPECT_THROW(DateTime() - TimeSpan(1), std::out_of_range);
}

}  // namespace
}  // namespace Orvo
