/*
 * Tests a wheel of prizes that is spun for gems: its odds, its draws, the ladder of extra rewards
 * for the number of draws, and its view. The two tests of the odds work on a plain object. The
 * others write JSON data for a season, restart the game to load it, move frames or the wall clock
 * forward, and compare balances and counters. A draw books its price and rewards at once, while
 * the view lets the displayed amount catch up later, so the two are checked separately. The last
 * test kills the running game and checks that the saved amounts still add up.
 */
#include "engine/Log.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/IShopping.h"
#include "framework/saving/tests/KilledGame.h"
#include "liveops/seasons/luckydraw/LuckyDrawController.h"
#include "liveops/seasons/luckydraw/LuckyDrawProgressRewardsModule.h"
#include "liveops/tests/SeasonsTest.h"
#include "services/news/NewsManager.h"

namespace Entities::Seasonality {
namespace {

using namespace std::literals;
using testing::ElementsAre;

// Draws a million times. Each reward must be drawn as often as the displayed chances promise, within the usual random deviation.
TEST(LuckyDrawOdds, MatchTheDisplayedChances) {
    // The last slot has weight 0. It must never be drawn, whatever is locked.
    LuckyDrawOdds odds{.Weights = {2, 30, 25, 20, 10, 8, 5, 0}, .UsesLocking = true, .PointsForJackpot = 5};
    std::vector<double> told(odds.Weights.size()), drawn(told.size()), spread(told.size());
    int withoutJackpot = 0;
    for (int i = 0; i < 1'000'000; ++i) {
        // A draw can lock or unlock slots and so change the chances. They are therefore read again
        // before each draw, and their sum is the expected number of hits.
        std::vector<float> chances = odds.Chances();
        for (std::size_t slot = 0; slot < told.size(); ++slot) {
            told[slot] += chances[slot];
            // A draw that hits with chance p has the variance p * (1 - p). The variances may be
            // added although the draws influence each other, because p already takes the earlier
            // draws into account.
            spread[slot] += chances[slot] * (1 - chances[slot]);
        }
        int slot = odds.Draw();
        ASSERT_GT(chances[slot], 0);
        ++drawn[slot];
        withoutJackpot = slot == odds.Jackpot ? 0 : withoutJackpot + 1;
        // The jackpot may be missed 5 times in a row, once for each point. The sixth draw must win
        // it.
        ASSERT_LE(withoutJackpot, 5);
    }
    // Five standard deviations make a failure by mere chance very rare. A slot with a constant
    // chance of 0.1 would have a variance of 90000, a deviation of 300 and thus a tolerance of
    // 1501. The added 1 leaves some room where the spread is close to 0.
    for (std::size_t slot = 0; slot < told.size(); ++slot) EXPECT_NEAR(drawn[slot], told[slot], 5 * std::sqrt(spread[slot]) + 1) << "slot " << slot;
    EXPECT_EQ(drawn.back(), 0);
}

TEST(LuckyDrawOdds, JackpotUnlocksAllSlots) {
    // The jackpot in slot 0 has no weight of its own, so the first two draws surely take slots 1
    // and 2, and the test does not depend on luck.
    LuckyDrawOdds odds{.Weights = {0, 1, 1}, .UsesLocking = true, .PointsForJackpot = 2};
    // Two draws collect the 2 points and the next one is certain, which makes 3. With both points
    // collected, 1 remains.
    EXPECT_EQ(odds.DrawsToCertainJackpot(), 3);
    odds.Draw();
    odds.Draw();
    EXPECT_EQ(odds.DrawsToCertainJackpot(), 1);
    EXPECT_THAT(odds.LockedSlots, testing::UnorderedElementsAre(1, 2));
    // All other slots are locked, so the jackpot gets the whole chance despite its weight of 0.
    EXPECT_THAT(odds.Chances(), ElementsAre(1, 0, 0));
    // Winning the jackpot starts a new round, which clears the locks and the points together.
    EXPECT_EQ(odds.Draw(), 0);
    EXPECT_TRUE(odds.LockedSlots.empty());
    EXPECT_EQ(odds.Points, 0);
}

// A season with a wheel of three rewards, the first of which is a very rare jackpot, and two additional rewards for 2 and 4 draws.
class LuckyDrawTest : public Orvo::Seasonality::SeasonsTest {
protected:
    // The files must be written before the restart, which loads them. A test that changes a file
    // later has to restart again.
    LuckyDrawTest() {
        Write("data/draw", R"({"$type": "SeasonModuleID", "uniqueID": "draw"})");
        Write("data/ladder", R"({"$type": "SeasonModuleID", "uniqueID": "ladder"})");
        Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
        Write("data/drawSave", R"({"$type": "LuckyDrawPersistentDataVariable", "saveID": "draws", "dataContainerDefinition": "data/progress"})");
        // The braces are left out, so that the same reward fits into a record with or without
        // further fields such as the frequency.
        std::string coins = R"("preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10})";
        // With a frequency of 1e-9, the jackpot practically comes up only when both other prizes
        // are locked. That makes the order predictable: the two other prizes first, then the
        // jackpot. All prizes are 10 coins, so the balance tells how many draws were rewarded.
        Write("data/prizes",
              fmt::format(R"({{"$type": "RollTableDefinition", "uniqueID": "prizes", "records": [{{"frequency": 1e-9, {0}}}, {{{0}}}, {{{0}}}]}})",
                          coins));
        Write("data/step", fmt::format(R"({{"$type": "BundleDefinition", "uniqueID": "step", "records": [{{{}}}]}})", coins));
        // A period lasts three days. A single draw costs 5 gems, and three at once cost 12 instead
        // of 15.
        WriteSeason(
            "fair", R"({"$type": "PeriodicSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "3.00:00:00"})",
            R"({"$type": "LuckyDrawModule", "window": "data/window", "id": "data/draw", "data": "data/drawSave", "badge": "data/badge", "rewards": "data/prizes", "useLocking": true,
                        "luckyPointsForJackpot": 100, "enableFreeDraw": true, "single": {"cost": {"currency": "data/gems", "amount": 5}},
                        "multi": {"amount": 3, "cost": {"currency": "data/gems", "amount": 12}}},
                       {"$type": "LuckyDrawProgressRewardsModule", "id": "data/ladder", "rewards": [{"draws": 2, "reward": "data/step"}, {"draws": 4, "reward": "data/step"}]})");
        Restart();
        Money().AddCurrency({gems, 100});
    }
    static bool IsBadgeLit() {
        return Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationEnabled();
    }
    // The result is used without a check, so the season must be running. The lookup is repeated on
    // each call, which lets a test go on using it after a restart.
    static LuckyDrawModule& Wheel() { return *Orvo::Core::AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetModule<LuckyDrawModule>(); }
    static LuckyDrawProgressRewardsModule& Ladder() { return *Wheel().TryGetModule<LuckyDrawProgressRewardsModule>(); }
};

