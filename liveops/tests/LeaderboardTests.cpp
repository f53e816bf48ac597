/*
 * Tests how leaderboards collect scores, rank the player and pay one reward for each finished
 * cycle, also if the game is closed, offline or killed in between. The fixtures write JSON assets
 * and restart the game, so a changed asset counts only after the next Restart. LeaderboardTest
 * ranks the player against generated ones in seasons that follow the clock, OnlineBoard uses a
 * simulated server whose cycles the test ends, and PlayersOfAServer uses the backend with weekly
 * boards. Most tests bring down enemies, let a cycle end and then check the rank, the claim and
 * the balance. A call of Frame before Restart lets the game save its changes.
 */
#include <cmath>

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/saving/tests/KilledGame.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "liveops/leaderboards/LeaderboardViews.h"
#include "liveops/leaderboards/LeaderboardsManager.h"
#include "liveops/tests/SeasonsTest.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/backend/DeviceBackend.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"

namespace Entities::Leaderboards {
namespace {

using Orvo::Core::AGame;
using Orvo::EngineGameServices::DeviceBackend;
using std::chrono::days;

// A server whose cycles end when the test says so, and whose answers may be lost. The player is the best of ten.
class Server : public ALeaderboardProvider {
public:
    static void Describe(Engine::TypeBuilder<Server>&) {}
    // Each restarted game creates its own provider, so the static reference has to follow the
    // newest one. EndCycle and the tests dispatch Changed through it.
    void Initialize(const std::string&) override { running = this; }
    void PopulateDependencies(Orvo::Loader::ServiceTypes&) const override {}
    // Names only the current cycle, with its number as the version. An empty answer stands for a
    // failed request, either because the server can't be reached or because only this answer is
    // lost.
    Answer<std::vector<LeaderboardVersion>> GetVersions(int) override {
        co_return isReachable && !losesCycles ? std::optional(std::vector{LeaderboardVersion{std::to_string(cycle), {}, std::nullopt}})
                                              : std::nullopt;
    }
    // An empty version asks for the current cycle. Scores of older cycles stay available, which
    // the game needs to find out the final rank of an ended cycle.
    Answer<LeaderboardEntry> GetPlayerScore(std::string version) override {
        if (!isReachable) co_return std::nullopt;
        co_return Entry(version.empty() ? cycle : std::stoi(version));
    }
    // Attempts are counted before the checks, so failed ones count too. A score for any cycle but
    // the current one is refused, and a lower score never replaces a higher one. With losesAnswers
    // the score is stored although the caller sees a failure.
    Answer<LeaderboardEntry> TrySetScoreForPlayer(double score, LeaderboardMetadata, std::string version) override {
        ++sent;
        if (!isReachable || version != std::to_string(cycle)) co_return std::nullopt;
        scores[cycle] = std::max(scores[cycle], score);
        co_return losesAnswers ? std::nullopt : std::optional(Entry(cycle));
    }
    // This server provides no rows of other players, so the tests that use it check scores,
    // rewards and the badge instead of the list.
    Answer<LeaderboardEntries> GetTopScores(int, int, std::string) override { co_return std::nullopt; }
    Answer<LeaderboardEntries> GetScoresAroundPlayer(int, std::string) override { co_return std::nullopt; }
    Answer<int> GetEntryCount(std::string) override { co_return isReachable ? std::optional(10) : std::nullopt; }
    // Ends the cycle and tells the game about it. Tests that only increment the cycle leave the
    // game unaware of the change until it asks again.
    static void EndCycle() {
        ++cycle;
        running->Changed.Dispatch();
    }

