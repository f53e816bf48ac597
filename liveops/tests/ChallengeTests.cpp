/*
 * Checks the challenge modules of a season by running them inside a small game whose definitions
 * are JSON texts written by the fixture. The fixture's constructor writes the assets and then
 * restarts the game, so that the season is built from them. Tests drive attempts through Play or
 * through single calls on a level context, and move the clock to cross days and seasons. The
 * modules of successive seasons work on the same saved progress, which is why much of the checking
 * happens after a Restart. A module belongs to one season and one start of the game, so tests look
 * it up again after either has changed.
 */
#include "game/level/fight/run/AfterLevelData.h"
#include "game/level/fight/run/RunInstance.h"
#include "liveops/challenges/ChallengeEntryCostModule.h"
#include "liveops/challenges/ChallengeLevelContext.h"
#include "liveops/challenges/ChallengeMutatorModule.h"
#include "liveops/challenges/ChallengeProgressRewards.h"
#include "liveops/challenges/ChallengeScores.h"
#include "liveops/challenges/ChallengesManager.h"
#include "liveops/challenges/TrialCardModule.h"
#include "liveops/tests/Letters.h"
#include "liveops/tests/SeasonsTest.h"
#include "services/analytics/tests/ReceivedAnalytics.h"
#include "services/news/NewsManager.h"

namespace Entities::Seasonality {
namespace {

using namespace std::literals;
using Level::RunInstance;
using Level::RunResultType;
using std::chrono::days;

// A challenge with a checkpoint every four stages, three floors in an attempt, and three attempts a day. Each checkpoint gives 100 coins. The second
// and the fourth level that the hero reaches in a run give 10 coins each.
class ChallengeTest : public Orvo::Seasonality::SeasonsTest {
protected:
    // The argument is a piece of JSON that goes into the entry cost module, so a derived fixture
    // can replace the rules for attempts and keep the rest. With the default, the three purchases
    // of a day cost 10, 20 and 25 gems: first the list, then the escalating cost.
    explicit ChallengeTest(const std::string& attempts = R"("freeAttemptsPerPeriod": 3, "maxPurchaseCount": 3,
            "purchaseCostList": [{"currency": "data/gems", "amount": 10}], "escalatingBaseCost": {"currency": "data/gems", "amount": 20}, "escalatingIncrement": 5)") {
        for (const char* id : {"store", "challenge", "attempts", "rewards", "score", "rules", "boss", "floorPay"}) {
            Write(fmt::format("data/{}", id), fmt::format(R"({{"$type": "SeasonModuleID", "uniqueID": "{}"}})", id));
        }
        Write(
            "data/moduleIDs",
            R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/store", "data/challenge", "data/attempts", "data/rewards", "data/score", "data/rules"]})");
        Write("data/nextFloor", R"({"$type": "AfterLevelDataKey"})");
        // The store module of the season refers to this variable. Later seasons of the same
        // definition use it too, so progress and bought attempts carry over.
        Write("data/memory", R"({"$type": "SeasonPersistenceProviderDataVariable", "saveID": "memory", "dataContainerDefinition": "data/progress"})");
        Write(
            "data/stage",
            R"({"$type": "ChallengeStageDefinition", "uniqueID": "stage", "flow": {"$type": "ClassicLevelFlowDefinition", "waves": [{"duration": 1}]}})");
        // The modifier scales the 30 coins by the part of the attempt that was won: two of three
        // floors pay 20 coins, one floor pays 10.
        Write("data/floors",
              R"({"$type": "BundleDefinition", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 30,
            "modifier": {"$type": "ChallengeAttemptPercentageRewardModifier"}}}]})");
        Write("data/stages", R"({"$type": "StageGroup", "uniqueID": "stages", "loop": ["data/stage"]})");
        Write(
            "data/pay",
            R"({"$type": "BundleDefinition", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 100}}]})");
        // These fragments are inserted by position below, because the store and the reward of 10
        // coins are each needed in two places. They are arguments and not format strings, so their
        // braces are single, while those in the format string are doubled.
        std::string store = R"("persistenceProvider": {"id": "data/store"})",
                    ten = R"("reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10})";
        // Seven days of play and one day of cooldown give a period of eight days. Adding 8 days to
        // the clock therefore leads to the same moment of the next season, and adding 7 days to
        // the first moment of a season leads into the cooldown, when no season is active.
        WriteSeason(
            "night",
            R"({"$type": "PeriodicSeasonPreset", "id": "night", "start": "2026-01-01T00:00:00Z", "duration": "7.00:00:00", "cooldown": "1.00:00:00"})",
            fmt::format(R"({{"$type": "PersistenceProviderModule", "id": "data/store", "data": "data/memory"}},
                        {{"$type": "CheckpointChallengeModule", "window": "data/window", "id": "data/challenge", "stageGroup": "data/stages", "checkpointStageInterval": 4, "checkpointRewardGenerator": "data/pay", "nextFloorKey": "data/nextFloor", {0}}},
                        {{"$type": "ChallengeEntryCostModule", "id": "data/attempts", {1}}},
                        {{"$type": "ChallengeStageProgressRewardsModule", "id": "data/rewards", "fixedRewards": [{{"goal": 4, {2}}}],
                            "repeatingRewards": [{{"startAt": 2, "interval": 2, {2}}}], "periodicRewardsReset": true, {0}}},
                        {{"$type": "ChallengeScoreModule", "id": "data/score", "pointsPerRun": 1000, "pointsPerInGameLevel": 10}},
                        {{"$type": "ChallengeMutatorModule", "id": "data/rules"}},
                        {{"$type": "ChallengeRunRewardsModule", "id": "data/floorPay", "runReward": "data/floors"}},
                        {{"$type": "ChallengeBossDamageScoreModule", "id": "data/boss"}})",
                        store, attempts, ten));
        Restart();
    }
    // Needs an active season that has a module of type T, since the result is dereferenced at
    // once. During the cooldown, use TryGetSeason instead. T may be a base class, as with
    // AChallengeProgressRewardsModule.
    template <class T>
    T& Module() {
        return *seasons->TryGetActiveModule<T>();
    }
    CheckpointChallengeModule& Challenge() { return Module<CheckpointChallengeModule>(); }
    // Gives the current stage, the checkpoint and the furthest stage reached in one text, so that
    // a single comparison covers all three. A furthest stage of -1 means that no stage has been
    // played yet.
    std::string Place() {
        return fmt::format("{} of {}, {}", Challenge().CurrentStageIndex(), Challenge().CheckpointStageIndex(), Challenge().MaxReachedStageIndex());
    }

    // Plays an attempt that wins floorsWon floors and ends with the given result.
    std::shared_ptr<RunInstance> Play(int floorsWon, RunResultType end = RunResultType::Loss, int level = 1) {
        std::shared_ptr<Level::ALevelContext> context = Challenge().GenerateLevelContext();
        // Each floor gets its own run, while the context is shared by the whole attempt. Play(2)
        // wins two floors and ends the third with the given result. Play(3) wins the last floor,
        // so HasNextFloor stops the loop and the given result isn't used.
        for (;; --floorsWon) {
            auto run = std::make_shared<RunInstance>(context);
            run->PlayerInGameLevel = level;
            run->Result = floorsWon > 0 ? RunResultType::Win : end;
            // The victory is saved before the context is asked for a next floor, and the result of
            // the attempt is recorded before the event of its last run is sent. Floors in between
            // send their event but record no result, because the attempt is still going on.
            if (run->IsWin()) context->SaveVictory(*run);
            bool goesOn = run->IsWin() && context->HasNextFloor();
            if (!goesOn) context->RecordResult(*run);
            run->DispatchRunEndedEvent(nullptr);
            if (!goesOn) return run;
            context->ProceedToNextFloor();
        }
    }
};

