/*
 * Checks time spans, dates, their time zones and their JSON forms. Times are counted in ticks of
 * 100 nanoseconds, and a date also has a kind that tells how its clock reading is to be converted.
 * The LocalTime tests set the TZ variable of the whole process, so they depend on the fixture to
 * choose a zone and remove it afterwards. The JSON tests show two forms: saves wrap a value in an
 * object and tolerate unreadable text, while designer data uses a plain string and throws.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/Application.h"
#include "engine/json/JsonSerializer.h"
#include "framework/core/time/TimeUnit.h"
#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"

namespace Orvo {
namespace {

using namespace std::chrono;
using namespace DataStructures;
using Seconds = duration<double>;

TEST(TimeSpan, RoundsAFractionToMilliseconds) {
    // Rounding is to the nearest millisecond with halves going away from zero, so 0.4 ms becomes 0
    // and 0.5 ms becomes 1. NaN has no span, and 1e12 seconds would need 1e19 ticks, more than 64
    // bits can hold.
    EXPECT_EQ(ToTimeSpan(Seconds(0.0004)), TimeSpan::zero());
    EXPECT_EQ(ToTimeSpan(Seconds(0.0005)), milliseconds(1));
    EXPECT_EQ(ToTimeSpan(Seconds(-0.0005)), milliseconds(-1));
    EXPECT_THROW(ToTimeSpan(Seconds(std::nan(""))), std::invalid_argument);
    EXPECT_THROW(ToTimeSpan(Seconds(1e12)), std::overflow_error);
}

TEST(TimeSpan, PartsHaveItsSign) {
    TimeParts parts(seconds(-90));
    // Both parts are negative, so that adding -1 minute and -30 seconds gives -90 seconds again.
    EXPECT_EQ(parts.minutes, -1);
    EXPECT_EQ(parts.seconds, -30);
    EXPECT_EQ(TimeParts(hours(26)).days, 1);
}

TEST(DateTime, CountsFromYearOneToTheEndOf9999) {
    DateTime last(year(9999) / 12 / 31, TimeSpan(days(1)) - TimeSpan(1));
    EXPECT_EQ(last.ticks.count(), 3'155'378'975'999'999'999);
    EXPECT_EQ(last.Date(), year(9999) / 12 / 31);
    EXPECT_EQ(DateTime().Date(), year(1) / 1 / 1);
    // Arithmetic past either end stops at the first or last possible date instead of throwing or
    // wrapping.
    EXPECT_EQ(last + TimeSpan(1), last);
    // The smallest span has no positive counterpart in 64 bits, so subtraction can't be done by
    // negating it and adding.
    EXPECT_EQ(last - TimeSpan::min(), last);
    EXPECT_EQ(DateTime() - TimeSpan(1), DateTime());
    EXPECT_EQ(last + TimeSpan::min(), DateTime());
}

TEST(TimeSpan, ReadsBackFromItsText) {
    // Days and the seven-digit fraction appear only when they are not zero. The minimum has a last
    // digit one higher than the maximum, so its digits don't fit a positive span before the sign
    // is applied.
    std::pair<TimeSpan, std::string_view> cases[] = {
        {hours(26) + minutes(3) + seconds(4), "1.02:03:04"},
        {minutes(90), "01:30:00"},
        {milliseconds(1500), "00:00:01.5000000"},
        {seconds(-1), "-00:00:01"},
        {TimeSpan::max(), "10675199.02:48:05.4775807"},
        {TimeSpan::min(), "-10675199.02:48:05.4775808"},
    };
    for (auto [span, text] : cases) {
        EXPECT_EQ(ToText(span), text);
        EXPECT_EQ(ParseTimeSpan(text), span);
    }
    // A lone number counts days, and two parts are hours and minutes.
    EXPECT_EQ(ParseTimeSpan(" 5 "), days(5));
    EXPECT_EQ(ParseTimeSpan("0:10"), minutes(10));
    // Hours and minutes must stay within 23 and 59, a fraction may follow only seconds, and a day
    // count with a dot needs a time after it. 10675199.23:00 is well formed but lies beyond the
    // maximum of 10675199.02:48:05.4775807.
    for (std::string_view bad : {"", "-", "24:00", "1:60", "1:", "00:00:01.", "1:00x", "1:00.5", "10675199.23:00", "99999999999", "1.5"}) {
        EXPECT_EQ(ParseTimeSpan(bad), std::nullopt) << bad;
    }
}

// Sets the time zone to UTC+1, with UTC+2 from the end of March to the end of October.
class LocalTime : public testing::Test {
protected:
    // POSIX zones count the hours to add to reach UTC, which is why UTC+1 is written as -1.
    LocalTime() { SetZone("CET-1CEST,M3.5.0,M10.5.0/3"); }
    ~LocalTime() override { SetZone(nullptr); }
    // Null removes the variable. The call to tzset makes the C library read the changed value.
    static void SetZone(const char* zone) {
        zone ? setenv("TZ", zone, true) : unsetenv("TZ");
        tzset();
    }
};

TEST_F(LocalTime, ConvertsToUtcAndBack) {
    struct Case {
        std::string_view local, utc;
        bool andBack = true;
    } cases[] = {
        {"2024-05-01T12:00", "2024-05-01T10:00"}, {"2024-12-01T12:00", "2024-12-01T11:00"},
        {"2024-03-31T03:00", "2024-03-31T01:00"}, {"2024-03-31T02:30", "2024-03-31T01:30", false},  // skipped when summer time begins
        {"2024-10-27T02:30", "2024-10-27T01:30"},                                                   // occurs twice when summer time ends
        {"2024-10-27T01:59", "2024-10-26T23:59"},
    };
    // A local time without a zone is read with the standard offset if it is skipped or occurs
    // twice. 02:30 on 31 March becomes 01:30 UTC, which is 03:30 in summer time, so it can't be
    // converted back. 02:30 on 27 October also becomes 01:30 UTC, but by then summer time is over
    // and the way back gives 02:30.
    for (const Case& test : cases) {
        // Parse returns an empty optional for bad text, so these texts must all be valid.
        DateTime local = *DateTime::Parse(test.local), utc = *DateTime::Parse(test.utc);
        EXPECT_EQ(local.ToUtc(), utc) << test.local;
        if (test.andBack) EXPECT_EQ(utc.ToLocal(), local) << test.utc;
    }
    EXPECT_EQ(DateTime().ToUtc(), DateTime());  // clamped to the first possible date
}

TEST_F(LocalTime, FollowsTheTimeZoneOfTheDevice) {
    Engine::Application application;
    DateTime utc(May / 1 / 2024, hours(10), DateTimeKind::Utc);
    EXPECT_EQ(utc.ToLocal(), utc + hours(2));
    // Unlike SetZone, this leaves out tzset: the new zone has to be in effect after the next
    // frame, or after Pause(false) below.
    setenv("TZ", "JST-9", true);  // the player has landed in Japan
    application.Frame(0.1);
    EXPECT_EQ(utc.ToLocal(), utc + hours(9));
    setenv("TZ", "EST5", true);
    Engine::Application::Pause(false);  // notifies components that use the new local time
    EXPECT_EQ(utc.ToLocal(), utc - hours(5));
}

TEST_F(LocalTime, ParsedDatesKeepTheirKind) {
    DateTime ten(May / 1 / 2024, hours(10));
    std::pair<DateTimeKind, std::string_view> cases[] = {
        {DateTimeKind::Utc, "2024-05-01T10:00:00.0000000Z"},
        {DateTimeKind::Unspecified, "2024-05-01T10:00:00.0000000"},
        {DateTimeKind::Local, "2024-05-01T10:00:00.0000000+02:00"},
    };
    for (auto [kind, text] : cases) {
        EXPECT_EQ(DateTime(ten.ticks, kind).ToText(), text);
        EXPECT_EQ(DateTime::Parse(text), ten);
        // Equality of dates ignores the kind, as the line above shows by matching all three kinds
        // with the same value, so the kind needs its own check.
        EXPECT_EQ(DateTime::Parse(text)->kind, kind);
    }
    // A date with an offset becomes local: 10:00 at -05:30 is 15:30 UTC, which is 17:30 at UTC+2.
    EXPECT_EQ(DateTime::Parse("2024-05-01T10:00:00-05:30"), ten + hours(7) + minutes(30));
    EXPECT_EQ(DateTime::Parse("05/01/2024 10:00:00"), ten);
    EXPECT_EQ(DateTime::Parse("2024-05-01"), DateTimeExtensions::OnMidnight(ten));
    // Digits beyond the seventh are cut off; rounding would give 1234568 ticks.
    EXPECT_EQ(DateTime::Parse("2024-05-01T10:00:00.123456789Z"), ten + TimeSpan(1234567));
    for (std::string_view bad : {"", "soon", "2023-02-29", "0000-01-01", "2024-05-01T", "2024-05-01T25:00", "2024-05-01T10:00:00Zulu"}) {
        EXPECT_EQ(DateTime::Parse(bad), std::nullopt) << bad;
    }
}

TEST_F(LocalTime, UnspecifiedDateIsAssumedToBeInTheOtherTimeZone) {
    // The date has no kind, so UTC() takes it as local and subtracts two hours, while Local()
    // takes it as UTC and adds two.
    UDateTime ten = DateTime(May / 1 / 2024, hours(10));
    EXPECT_EQ(ten.UTC(), DateTime(May / 1 / 2024, hours(8)));
    EXPECT_EQ(ten.Local(), DateTime(May / 1 / 2024, hours(12)));
    // The converted value still equals ten, so its clock reading stays at 10:00. Wrapped in a
    // UDateTime it differs, so that comparison takes more than the clock reading into account.
    EXPECT_EQ(DateTimeExtensions::ConvertToUtc(ten), ten);
    EXPECT_NE(UDateTime(DateTimeExtensions::ConvertToUtc(ten)), ten);
}

TEST(UDateTime, IsSavedWithItsKind) {
    Engine::JsonSerializer saves;
    EXPECT_EQ(saves.Write(UDateTime()), R"({"_dateTime":"1970-01-01T00:00:00Z"})");
    UDateTime exact = DateTime(May / 1 / 2024, milliseconds(50));
    EXPECT_EQ(saves.Write(exact), R"({"_dateTime":"2024-05-01T00:00:00.05"})");
    EXPECT_EQ(saves.Read<UDateTime>(saves.Write(exact)), exact);
    // Unreadable saves give the first day of year 1 without an exception, not the 1970 date that a
    // default UDateTime is written with.
    for (auto unreadable : {"{}", R"({"_dateTime":null})", R"({"_dateTime":"soon"})"}) EXPECT_EQ(saves.Read<UDateTime>(unreadable), DateTime());
}

TEST(UTimeSpan, IsSavedAsText) {
    Engine::JsonSerializer saves;
    EXPECT_EQ(saves.Write(UTimeSpan(milliseconds(1500))), R"({"TimeSpan":"00:00:01.5000000"})");
    // Both names are accepted on reading, though only TimeSpan is written. A null under one name
    // must not erase the value under the other, and unreadable text gives zero.
    std::pair<std::string_view, TimeSpan> cases[] = {
        {R"({"TimeSpan":"5"})", days(5)},
        {R"({"_timeSpan":"00:10:00"})", minutes(10)},
        {R"({"TimeSpan":"00:10:00","_timeSpan":null})", minutes(10)},
        {R"({"TimeSpan":null})", {}},
        {R"({"TimeSpan":"soon"})", {}},
    };
    for (auto [json, span] : cases) EXPECT_EQ(saves.Read<UTimeSpan>(json), span) << json;
    EXPECT_TRUE(saves.Read<UTimeSpanRange>("{}").IsInRange({}));
}

TEST(UTimeSpan, IsAPlainStringInDesignerData) {
    Engine::JsonSerializer designers({.form = Engine::DataForm::Fields});
    auto range = designers.Read<UTimeSpanRange>(R"({"start":"00:10:00","end":"1.00:00:00"})");
    EXPECT_EQ(range.Duration(), hours(24) - minutes(10));
    EXPECT_EQ(designers.Write(range), R"({"start":"00:10:00","end":"1.00:00:00"})");
    EXPECT_EQ(designers.Read<UDateTime>("\"2024-05-01\""), DateTime(May / 1 / 2024));
    // The same text that a save would quietly replace is an error in designer data.
    EXPECT_THROW(designers.Read<UDateTime>("\"soon\""), Engine::JsonError);
}

TEST(TimeUnit, ReadsAndChangesOneUnit) {
    namespace Units = TimeUnitExtensions;
    // The span is 1.02:03:04.5. The "highest" functions fold larger units into the chosen one,
    // giving 26 hours, and the "lowest" ones fold in smaller units: 3 + 4.5 / 60 = 3.075 minutes.
    // The setters replace the same parts, so setting the highest hours to 5 removes the day, while
    // setting the seconds alone keeps the half second.
    TimeSpan span = hours(26) + minutes(3) + milliseconds(4500);
    EXPECT_EQ(Units::GetUnitValue(span, TimeUnit::Hours), 2);
    EXPECT_EQ(Units::GetHighestUnitValue(span, TimeUnit::Hours), 26);
    EXPECT_EQ(Units::GetLowestUnitValue(span, TimeUnit::Minutes), 3.075);
    EXPECT_EQ(Units::GetLowestUnitValue(span, TimeUnit::Milliseconds), 500);
    EXPECT_EQ(ToText(Units::SnapToUnit(span, TimeUnit::Minutes)), "1.02:03:00");
    EXPECT_EQ(ToText(Units::WithHighestUnitValue(span, TimeUnit::Hours, 5)), "05:03:04.5000000");
    EXPECT_EQ(ToText(Units::WithLowestUnitValue(span, TimeUnit::Minutes, 1.5)), "1.02:01:30");
    EXPECT_EQ(ToText(Units::WithUnitValue(span, TimeUnit::Seconds, 10)), "1.02:03:10.5000000");
    EXPECT_EQ(Units::WithUnitValue(span, TimeUnit::None, 10), span);
    EXPECT_EQ(Units::FromSingleUnitValue(TimeUnit::Seconds, 0.0005), milliseconds(1));
    EXPECT_EQ(Units::ToShortString(TimeUnit::Days), "D");
    EXPECT_THROW(Units::SnapToUnit(span, TimeUnit(6)), std::out_of_range);
    // None is accepted by WithUnitValue, which then changes nothing, but there is no value to
    // return for it here.
    EXPECT_THROW(Units::GetSingleUnitValue(span, TimeUnit::None), std::out_of_range);
}

}  // namespace
}  // namespace Orvo