    // These are static so that they outlive the provider when the game restarts, as a real server
    // would. They also outlive a test, which is why OnlineBoard resets them.
    static inline int cycle = 1, place = 0, sent = 0;
    static inline std::map<int, double> scores;
    static inline bool isReachable = true, losesAnswers = false, losesCycles = false;
    static inline Engine::Ref<Server> running;

private:
    // Without a score the rank index is -1, which means unranked. A cycle without an entry in the
    // map reads as 0 points.
    static LeaderboardEntry Entry(int of) {
        LeaderboardEntry entry;
        entry.Score = scores[of];
        entry.RankIndex = entry.Score > 0 ? place : -1;
        return entry;
    }
};
const Engine::Described<Server> described;

// Seasons of three days with a day of overtime. Two generated players have about 20 and 50 points. The first rank gives 100 coins, the others 10.
class LeaderboardTest : public Orvo::Seasonality::SeasonsTest {
protected:
    // WriteBoard must come last, because it restarts the game, and the game needs all the other
    // assets by then.
    LeaderboardTest() {
        Write("data/ranks", R"({"$type": "SeasonModuleID", "uniqueID": "ranks"})");
        Write("data/overtime", R"({"$type": "SeasonModuleID", "uniqueID": "overtime"})");
        Write("data/moduleIDs", R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/ranks", "data/overtime"]})");
        Write("data/newsSave", R"({"$type": "NewsDataVariable", "saveID": "news", "dataContainerDefinition": "data/progress"})");
        Write("data/letter", R"({"$type": "WindowDefinition", "ID": "letter"})");
        Write("data/news", R"({"$type": "NewsConfig", "window": "data/letter"})");
        Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
        Write("data/ranksSave", R"({"$type": "OnlineLeaderboardsDataVariable", "saveID": "ranks", "dataContainerDefinition": "data/progress"})");
        WriteServices(R"("data/board")");
        // A season starts every four days: three days of play and one of cooldown. From January 1
        // the seasons therefore start on January 1, 5 and 9, and many tests advance the clock by
        // three days to end a season or by four to reach the next one.
        WriteSeason(
            "fair",
            R"({"$type": "PeriodicSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "3.00:00:00", "cooldown": "1.00:00:00",
                                "overtimeBuffer": "1.00:00:00"})",
            R"({"$type": "LocalLeaderboardModule", "id": "data/ranks", "names": ["Ada", "Bo", "Cid"], "scores": [20, 50]},
                       {"$type": "ResetCurrencyOnSeasonEndModule", "id": "data/overtime", "compensationAvailableDuration": "1.00:00:00"})");
        WriteBoard(R"({"$type": "SeasonalityLocalLeaderboardProvider", "module": "data/ranks"})");
    }
    // Takes the boards as the inside of a JSON array, including the quotes, such as "data/a",
    // "data/b". It replaces the whole template but doesn't restart the game, so the caller has to
    // do that.
    void WriteServices(const std::string& boards) {
        Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, "ControlExpressionsManager",
            {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"}, {"$type": "SeasonalityManager", "data": "data/seasonsSave"},
            {"$type": "LeaderboardsManager", "data": "data/ranksSave", "leaderboards": [)" +
                                       boards + "]}]}");
    }
    // Takes the provider as a JSON object. Rank 1 gets 100 coins and ranks 2 and 3 get 10, so the
    // balance tells which rank was paid. The braces are doubled where the text passes through
    // fmt::format, and single where it is only joined.
    void WriteBoard(const std::string& provider) {
        auto coins = [](int amount) {
            return fmt::format(R"({{"records": [{{"preset": {{"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": {}}}}}]}})",
                               amount);
        };
        Write("data/rankRewards", fmt::format(R"({{"$type": "LeaderboardRewardTable", "ranks": [{{"from": 1, "to": 1, "reward": {}}},
            {{"from": 2, "to": 3, "reward": {}}}]}})",
                                              coins(100), coins(10)));
        Write("data/board", R"({"$type": "LeaderboardDefinition", "uniqueID": "board", "badge": "data/badge", "rewards": "data/rankRewards",
            "updaters": [{"$type": "EnemiesDefeatedUpdater"}], "provider": )" +
                                provider + "}");
        Restart();
    }
    static LeaderboardInstance& Board() { return Engine::Assets::Load<LeaderboardDefinition>("data/board")->Board(); }
    // Tries to claim the reward of the last finished cycle. It returns false if there is none, if
    // its rank isn't known yet or if it was claimed before, so tests call it twice to detect
    // double payments.
    static bool Claim() { return Board().Past().TryClaimReward(Board().Past().TryResolveLastReward(), nullptr); }
    // The entries are those of the last load, so they are loaded anew before they are read.
    // Loading also marks a new cycle as seen, which some tests rely on.
    static LeaderboardEntries Entries() {
        Board().Load();
        return Board().LoadedEntries();
    }
    static int Rank() {
        Board().Load();
        return Board().PlayerEntry().Rank();
    }
    static bool IsBadgeLit() {
        return Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationEnabled();
    }
    // Ends a run with the given number of kills, which the updater of the board turns into points,
    // one for each enemy. The run needs no level, because only its kills matter here.
    static void BringDown(int enemies) {
        Level::RunEndedEvent event;
        event.Run = std::make_shared<Level::RunInstance>(nullptr);
        auto& enemy = Engine::DataSheet::Create<Level::EnemyDefinition>("enemy");
        for (int i = 0; i < enemies; ++i) event.Run->RegisterKill(enemy);
        AGame::GlobalEventAggregator().Trigger(event);
    }
};

TEST_F(LeaderboardTest, MarksANewCycleAsUnseenOnlyIfItIsAnnounced) {
    auto hasSeen = [] { return AGame::Service<LeaderboardsManager>()->HasSeenNewWeek(); };
    // The first pass announces the new cycle, so it is unseen after four days. The second pass
    // first loads the entries to mark it as seen, and then a cycle that isn't announced must leave
    // it so.
    for (bool isAnnounced : {true, false}) {
        Entries();
        EXPECT_TRUE(hasSeen());
        Engine::Json board = Engine::Content::Read("data/board");
        board["announcesNewCycle"] = isAnnounced;
        Write("data/board", board.dump());
        // Lets the game save that the cycle was seen before the restart reads the data again.
        Frame();
        wallClock += days(4);
        Restart();
        EXPECT_EQ(hasSeen(), !isAnnounced);
    }
}