TEST_F(ChallengeTest, RegistersAllHooksOfAModule) {
    auto context = Challenge().GenerateLevelContext();
    // The counts depend on the modules that the constructor lists. Adding a module with one of
    // these hooks to the season changes them.
    EXPECT_EQ(context->HooksOf<Level::IRunStartingHook>().size(), 3u) << "One hook of the boss, one of the attempts and one of the challenge";
    EXPECT_EQ(context->HooksOf<Level::IBattleExitingHook>().size(), 1u);
}

TEST_F(ChallengeTest, AdvancesOnlyAfterTheCheckpointRewardIsClaimed) {
    EXPECT_EQ(Place(), "0 of 0, -1");
    // A lost floor counts as reached, so the furthest stage rises from -1 to 0. The current stage
    // can't fall below the checkpoint and stays at 0.
    Play(0);
    EXPECT_EQ(Place(), "0 of 0, 0");
    Play(2, RunResultType::Surrender);
    EXPECT_EQ(Place(), "2 of 0, 2") << "The player continues with the floor that was given up";
    // Unlike giving up, a loss costs one stage: the player falls from 2 to 1, but the furthest
    // stage remains 2.
    Play(0);
    EXPECT_EQ(Place(), "1 of 0, 2");
    EXPECT_FALSE(Challenge().IsAdvanceAvailable());
    // Winning stages 1, 2 and 3 reaches stage 4, the next checkpoint. The current stage is held at
    // 3 until the reward is claimed and Advance is called.
    Play(3);
    EXPECT_EQ(Place(), "3 of 0, 4") << "The reward of the checkpoint must be claimed first";
    EXPECT_FALSE(Challenge().IsPlayActionAvailable());
    EXPECT_FALSE(Challenge().Advance());
    EXPECT_TRUE(Challenge().TryToClaimIntervalReward());
    EXPECT_FALSE(Challenge().TryToClaimIntervalReward());
    EXPECT_EQ(Balance(coins), 100);
    // Advance also requires that no level reward is waiting. Play uses level 1 by default, below
    // the first goal of 2, so only the checkpoint reward matters here.
    EXPECT_TRUE(Challenge().Advance());
    EXPECT_FALSE(Challenge().Advance());
    EXPECT_EQ(Place(), "4 of 4, 4");
    // The loss has no effect on the position, because the new checkpoint is now the lower limit.
    Play(0);
    EXPECT_EQ(Place(), "4 of 4, 4");
}