TEST_F(LuckyDrawTest, DrawAppliesItsCostCountAndRewardsImmediately) {
    EXPECT_TRUE(Wheel().IsFreeDrawAvailable());
    EXPECT_TRUE(IsBadgeLit());
    EXPECT_TRUE(Wheel().DrawSingle());
    // The first draw was the free one, so no gems are gone.
    EXPECT_EQ(Balance(gems), 100);
    EXPECT_FALSE(Wheel().IsFreeDrawAvailable());
    EXPECT_FALSE(IsBadgeLit());

    auto draw = Wheel().DrawMultiple();
    ASSERT_TRUE(draw);
    EXPECT_EQ(draw->Slots.size(), 3);
    EXPECT_EQ(draw->LockedAfter.size(), 3);
    // The three draws cost 12 gems together. The coins come from all four draws, 4 * 10 = 40, and
    // are there before the next frame.
    EXPECT_EQ(Balance(gems), 88);
    EXPECT_EQ(Balance(coins), 40);
    Frame();

    // The checks after the restart show that the price, the prizes, the counters and the locks
    // were saved, not just changed in memory.
    Restart();
    EXPECT_EQ(Balance(coins), 40);
    EXPECT_EQ(Wheel().DrawCount(), 4);
    EXPECT_EQ(Wheel().TotalDrawCount(), 4);
    EXPECT_EQ(Wheel().DrawsToCertainJackpot(), 100) << "The third draw was the jackpot, because both other rewards were locked";
    // The jackpot removed the locks of the first two draws, so just the prize of the fourth draw
    // is locked.
    EXPECT_EQ(std::ranges::count(Wheel().GetAllRewardsDefinitions(), true, &LuckyDrawEntry::IsLocked), 1);
    EXPECT_FALSE(Wheel().IsFreeDrawAvailable());
    Later(12h + 1min);
    EXPECT_TRUE(Wheel().IsFreeDrawAvailable());
    EXPECT_TRUE(IsBadgeLit());

    // The next period has begun by now. It counts its draws from 0, while the total continues
    // across periods.
    Later(std::chrono::days(3));
    EXPECT_EQ(Wheel().DrawCount(), 0);
    EXPECT_EQ(Wheel().TotalDrawCount(), 4);
    EXPECT_TRUE(IsBadgeLit());
}