TEST_F(LeaderboardTest, GrantsTheRewardForTheFinalRankOnce) {
    EXPECT_EQ(Rank(), 0) << "The player has no score yet";
    wallClock -= std::chrono::minutes(1);  // the clock was a bit ahead when the season began, and is corrected
    // These points are earned a minute before the recorded start of the season and must still
    // count: 15 + 15 gives the 30 checked below.
    BringDown(15);
    wallClock += std::chrono::minutes(1);
    BringDown(15);
    // A score that isn't a number must be ignored. Comparisons with it are false, so it could
    // otherwise slip through a check for a higher score.
    Board().AddScore(std::nan(""));
    EXPECT_EQ(Board().Score(), 30);
    // 30 points lie between the generated players with about 50 and 20.
    EXPECT_EQ(Rank(), 2);
    LeaderboardEntries before = Entries();
    Frame();
    Restart();
    EXPECT_EQ(Entries().front().PlayerName, before.front().PlayerName) << "The other players stay the same";
    EXPECT_EQ(Entries().front().Score, before.front().Score);
    // The season still runs, so its rank isn't final and there is nothing to claim.
    EXPECT_FALSE(Claim());

    Later(days(3));
    EXPECT_TRUE(IsBadgeLit());
    BringDown(1000);
    EXPECT_EQ(Rank(), 2) << "The ended season is still shown, without new scores";
    // Tries to claim again while the first claim is paying out. The reward must already be marked
    // as claimed when the currency changes, or this nested call would pay it twice.
    struct Greedy : Engine::Tracked {
        void OnChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { EXPECT_FALSE(Claim()); }
    } greedy;
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener({&greedy, &Greedy::OnChange});
    EXPECT_TRUE(Claim());
    EXPECT_FALSE(IsBadgeLit());
    // The claim has to survive a restart too, so it is saved before the game starts again.
    Frame();
    Restart();
    EXPECT_FALSE(Claim());
    EXPECT_EQ(Balance(coins), 10);

    // The clock returns to a time within the season that was already paid. Even 1000 more points
    // and a second end of that season must not bring another reward.
    wallClock -= days(2);
    Restart();
    BringDown(1000);
    Later(days(2));
    EXPECT_FALSE(Claim()) << "Setting the clock back must not grant a second reward";
}

TEST_F(LeaderboardTest, PaysForTheFinalRankIfTheSeasonWasClosed) {
    for (bool opensAgain : {true, false}) {
        SCOPED_TRACE(opensAgain);
        // The old game ends before its saved data is deleted. Each pass then begins as a new
        // player on the first day of the season.
        application.reset();
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        wallClock = std::chrono::sys_days(std::chrono::January / 1 / 2026);
        SetOpen("fair", true);
        Restart();
        BringDown(30);
        Frame();
        SetOpen("fair", false);
        // One of the three days has passed, so the season would still run if it were open. Closing
        // it doesn't yet make the rank final.
        wallClock += days(1);
        Restart();
        EXPECT_FALSE(Claim()) << "The season may open again";
        SetOpen("fair", opensAgain);
        Frame();
        Restart();
        // With the 30 points from before, the player reaches 100 and passes the best generated
        // player with about 50. The reward is then 100 coins. If the season stays closed, 30
        // points give rank 2 and 10 coins.
        if (opensAgain) BringDown(70);
        Frame();
        // Together with the day above this makes three days, the full duration of the season. Only
        // now is the rank final, whether the season is open or not.
        wallClock += days(2);
        Restart();
        EXPECT_TRUE(Claim());
        EXPECT_FALSE(Claim());
        EXPECT_EQ(Balance(coins), opensAgain ? 100 : 10);
    }
}

// A player whose clock is ahead starts the next season, which an operator then closes.
TEST_F(LeaderboardTest, CountsNoScoresForAClosedSeasonThatHasNotBegun) {
    Engine::Json next = Engine::Content::Read("data/fair");
    // The copy needs its own ID for the season and for its preset, so that it can be closed
    // without closing the first one.
    next["uniqueID"] = next["presets"][0]["id"] = "next";
    next["presets"][0]["start"] = "2026-01-05T00:00:00Z";
    Write("data/next", next.dump());
    Write("data/seasons", R"({"$type": "SeasonDefinitionTranslator", "definitions": ["data/next", "data/fair"]})");
    application.reset();
    std::filesystem::remove_all(Engine::Paths::PersistentData());
    // Four days after January 1 is the start of the copied season, so the game begins it here and
    // saves it.
    wallClock += days(4);
    Restart();
    Frame();
    SetOpen("next", false);
    wallClock -= days(4);
    Restart();
    // With the clock set back, the closed season lies in the future. The points must go to the
    // season that runs now, because otherwise there would be nothing to claim three days later.
    BringDown(30);
    Later(days(3));
    EXPECT_TRUE(Claim());
}

TEST_F(LeaderboardTest, SendsAnUnclaimedRewardByLetterWhenTheNextSeasonEnds) {
    BringDown(100);
    Frame();
    wallClock += days(4);  // four days pass while the game is closed
    Restart();
    // 100 points beat both generated players, so the past season ended with rank 1. The new season
    // starts with no points.
    EXPECT_EQ(Board().Past().LastRankedLeaderboardRank(), 1);
    EXPECT_EQ(Board().Score(), 0);
    BringDown(1);
    // Points of the running season must not change the result of the past one, whose reward is
    // still unclaimed.
    EXPECT_EQ(Board().Past().LastRankedLeaderboardRank(), 1);
    Later(days(3));
    // One point is less than about 20 and 50, so the second season ends with rank 3. Its reward
    // takes the place of the unclaimed one, which moves into a letter.
    EXPECT_EQ(Board().Past().LastRankedLeaderboardRank(), 3);
    const auto& letters = AGame::Service<Orvo::News::NewsManager>()->NewsInstances();
    ASSERT_EQ(letters.size(), 1);
    auto reward = letters.front()->TryGetComponent<Orvo::News::RewardInstanceNewsComponent>()->Reward();
    // The letter holds the 100 coins for rank 1 of the first season, not the 10 of the second.
    EXPECT_EQ(Engine::As<Orvo::Rewards::ACurrencyRewardInstance>(reward.get())->CurrencyAmount().Value(), 100);

    // By now the third season is over as well. A season without a score leaves the result and the
    // reward of the second one in place.
    Later(days(4));
    EXPECT_EQ(Board().Past().LastRankedLeaderboardRank(), 3) << "The player had no score in this season";
    EXPECT_TRUE(Claim());
    // Only the reward for rank 3 has been claimed. The 100 coins are still in the letter.
    EXPECT_EQ(Balance(coins), 10);
}