TEST_F(ChallengeTest, NewSeasonContinuesFromTheLastCheckpoint) {
    Play(3);
    // The first attempt leads to stage 3 and this one to stage 5, past the checkpoint at 4. The
    // reward is claimed without a call of Advance, so the checkpoint is still 0 when the season
    // changes.
    Play(2);
    EXPECT_TRUE(Challenge().TryToClaimIntervalReward());
    Frame();
    // The clock moves after the last frame, so the change of season happens while the game is
    // closed. The current stage returns to the checkpoint, but the furthest stage of 5 and the
    // claim are kept.
    wallClock += days(8);
    Restart();
    EXPECT_EQ(Place(), "0 of 0, 5");
    EXPECT_FALSE(Challenge().TryToClaimIntervalReward()) << "Claimed last week";
    EXPECT_TRUE(Challenge().Advance());
    Play(3);
    // This time the clock moves before the frame, so the running game itself has to handle the
    // change of season. The furthest stage is now 8, which makes the second checkpoint reward
    // available.
    wallClock += days(8);
    Frame();
    Restart();
    EXPECT_EQ(Place(), "4 of 4, 8");
    EXPECT_EQ(Challenge().IntervalRewardsClaimed(), 1);
    Play(1);
    Play(3);
    EXPECT_TRUE(Challenge().TryToClaimIntervalReward()) << "The reward of the second checkpoint";
    EXPECT_EQ(Balance(coins), 200);
    EXPECT_TRUE(Challenge().Advance());
    // Two periods of 8 days and these 7 days end in the cooldown of the third season. No module is
    // active then, so the next season is found with TryGetSeason.
    wallClock += days(7);
    Restart();
    auto* next = seasons->TryGetSeason([](const SeasonInstance&) { return true; })->TryGetModule<CheckpointChallengeModule>();
    EXPECT_FALSE(next->IsInProgress());
    EXPECT_EQ(next->CurrentStageIndex(), 8) << "The next run starts at this stage";
}

TEST_F(ChallengeTest, PromisesNoFurtherAttemptIfTheSeasonEndsDuringTheLastOne) {
    auto* key = Engine::Assets::Load<Level::AfterLevelDataKey>("data/nextFloor");
    // The run is created while the season is active, since its context comes from the active
    // challenge. It is ended only after the season is over.
    auto last = std::make_shared<RunInstance>(Challenge().GenerateLevelContext());
    // While the season still runs, a lost attempt leaves a value under the key, as further
    // attempts are possible. This shows that the missing value below is due to the end of the
    // season.
    EXPECT_TRUE(Play(0)->AfterLevelData().TryGet<int>(key));
    wallClock += days(7);
    Frame();
    last->DispatchRunEndedEvent(nullptr);
    EXPECT_FALSE(last->AfterLevelData().TryGet<int>(key));
}

TEST_F(ChallengeTest, NeverPaysALostFloorAsAWonOne) {
    Write("data/stage", R"({"$type": "ChallengeStageDefinition", "uniqueID": "stage",
        "flow": {"$type": "EndlessLevelFlowDefinition", "predefinedWavePresets": [{"duration": 1}], "repeatingWavePresets": [{"duration": 1}]}})");
    // The stage was replaced after the constructor had already started the game, so another start
    // is needed to use it.
    Restart();
    RunInstance run(Challenge().GenerateLevelContext());
    run.Result = RunResultType::Loss;
    // The index is far beyond the single predefined wave, so progress measured against that wave
    // would exceed a whole floor. The expected scale is half of the third that a won floor counts
    // for, about 0.17.
    run.LevelContext().CurrentWaveIndex = 7;
    auto pay = run.LevelContext().GetCurrentRewardState(run).RewardEntries().front().Context;
    EXPECT_FLOAT_EQ(pay->RewardScale, 0.5f / 3);
    EXPECT_EQ(pay->NewChallengeStagesCompleted, 0);
}

// The game is killed on the third floor of an attempt. The player must keep the progress of the floors that were won, and get its rewards.
TEST_F(ChallengeTest, KeepsWonFloorsIfTheGameIsKilledDuringAnAttempt) {
    Write("data/newsSave", R"({"$type": "NewsDataVariable", "saveID": "news", "dataContainerDefinition": "data/progress"})");
    Write("data/letter", R"({"$type": "WindowDefinition", "ID": "letter"})");
    Write("data/news", R"({"$type": "NewsConfig", "window": "data/letter"})");
    // Replaces the game's template with one that also has a NewsManager, because the rewards of an
    // interrupted attempt arrive as letters.
    Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
        {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"}, {"$type": "SeasonalityManager", "data": "data/seasonsSave"}]})");
    Restart();
    // Lists the amounts of all letters in order, so a second payment would show up as another
    // number. The service is looked up on each call, because the game is restarted between the
    // calls.
    auto letters = [] {
        std::string money;
        for (const auto& letter : Orvo::Core::AGame::Service<Orvo::News::NewsManager>()->NewsInstances()) {
            auto* gift = letter->TryGetComponent<Orvo::News::RewardInstanceNewsComponent>();
            auto amounts = Orvo::Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(gift ? gift->Reward() : nullptr);
            for (const auto& amount : amounts) money += std::to_string(amount.Value()) + " ";
        }
        return money;
    };
    // Saves a victory and moves on, but sends no event and records no result. To the save, this
    // looks like a game that was killed on the following floor.
    auto winFloor = [](RunInstance& run) {
        run.Result = RunResultType::Win;
        run.LevelContext().SaveVictory(run);
        run.LevelContext().ProceedToNextFloor();
    };
    RunInstance won(Challenge().GenerateLevelContext());
    for (int floor = 0; floor < 2; ++floor) winFloor(won);
    // The first start must pay for the interrupted attempt. The second one must find it settled
    // and send nothing more.
    for (int start = 0; start < 2; ++start) {
        Frame();
        Restart();
        EXPECT_EQ(Place(), "2 of 0, 2");
        EXPECT_EQ(letters(), "20 ") << "for two floors of three";
    }
    // This attempt also wins a floor, but Play records its result. That closes the attempt, so the
    // next start has nothing to pay by letter.
    Play(1);
    Frame();
    Restart();
    EXPECT_EQ(letters(), "20 ") << "An attempt that has ended must not be paid again";
    RunInstance last(Challenge().GenerateLevelContext());
    winFloor(last);
    // One won floor of three gives a third of 30 coins, which explains the second letter with 10.
    Later(days(7));
    Restart();
    EXPECT_EQ(letters(), "20 10 ") << "The season ended during the attempt";
    // The ended season is kept for later, because after another day the lookup of the active
    // challenge leads to the next season.
    auto* ended = seasons->TryGetSeason([](const SeasonInstance& run) { return run.CurrentState() == SeasonState::Ended; });
    Later(days(1));
    RunInstance next(Challenge().GenerateLevelContext());
    winFloor(next);
    // Both seasons share the saved progress, so the old module can see an unfinished attempt
    // there. It must recognise that the attempt belongs to the next season and leave it alone.
    ended->TryGetModule<CheckpointChallengeModule>()->SendLeftovers();
    EXPECT_EQ(letters(), "20 10 ") << "The attempt in the next season is still running";
}