TEST_F(LuckyDrawTest, GrantsDrawsWithoutAPrice) {
    // Granted draws touch neither the gems nor the free draw, but they raise the draw count like
    // bought ones.
    auto draw = Wheel().GrantDraws(4);
    ASSERT_TRUE(draw);
    EXPECT_EQ(draw->Slots.size(), 4);
    EXPECT_GT(Balance(coins), 0);
    EXPECT_EQ(Balance(gems), 100);
    EXPECT_EQ(Wheel().DrawCount(), 4);
    EXPECT_TRUE(Wheel().IsFreeDrawAvailable());
    EXPECT_FALSE(Wheel().GrantDraws(0));
}

TEST_F(LuckyDrawTest, DoesNotDrawIfThePlayerCannotPay) {
    // Uses up the free draw, which would otherwise succeed without gems. The 4 gems below are one
    // too few for a single draw.
    Wheel().DrawSingle();
    Money().SetCurrency({gems, 4});
    EXPECT_FALSE(Wheel().DrawSingle());
    EXPECT_FALSE(Wheel().DrawMultiple());
    EXPECT_EQ(Balance(gems), 4);
    EXPECT_EQ(Wheel().DrawCount(), 1);
}

TEST_F(LuckyDrawTest, RevertsADrawIfItsRewardCannotBeClaimed) {
    Frame();
    // A wheel without rewards. Its spin seems to be claimable, but isn't.
    Write("data/nothing", R"({"$type": "LuckyWheelCoinsTypeDefinition", "window": "data/window", "uniqueID": "nothing"})");
    // The jackpot has a frequency of 0, so a draw has to hit the second record, whose claim fails.
    Write("data/prizes", R"({"$type": "RollTableDefinition", "uniqueID": "prizes", "records": [
        {"frequency": 0}, {"preset": {"$type": "LuckyWheelRewardPreset", "wheel": "data/nothing"}}]})");
    Write("templates/economy", R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"},
        {"$type": "GlobalRewardClaimer", "claimers": [{"$type": "LuckyWheelRewardClaimer"}]}]})");
    Restart();
    EXPECT_FALSE(Wheel().DrawSingle());
    // A failed draw must take back all of its effects: the used free draw, the price, both
    // counters, the points and the lock.
    EXPECT_TRUE(Wheel().IsFreeDrawAvailable());
    EXPECT_FALSE(Wheel().DrawMultiple());
    EXPECT_EQ(Balance(gems), 100);
    EXPECT_EQ(Wheel().DrawCount(), 0);
    EXPECT_EQ(Wheel().TotalDrawCount(), 0);
    EXPECT_EQ(Wheel().CurrentLuckyPoints(), 0);
    EXPECT_FALSE(Wheel().GetAllRewardsDefinitions().back().IsLocked);
}

TEST_F(LuckyDrawTest, ListenerCanDrawAgainDuringADraw) {
    // The free draw is spent before the listener is added, because it changes no gems and would
    // not trigger it.
    Wheel().DrawSingle();
    struct Greedy : Engine::Tracked {
        void OnChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange& change) {
            // The counter rises before the nested draw, which ends the recursion: the first three
            // payments start another draw, the fourth does not.
            if (change.ChangeDelta < 0 && ++draws < 4) Wheel().DrawSingle();
        }
        int draws = 0;
    } greedy;
    Money().GetCurrencyPocket(gems)->SignalOnCurrencyChange.AddListener({&greedy, &Greedy::OnChange});
    Wheel().DrawSingle();
    // One outer and three nested draws cost 4 * 5 = 20 gems. Together with the free draw, that
    // makes 5 draws and 50 coins.
    EXPECT_EQ(Balance(gems), 80);
    EXPECT_EQ(Balance(coins), 50);
    EXPECT_EQ(Wheel().DrawCount(), 5);
}