// A window shows the reward of the last cycle while the next cycle ends. Then the first reward is sent by letter, and the window must show the next
// one.
TEST_F(LeaderboardTest, ShowsTheNextRewardIfACycleEndsWhileTheClaimWindowIsOpen) {
    Write("templates/windows", R"({"name": "Windows", "components": ["RectTransform", "Canvas",
        {"$type": "WindowManager", "topUI": "#Windows", "mainUI": "#Windows", "bottomUI": "#Windows"}]})");
    Write("templates/end",
          R"({"name": "End", "components": ["RectTransform", {"$type": "LeaderboardRewardClaimWindowController", "claimButton": "#End/Take"}],
        "children": [{"name": "Take", "components": ["RectTransform", "Button"]}]})");
    Write("data/end", R"({"$type": "WindowDefinition", "ID": "end", "templateObjectReference": "templates/end"})");
    BringDown(100);
    Frame();
    wallClock += days(4);
    Restart();
    // The window manager must be loaded before a window can be opened, and this fixture has none
    // in its service template.
    Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/windows")).GetComponent<Orvo::View::WindowManager>()->Load({});
    Frame();
    // A point in the second season is needed for a rank, because a season without a score would
    // not replace the reward that the window shows.
    BringDown(1);
    auto* window = Engine::Assets::Load<Orvo::View::WindowDefinition>("data/end")->OpenWindow(&Board().Definition());
    ASSERT_TRUE(window);
    // Runs a few short frames so that the window can react, first to being opened and then to the
    // end of the season.
    auto wait = [&] {
        for (int i = 0; i < 5; ++i) Frame(0.02);
    };
    wait();
    Later(days(3));
    wait();
    window->GetWindowController()->GetObject().FindChild("Take")->GetComponent<Engine::Button>()->Click();
    // If the window kept the old reward, the balance would show 100 here or the click would pay
    // nothing. The letter checked below holds that first reward.
    EXPECT_EQ(Balance(coins), 10) << "for the third rank in the second cycle";
    EXPECT_EQ(AGame::Service<Orvo::News::NewsManager>()->NewsInstances().size(), 1u);
}

TEST_F(LeaderboardTest, RanksTheNextSeasonAfterASeasonWasRemoved) {
    BringDown(100);
    Frame();
    // The new definition keeps the ID of the season but renames its preset, so its seasons are
    // called feast instead of fair. The saved 100 points belong to a season that no longer exists.
    Write(
        "data/fair",
        R"({"$type": "SeasonDefinition", "uniqueID": "fair", "modules": [{"$type": "LocalLeaderboardModule", "id": "data/ranks", "names": ["Ada"], "scores": [20]}],
        "presets": [{"$type": "PeriodicSeasonPreset", "id": "feast", "start": "2026-01-01T00:00:00Z", "duration": "3.00:00:00"}]})");
    // The filter removes both the season that was played and the one after it. The empty list of
    // states puts no condition on the state in which they are removed.
    Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, "ControlExpressionsManager",
        {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"},
        {"$type": "SeasonalityManager", "data": "data/seasonsSave",
         "removalFilters": [{"$type": "SeasonIDRemovalFilter", "requiredStates": [],
            "ids": [{"$type": "IndexedSeasonIdentifier", "id": "fair", "index": 0}, {"$type": "IndexedSeasonIdentifier", "id": "fair", "index": 1}]}]},
        {"$type": "LeaderboardsManager", "data": "data/ranksSave", "leaderboards": ["data/board"]}]})");
    Restart();
    ASSERT_EQ(seasons->Seasons().front()->IDText(), "feast:0");
    // This preset has no cooldown, so the next season begins directly after three days. Only one
    // player with about 20 points is left, and 30 points give rank 1.
    Later(days(3));
    BringDown(30);
    EXPECT_EQ(Rank(), 1) << "in the next season";
}

// The list may ask for a row that no longer exists, because the player scrolls it while the rows of the new week are being loaded.
TEST_F(LeaderboardTest, IgnoresARequestForARowThatNoLongerExists) {
    Write("templates/view", R"({"components": ["RectTransform", "LeaderboardDisplay", "LeaderboardParticipantView"]})");
    // One object serves as both the list and the row, because the request must return before it
    // uses the row for anything.
    auto& view = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/view"));
    auto& display = *view.GetComponent<LeaderboardDisplay>();
    display.SetDefinition(&Board().Definition());
    ASSERT_EQ(display.RowCount(), 0);
    display.ShowRow(3, view);
}

TEST_F(LeaderboardTest, IgnoresScoresBelowTheMinimum) {
    // This board has no updaters, so the scores come only from the direct calls below.
    Write("data/board", R"({"$type": "LeaderboardDefinition", "uniqueID": "board", "minScoreToEnlist": 50,
        "provider": {"$type": "SeasonalityLocalLeaderboardProvider", "module": "data/ranks"}})");
    Restart();
    // AddScore takes a total and keeps the best one instead of summing: 70 after 50 gives 70, not
    // 120. The minimum itself is accepted, and 49 is rejected both before and after a valid score.
    for (auto [score, kept] : {std::pair(49, 0), {50, 50}, {70, 70}, {49, 70}}) {
        Board().AddScore(score);
        EXPECT_EQ(Board().Score(), kept) << score;
    }
    EXPECT_EQ(Rank(), 1);
}