TEST_F(ChallengeTest, PlacesTheProgressBarAlongAVerticalList) {
    Write("templates/row", R"({"components": [{"$type": "RectTransform", "size": [300, 90]}, "BoardProgressRewardDisplay"]})");
    Write("templates/road", R"({"name": "Road", "components": [
        {"$type": "RectTransform", "size": [300, 500]}, {"$type": "ScrollRect", "content": "#Road/Content"},
        {"$type": "RecyclingList", "template": "templates/row", "spacing": 10},
        {"$type": "ResolverSeasonController", "components": [
            {"$type": "ChallengeProgressRewardsComponent", "scroller": "#Road", "progressBarRoot": "#Road/Content/Bar", "unclaimedDisplayCount": 4}]}],
        "children": [{"name": "Content", "components": ["RectTransform"], "children": [
            {"name": "Bar", "components": [{"$type": "RectTransform", "anchorMin": [0.5, 1], "anchorMax": [0.5, 1], "pivot": [0.5, 1], "size": [20, 20]}]}]}]})");
    auto& road = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/road"));
    const auto& bar = *road.FindChild("Content")->FindChild("Bar")->GetComponent<Engine::RectTransform>();
    // Rows are 90 high with a gap of 10, so their middles are 100 apart, starting 45 below the
    // top. The bar hangs from its top edge, which puts it at -45.
    EXPECT_EQ(bar.AnchoredPosition(), Engine::Vector2(0, -45)) << "From the middle of the first row";
    // The middle of the fourth row is at 345, and 345 - 45 = 300. The count of four comes from
    // unclaimedDisplayCount.
    EXPECT_EQ(bar.Size(), Engine::Vector2(20, 300)) << "To the middle of the fourth row";
    Later(days(8));
    EXPECT_EQ(bar.Size(), Engine::Vector2(20, 300)) << "The next season has listed fewer rewards when the window shows it";
}

TEST_F(ChallengeTest, RefillsAttemptsDailyAndSellsMore) {
    auto& attempts = Module<ChallengeEntryCostModule>();
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(attempts.TryConsumeAttempt());
    EXPECT_FALSE(attempts.TryConsumeAttempt());
    // A failed purchase must not raise the count, or the player would lose one of the day's
    // purchases and pay a higher price next time.
    EXPECT_FALSE(attempts.TryPurchaseAttempt()) << "The player has no gems";
    EXPECT_EQ(attempts.PurchaseCount(), 0);
    Money().AddCurrency({gems, 100});
    std::string prices;
    while (attempts.CanPurchaseMoreAttempts()) {
        prices += std::to_string(attempts.NextPurchaseCost().Value()) + " ";
        EXPECT_TRUE(attempts.TryPurchaseAttempt());
    }
    EXPECT_EQ(prices, "10 20 25 ");
    // The three purchases cost 10 + 20 + 25 = 55 of the 100 gems.
    EXPECT_EQ(Balance(gems), 45);
    EXPECT_EQ(attempts.RemainingAttempts(), 3);

    // Three resets pass, but they add three free attempts in total to the three bought ones. The
    // extra hour puts the clock off the daily boundary, so the next reset is 23 hours away.
    Later(3 * 24h + 1h);
    EXPECT_EQ(attempts.RemainingAttempts(), 6) << "Bought attempts are kept";
    // Free attempts are used before bought ones. These four take all three free attempts and one
    // bought attempt, so two bought ones are left. Otherwise the next refill would give fewer than
    // the 5 expected below.
    for (int i = 0; i < 4; ++i) EXPECT_TRUE(attempts.TryConsumeAttempt());
    EXPECT_TRUE(attempts.CanPurchaseMoreAttempts());
    EXPECT_EQ(attempts.TimeUntilNextReset(), 23h) << "Each day starts at the same time as the first day";
    // Going back over two resets and forward again must not count as new days, or the free
    // attempts would be refilled for nothing.
    Later(-48h);
    Later(48h);
    EXPECT_EQ(attempts.RemainingAttempts(), 2) << "The clock was turned back and forth";
    Later(23h);
    EXPECT_EQ(attempts.RemainingAttempts(), 5) << "Unused free attempts aren't added up";
    EXPECT_TRUE(attempts.HasNextReset());
    // The clock is now at the start of the seventh day. The following reset would fall on the end
    // of the season, so there is none.
    Later(days(2));
    EXPECT_FALSE(attempts.HasNextReset()) << "The challenge ends before the next day";
    Later(days(1));
    EXPECT_FALSE(attempts.CanPurchaseMoreAttempts()) << "The challenge is over";
    EXPECT_FALSE(attempts.TryPurchaseAttempt());
    // The next season has begun and has its own module, so the reference from above can't be used.
    // The 5 are two bought attempts and three fresh free ones.
    Later(days(1));
    EXPECT_EQ(Module<ChallengeEntryCostModule>().RemainingAttempts(), 5) << "The attempts are kept in the next challenge";
}

