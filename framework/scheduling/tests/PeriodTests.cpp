/*
 * Checks, on a simulated clock, when a period counts a visit as new although the clock jumps, the
 * time zone changes or the game restarts. VisitAfter moves the clock step by step and writes '!'
 * for a counted visit and '.' for a refused one. It resets the last count but not the clock, so
 * the next expectation starts at the time where the previous one ended.
 */
#include <random>

#include "framework/scheduling/tests/TimerFixture.h"
#include "framework/scheduling/timers/Period.h"

namespace Orvo::Timer {
namespace {

using namespace std::chrono_literals;
using std::chrono::days;

class PeriodTest : public TimerFixture {
protected:
    // Counts a visit if the period has passed, and returns whether it has.
    bool Visit(const Period& period) {
        if (!period.HasPassedSince(_last)) return false;
        _last = Period::Count(_last);
        return true;
    }
    std::string VisitAfter(const Period& period, const std::vector<Engine::Time::WallTime::duration>& times) {
        std::string visits;
        _last = std::nullopt;
        for (auto time : times) {
            Pass(time);
            visits += Visit(period) ? '!' : '.';
        }
        return visits;
    }

private:
    std::optional<DateTime> _last;
};

TEST_F(PeriodTest, DoesNotRepeatAPeriodAfterTheClockIsSetBack) {
    // The test starts on Wednesday at noon.
    Period day = Period::Day(DateTimeKind::Utc), week = Period::Cycle(days(7), std::chrono::January / 5 / 1970, DateTimeKind::Utc);
    // The visits are at noon, 23:00, midnight, 23:00 and midnight. The first counts because
    // nothing came before it, the others only if a new day has begun.
    EXPECT_EQ(VisitAfter(day, {0s, 11h, 1h, 23h, 1h}), "!.!.!");
    Pass(12h);
    EXPECT_EQ(VisitAfter(day, {0s, days(3), -days(2), days(1), days(1), days(1)}), "!!...!");
    Pass(-days(7));
    // The cycles begin on Mondays. From Tuesday, 30 April, the steps lead to Sunday, Monday 6 May
    // (counted), back to Saturday, to the same Monday (refused), Sunday, and Monday 13 May
    // (counted).
    EXPECT_EQ(VisitAfter(week, {0s, days(5), days(1), -days(2), days(2), days(6), days(1)}), "!.!...!");
    EXPECT_EQ(VisitAfter(Period::Since(36h), {0s, 35h, 1h, -1h, 36h, 1h}), "!.!..!");
    EXPECT_EQ(VisitAfter(day, {0s, days(3650), -days(3650), 0s, days(1)}), "!!!.!") << "A clock error of ten years must not block the period";
    EXPECT_EQ(VisitAfter(Period::Since(0s), {0s, days(9999)}), "!.");
}

// Saved variables contain a time, but not whether it is local time or UTC. A restart must not change the length of the period.
TEST_F(PeriodTest, KeepsItsLengthAfterARestartInEveryTimeZone) {
    for (const char* zone : {"NZST-12", "PST8"}) {
        setenv("TZ", zone, true);
        tzset();
        DateTime read(Period::Count({}).ticks, DateTimeKind::Unspecified);
        for (const Period& period : {Period::Since(24h), Period::Day()}) {
            EXPECT_EQ(period.EndFor(read), period.EndFor(TimerUtils::UtcNow())) << zone;
        }
    }
    unsetenv("TZ");
    tzset();
}

TEST_F(PeriodTest, DoesNotRepeatAPeriodAfterATimeZoneChange) {
    auto fly = [](const char* zone) {
        // POSIX zones count westwards, so "BERLIN-1" is one hour ahead of UTC.
        zone ? setenv("TZ", zone, true) : unsetenv("TZ");
        tzset();
    };
    using std::chrono::May;
    for (const auto& [period, length] : {std::pair{Period::Cycle(days(7), std::chrono::January / 5 / 1970), days(7)}, {Period::Day(), days(1)}}) {
        for (bool isLate : {false, true}) {
            fly("BERLIN-1");
            wallClock = std::chrono::sys_days(May / 5 / 2024) + 23h + 5min;  // the first minutes of Monday in Berlin
            // Moves from 0:05 on the first day of the period to 23:55 on its last.
            if (isLate) wallClock += length - 10min;
            DateTime last = period.CountCycle(std::nullopt);
            EXPECT_EQ(period.EndFor(last), DateTime(May / 5 / 2024, 23h) + length);
            EXPECT_EQ(period.CountCycle(last), last);
            for (const auto& [zone, offset] : {std::pair{"NEWYORK5", 5h}, {"TOKYO-9", -9h}}) {
                fly(zone);
                // The end moves to midnight in the new zone. For a day this is 7 May, 0:00 local
                // time: 5:00 UTC in New York, but 15:00 UTC on 6 May in Tokyo.
                EXPECT_EQ(period.EndFor(last), DateTime(May / 6 / 2024, {}) + length + offset) << zone;
            }
        }
    }
    fly(nullptr);
}

TEST_F(PeriodTest, CountsEachDateAtMostOnceIfTheClockChanges) {
    std::mt19937 random(5);
    std::set<std::chrono::year_month_day> shown;
    std::size_t visits = 0;
    for (int hour = 0; hour < 24 * 30; ++hour) {
        Pass(1h);
        // Jumps by -72 to 72 hours. The cast precedes the subtraction because an unsigned value
        // below 72 would wrap around.
        if (random() % 20 == 0) Pass(std::chrono::hours(static_cast<int>(random() % 145) - 72));
        bool isLater = shown.empty() || *shown.rbegin() < TimerUtils::UtcNow().Date();
        EXPECT_EQ(Visit(Period::Day(DateTimeKind::Utc)), isLater);
        visits += isLater;
        shown.insert(TimerUtils::UtcNow().Date());
    }
    // A jump back can show a date without a counted visit, so there may be fewer visits than
    // dates.
    EXPECT_LE(visits, shown.size());
}

}  // namespace
}  // namespace Orvo::Timer