TEST_F(LeaderboardTest, BoardWithoutAProviderDoesNotAffectOtherBoards) {
    Write("data/broken", R"({"$type": "LeaderboardDefinition", "uniqueID": "broken"})");
    // The broken board comes first in the list, so an error while it is set up or receives a run
    // would keep the second board from working.
    WriteServices(R"("data/broken", "data/board")");
    Restart();
    BringDown(30);
    EXPECT_EQ(Rank(), 2);
    auto& broken = Engine::Assets::Load<LeaderboardDefinition>("data/broken")->Board();
    // Loading a board without a provider must have no effect instead of failing.
    broken.Load();
    EXPECT_FALSE(broken.IsLocal());
}

// A leaderboard whose scores are stored on a simulated server.
class OnlineBoard : public LeaderboardTest {
protected:
    OnlineBoard() {
        // The base class has already started a game with a local board. The state of the server
        // has to be reset before WriteBoard, because the restarted game queries it at once.
        Server::cycle = 1;
        Server::place = Server::sent = 0;
        Server::scores.clear();
        Server::isReachable = true;
        Server::losesAnswers = Server::losesCycles = false;
        WriteBoard(R"({"$type": "Server"})");
    }
};

TEST_F(OnlineBoard, GrantsARankRewardOnceIfAnswersAreLost) {
    Server::losesAnswers = true;
    BringDown(5);
    // The server has stored the 5 points but the game doesn't know that. It must still remember
    // that it took part in this cycle.
    Frame();
    // The cycle ends while the game is closed, so no event is dispatched.
    ++Server::cycle;
    Server::isReachable = false;
    Restart();
    EXPECT_FALSE(Board().Past().IsRewardClaimable()) << "The final rank isn't known without a connection";
    // With the connection restored, the game can ask for the rank in the old cycle. The place is
    // 0, which is rank 1 and gives 100 coins.
    Server::isReachable = true;
    Server::running->Changed.Dispatch();
    EXPECT_TRUE(Claim());
    Frame();
    Restart();
    EXPECT_FALSE(Claim());
    EXPECT_EQ(Balance(coins), 100);

    Server::losesAnswers = false;
    BringDown(5);
    // In seasons that follow the clock this would end many cycles. Here only the server decides,
    // so nothing becomes claimable.
    wallClock += days(1000);
    Restart();
    EXPECT_FALSE(Board().Past().IsRewardClaimable()) << "The clock of the device ends no cycle";
    Server::EndCycle();
    EXPECT_TRUE(Claim());
    Server::EndCycle();
    EXPECT_FALSE(Claim()) << "The player had no score in this cycle";
}

TEST_F(OnlineBoard, AddsAnOfflineScoreToTheScoreOnTheServer) {
    BringDown(50);
    Frame();
    Server::isReachable = false;
    Restart();
    BringDown(2);
    EXPECT_EQ(Board().Score(), 52);
    // The server keeps the higher score, so sending only the 2 new points would have no effect.
    // The game has to send the total of 50 + 2.
    EXPECT_EQ(Server::scores[1], 50);
    Server::isReachable = true;
    Server::running->Changed.Dispatch();
    EXPECT_EQ(Server::scores[1], 52);
}

TEST_F(OnlineBoard, ResendsAScoreThatCouldNotBeSent) {
    BringDown(50);
    Server::isReachable = false;
    BringDown(2);
    Server::isReachable = true;
    // No event announces that the server is back, so the game has to try again by itself, within
    // 70 frames of one second each.
    for (int i = 0; i < 70; ++i) Frame(1);
    EXPECT_EQ(Server::scores[1], 52);
    int sent = Server::sent;
    // After a successful attempt the repetition must stop, or every board would keep sending an
    // unchanged score.
    for (int i = 0; i < 200; ++i) Frame(1);
    EXPECT_EQ(Server::sent, sent);
}

TEST_F(OnlineBoard, CountsPointsInTheCycleInWhichTheyWereEarned) {
    BringDown(50);
    // The server is in the second cycle, but the answer that would tell the game so is lost. The
    // 50 points must not be carried over.
    ++Server::cycle;
    Server::losesCycles = true;
    Server::running->Changed.Dispatch();
    EXPECT_EQ(Server::scores[2], 0) << "The player has no score in the new cycle";
    Server::losesCycles = false;
    BringDown(3);
    // The old cycle keeps its 50 points and the new one gets only the 3 new ones. A total of 53 in
    // either would mean that the cycles were mixed up.
    EXPECT_EQ(Server::scores[1], 50);
    EXPECT_EQ(Server::scores[2], 3) << "The score belongs to the new cycle, even if the device doesn't know it yet";
    EXPECT_EQ(Board().Score(), 3);
    // The first cycle ended with rank 1, so its reward can be claimed.
    EXPECT_TRUE(IsBadgeLit());
}

TEST_F(OnlineBoard, SendsAScoreEarnedBeforeTheFirstAnswer) {
    application.reset();
    // Without saved data the game knows no cycle at all, and offline it can't ask for one. The
    // points are shown at once and sent when the cycle is known.
    std::filesystem::remove_all(folder / "player");
    Server::isReachable = false;
    Restart();
    BringDown(5);
    EXPECT_EQ(Board().Score(), 5);
    Server::isReachable = true;
    for (int i = 0; i < 70; ++i) Frame(1);
    EXPECT_EQ(Server::scores[1], 5);
}