TEST_F(ChallengeTest, GrantsAttemptsUpToTheLimitOfThePeriod) {
    auto& attempts = Module<ChallengeEntryCostModule>();
    EXPECT_EQ(attempts.GrantAttempts(2), 2);
    // Grants share the daily limit of three with purchases. After two granted attempts there is
    // room for one more, and then none, which also closes the shop. A negative amount is ignored
    // and takes nothing away.
    EXPECT_EQ(attempts.GrantAttempts(2), 1);
    EXPECT_EQ(attempts.GrantAttempts(2), 0);
    EXPECT_EQ(attempts.GrantAttempts(-5), 0);
    EXPECT_EQ(attempts.RemainingAttempts(), 6);
    EXPECT_FALSE(attempts.CanPurchaseMoreAttempts());
}

TEST_F(ChallengeTest, RefundsAnAttemptIfItsBattleDoesNotStart) {
    // Looks up the module on each call, because a reference wouldn't outlast the restarts in this
    // test.
    auto attempts = [this]() -> ChallengeEntryCostModule& { return Module<ChallengeEntryCostModule>(); };
    EXPECT_TRUE(attempts().TryConsumeAttempt());
    Frame();
    Restart();
    EXPECT_EQ(attempts().RemainingAttempts(), 3);
    EXPECT_TRUE(attempts().TryConsumeAttempt());
    // Closing the level before OnRunStarting returns the attempt, just as a restart does. Once the
    // run has started, as below, neither of them gives it back.
    attempts().OnRunLevelClosed(nullptr);
    EXPECT_EQ(attempts().RemainingAttempts(), 3);
    EXPECT_TRUE(attempts().TryConsumeAttempt());
    RunInstance run;
    attempts().OnRunStarting(run);
    attempts().OnRunLevelClosed(nullptr);
    Frame();
    Restart();
    EXPECT_EQ(attempts().RemainingAttempts(), 2);
}

// A player uses all free attempts, buys one more and closes the game before its battle begins. The challenge ends before the next start.
TEST_F(ChallengeTest, KeepsABoughtAttemptWhoseBattleNeverBegan) {
    Money().AddCurrency({gems, 10});
    RunInstance run;
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(Module<ChallengeEntryCostModule>().TryConsumeAttempt());
        // Starting the run makes the use of these free attempts final. Only the bought attempt is
        // still open when the game closes.
        Module<ChallengeEntryCostModule>().OnRunStarting(run);
    }
    EXPECT_TRUE(Module<ChallengeEntryCostModule>().TryPurchaseAttempt());
    EXPECT_TRUE(Module<ChallengeEntryCostModule>().TryConsumeAttempt());
    Frame();
    wallClock += days(8);
    Restart();
    // Three free attempts and the returned one. It must come back as a bought attempt, because a
    // returned free one would be absorbed by the refill and leave 3.
    EXPECT_EQ(Module<ChallengeEntryCostModule>().RemainingAttempts(), 4);
    wallClock += days(8);
    Frame();
    Restart();
    EXPECT_EQ(Module<ChallengeEntryCostModule>().RemainingAttempts(), 4) << "It is returned only once";
}