TEST_F(LuckyDrawTest, LadderGrantsEachStepOnce) {
    Ladder().ClaimAllRewards();
    EXPECT_EQ(Ladder().ClaimedRewardsCount(), 0);
    // Sets the count without spinning, so the coins below can only come from the ladder. Progress
    // is measured against the last step, 3 / 4 = 0.75, and only the step for 2 draws is reached.
    Wheel().SetDrawCount(3);
    EXPECT_FLOAT_EQ(Ladder().Progress(), 0.75f);
    EXPECT_EQ(Ladder().StateOf(Ladder().Rewards()[0]), Orvo::Rewards::ClaimState::Claimable);
    Ladder().ClaimAllRewards();
    // The second call must find nothing left to claim, or the balance would be 20.
    Ladder().ClaimAllRewards();
    EXPECT_EQ(Balance(coins), 10);
    EXPECT_EQ(Ladder().StateOf(Ladder().Rewards()[0]), Orvo::Rewards::ClaimState::Claimed);
    EXPECT_EQ(Ladder().StateOf(Ladder().Rewards()[1]), Orvo::Rewards::ClaimState::NotClaimable);
}

TEST_F(LuckyDrawTest, WaitsOnlyOneCooldownForAFreeDrawIfTheClockWasAhead) {
    // The free draw is taken while the clock is 20 hours ahead. Once the clock is set back, the
    // time of that draw lies in the future, and merely reaching it would take 20 hours.
    wallClock += std::chrono::hours(20);
    Restart();
    EXPECT_TRUE(Wheel().DrawSingle());
    Frame();
    wallClock -= std::chrono::hours(20);
    // These starts happen after 0, 5 and 10 hours, the last one below after 15. Restarting in
    // between shows that the wait does not begin anew with each start.
    for (int start = 0; start < 3; ++start) {
        Restart();
        EXPECT_FALSE(Wheel().IsFreeDrawAvailable());
        Frame();
        wallClock += std::chrono::hours(5);
    }
    Restart();
    EXPECT_TRUE(Wheel().IsFreeDrawAvailable());
}

// The player leaves rewards unclaimed, and returns after 5 or 45 days. Each time, exactly one letter must contain these rewards.
TEST_F(LuckyDrawTest, SendsUnclaimedLadderRewardsInASingleLetter) {
    Write("data/newsSave", R"({"$type": "NewsDataVariable", "saveID": "news", "dataContainerDefinition": "data/progress"})");
    Write("data/letter", R"({"$type": "WindowDefinition", "ID": "letter"})");
    Write("data/news", R"({"$type": "NewsConfig", "window": "data/letter"})");
    Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
        {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"}, {"$type": "SeasonalityManager", "data": "data/seasonsSave"}]})");
    auto letters = [] { return Orvo::Core::AGame::Service<Orvo::News::NewsManager>()->NewsInstances().size(); };
    std::size_t sent = 0;  // expected number of letters; the player never claims one
    // With periods of 3 days, an absence of 5 days passes the end of at least one period, and 45
    // days pass 15 of them.
    for (int away : {5, 45}) {
        SCOPED_TRACE(away);
        Restart();
        // Reaches the step for 2 draws but not the one for 4, which leaves one reward to be sent.
        Wheel().SetDrawCount(3);
        Frame();
        wallClock += std::chrono::days(away);
        Restart();
        Frame();
        EXPECT_EQ(letters(), ++sent);
        // Another start must not send the same reward again.
        Restart();
        EXPECT_EQ(letters(), sent);
        wallClock += std::chrono::days(1);
    }
    Restart();
    Wheel().SetDrawCount(3);
    // The first step counts as claimed and the second is not reached with 3 draws, so nothing is
    // left over and no letter may be added.
    Wheel().ParentSeason()->GetOrCreateModuleData<LuckyDrawProgressRewardsData>("ladder").ClaimedCount = 1;  // as in older saves
    Ladder().SendLeftovers();
    EXPECT_EQ(letters(), sent);
}

