/*
 * Checks timer arithmetic against fixed dates: the wait until a time of day or weekday, the
 * borders of repeating cycles, and the weekdays that a set of flags holds.
 */
#include <gtest/gtest.h>

#include "framework/scheduling/timers/DayOfWeekFlags.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {
namespace {

using namespace std::chrono;
using namespace std::chrono_literals;

DateTime At(const char* text) { return *DateTime::Parse(text); }

TEST(TimerUtils, CalculatesTheDurationUntilTheNextTimeOfDay) {
    DateTime now = At("2024-05-01 10:00");  // a Wednesday
    EXPECT_EQ(TimerUtils::GetExpirationDurationForTimeOfDay(now, 12, 30, 5), 2h + 30min + 5s);
    // 9:00 has already passed at 10:00, so the next one is tomorrow, 23 hours later.
    EXPECT_EQ(TimerUtils::GetExpirationDurationForTimeOfDay(now, 9, 0, 0), 23h);
    EXPECT_EQ(TimerUtils::GetExpirationDurationForTimeOfDay(now, 10, 0, 0), 0s);
    // Each part is clamped to its own range and nothing is carried over: 25, -3 and 75 become
    // 23:00:59, which is 13 h and 59 s after 10:00.
    EXPECT_EQ(TimerUtils::GetExpirationDurationForTimeOfDay(now, 25, -3, 75), 13h + 59s);
    // Hour 24 means the coming midnight. Clamping it to 23 would give 13h.
    EXPECT_EQ(TimerUtils::GetExpirationDurationForHour(now, 24), 14h);
    EXPECT_EQ(TimerUtils::GetExpirationDurationForHour(now, -1), 14h);
    EXPECT_EQ(TimerUtils::GetExpirationDurationForTimeOfDay(now, Wednesday, 12, 0, 0), 2h);
    EXPECT_EQ(TimerUtils::GetExpirationDurationForTimeOfDay(now, Wednesday, 9, 0, 0), days(7) - 1h);
    EXPECT_EQ(TimerUtils::GetExpirationDurationForTimeOfDay(now, Monday, 9, 0, 0), days(5) - 1h);
}

TEST(TimerUtils, CalculatesCyclesBeforeAndAfterTheStartDate) {
    struct Case {
        const char* now;
        std::int64_t passed;
        const char *last, *next;
    };
    // A time one tick before a border still belongs to the old cycle, the border itself to the new
    // one. Ten hours before the start gives -1, so the count rounds down and not towards zero.
    for (const Case& c : {Case{"2024-05-01 10:00", 0, "2024-05-01 10:00", "2024-05-02 22:00"},
                          Case{"2024-05-02 21:59:59.9999999", 0, "2024-05-01 10:00", "2024-05-02 22:00"},
                          Case{"2024-05-02 22:00", 1, "2024-05-02 22:00", "2024-05-04 10:00"},
                          Case{"2024-05-01 00:00", -1, "2024-04-29 22:00", "2024-05-01 10:00"}}) {
        DateTime start = At("2024-05-01 10:00");
        EXPECT_EQ(TimerUtils::GetPassedCycles(At(c.now), 36h, start), c.passed);
        EXPECT_EQ(TimerUtils::GetLastCycleExpiration(At(c.now), 36h, start), At(c.last));
        EXPECT_EQ(TimerUtils::GetNextCycleExpiration(At(c.now), 36h, start), At(c.next));
    }
    // Without a start date, cycles of one day begin at midnight.
    EXPECT_EQ(TimerUtils::GetNextCycleExpiration(At("2024-05-01 10:00"), days(1)), At("2024-05-02 00:00"));
    EXPECT_EQ(TimerUtils::GetNextCycleExpiration(At("2024-05-01 10:00"), 0s), TimerUtils::FirstCycle);
}

TEST(DayOfWeekFlags, ContainTheirWeekdays) {
    auto weekend = static_cast<DayOfWeekFlags>(32 + 64);
    EXPECT_TRUE(DayOfWeekFlagsExtensions::Contains(weekend, Sunday));
    EXPECT_FALSE(DayOfWeekFlagsExtensions::Contains(weekend, Monday));
    // 8 is no valid weekday, as chrono maps only 7 to Sunday.
    EXPECT_EQ(DayOfWeekFlagsExtensions::AsFlag(weekday(8)), DayOfWeekFlags::None);
}

}  // namespace
}  // namespace Orvo::Timer