class ChallengeForMoney : public ChallengeTest {
protected:
    // Attempts are paid from the gem balance here: 2 gems each, with a daily refill to 6, which is
    // enough for three. The price list has one entry and no escalating cost, so one attempt a day
    // is for sale.
    ChallengeForMoney()
        : ChallengeTest(R"("storageMode": "Currency", "currency": "data/gems", "perAttemptCost": 2, "periodicGrantAmount": 6,
                           "purchaseCostList": [{"currency": "data/coins", "amount": 5}])") {}
};
TEST_F(ChallengeForMoney, RefillsTheCurrencyWithoutReducingIt) {
    auto& attempts = Module<ChallengeEntryCostModule>();
    EXPECT_EQ(Balance(gems), 6);
    EXPECT_EQ(attempts.RemainingAttempts(), 3);
    // Listening starts before the attempt is used, so that its event is among those received.
    auto& analytics = Orvo::Analytics::ListenToAnalytics();
    EXPECT_TRUE(attempts.TryConsumeAttempt());
    // The refill tops the balance up from 4 to 6 and doesn't add the full 6. At 10 gems, as after
    // the next day, it changes nothing.
    Later(days(1));
    EXPECT_THAT(analytics.received, testing::Contains(testing::HasSubstr(R"("attempt_entry","storage_mode":"Currency","gems_amount":2)")));
    EXPECT_EQ(Balance(gems), 6);
    Money().AddCurrency({gems, 4});
    Later(days(1));
    EXPECT_EQ(Balance(gems), 10);
    Money().AddCurrency({coins, 5});
    EXPECT_TRUE(attempts.TryPurchaseAttempt());
    EXPECT_EQ(Balance(gems), 12);
    EXPECT_EQ(Balance(coins), 0);
    EXPECT_FALSE(attempts.TryPurchaseAttempt()) << "Only one attempt is for sale";
    // Unlike in the other mode, grants are possible although the day's purchase is used up. Two
    // attempts add 4 gems to the 12.
    EXPECT_EQ(attempts.GrantAttempts(2), 2);
    EXPECT_EQ(Balance(gems), 16);
    // Of the 16 gems, 6 come from bought or granted attempts. Seven attempts cost 14 and use the
    // other 10 gems first, so the 2 left belong to a bought attempt. The refill adds its 6 to
    // them, which gives 8.
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(attempts.TryConsumeAttempt());
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(attempts.TryConsumeAttempt());
    Later(days(1));
    EXPECT_EQ(Balance(gems), 8) << "The refill keeps bought attempts";
}

TEST_F(ChallengeForMoney, KeepsABoughtAttemptWhoseBattleNeverBegan) {
    Money().AddCurrency({coins, 5});
    EXPECT_TRUE(Module<ChallengeEntryCostModule>().TryPurchaseAttempt());
    RunInstance run;
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(Module<ChallengeEntryCostModule>().TryConsumeAttempt());
        Module<ChallengeEntryCostModule>().OnRunStarting(run);
    }
    EXPECT_TRUE(Module<ChallengeEntryCostModule>().TryConsumeAttempt());
    Frame();
    wallClock += days(8);
    Restart();
    // The unstarted attempt returns its 2 gems as bought ones, on top of the refill of 6. Counted
    // as ordinary gems, they would be topped up to just 6.
    EXPECT_EQ(Balance(gems), 8);
}

TEST_F(ChallengeTest, GrantsRewardsForTheBestRunSinceTheCheckpoint) {
    auto& rewards = Module<AChallengeProgressRewardsModule>();
    rewards.SetDisplayLimit(3);
    auto goals = [&] {
        std::string text;
        for (const auto& step : rewards.Rewards()) text += std::to_string(step.Goal) + " ";
        return text;
    };
    // The repeating rewards start at 2 and come every 2 levels, so they would also have one at 4.
    // The fixed reward takes that place, and the goal is listed once.
    EXPECT_EQ(goals(), "2 4 6 ") << "A fixed reward replaces a repeating one";
    Play(0, RunResultType::Loss, 7);
    // The weaker run must not lower the progress. Level 7 stays the best and covers the goals 2, 4
    // and 6.
    Play(0, RunResultType::Surrender, 5);
    EXPECT_EQ(rewards.MaxProgress(), 7);
    EXPECT_EQ(rewards.ReachedRewardCount(), 3);
    rewards.ClaimAllRewards();
    // The second call must pay nothing, so the balance stays at three rewards of 10 coins.
    rewards.ClaimAllRewards();
    EXPECT_EQ(Balance(coins), 30);
    EXPECT_FALSE(rewards.HasClaimableRewards());

    Play(3, RunResultType::Loss, 8);
    // The two attempts lead to stage 3 and then to stage 5, past the checkpoint at 4. Level 8 from
    // the first of them makes one more level reward available.
    Play(2);
    EXPECT_TRUE(Challenge().TryToClaimIntervalReward());
    EXPECT_FALSE(Challenge().Advance()) << "The reward for level 8 is still unclaimed";
    rewards.ClaimAllRewards();
    // 30 coins from before, 100 for the checkpoint and 10 for level 8. Advance then resets the
    // progress, so levels count anew from this checkpoint.
    EXPECT_EQ(Balance(coins), 140);
    EXPECT_TRUE(Challenge().Advance());
    EXPECT_EQ(rewards.MaxProgress(), 0);
}

// The weekly reset of the rewards and the end of the season are on the same Thursday, 8 January 2026. Together they must send only one letter.
TEST_F(ChallengeTest, SendsUnclaimedRewardsInASingleLetter) {
    Orvo::News::Letters letters;
    // Level 5 covers the goals 2 and 4, which makes 20 coins.
    Play(0, RunResultType::Loss, 5);
    Later(days(7));
    EXPECT_EQ(letters.text, "20 coins ");
    Later(days(1));
    Restart();
    EXPECT_EQ(letters.text, "20 coins ");
    EXPECT_EQ(Module<AChallengeProgressRewardsModule>().MaxProgress(), 0);
}

