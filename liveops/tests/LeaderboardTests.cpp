#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/saving/tests/KilledGame.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/run/RunEvents.h"
#include "game/level/units/EnemyDefinition.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardsManager.h"
#include "liveops/tests/SeasonsTest.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"

namespace Entities::Leaderboards {
namespace {

using Orvo::Core::AGame;
using std::chrono::days;

// Its cycles end when the test says so. The player is always the best.
class CountedCycles : public ALeaderboardProvider {
public:
    static void Describe(Engine::TypeBuilder<CountedCycles>&) {}
    void Start() override { running = this; }
    void Stop() override {}
    void PopulateDependencies(Orvo::Loader::ServiceTypes&) const override {}
    std::string CurrentCycle() const override { return std::to_string(cycle); }
    bool IsOver(const std::string& other) const override { return std::stoi(other) < cycle; }
    LeaderboardEntries Entries(const std::string&) const override {
        LeaderboardEntry player;
        player.Score = player.Rank = player.IsPlayer = true;
        return {player};
    }
    bool TrySetScore(double) override { return true; }

    static inline int cycle = 1;
    static inline Engine::Ref<CountedCycles> running;
};
const Engine::Described<CountedCycles> described;

// Seasons of three days and a day of overtime, in which two others have about 20 and 50 points. The first rank brings 100 coins, the others 10.
class LeaderboardTest : public Orvo::Seasonality::SeasonsTest {
protected:
    LeaderboardTest() {
        Write("data/ranks", R"({"$type": "SeasonModuleID", "uniqueID": "ranks"})");
        Write("data/overtime", R"({"$type": "SeasonModuleID", "uniqueID": "overtime"})");
        Write("data/moduleIDs", R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/ranks", "data/overtime"]})");
        Write("data/newsSave", R"({"$type": "NewsDataVariable", "saveID": "news", "dataContainerDefinition": "data/progress"})");
        Write("data/news", R"({"$type": "NewsConfig"})");
        Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
        Write("data/ranksSave", R"({"$type": "LeaderboardsDataVariable", "saveID": "ranks", "dataContainerDefinition": "data/progress"})");
        Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, "ControlExpressionsManager",
            {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"}, {"$type": "SeasonalityManager", "data": "data/seasonsSave"},
            {"$type": "LeaderboardsManager", "data": "data/ranksSave", "leaderboards": ["data/board"]}]})");
        WriteSeason("fair", R"({"$type": "PeriodicSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "3.00:00:00", "cooldown": "1.00:00:00",
                                "overtimeBuffer": "1.00:00:00"})",
                    R"({"$type": "LocalLeaderboardModule", "id": "data/ranks", "names": ["Ada", "Bo", "Cid"], "scores": [20, 50]},
                       {"$type": "ResetCurrencyOnSeasonEndModule", "id": "data/overtime", "compensationAvailableDuration": "1.00:00:00"})");
        WriteBoard(R"({"$type": "SeasonalityLocalLeaderboardProvider", "module": "data/ranks"})");
    }
    void WriteBoard(const std::string& provider) {
        auto coins = [](int amount) {
            return fmt::format(R"({{"records": [{{"preset": {{"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": {}}}}}]}})", amount);
        };
        Write("data/board", fmt::format(R"({{"$type": "LeaderboardDefinition", "uniqueID": "board", "badge": "data/badge", "provider": {},
            "updaters": [{{"$type": "EnemiesDefeatedUpdater"}}], "rewards": [{{"from": 1, "to": 1, "reward": {}}}, {{"from": 2, "to": 3, "reward": {}}}]}})",
                                        provider, coins(100), coins(10)));
        Restart();
    }
    static LeaderboardDefinition& Board() { return *Engine::Assets::Load<LeaderboardDefinition>("data/board"); }
    static bool Claim() { return Board().TryClaimReward(Board().GenerateReward(Board().LastRank()), nullptr); }
    static int Rank() {
        LeaderboardEntries entries = Board().Entries();
        return std::ranges::find(entries, true, &LeaderboardEntry::IsPlayer)->Rank;
    }
    static bool IsBadgeLit() {
        return Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationEnabled();
    }
    static void BringDown(int enemies) {
        Level::RunEndedEvent event;
        event.Run = std::make_shared<Level::RunInstance>(nullptr);
        auto& enemy = Engine::DataSheet::Create<Level::EnemyDefinition>("enemy");
        for (int i = 0; i < enemies; ++i) event.Run->RegisterKill(enemy);
        AGame::GlobalEventAggregator().Trigger(event);
    }
};

