/*
 * Checks a seasonal dice board event: its arithmetic helpers, paid rolls, reward ladders, letters
 * for unclaimed rewards, and what survives when the game is restarted or killed. The fixture
 * writes JSON data files, restarts the game so that they take effect, and binds a small board
 * built in code. Tests that need other rules or seasons write the files again and restart before
 * they act. Time passes by moving a shared wall clock, either with the game running or between two
 * sessions. Coins are both the tile reward and, in the default season, the ladder's progress
 * currency, so a claimed reward can bring the next goal within reach.
 */
#include "framework/core/events/EventAggregator.h"
#include "framework/saving/tests/KilledGame.h"
#include "liveops/board/BoardCurrencyBurst.h"
#include "liveops/board/BoardLadderViews.h"
#include "liveops/tests/Letters.h"
#include "liveops/tests/SeasonsTest.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"

namespace Entities::Seasonality {
namespace {

using namespace std::literals;
using testing::ElementsAre;

// Two dice with faces 1 to 3 have the sums 2 to 6. The result starts at the smallest sum: 2 can be
// thrown in one way, 3 in two, 4 in three.
TEST(BoardDice, CountTheCombinationsOfEachSum) { EXPECT_THAT(BoardDice::SumMultiplicities(2, 1, 3), ElementsAre(1, 2, 3, 2, 1)); }

TEST(BoardDropChanceRowDisplay, ShowsMoreDecimalsForSmallChances) {
    // Whole percents carry no trailing zeros, while a small chance keeps two decimals: 0.00123 is
    // 0.123% and is shown as 0.12%.
    for (const auto& [chance, text] : {std::pair{0.125f, "12.5%"}, {0.004f, "0.4%"}, {0.00123f, "0.12%"}, {0.5f, "50%"}})
        EXPECT_EQ(BoardDropChanceRowDisplay::ChanceText(chance), text);
}

TEST(BoardCurrencyBurst, SendsNoMorePiecesThanDesired) {
    EXPECT_EQ(BoardCurrencyBurst::Split(10, 16), std::vector<int>(10, 1));
    // A piece is worth the amount divided by the desired count, rounded up, and the last piece
    // takes the remainder. Here 17 / 16 gives 2, so seven pieces of 2 and one of 3 make 17.
    EXPECT_THAT(BoardCurrencyBurst::Split(17, 16), ElementsAre(2, 2, 2, 2, 2, 2, 2, 3));
    // 40 / 16 rounds up to 3, which fits 13 times. Twelve pieces of 3 and a last one of 4 make 40.
    EXPECT_EQ(BoardCurrencyBurst::Split(40, 16).size(), 13u);
    EXPECT_EQ(BoardCurrencyBurst::Split(40, 16).back(), 4);
    // A desired count of zero doesn't stop the split: the amount still comes out as single pieces.
    EXPECT_EQ(BoardCurrencyBurst::Split(3, 0), std::vector<int>(3, 1));
}

// A board of six tiles that give 10 coins each. A shortcut leads from the third tile over one tile to the sixth. A roll costs a gem.
class BoardTest : public Orvo::Seasonality::SeasonsTest {
protected:
    BoardTest() {
        // The modules refer to their ids by path, such as data/board, so each id needs a data file
        // of its own.
        for (const char* id : {"board", "days", "goals", "mail"})
            Write(fmt::format("data/{}", id), fmt::format(R"({{"$type": "SeasonModuleID", "uniqueID": "{}"}})", id));
        WriteRules(R"("dropChances": [])");
        // The prize is paid in coins, which also count as progress. Two claimed prizes make 10
        // coins and reach the first goal of the progress ladder.
        std::string prize = R"("reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 5})";
        // The doubled braces are escapes for fmt::format; {0} puts the same prize into both
        // rewards of a ladder. The goal of 1000000 is out of reach, so the progress ladder never
        // has more than one reward to claim in these tests.
        WriteSeason("round", R"({"$type": "PeriodicSeasonPreset", "id": "round", "start": "2026-01-01T00:00:00Z", "duration": "3.00:00:00"})",
                    fmt::format(R"({{"$type": "BoardEventModule", "window": "data/window", "id": "data/board", "board": "data/rules",
                            "rollCurrency": {{"currency": "data/gems", "resetPolicy": "Persist"}}, "progressCurrency": {{"currency": "data/coins", "resetPolicy": "Persist"}}}},
                        {{"$type": "BoardDailyLoginModule", "window": "data/window", "id": "data/days", "rewards": [{{"goal": 1, {0}}}, {{"goal": 2, {0}}}]}},
                        {{"$type": "BoardProgressRewardsModule", "window": "data/window", "id": "data/goals", "rewards": [{{"goal": 10, {0}}}, {{"goal": 1000000, {0}}}]}},
                        {{"$type": "BoardEndOfEventMailModule", "id": "data/mail", "overtimeDuration": "1.00:00:00"}})",
                                prize));
        // A virtual call in a constructor reaches the override of this class, not one of a derived
        // class, so the board is bound here too.
        Restart();
        Money().AddCurrency({gems, 100});
    }
    // Replaces the whole rules file. The argument is inserted as the last JSON members, so it must
    // not end with a comma. A running game is restarted afterwards to play by the new rules.
    void WriteRules(const std::string& more) {
        Write("data/rules",
              R"({"$type": "BoardDefinition", "diceCount": 1, "multipliers": [{}], "lapRewardTiers": [{"minLaps": 2, "multiplier": 3}], )" + more +
                  "}");
    }
    // Adds a news manager, with its config and save variable, to the seasons template. Call it
    // before a Restart; LetterCount relies on that manager.
    void BringLetters() {
        Write("data/newsSave", R"({"$type": "NewsDataVariable", "saveID": "news", "dataContainerDefinition": "data/progress"})");
        Write("data/letter", R"({"$type": "WindowDefinition", "ID": "letter"})");
        Write("data/news", R"({"$type": "NewsConfig", "window": "data/letter"})");
        Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
            {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"}, {"$type": "SeasonalityManager", "data": "data/seasonsSave"}]})");
    }
    static std::size_t LetterCount() { return Orvo::Core::AGame::Service<Orvo::News::NewsManager>()->NewsInstances().size(); }
    // The board is built in code and not read from the data files, so it has to be bound again
    // after every restart.
    void Restart() override {
        SeasonsTest::Restart();
        BoardTopology board;
        BoardTileSlot slot{.Reward = Orvo::Rewards::GeneratorRecord(std::make_shared<Orvo::Rewards::CurrencyRewardPreset>(coins, 10))};
        board.MainPath.assign(6, slot);
        board.MainPath[3].Variant = BoardTileVariant::Jackpot;
        // Indices count from zero: landing on tile 2 leads over the one road tile to tile 5. Such
        // a roll pays three tiles instead of one.
        board.Shortcuts.push_back({.EntryMainIndex = 2, .Road = {slot}, .DestinationMainIndex = 5});
        // There may be no board module at the current time, in which case there is nothing to
        // bind.
        if (auto* module = TryBoard()) module->BindBoard(std::move(board));
    }
    static BoardEventModule* TryBoard() {
        return Orvo::Core::AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetModule<BoardEventModule>();
    }
    // Requires a board module to be present, since the pointer is used unchecked. TryBoard is the
    // variant for the other case.
    static BoardEventModule& Board() { return *TryBoard(); }
    static constexpr BoardRollMultiplier once{};
};