TEST_F(ChallengeTest, SendsRewardsByLetterIfARunEndsAfterTheSeason) {
    Orvo::News::Letters letters;
    auto run = std::make_shared<RunInstance>(Challenge().GenerateLevelContext());
    Later(days(7));
    // The run hasn't reported its level yet, so there is nothing to send when the season ends. The
    // reward arises with the event below, when it can no longer be claimed in the challenge, and
    // goes straight into a letter.
    EXPECT_EQ(letters.text, "");
    run->PlayerInGameLevel = 5;
    run->Result = RunResultType::Loss;
    run->DispatchRunEndedEvent(nullptr);
    EXPECT_EQ(letters.text, "20 coins ");
}

TEST_F(ChallengeTest, ShowsTheMutatorsOfAnUpcomingSeason) {
    Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "SeasonDefinitionTranslator", "asset": "data/seasons"},
        {"type": "SeasonModuleIDTranslator", "asset": "data/moduleIDs"}, {"type": "LevelMutatorsTranslator", "asset": "data/mutators"}]})");
    std::string pool;
    for (int i = 0; i < 9; ++i) {
        Write(fmt::format("data/rule{}", i), fmt::format(R"({{"$type": "VisualOnlyMutator", "uniqueID": "rule{}"}})", i));
        pool += fmt::format(R"({}"data/rule{}")", i == 0 ? "" : ", ", i);
    }
    Write("data/mutators", R"({"$type": "LevelMutatorsTranslator", "definitions": [)" + pool + "]}");
    Write("data/night", fmt::format(R"({{"$type": "SeasonDefinition", "uniqueID": "night",
        "modules": [{{"$type": "ChallengeMutatorModule", "id": "data/rules", "randomPickCount": 3, "mutatorPool": [{}]}}],
        "presets": [{{"$type": "PeriodicSeasonPreset", "id": "later", "start": "2026-01-05T00:00:00Z", "duration": "7.00:00:00"}}]}})",
                                    pool));
    Restart();
    // The season starts on 5 January, four days after the clock of the test, so it isn't active
    // yet and has to be found by its ID.
    auto* season = seasons->TryGetSeason([](const SeasonInstance& run) { return run.IDText().starts_with("later"); });
    auto& rules = *season->TryGetModule<ChallengeMutatorModule>();
    auto announced = rules.ActiveMutators();
    EXPECT_EQ(announced.size(), 3u);
    Later(days(5));
    EXPECT_TRUE(rules.IsInProgress());
    // Three of nine mutators allow 84 different sets, so a new pick at the start of the season
    // would hardly match the announced one by chance.
    EXPECT_EQ(rules.ActiveMutators(), announced);
}

// Three of four cards are shown. If the player watches a video ad for other cards, the fourth one must be among them.
TEST_F(ChallengeTest, IncludesUnseenCardsIfOtherCardsAreRequested) {
    TrialCardModule cards;
    Level::SkillInstances skills;
    for (int i = 0; i < 4; ++i) {
        std::string id = fmt::format("skill{}", i);
        Write("data/" + id, fmt::format(R"({{"$type": "InstantActionSkillDefinition", "uniqueID": "{}"}})", id));
        skills.push_back(Engine::Assets::Load<Level::ASkillDefinition>("data/" + id)->TryGenerateSkillInstance(nullptr));
    }
    auto shown = cards.PickRandomChoices(skills);
    ASSERT_EQ(shown.size(), 3u);
    // Three cards are wanted but only one is unseen, so the rest is filled with cards already
    // shown. The unseen card comes first, which the check of the front element relies on.
    auto others = cards.PickRandomChoices(skills, shown);
    EXPECT_EQ(others.size(), 3u);
    EXPECT_EQ(std::ranges::count(shown, others.front()), 0);
    // Without an unseen card there is nothing new to offer, so the result is empty instead of the
    // same cards again.
    EXPECT_TRUE(cards.PickRandomChoices(shown, shown).empty());
    EXPECT_EQ(cards.PickRandomChoices({skills[0], skills[0]}).size(), 1u) << "The player took this card twice";
}

TEST_F(ChallengeTest, StoresASingleCardEvenIfTheGameRestartsBeforeTheChoice) {
    Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "SeasonDefinitionTranslator", "asset": "data/seasons"},
        {"type": "SeasonModuleIDTranslator", "asset": "data/moduleIDs"}, {"type": "SkillDefinitionsTranslator", "asset": "data/skills"}]})");
    Write("data/skills", R"({"$type": "SkillDefinitionsTranslator", "definitions": ["data/heal"]})");
    Write("data/heal", R"({"$type": "InstantActionSkillDefinition", "uniqueID": "heal"})");
    Write("data/cards", R"({"$type": "SeasonModuleID", "uniqueID": "cards"})");
    Write("data/moduleIDs", R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/cards"]})");
    Write(
        "data/night",
        R"({"$type": "SeasonDefinition", "uniqueID": "night", "modules": [{"$type": "TrialCardModule", "choiceWindow": "data/window", "id": "data/cards"}],
        "presets": [{"$type": "PeriodicSeasonPreset", "id": "night", "start": "2026-01-01T00:00:00Z", "duration": "7.00:00:00", "cooldown": "1.00:00:00"}]})");
    Restart();
    auto run = std::make_shared<RunInstance>();
    run->SetCurrentSkills({Engine::Assets::Load<Level::ASkillDefinition>("data/heal")->TryGenerateSkillInstance(nullptr)});
    Module<TrialCardModule>().OnRunFinished(run);
    // The only card is already on offer, so no other can be found. The choice must survive this
    // and the restart, although no rerolls are left.
    Module<TrialCardModule>().Reroll(Module<TrialCardModule>().PendingChoices());
    Frame();
    Restart();
    auto choices = Module<TrialCardModule>().PendingChoices();
    ASSERT_EQ(choices.size(), 1u);
    EXPECT_EQ(Module<TrialCardModule>().RerollsLeft(), 0);
    EXPECT_TRUE(Module<TrialCardModule>().TryStoreCard(*choices.front()));
    // A card can be stored once. Storing it also settles the choice, so nothing is pending after
    // the next start.
    EXPECT_FALSE(Module<TrialCardModule>().TryStoreCard(*choices.front()));
    EXPECT_TRUE(Module<TrialCardModule>().PickRandomChoices(choices).empty()) << "A kept card isn't offered again";
    Frame();
    Restart();
    EXPECT_TRUE(Module<TrialCardModule>().PendingChoices().empty());
    EXPECT_EQ(Module<TrialCardModule>().StoredCards().size(), 1u);
}