// Each victory is sent, even if the score stays the same, so that others see the player's current name and look.
TEST_F(OnlineBoard, SendsTheScoreAfterEachCampaignVictory) {
    Write(
        "data/stages",
        R"({"$type": "LeaderboardDefinition", "uniqueID": "stages", "provider": {"$type": "Server"}, "updaters": [{"$type": "CampaignStageLeaderboardUpdater"}]})");
    WriteServices(R"("data/stages")");
    Restart();
    auto play = [](std::shared_ptr<Level::ALevelContext> stage, Level::RunResultType result) {
        Level::RunEndedEvent event;
        event.Run = std::make_shared<Level::RunInstance>(std::move(stage));
        event.Run->Result = result;
        AGame::GlobalEventAggregator().Trigger(event);
    };
    using enum Level::RunResultType;
    // The context counts stages from zero and the score from one, so index 4 gives 5 points. The
    // second victory on index 1 is lower and changes nothing on the server, but it is still sent.
    play(std::make_shared<Level::StageLevelContext>(nullptr, 4), Win);
    play(std::make_shared<Level::StageLevelContext>(nullptr, 1), Win);
    EXPECT_EQ(Server::scores[1], 5);
    EXPECT_EQ(Server::sent, 2);
    // A lost run and a won run outside the campaign must send nothing, although index 8 would be a
    // new best.
    play(std::make_shared<Level::StageLevelContext>(nullptr, 8), Loss);
    play(std::make_shared<Level::DpsTestLevelContext>(nullptr, 8), Win);
    EXPECT_EQ(Server::sent, 2);
}

// The event has a day of overtime, in which the server starts a new cycle. The steps of the event must not count in the new cycle.
TEST_F(OnlineBoard, CountsDiceBoardProgressOnlyInTheCycleOfItsEvent) {
    Write("data/rules", R"({"$type": "BoardDefinition", "multipliers": [{}]})");
    // The long cooldown keeps a second event from starting during the test. The day of overtime is
    // where the old progress and the new cycle meet.
    WriteSeason(
        "round",
        R"({"$type": "PeriodicSeasonPreset", "id": "round", "start": "2026-01-01T00:00:00Z", "duration": "3.00:00:00", "cooldown": "9.00:00:00",
                             "overtimeBuffer": "1.00:00:00"})",
        R"({"$type": "BoardEventModule", "window": "data/window", "board": "data/rules", "id": "data/ranks", "progressCurrency": {"currency": "data/gems"}},
                   {"$type": "ResetCurrencyOnSeasonEndModule", "id": "data/overtime", "compensationAvailableDuration": "1.00:00:00"})");
    Write("data/steps", R"({"$type": "LeaderboardDefinition", "uniqueID": "steps", "provider": {"$type": "Server"},
        "updaters": [{"$type": "BoardProgressLeaderboardUpdater", "board": "data/ranks"}]})");
    WriteServices(R"("data/steps")");
    Restart();
    // The gems are the progress currency of the event, so 40 of them become a score of 40.
    Money().AddCurrency({gems, 40});
    Frame();
    EXPECT_EQ(Server::scores[1], 40);
    Later(days(3));
    Server::EndCycle();
    Frame();
    // The gems are still there in the overtime, so the updater could send them again for the new
    // cycle. The score of 0 below shows that it doesn't.
    EXPECT_EQ(Balance(gems), 40);
    EXPECT_EQ(Server::scores[2], 0);
}

TEST_F(OnlineBoard, OffersALaterRewardAfterARankWithoutReward) {
    // Rank 1 has an entry without a reward, rank 2 gives 10 coins and lower ranks have no entry.
    // Both kinds of missing reward are covered.
    Write("data/rankRewards", R"({"$type": "LeaderboardRewardTable", "ranks": [{"from": 1, "to": 1}, {"from": 2, "to": 2, "reward":
        {"records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10}}]}}]})");
    Restart();
    // The indexes stand for the ranks 1, 10 and 2. A cycle that pays nothing must not block the
    // reward of a later one or light the badge.
    for (int index : {0, 9, 1}) {
        Server::place = index;
        BringDown(5);
        Server::EndCycle();
        EXPECT_EQ(Board().Past().IsRewardClaimable(), index == 1) << index;
        EXPECT_EQ(IsBadgeLit(), index == 1) << index;
    }
    EXPECT_TRUE(Claim());
    EXPECT_EQ(Balance(coins), 10);
}

// Uses the game's backend, whose weeks begin on Mondays.
class PlayersOfAServer : public LeaderboardTest {
protected:
    PlayersOfAServer() {
        Write("data/boards", R"({"$type": "BoardCycles", "days": {"board": 7}})");
        // A second backend in its own object plays the other player, while the game under test
        // keeps the one in its services.
        Write("templates/rival", R"({"components": [{"$type": "DeviceBackend", "boards": "data/boards"}]})");
        // The full name is needed for this component, because the game has a manager of the same
        // short name further down. There is no season manager, as the weeks come from the backend.
        Write("templates/seasons", R"({"components": [{"$type": "DeviceBackend", "boards": "data/boards"}, "EngineGameServicesManager",
            "Orvo.EngineGameServices.Leaderboards.LeaderboardsManager", {"$type": "LocalTimerManager", "updateInterval": 1}, "ControlExpressionsManager",
            {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"},
            {"$type": "LeaderboardsManager", "data": "data/ranksSave", "leaderboards": ["data/board"]}]})");
        WriteBoard(R"({"$type": "EGSLeaderboardProvider"})");
    }
    // The answer arrives during a frame, so the task is finished only after Frame. The function
    // returns void because ASSERT_TRUE can't be used in one that returns a value.
    void SignIn() {
        Engine::Task<> task = AGame::Service<Orvo::EngineGameServices::ABackend>()->SignInAnonymously({});
        Frame();
        ASSERT_TRUE(task.IsDone());
    }
    void RivalBringsDown(int enemies) {
        auto& rival = *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/rival")).GetComponent<DeviceBackend>();
        // The profile is switched before the backend is initialized, so that it signs in as
        // another player than the game under test.
        rival.SwitchProfile("rival");
        Play(rival, enemies);
        Frame();
    }

private:
    static Engine::Task<> Play(DeviceBackend& rival, int enemies) {
        co_await rival.Initialize("production");
        co_await rival.SignInAnonymously({});
        co_await rival.UpdatePlayerName("Bo");
        co_await rival.Call("addScore", {{"board", "board"}, {"score", enemies}});
    }
};