TEST_F(BoardTest, RollAppliesItsCostMoveAndRewardsImmediately) {
    auto roll = Board().TryRoll(once);
    ASSERT_TRUE(roll);
    EXPECT_EQ(Balance(gems), 99);
    // The payment is checked against the slots that the roll reports, because the dice are random
    // and a shortcut pays more tiles.
    EXPECT_EQ(Balance(coins), 10 * std::ssize(roll->PaidSlots));
    EXPECT_EQ(Board().CurrentBoardPosition(), roll->FinalIndex);
    Frame();
    int position = roll->FinalIndex, coinsNow = Balance(coins);
    Restart();
    EXPECT_EQ(Balance(coins), coinsNow);
    EXPECT_EQ(Board().CurrentBoardPosition(), position);
    // Without gems the roll is refused as a whole: no result, and the position stays as it was.
    Money().SetCurrency({gems, 0});
    EXPECT_FALSE(Board().TryRoll(once));
    EXPECT_EQ(Board().CurrentBoardPosition(), position);
}

TEST_F(BoardTest, RollEventReportsTheGainedProgress) {
    struct Listener : Engine::Tracked {
        void Receive(const BoardRollEvent& event) { gained = event.ProgressGained; }
        int gained = 0;
    } listener;
    Orvo::Core::AGame::GlobalEventAggregator().Register<BoardRollEvent>({&listener, &Listener::Receive});
    auto roll = Board().TryRoll({.Multiplier = 3});
    // The multiplier of 3 raises the 10 coins of a paid tile to 30, and the event must report the
    // raised amount.
    EXPECT_EQ(listener.gained, 30 * std::ssize(roll->PaidSlots));
    // The listener is a local object, so it is unregistered with the same object and method before
    // it goes out of scope.
    Orvo::Core::AGame::GlobalEventAggregator().Unregister<BoardRollEvent>({&listener, &Listener::Receive});
}