// The view of the wheel, with the few objects that it needs.
class LuckyDrawViewTest : public LuckyDrawTest {
protected:
    LuckyDrawViewTest() {
        Write(
            "templates/segment",
            R"({"name": "Segment", "components": ["RectTransform", "ToggleGraphic", {"$type": "LuckyDrawSegmentDisplay", "selectedToggle": "#Segment"}]})");
    }
    // Both parameters are extra JSON fields, the first for the layout controller and the second
    // for the draw controller. They are inserted behind an existing field, so a text that is not
    // empty must begin with a comma. The draw controller comes first in the template, hence the
    // swapped arguments at the end.
    void Show(std::string_view wheel = "", std::string_view controls = "") {
        Write("templates/view", fmt::format(R"({{"name": "View", "components": ["RectTransform", "ParentViewBehaviourEnable",
                {{"$type": "LuckyDrawController", "wheel": "#View/Wheel", "claimDelayAfterAnimation": 0.5{}}}],
            "children": [{{"name": "Wheel", "components": ["RectTransform",
                {{"$type": "LuckyDrawLayoutController", "segmentRing": "#View/Wheel/Ring", "segments": {{"template": "templates/segment", "parent": "#View/Wheel/Ring"}}{}}}],
                "children": [{{"name": "Ring", "components": ["RectTransform", {{"$type": "RadialLayoutGroup", "radius": 100, "startAngle": 90}}]}}]}}]}})",
                                            controls, wheel));
        view = &Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/view"));
        controller = view->GetComponent<LuckyDrawController>();
        wheelView = view->GetComponentInChildren<LuckyDrawLayoutController>();
        controller->SetModule(&Wheel());
        Frame();
    }
    void Play(double seconds) {
        for (; seconds > 0; seconds -= 0.02) Frame(0.02);
    }
    // Returns the amount that the counters show. It equals the player's amount after the reward was shown.
    int Shown() const { return static_cast<int>(Money().GetCurrencyPocket(coins)->DisplayValue()); }

    // Show sets these pointers, so a test has to call it before it uses them.
    Engine::StageObject* view;
    LuckyDrawController* controller;
    LuckyDrawLayoutController* wheelView;
};

TEST_F(LuckyDrawViewTest, WheelStopsAtTheDrawnSegment) {
    Show(R"(, "wheelAnimation": {"duration": 2, "ease": {"ease": "OutQuad"}})");
    for (int i = 0; i < 3; ++i) {
        controller->PerformDraw(true);
        // This call comes while the first draw is running and must be ignored. Otherwise the
        // displayed coins would grow by more than 10 per round.
        controller->PerformDraw(true);
        // The spin takes 2 seconds and the claim delay 0.5. After 2.2 seconds the wheel stands
        // still but the coins are not displayed yet; after 2.7 they are.
        Play(2.2);
        EXPECT_TRUE(controller->IsDrawInProgress());
        ASSERT_EQ(wheelView->SelectedIndices().size(), 1);
        auto place = wheelView->SegmentAt(wheelView->SelectedIndices().front())->GetTransform().LocalPosition();
        // The ring has a radius of 100 and starts at 90 degrees, so its first place is at x = 0, y
        // = 100.
        EXPECT_NEAR(place.x, 0, 0.01);
        EXPECT_NEAR(place.y, 100, 0.01);
        EXPECT_EQ(Shown(), 10 * i);
        Play(0.5);
        EXPECT_FALSE(controller->IsDrawInProgress());
        EXPECT_EQ(Shown(), 10 * (i + 1));
    }
}

TEST_F(LuckyDrawViewTest, HighlightsTheDrawnSegmentsIfTheWheelDoesNotSpin) {
    Show(R"(, "spinSegmentRing": false)");
    // Passing false asks for the multiple draw, which wins 3 * 10 = 30 coins.
    controller->PerformDraw(false);
    Play(5.2);
    for (int drawn : wheelView->SelectedIndices()) {
        EXPECT_TRUE(wheelView->SegmentAt(drawn)->GetComponent<Orvo::StateControls::AToggleableBehaviour>()->State());
    }
    EXPECT_TRUE(controller->IsDrawInProgress());
    Play(0.5);
    EXPECT_EQ(Shown(), 30);
}

TEST_F(LuckyDrawViewTest, ShowsTheWonCurrencyIfTheViewIsClosedDuringADraw) {
    Show();
    controller->PerformDraw(true);
    Play(0.5);
    // The coins are in the balance already, but the animation that would display them ends with
    // the view. The displayed amount must catch up without it.
    Engine::Destroy(view);
    Frame();
    EXPECT_EQ(Shown(), 10);
}

TEST_F(LuckyDrawViewTest, EndsTheDrawIfItsAnimationFails) {
    Show(R"(, "wheelAnimation": {"ease": {"type": "None"}})");
    // No frame passes after this call, so the draw must be over when it returns. A draw that
    // stayed in progress would block the following ones.
    controller->PerformDraw(true);
    EXPECT_FALSE(controller->IsDrawInProgress());
    EXPECT_EQ(Shown(), 10);
}