TEST_F(PlayersOfAServer, AreRankedTogetherAndRewardedAfterTheWeek) {
    RivalBringsDown(20);
    SignIn();
    EXPECT_FALSE(Board().IsRanked());
    EXPECT_EQ(Board().PlayerRow().Score, 0);
    // The result is a task that the backend completes during a frame, so it can't be read directly
    // after the call.
    auto partBehind = [this] {
        auto part = Board().FractionOfPlayersBehind();
        Frame();
        return part.Result();
    };
    EXPECT_EQ(partBehind(), std::nullopt);
    BringDown(10);
    Frame();
    EXPECT_EQ(Rank(), 2);
    // The player has 10 points and the rival 20, so none of the others is behind. With 10 + 15 =
    // 25 points the fraction becomes 1, as the player isn't counted.
    EXPECT_EQ(partBehind(), 0);
    // The backend appends a suffix to the chosen name, so the test compares only the start.
    EXPECT_TRUE(Entries().front().PlayerName.starts_with("Bo#"));
    BringDown(15);
    Frame();
    EXPECT_EQ(Rank(), 1);
    EXPECT_EQ(partBehind(), 1);
    EXPECT_EQ(Entries().size(), 2);
    wallClock += days(7);
    Restart();
    // The week is over, but the rank comes from the backend, which answers only after signing in.
    // The reward must stay claimable until then.
    EXPECT_FALSE(Claim()) << "Not signed in yet";
    SignIn();
    EXPECT_TRUE(Claim());
    EXPECT_FALSE(Claim());
    EXPECT_EQ(Balance(coins), 100);
    auto& boards = *AGame::Service<LeaderboardsManager>();
    EXPECT_FALSE(boards.HasSeenNewWeek());
    EXPECT_TRUE(Entries().empty()) << "A new week";
    EXPECT_TRUE(boards.HasSeenNewWeek());
}

TEST_F(PlayersOfAServer, StartFromZeroWithTheFirstVictoryOfANewWeek) {
    std::string errors;
    // Collects the logged lines in a local string. The listener must be removed before the
    // function ends, because it refers to that string.
    int listener = Engine::Log::AddListener([&](const Engine::LogEntry& line) { errors += line.text; });
    SignIn();
    BringDown(50);
    Frame();
    // The week changes while the game runs and nothing is reloaded, so the next score is the first
    // request that meets the new week.
    wallClock += days(7);
    BringDown(3);
    Frame();
    Engine::Log::RemoveListener(listener);
    EXPECT_EQ(errors, "") << "A missing score and an ended week are regular answers";
    // The score is 3 instead of 53, because the 50 points stay in the week that has ended and earn
    // the reward claimed below.
    EXPECT_EQ(Board().Score(), 3);
    EXPECT_EQ(Entries().front().Score, 3);
    EXPECT_TRUE(Claim());
}

TEST_F(PlayersOfAServer, KeepOfflineScoresInTheWeekInWhichTheyWereEarned) {
    SignIn();
    BringDown(50);
    Frame();
    // With two weeks offline, the points of the first one belong to a week that is over when the
    // connection returns, and must not be added to the second.
    for (int weeks : {1, 2}) {
        AGame::Service<Orvo::EngineGameServices::ABackend>()->GetComponent<DeviceBackend>()->Trouble.FailWith =
            Orvo::EngineGameServices::BackendError::NoConnection;
        for (int i = 0; i < weeks; ++i) {
            wallClock += days(7);
            BringDown(3);
            Frame();
        }
        // The offline points have to come from the saved data, since the game restarts before it
        // reaches the backend again.
        Restart();
        BringDown(4);
        Frame();
        SignIn();
        // In both passes this is 3 offline points of the current week plus 4 after the restart.
        // Adding the other offline week would give 10 in the second pass.
        EXPECT_EQ(Board().Score(), 7) << weeks;
        EXPECT_EQ(Entries().front().Score, 7) << weeks;
    }
}

// Ends cycles and claims rewards until the game is killed.
class LeaderboardTorture : public OnlineBoard {
protected:
    LeaderboardTorture() {
        // Hides all but exceptions, since the game is restarted again and again. The destructor
        // sets the level back for the tests that follow.
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        Frame();  // saves all changes, because otherwise each restarted game would save them again
    }
    ~LeaderboardTorture() override { Engine::Log::PrintFrom(Engine::LogLevel::Info); }