TEST_F(BoardTest, GrantsRewardsForShortcutTilesAndMoreForEachLap) {
    Board().SaveData()->SetCurrentBoardPosition(1);
    // With one die whose lowest and highest value are both 1, each roll moves exactly one tile,
    // which makes the positions below predictable.
    WriteRules(R"("diceMinValue": 1, "diceMaxValue": 1)");
    Frame();
    Restart();
    auto roll = Board().TryRoll({.Multiplier = 2});
    ASSERT_TRUE(roll && roll->ShortcutTriggered);
    EXPECT_EQ(roll->LandedIndex, 2);
    EXPECT_EQ(roll->FinalIndex, 5);
    // Paid are the tile landed on, the road tile and the destination: three tiles of 10 coins,
    // doubled by the multiplier.
    EXPECT_EQ(Balance(coins), 3 * 10 * 2);
    Board().SaveData()->SetCompletedLaps(1);
    // One step from tile 5, the last one, wraps to tile 0 and completes the second lap. The lap
    // just completed counts for the tier with minLaps 2, so this roll already pays 10 * 3 coins.
    EXPECT_EQ(Board().TryRoll(once)->LapRewardMultiplier, 3);
    EXPECT_EQ(Board().CompletedLaps(), 2);
    EXPECT_EQ(Balance(coins), 60 + 30);
}

TEST_F(BoardTest, LandsOnTilesAccordingToTheirWeights) {
    // Tile 3 is the jackpot. A weight of 0 must keep the die from ever showing 3 when it is thrown
    // from tile 0.
    WriteRules(R"("dropChances": [{"variant": "Jackpot", "weight": 0}])");
    Frame();
    Restart();
    std::map<int, int> landed;
    for (int i = 0; i < 3000; ++i) ++landed[BoardDice(*Board().Board(), Board().Topology(), 0).Throw().front()];
    // Reading landed[3] also inserts the key with a count of 0. The size of 6 expected next
    // includes that entry, so the order of these two checks matters.
    EXPECT_EQ(landed[3], 0);
    EXPECT_EQ(landed.size(), 6u);
    // The five remaining values share 3000 throws evenly, 600 each. The standard deviation is
    // about 22, so a tolerance of 120 makes a chance failure very unlikely.
    for (int steps : {1, 2, 4, 5, 6}) EXPECT_NEAR(landed[steps], 600, 120) << steps;
}

TEST_F(BoardTest, DropChancesGroupAmountsOfTheSameCurrency) {
    using namespace Orvo::Rewards;
    WriteRules(R"("dropChances": [{"variant": "Jackpot", "weight": 0.5}])");
    Restart();
    BoardTopology board;
    for (int amount = 1; amount <= 10; ++amount)
        board.MainPath.push_back({.Reward = GeneratorRecord(std::make_shared<CurrencyRewardPreset>(coins, 10 * amount))});
    // Inserts two jackpot tiles in the middle of the ordinary ones, so that grouping can't depend
    // on equal tiles lying at the end.
    board.MainPath.insert(board.MainPath.begin() + 4, 2,
                          {BoardTileVariant::Jackpot, GeneratorRecord(std::make_shared<CurrencyRewardPreset>(coins, 500))});
    auto rows = BoardDropChanceRow::AllOf(*Board().Board(), board);
    ASSERT_EQ(rows.size(), 2u);
    // Ten ordinary tiles of weight 1 and two jackpots of weight 0.5 add up to 11. The ordinary
    // tiles merge into one row with 10 / 11, the jackpots into another with 1 / 11.
    EXPECT_FLOAT_EQ(rows[0].Chance, 10 / 11.f);
    EXPECT_FLOAT_EQ(rows[1].Chance, 1 / 11.f);
    EXPECT_EQ(rows[1].TileCount, 2);
    // Tiles with different amounts of one currency are shown as a range, here from 10 to 100. The
    // jackpot's 500 stays out of it, although it is paid in coins too.
    auto* range = Engine::As<RangeCurrencyRewardPreset>(rows[0].Reward.RewardPreset().get());
    ASSERT_TRUE(range);
    EXPECT_EQ(range->MinAmount(), 10);
    EXPECT_EQ(range->MaxAmount(), 100);
}

