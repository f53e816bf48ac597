#include <random>

#include "liveops/tests/SeasonsTest.h"

namespace Orvo::Seasonality {
namespace {

using namespace std::literals;
using std::chrono::days;
using std::chrono::sys_days;

// A repeating season. Calculates how much of its currency the player should have, and how much the game should have paid for the remaining currency
// of ended runs.
class Season {
public:
    using Moment = Engine::Time::WallTime;
    Season(std::string name, int duration, int pause, int overtime) : name(std::move(name)), duration(duration), pause(pause), overtime(overtime) {}

    void Update(Moment now) {
        for (int run : std::set(_open)) {
            if (now >= EndOf(run)) End(run);
        }
        int run = static_cast<int>((now - First) / days(duration + pause));
        if (isClosed || now < First || now >= EndOf(run) || !_started.insert(run).second) return;
        _open.insert(run);
        money += 5;
    }
    bool IsOn() const { return !_open.empty(); }

    static constexpr Moment First = sys_days(std::chrono::January / 1 / 2026);
    std::string name;
    int duration, pause, overtime;  // in days
    int money = 0;
    int paid = 0;
    bool isClosed = false;

private:
    Moment EndOf(int run) const { return First + days(run * (duration + pause) + duration); }
    void End(int run) {
        if (run == *_open.rbegin()) paid += money * 3, money = 0;
        _open.erase(run);
    }

    std::set<int> _started, _open;
};

class SeasonYear : public SeasonsTest, public testing::WithParamInterface<int> {
protected:
    SeasonYear() {
        std::string currencies = R"("data/coins", "data/gems")";
        for (const Season& season : calendar) {
            for (std::string kind : {"Money", "Pay"}) {
                Write("data/" + season.name + kind, fmt::format(R"({{"$type": "CurrencyDefinitionInt", "uniqueID": "{}{}"}})", season.name, kind));
                currencies += fmt::format(R"(, "data/{}{}")", season.name, kind);
            }
            WriteSeason(
                season.name,
                fmt::format(
                    R"({{"$type": "PeriodicSeasonPreset", "id": "{}", "start": "2026-01-01T00:00:00Z", "duration": "{}.00:00:00", "cooldown": "{}.00:00:00"}})",
                    season.name, season.duration, season.pause),
                fmt::format(R"({{"$type": "Diary", "id": "data/diary"}},
                            {{"$type": "CurrencyRegenOnSeasonStartModule", "currency": "data/{0}Money", "amount": {{"isToggled": true, "field": 5}}}},
                            {{"$type": "ResetCurrencyOnSeasonEndModule", "id": "data/{0}ID", "compensationAvailableDuration": "{1}.00:00:00",
                              "currencies": [{{"currency": "data/{0}Money", "compensateOnReset": true,
                                "compensation": {{"records": [{{"preset": {{"$type": "CurrencyRewardPreset", "currency": "data/{0}Pay", "amount": 3}}}}]}}}}]}})",
                            season.name, season.overtime));
            Write("data/" + season.name + "ID", fmt::format(R"({{"$type": "SeasonModuleID", "uniqueID": "{}ID"}})", season.name));
        }
        Write("data/all", R"({"$type": "CurrencyDefinitionsTranslator", "definitions": [)" + currencies + "]}");
        Write("data/moduleIDs",
              R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/diary", "data/fairID", "data/raceID", "data/marketID"]})");
    }
    static Currencies::CurrencyPocket& Pocket(const Season& season, const std::string& kind) {
        return *Money().GetCurrencyPocket(Engine::Assets::Load<Currencies::ABaseCurrencyDefinition>("data/" + season.name + kind));
    }
    void Check(bool isNewSession) {
        for (Season& season : calendar) {
            // A clock that was set back is only noticed at the next start of the game.
            if (isNewSession || wallClock >= latest) season.Update(wallClock);
            ASSERT_EQ(Pocket(season, "Money").Value(), season.money) << season.name;
            ASSERT_EQ(Pocket(season, "Pay").Value(), season.paid) << season.name;
        }
        std::istringstream notes(News());
        for (std::string run, what; notes >> run >> what;) {
            if (what == "start,") EXPECT_TRUE(starts.insert(run).second) << run;
        }
    }

    // The first season has a pause between its runs. The second one has no pause, so that its runs overlap. The third one has no overtime.
    std::vector<Season> calendar{Season("fair", 25, 3, 3), Season("race", 7, 0, 2), Season("market", 10, 2, 0)};
    std::set<std::string> starts;
    Engine::Time::WallTime latest;
};

// Each run compensates its own remaining currency exactly once, however the player changes the clock, and however an operator closes and opens the
// season. The next run begins without any of it.
TEST_P(SeasonYear, CompensatesTheCurrencyOfEachRunOnce) {
    std::mt19937 random(GetParam());
    auto chance = [&](int percent) { return static_cast<int>(random() % 100) < percent; };
    auto hours = [&](int from, int to) { return std::chrono::hours(from + random() % (to - from)) + 1min; };
    wallClock += 1min;
    Restart();
    Check(true);
    auto end = wallClock + days(365);
    for (latest = wallClock; wallClock < end && !HasFatalFailure();) {
        bool isNewSession = chance(20);
        if (chance(8)) wallClock -= hours(1, 24 * 20);                                      // the player sets the clock back
        else if (chance(10)) wallClock = std::max(latest, wallClock) + hours(24, 24 * 70);  // the player is away for 1 to 70 days
        else wallClock = std::max(latest, wallClock) + hours(1, 40);
        latest = std::max(latest, wallClock);
        SCOPED_TRACE(fmt::format("on day {} of {}", (wallClock - Season::First) / days(1), isNewSession ? "another session" : "the same session"));
        if (isNewSession) {
            for (Season& season : calendar) {
                if (chance(season.isClosed ? 40 : 15)) SetOpen(season.name, std::exchange(season.isClosed, !season.isClosed));
            }
            Restart();
        } else {
            Later(0s);
            if (wallClock >= latest) seasons->RefreshSeasons(false);  // notices the end of closed seasons
        }
        Later(0s);
        Check(isNewSession);
        for (Season& season : calendar) {
            if (!season.IsOn() || chance(50)) continue;
            int change = chance(70) ? static_cast<int>(random() % 30) : -std::min<int>(season.money, random() % 30);
            Pocket(season, "Money").Add(change, DirtyFlag::OnEndOfFrame);
            season.money += change;
        }
        Frame();
    }
    EXPECT_GT(starts.size(), 15u);
}
INSTANTIATE_TEST_SUITE_P(Players, SeasonYear, testing::Range(1, 5));

}  // namespace
}  // namespace Orvo::Seasonality