TEST_F(LeaderboardTest, ASeasonPaysOnceForTheRankAtItsEnd) {
    EXPECT_EQ(Rank(), 0) << "He has no score yet";
    BringDown(15);
    BringDown(15);
    EXPECT_EQ(Board().Score(), 30);
    EXPECT_EQ(Rank(), 2);
    LeaderboardEntries before = Board().Entries();
    Frame();
    Restart();
    EXPECT_EQ(Board().Entries().front().PlayerName, before.front().PlayerName) << "The others stay who they are";
    EXPECT_EQ(Board().Entries().front().Score, before.front().Score);
    EXPECT_FALSE(Claim());

    Later(days(3));
    EXPECT_TRUE(IsBadgeLit());
    BringDown(1000);
    EXPECT_EQ(Rank(), 2) << "It is over, and still to be seen";
    struct Greedy : Engine::Tracked {
        void OnChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { EXPECT_FALSE(Claim()); }
    } greedy;
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener({&greedy, &Greedy::OnChange});
    EXPECT_TRUE(Claim());
    EXPECT_FALSE(IsBadgeLit());
    Frame();
    Restart();
    EXPECT_FALSE(Claim());
    EXPECT_EQ(Balance(coins), 10);

    wallClock -= days(2);
    Restart();
    BringDown(1000);
    Later(days(2));
    EXPECT_FALSE(Claim()) << "Whoever turns the clock back";
}

TEST_F(LeaderboardTest, WhatNobodyTookComesByLetterWhenTheNextSeasonEnds) {
    BringDown(100);
    Frame();
    wallClock += days(4);  // while the game is closed
    Restart();
    EXPECT_EQ(Board().LastRank(), 1);
    EXPECT_EQ(Board().Score(), 0);
    BringDown(1);
    EXPECT_EQ(Board().LastRank(), 1);
    Later(days(3));
    EXPECT_EQ(Board().LastRank(), 3);
    const auto& letters = AGame::Service<Orvo::News::NewsManager>()->NewsInstances();
    ASSERT_EQ(letters.size(), 1);
    auto reward = letters.front()->TryGetComponent<Orvo::News::RewardInstanceNewsComponent>()->Reward();
    EXPECT_EQ(Engine::As<Orvo::Rewards::ACurrencyRewardInstance>(reward.get())->CurrencyAmount().Value(), 100);

    Later(days(4));
    EXPECT_EQ(Board().LastRank(), 3) << "He wasn't there this time";
    EXPECT_TRUE(Claim());
    EXPECT_EQ(Balance(coins), 10);
}

// Ends cycles and claims without an end, until the game is killed.
class LeaderboardTorture : public LeaderboardTest {
protected:
    LeaderboardTorture() {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        WriteBoard(R"({"$type": "CountedCycles"})");
    }
    ~LeaderboardTorture() override { Engine::Log::PrintFrom(Engine::LogLevel::Info); }

    static int CyclesOver() {
        const std::string& last = AGame::Service<LeaderboardsManager>()->DataOf(Board()).LastCycle;
        return last.empty() ? 0 : std::stoi(last);
    }
    // How many cycles are over, or -1 when a reward was lost or doubled.
    int Check() { return Balance(coins) / 100 + Board().IsRewardClaimable() == CyclesOver() ? CyclesOver() : -1; }
    [[noreturn]] void PlayUntilKilled(const Orvo::Saving::KilledGame::Report& report) {
        CountedCycles::cycle = CyclesOver() + 1;
        for (;;) {
            report(Check());
            Claim();
            Frame(0.02);
            Board().SubmitScore(1);
            Frame(0.02);
            ++CountedCycles::cycle;
            CountedCycles::running->Changed.Dispatch();
            Frame(0.02);
        }
    }
};

TEST_F(LeaderboardTorture, AKillAtAnyMomentNeitherLosesNorDoublesAReward) {
    Orvo::Saving::KilledGame::PlayAndKill(40, [this](const auto& report) {
        Restart();
        PlayUntilKilled(report);
    });
}

}  // namespace
}  // namespace Entities::Leaderboards