// Unclaimed rewards are sent by letter, exactly once.
TEST_F(BoardTest, BadgeOfItsButtonGoesOffWhenTheLastRewardIsClaimed) {
    Write("templates/button", R"({"components": ["ToggleStageObject",
        {"$type": "ResolverSeasonController", "components": [{"$type": "OpenBoardEventWindow", "badge": "#button"}]}]})");
    auto& button = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/button"));
    auto isLit = [&] { return button.GetComponent<Orvo::StateControls::AToggleableBehaviour>()->State(); };
    // Ten coins reach the first progress goal. Taking away the gems rules out a paid roll, so the
    // badge is tested on claimable rewards alone.
    Money().SetCurrency({coins, 10});
    Money().SetCurrency({gems, 0});
    EXPECT_TRUE(isLit());
    // Claiming pays coins, which are progress as well, but the total stays far below the next
    // goal. No new reward turns up to keep the badge lit.
    for (auto* ladder : Board().ParentSeason()->GetModulesImplementing<ABoardLadderModule>()) ladder->ClaimAllRewards();
    EXPECT_FALSE(isLit());
}

TEST_F(BoardTest, SendsUnclaimedRewardsByLetterOnceAtTheEventEnd) {
    auto* days = Board().TryGetModule<BoardDailyLoginModule>();
    EXPECT_EQ(days->ClaimableRewardsCount(), 1);
    Later(std::chrono::days(1));
    EXPECT_EQ(days->ClaimableRewardsCount(), 2);
    wallClock -= std::chrono::days(1);
    Later(std::chrono::days(1));  // sets the clock back, so that the second day comes again; it must not count twice
    EXPECT_EQ(days->Reached(), 2);
    days->ClaimAllRewards();
    EXPECT_EQ(Balance(coins), 10);
    EXPECT_EQ(days->ClaimableRewardsCount(), 0);
    // The two claimed days paid 5 coins each, and these 10 coins reach the first progress goal.
    // This reward stays unclaimed and is what the letter has to carry.
    EXPECT_EQ(Board().TryGetModule<BoardProgressRewardsModule>()->ClaimableRewardsCount(), 1);
    Orvo::News::Letters letters;
    Later(std::chrono::days(3));
    // One more day takes the clock past the overtime as well; the letter must not be sent a second
    // time then.
    Later(std::chrono::days(1));
    EXPECT_EQ(letters.all.size(), 1u);
}