TEST_F(ChallengeTest, CalculatesTheScoreOfRuns) {
    auto& score = Module<ChallengeScoreModule>();
    // A win at stage 12 counts 13 stages and a loss counts 11, each worth 1000 points. Level 7
    // adds 70, and the last value is cut from 95.8 to 95. At stage 0, a loss gives 0 and not a
    // negative score.
    EXPECT_EQ(score.CalculateRunScore(12, true, 7, 95.8f), 13'000 + 70 + 95);
    EXPECT_EQ(score.CalculateRunScore(12, false, 7, 95.8f), 11'000 + 70 + 95);
    EXPECT_EQ(score.CalculateRunScore(0, false, 0, 0), 0);
    Play(1, RunResultType::Loss, 2);
    EXPECT_EQ(score.BestScore(), 1020) << "Only the floor that was won counts";
    // The won floor gives 1000 + 20 points. The lost one at stage 1 gives 20 for the level alone,
    // which enters the total but not the best score.
    EXPECT_EQ(score.TotalScore(), 1040);
    // The total is already above zero, so this addition would overflow an int. It must stop at the
    // maximum and stay there after the next run.
    score.AddRunScore(std::numeric_limits<int>::max(), {{"hbars", 2}});
    score.AddRunScore(5, {{"hbars", 1}});
    EXPECT_EQ(score.TotalScore(), std::numeric_limits<int>::max());
    EXPECT_EQ(score.CumulativeStats().at("hbars"), 3);
    // The cumulative stats add up both runs, 2 + 1, while the best stats stay with the run that
    // has the higher score.
    EXPECT_EQ(score.BestRunStats().at("hbars"), 2);
}

TEST_F(ChallengeTest, ClampsInvalidProgressInTheSave) {
    Play(3);
    Frame();
    auto& entry = *Module<Orvo::Seasonality::PersistenceProviderModule>().GetOrCreateEntry<CheckpointChallengePersistentEntry>(Challenge().ID());
    // Writes values into the save that play can't produce. They must be limited on loading, so
    // that the checkpoint reward can still be claimed afterwards.
    entry.MaxReachedStageIndex = std::numeric_limits<int>::max();
    entry.CheckpointStageIndex = -7;
    entry.SetChanged();
    Frame();
    Restart();
    EXPECT_EQ(Challenge().MaxReachedStageIndex(), MaxStageNumber);
    EXPECT_EQ(Challenge().CheckpointStageIndex(), 0);
    EXPECT_TRUE(Challenge().TryToClaimIntervalReward());
}

// A component that exists to hold a requirement, so that the requirement can be read from a
// template like any other field. The name of the described field is the key used in the JSON
// below.
struct Door : Engine::Component {
    static void Describe(Engine::TypeBuilder<Door>& type) { type.Field<&Door::opensWith>(); }
    std::shared_ptr<Orvo::Unlockables::IRequirement> opensWith;
};
// Constructed before the tests run, so that a template can name Door as a type.
const Engine::Described<Door> door;

TEST_F(ChallengeTest, RequirementIsMetOnlyWhileTheChallengeIsActive) {
    Write("templates/door",
          R"({"components": [{"$type": "Door", "opensWith": {"$type": "ChallengeActiveRequirement", "seasonModuleID": "data/challenge"}}]})");
    auto& requirement = *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/door")).GetComponent<Door>()->opensWith;
    bool isOpen = requirement.Evaluate();
    EXPECT_TRUE(isOpen);
    requirement.RegisterListeners();
    // After the first check, isOpen changes only in this listener. The checks below therefore
    // prove that the signal was sent at the end of the season and at the start of the next one,
    // not just that Evaluate is right.
    requirement.StateChangedSignal().AddListener([&] { isOpen = requirement.Evaluate(); });
    Later(days(7));
    EXPECT_FALSE(isOpen);
    Later(days(1));
    EXPECT_TRUE(isOpen);
    // The listener refers to a local variable, so the requirement must stop reacting to seasons
    // before the test returns.
    requirement.UnregisterListeners();
}

}  // namespace
}  // namespace Entities::Seasonality