TEST_F(LuckyDrawViewTest, DrawsAutomaticallyWhileThePlayerCanPay) {
    // Spends the free draw, so that the 5 gems below pay for exactly one automatic draw.
    Wheel().DrawSingle();
    Money().SetCurrency({gems, 5});
    Show(R"(, "wheelAnimation": {"duration": 1})", R"(, "autoDrawWhenAffordable": true)");
    Play(1.3);
    EXPECT_EQ(Wheel().DrawCount(), 1);
    Play(5);
    EXPECT_EQ(Wheel().DrawCount(), 2);
    // Automatic drawing pauses without gems and must resume by itself when the balance suffices
    // again.
    Money().AddCurrency({gems, 5});
    Play(5);
    EXPECT_EQ(Wheel().DrawCount(), 3);
    EXPECT_EQ(Balance(gems), 0);
}

TEST_F(LuckyDrawViewTest, AsksOnceIfThePlayerDeclinesAnAutomaticDraw) {
    using namespace Orvo::Currencies;
    struct Shopkeeper : Engine::Tracked, IShopping {
        bool OpenShop(ABaseCurrencyDefinition*) override { return false; }
        Engine::Task<PurchaseConfirmResult> ConfirmPrice(std::vector<CurrencyAmount>, Goods) override {
            ++questions;
            co_return PurchaseConfirmResult::Denied;
        }
        int questions = 0;
    } shop;
    Orvo::Core::AGame::RegisterService<IShopping>(&shop);
    Wheel().DrawSingle();
    Money().SetCurrency({gems, 5});
    Show("", R"(, "autoDrawWhenAffordable": true)");
    // The gems suffice during these 10 seconds, so asking repeatedly would show up as a higher
    // count. Only the changed balance below justifies a second question.
    Play(10);
    EXPECT_EQ(shop.questions, 1);
    Money().AddCurrency({gems, 5});
    Play(10);
    EXPECT_EQ(shop.questions, 2);
    EXPECT_EQ(Wheel().DrawCount(), 1);
    // The shop is a local object and must be unregistered before it goes out of scope. The checks
    // above use EXPECT, so a failed one does not keep the test from getting here.
    Orvo::Core::AGame::UnregisterService<IShopping>(&shop);
}

// Draws and claims until the game is killed.
class LuckyDrawTorture : public LuckyDrawTest {
protected:
    LuckyDrawTorture() {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        Money().AddCurrency({gems, 1'000'000});
        Frame();
    }
    // The log level outlasts the test, so it is raised to Info again for the tests that follow.
    ~LuckyDrawTorture() override { Engine::Log::PrintFrom(Engine::LogLevel::Info); }

    // Returns the number of draws, or -1 if something was lost or doubled.
    int Check() {
        // If the free draw is gone, one of the draws was not paid. This holds while the test takes
        // less time than the cooldown.
        int draws = Wheel().DrawCount(), paid = draws - (Wheel().IsFreeDrawAvailable() ? 0 : 1);
        // Draws and ladder steps bring 10 coins each. After 7 draws, one of them free, and 2
        // claimed steps, there must be 90 coins and 1'000'100 - 30 = 1'000'070 gems.
        bool isRight = Balance(coins) == 10 * (draws + Ladder().ClaimedRewardsCount()) && Balance(gems) == 1'000'100 - 5 * paid;
        return isRight && Wheel().TotalDrawCount() == draws ? draws : -1;
    }
    [[noreturn]] void PlayUntilKilled(const Orvo::Saving::KilledGame::Report& report) {
        for (;;) {
            report(Check());
            auto draw = Wheel().DrawSingle();
            // The frames between the steps allow a kill after a prize was booked but before it was
            // shown, or before the ladder was claimed.
            Frame(0.02);
            if (draw) draw->Show();
            Ladder().ClaimAllRewards();
            Frame(0.02);
        }
    }
};

TEST_F(LuckyDrawTorture, NeitherLosesNorDuplicatesDrawsIfTheGameIsKilled) {
    Orvo::Saving::KilledGame::PlayAndKill(40, [this](const auto& report) {
        // Starts from the save, so that the first report tells what the previous kill left behind.
        Restart();
        PlayUntilKilled(report);
    });
}

}  // namespace
}  // namespace Entities::Seasonality