TEST_F(BoardTest, SendsNoLetterIfItWouldBeEmpty) {
    // Both rewards are paid in the roll currencies of the event, which persist beyond its end.
    // They go straight to the balance, so nothing is left for a letter.
    WriteSeason(
        "round", R"({"$type": "PeriodicSeasonPreset", "id": "round", "start": "2026-01-01T00:00:00Z", "duration": "3.00:00:00"})",
        R"({"$type": "BoardEventModule", "window": "data/window", "id": "data/board", "board": "data/rules", "rollCurrency": {"currency": "data/gems", "resetPolicy": "Persist"},
                    "premiumRollCurrency": {"currency": "data/energy", "resetPolicy": "Persist"}},
                {"$type": "BoardDailyLoginModule", "window": "data/window", "id": "data/days", "rewards": [
                    {"goal": 1, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 5}},
                    {"goal": 2, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/energy", "amount": 2}}]},
                {"$type": "BoardEndOfEventMailModule", "id": "data/mail", "overtimeDuration": "1.00:00:00"})");
    Restart();
    Later(std::chrono::days(1));
    Orvo::News::Letters letters;
    // Read after the second day has begun and before the event ends, so that the difference is
    // what the end of the event pays out.
    double gemsBefore = Balance(gems);
    Later(std::chrono::days(2));
    EXPECT_EQ(Balance(gems), gemsBefore + 5);
    EXPECT_EQ(letters.all.size(), 0u);
}

TEST_F(BoardTest, KeepsTheDiceIfTheClockIsSetBack) {
    // The season starts in the year 2000 so that the clock can be set back to 2020 and still be
    // past its start. The roll currency names no reset policy here, so the default applies.
    WriteSeason(
        "dice", R"({"$type": "PeriodicSeasonPreset", "id": "dice", "start": "2000-01-01T00:00:00Z", "duration": "3.00:00:00"})",
        R"({"$type": "BoardEventModule", "window": "data/window", "id": "data/board", "board": "data/rules", "rollCurrency": {"currency": "data/energy"}})");
    auto startAt = [&](std::chrono::sys_days day) {
        // The clock is set before the restart, so the new session sees the jump in time right when
        // it starts.
        wallClock = day;
        Restart();
    };
    using std::chrono::January;
    startAt(January / 2 / 2026);
    Money().SetCurrency({energy, 50});
    startAt(January / 2 / 2020);
    EXPECT_EQ(Balance(energy), 50) << "The clock may start in the past after the battery was empty";
    startAt(January / 10 / 2026);
    // The balance is set after the restart, so a reset during that restart has no effect on the
    // check that follows.
    Money().SetCurrency({energy, 50});
    startAt(January / 6 / 2026);
    EXPECT_EQ(Balance(energy), 50);
    startAt(January / 20 / 2026);
    EXPECT_EQ(Balance(energy), 0) << "A new event resets the dice";
}

TEST_F(BoardTest, CollectsRewardsEarnedAfterTheEventHasEnded) {
    Orvo::News::Letters letters;
    struct Listener : Engine::Tracked {
        void Receive(const BoardProgressRewardClaimedEvent& event) { collected += event.ClaimedCount; }
        void OnDay(const BoardDailyLoginRewardClaimedEvent&) { ++days; }
        int collected = 0, days = 0;
    } listener;
    Orvo::Core::AGame::GlobalEventAggregator().Register<BoardDailyLoginRewardClaimedEvent>({&listener, &Listener::OnDay});
    Orvo::Core::AGame::GlobalEventAggregator().Register<BoardProgressRewardClaimedEvent>({&listener, &Listener::Receive});
    Later(std::chrono::days(1));
    Board().TryGetModule<BoardDailyLoginModule>()->ClaimAllRewards();
    // The claimed days paid 10 coins, enough for the first progress goal. The balance is emptied
    // so that nothing can be collected when the event ends.
    Money().SetCurrency({coins, 0});
    Later(std::chrono::days(2));
    EXPECT_EQ(listener.collected, 0) << "There was nothing to collect when the event ended";
    // The event is over, but its mail module has an overtime of one day. Coins gained in that day
    // still count, and when it has passed the goal of 10 is collected.
    Money().AddCurrency({coins, 100});
    Later(std::chrono::days(1));
    EXPECT_EQ(listener.collected, 1);
    EXPECT_EQ(listener.days, 1) << "Rewards that are sent by letter aren't claimed yet";
    Orvo::Core::AGame::GlobalEventAggregator().Unregister<BoardDailyLoginRewardClaimedEvent>({&listener, &Listener::OnDay});
    Orvo::Core::AGame::GlobalEventAggregator().Unregister<BoardProgressRewardClaimedEvent>({&listener, &Listener::Receive});
}

// At the end of the event, the letter must be written before the board removes the currency, although the board is the first module in the list.
TEST_F(BoardTest, SendsProgressRewardsBeforeTheCurrencyIsReset) {
    Write("data/round", fmt::format(R"({{"$type": "SeasonDefinition", "uniqueID": "round", "presets": [
        {{"$type": "PeriodicSeasonPreset", "id": "round", "start": "2026-01-01T00:00:00Z", "duration": "3.00:00:00"}}], "modules": [
        {{"$type": "BoardEventModule", "window": "data/window", "id": "data/board", "board": "data/rules", "progressCurrency": {{"currency": "data/coins", "resetPolicy": "ResetOnEventEnd"}}}},
        {{"$type": "BoardProgressRewardsModule", "window": "data/window", "id": "data/goals", "rewards": [{{"goal": 10, "reward": {}}}]}},
        {{"$type": "BoardEndOfEventMailModule", "id": "data/mail"}}]}})",
                                    R"({"$type": "CurrencyRewardPreset", "currency": "data/energy", "amount": 5})"));
    BringLetters();
    // The event ends once while the game runs and once while it is closed, in which case the next
    // start has to do the work.
    for (bool isOpen : {true, false}) {
        SCOPED_TRACE(isOpen);
        wallClock = std::chrono::sys_days(std::chrono::January / 2 / 2026);
        // Deletes the save before the restart; otherwise the second pass would begin with the
        // letter and state of the first.
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Restart();
        Money().AddCurrency({coins, 100});
        Frame();
        double spent = 0;
        // Listens only after the 100 coins have been added, so that the gift doesn't enter the
        // sum.
        Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
            [&](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange& change) { spent -= change.Counted; });
        // From 2 January, two days lead exactly to the end of the event, which starts on 1 January
        // and lasts three days.
        if (isOpen) Later(std::chrono::days(2));
        else wallClock += std::chrono::days(2), Restart();
        EXPECT_EQ(Balance(coins), 0);
        EXPECT_EQ(spent, 0) << "The reset must not count as spending";
        EXPECT_EQ(LetterCount(), 1u);
    }
}