    // Derives the number of finished cycles from the saved version, which is the cycle number as
    // text. It is empty before the first cycle has ended.
    static int CyclesOver() {
        const std::string& last = AGame::Service<LeaderboardsManager>()->DataOf(Board().Definition()).LastParticipatedVersion();
        return last.empty() ? 0 : std::stoi(last);
    }
    // Returns the number of finished cycles, or -1 if a reward was lost or doubled.
    int Check() { return Balance(coins) / 100 + Board().Past().IsRewardClaimable() == CyclesOver() ? CyclesOver() : -1; }
    // Each cycle ends with rank 1 and 100 coins, so rewards can be counted. If three cycles are
    // over, two are claimed and one is claimable, 200 / 100 + 1 = 3 and the check passes.
    [[noreturn]] void PlayUntilKilled(const Orvo::Saving::KilledGame::Report& report) {
        // Restores the cycle of the simulated server, because a real server continues when the game is killed.
        Server::cycle = CyclesOver() + 1;
        // The scores of the earlier cycles aren't saved with the game, so each cycle gets the same
        // point that the loop below sends. The game can then still look up its final rank.
        for (int i = 1; i < 10000; ++i) Server::scores[i] = 1;
        Server::isReachable = true;
        Server::running->Changed.Dispatch();
        // The frames between the steps let the kill fall between claiming, saving, scoring and the
        // end of a cycle. The check is reported first, so it judges the state left by the previous
        // kill.
        for (;;) {
            report(Check());
            Claim();
            Frame(0.02);
            Board().AddScore(1);
            Frame(0.02);
            Server::EndCycle();
            Frame(0.02);
        }
    }
};

TEST_F(LeaderboardTorture, NeitherLosesNorDuplicatesRewardsIfTheGameIsKilled) {
    Orvo::Saving::KilledGame::PlayAndKill(40, [this](const auto& report) {
        // The game has to start offline, because the cycle of the server can be restored only from
        // the loaded data. PlayUntilKilled sets the cycle and then connects.
        Server::isReachable = false;
        Restart();
        PlayUntilKilled(report);
    });
}

TEST_F(LeaderboardTest, FindsRewardsByExactRankBeforePercentages) {
    // The last two parts share the bound 0.5 and the first two share 0.1, so the test shows which
    // row wins at a bound.
    Write("data/parts", R"({"$type": "LeaderboardRewardTable", "ranks": [{"from": 1, "to": 1, "unbounded": true}, {"from": 2, "to": 3}],
        "parts": [{"from": 0, "to": 0.1}, {"from": 0.1, "to": 0.5}, {"from": 0.5, "to": 0.5}]})");
    auto& table = *Engine::Assets::Load<LeaderboardRewardTable>("data/parts");
    auto rows = LeaderboardRewardTableDisplay::BuildRows(table);
    std::string labels;
    for (const auto& row : rows) labels += row.Label + " ";
    // The first part begins at 4 because the ranks 1 to 3 have their own rows. A part whose bounds
    // are equal is shown as a single percentage.
    EXPECT_EQ(labels, "1 2-3 4-10% 10%-50% 50% ");
    // Rank 3 of 100 also lies in the top 10% but gets its exact row. 10 of 100 is exactly 0.1 and
    // gets the first part that includes it, and 50 of 100 likewise. Without a number of players
    // only exact ranks can match, so 8 of 0 finds nothing.
    for (auto [rank, count, place] :
         {std::tuple(1, 100, 0), {3, 100, 1}, {8, 100, 2}, {10, 100, 2}, {50, 100, 3}, {60, 100, -1}, {8, 0, -1}, {0, 100, -1}}) {
        EXPECT_EQ(table.TryGetMatchingEntry(rank, count), place < 0 ? nullptr : rows[place].Entry) << rank << " of " << count;
    }
}

TEST_F(LeaderboardTest, TreatsNamesAndMetadataOfOthersAsUntrusted) {
    // The name is split at the last separator, as players may use the character in their names.
    EXPECT_EQ(LeaderboardParticipantView::SplitNameAndSuffix("Ann#12#34"), std::pair(std::string("Ann#12"), std::string("#34")));
    EXPECT_EQ(LeaderboardParticipantView::SplitNameAndSuffix("Ann"), std::pair(std::string("Ann"), std::string()));
    Write("templates/row", R"({"name": "R", "components": ["RectTransform", "Text", {"$type": "LeaderboardParticipantView", "nameText": "#R"}]})");
    auto& row = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/row"));
    // The tag must appear as plain text, or a player could change the size of the text in the
    // lists of others.
    EXPECT_FALSE(row.GetComponent<Engine::Text>()->IsRichText()) << "<size=300>Ann";
    LeaderboardMetadata metadata;
    metadata.SetText("text", "\"many\"");
    // A number of 5000 digits exceeds the range of a double, which ends near 1.8e308. Like a text
    // or a missing key, it must give an empty result.
    metadata.SetText("long", std::string(5000, '1'));
    metadata.SetValue("number", 7.5);
    EXPECT_EQ(metadata.TryGetValue<double>("number"), 7.5);
    for (const char* key : {"text", "long", "nothing"}) EXPECT_EQ(metadata.TryGetValue<double>(key), std::nullopt) << key;
}

}  // namespace
}  // namespace Entities::Leaderboards