// The clock was ahead, so that the event seemed to end, and was corrected later. When the event really ends, the player must get another letter.
TEST_F(BoardTest, SendsAnotherLetterIfTheEventEndsAgain) {
    BringLetters();
    Restart();  // begins the first day of the event, whose reward the player doesn't claim
    for (int letters : {1, 2}) {
        Frame();
        wallClock += std::chrono::days(3);
        Restart();
        EXPECT_EQ(LetterCount(), letters);
        Frame();
        wallClock -= std::chrono::days(3);
        Restart();
        // Reaches the progress goal of 10, so that the second end has a new unclaimed reward. An
        // empty letter would not be sent.
        Money().AddCurrency({coins, 100});
    }
}

TEST_F(BoardTest, SendsNoSecondLetterForAMissedEvent) {
    BringLetters();
    Restart();
    Money().AddCurrency({coins, 100});
    Frame();
    wallClock += std::chrono::days(7);  // the second run of the event ended a day ago
    Restart();
    // The coins persist from one run to the next and would meet the goal in the second run too,
    // but the player didn't take part in that one. Just the first run earns a letter.
    EXPECT_EQ(LetterCount(), 1u);
}

// Each roll costs a gem and gives 10 coins, even if the game is killed.
class BoardTorture : public BoardTest {
protected:
    BoardTorture() {
        // Leaves out the lap tiers of the other tests: a tripled lap reward would break the fixed
        // 10 coins per roll.
        Write("data/rules", R"({"$type": "BoardDefinition", "multipliers": [{}]})");
        // Together with the 100 gems from the base class this makes exactly 1,000,000, the number
        // from which PlayUntilKilled derives the rolls made.
        Money().AddCurrency({gems, 999'900});
        Frame();
    }
    // Plays without end; the loop is left only when the game is killed. It reports the number of
    // rolls paid for, or -1 if the coins don't match it.
    [[noreturn]] void PlayUntilKilled(const Orvo::Saving::KilledGame::Report& report) {
        BoardTopology board = Board().Topology();
        // A shortcut would pay three tiles in one roll. Without shortcuts each roll pays one tile,
        // which the comparison of gems and coins relies on.
        board.Shortcuts.clear();
        Board().BindBoard(std::move(board));
        for (;;) {
            int rolls = 1'000'000 - Balance(gems);
            // This comes before the roll, so the first pass after a restart checks the state just
            // as the killed game left it. With 999,990 gems, 10 rolls were paid for and there must
            // be 100 coins.
            report(Balance(coins) == 10 * rolls ? rolls : -1);
            auto roll = Board().TryRoll(once);
            // Frames run both before and after the roll is shown, so a kill can also fall between
            // a roll that has been applied and its display.
            Frame(0.02);
            if (roll) roll->Show();
            Frame(0.02);
        }
    }
};

TEST_F(BoardTorture, NeitherLosesNorDuplicatesRollsIfTheGameIsKilled) {
    Orvo::Saving::KilledGame::PlayAndKill(30, [this](const auto& report) {
        // Continues from what the previous game saved and also brings in the rules written by the
        // constructor, which ran after the base class had started the game.
        Restart();
        PlayUntilKilled(report);
    });
}

}  // namespace
}  // namespace Entities::Seasonality
