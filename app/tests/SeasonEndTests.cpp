/*
 * Plays the game through the ends of its seasons and checks that the player loses nothing: unused
 * currency, unclaimed rewards, late purchases and expired memberships must still be paid. The base
 * fixture supplies the clock, so a test ends a season by moving `now`, either while the game keeps
 * running or together with a restart from the same save. The two parameterized fixtures repeat one
 * scenario for several things that the player may be doing at that moment. Other tests check which
 * windows, letters, quests, prices and reward goals belong to a date. Objects fetched from the
 * game belong to its present start, so the tests look up services and seasons again after a
 * restart.
 */
#include <fmt/ranges.h>

#include <map>
#include <set>

#include "app/tests/TheGame.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "liveops/board/BoardRewardModules.h"
#include "liveops/challenges/ChallengeEntryCostModule.h"
#include "liveops/challenges/ChallengeProgressRewards.h"
#include "liveops/challenges/ChallengeScores.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/PricingData.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestManager.h"
#include "liveops/seasonoffers/SeasonOffers.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/battlepass/BattlePassWindows.h"
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"
#include "liveops/seasons/luckydraw/LuckyDrawProgressRewardsModule.h"
#include "liveops/seasons/modules/SeasonCurrencyModules.h"
#include "liveops/seasons/modules/SeasonTabs.h"
#include "liveops/seasons/modules/SeasonalQuestModule.h"
#include "liveops/specialpacks/SpecialPacks.h"
#include "liveops/vip/VipManager.h"
#include "services/deeplinks/LinkSocket.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/LocalStore.h"
#include "workshop/Shortcuts.h"

namespace {

using namespace App;
using namespace Entities::Seasonality;
using namespace Orvo::Seasonality;
using namespace std::chrono;
using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::CurrencyPocket;
using Orvo::Currencies::ICurrencyManager;
namespace CurrencyRewardsExtensionMethods = Orvo::Rewards::CurrencyRewardsExtensionMethods;
using Orvo::Saving::DirtyFlag;

// Tests all seasons of the game. The test sets the date.
class Seasons : public TheGame {
protected:
    // The clock reads `now` anew at each call, so a test that changes the field moves the time of
    // a running game at once. The game is not started here, only its storage is cleared. Each test
    // picks its own date and then calls StartAt.
    Seasons() {
        frame = 1.0 / 30;
        Time::SetWallClock([this] { return now; });
        StartOver();
    }
    ~Seasons() override { application.reset(); }  // ends the game first, because it uses the clock of this test
    // Leaves the game stopped and without a save, so a StartAt has to follow before any service is
    // used. The date in `now` stays as it is.
    void StartOver() {
        application.reset();
        std::filesystem::remove_all(device);
        Preferences::DeleteAll();  // they are also kept in memory, and contain the last date
        // Has to come after DeleteAll, which would remove it again.
        Preferences::SetInt("PAConsent", 1);
    }
    // Sets the clock before the start, so the game already meets the new date while it loads. The
    // save is kept: a second call without StartOver in between is the same player coming back
    // later. The windows that open within the first second are closed, so a test that wants to see
    // one of them must call Start itself.
    void StartAt(Time::WallTime time, int nightsWon = 40) {
        now = time;
        Start();
        UnlockMenu(nightsWon);
        Play(1);
        CloseWhatCame();
    }
    static void CloseWhatCame() { AGame::Service<WindowManager>()->CloseAllWindowsImmediately(); }
    static const std::vector<Ref<SeasonDefinition>>& All() { return SeasonDefinitionTranslator::Instance()->GetDefinitions(); }
    // Finds a season only while it is in progress. Before its beginning and after its end the
    // result is null, so a test that looks at a season beyond its end must keep the Ref it got
    // earlier.
    static Ref<SeasonInstance> RunOf(const std::string& id) {
        return AGame::Service<SeasonalityManager>()->TryGetSeason(
            [&](const SeasonInstance& season) { return season.Definition()->UniqueID() == id && season.CurrentState() == SeasonState::InProgress; });
    }
    // Tries a year in steps of three days, always at 05:00 UTC, and restarts the game for each
    // step: 22 December, 25 December and so on, at most 122 starts. On success the game is left
    // running on the day that was found, and `now` holds that day. The steps share one save. A run
    // shorter than three days could fall between two of them.
    Ref<SeasonInstance> FindRun(const std::string& id) {
        for (Time::WallTime day = sys_days(December / 22 / 2026); day < sys_days(December / 22 / 2027); day += days(3)) {
            StartAt(day + 5h);
            if (Ref run = RunOf(id)) return run;
        }
        return nullptr;
    }

    // Closes the season from the next start of the game on. `season` is the path of its data sheet.
    void Close(const std::string& season) {
        // Changes just this one field of the loaded sheet. The path is captured by value because
        // the function runs later than this call, at the next start. It stays in force for further
        // starts until `changeContent` is cleared.
        changeContent = [season] { JsonSerializer().Populate(R"({"enabled": false})", *Assets::Load<SeasonDefinition>(season)); };
    }
    // Compares only the beginning of the ID, so callers can pass the run and the module, joined by
    // an underscore, without knowing what follows.
    static bool HasLetterFrom(const std::string& sender) {
        return std::ranges::any_of(AGame::Service<Orvo::News::NewsManager>()->NewsInstances(),
                                   [&](const auto& letter) { return letter->ID().starts_with(sender); });
    }

    // Adds up the coins of a reward and passes over its other currencies. Currencies are compared
    // by the address of their definition, and several amounts of coins in one reward are summed.
    static int CoinsIn(const Orvo::Rewards::Reward& reward) {
        int coins = 0;
        for (const CurrencyAmount& amount : CurrencyRewardsExtensionMethods::CollectCurrencyRewards(reward)) {
            if (amount.Definition() == &Pocket("coins").Definition()) coins += amount.Value();
        }
        return coins;
    }
    static std::string RoundID() { return Assets::Load<SeasonModuleID>("data/seasons/modules/round")->UniqueID(); }

    // The wall clock of the game. Playing frames doesn't move it; it changes only where a test or
    // a helper assigns it. The start value lies on 22 December 2026 at 05:00 UTC, and some
    // expected values, such as a shown countdown, depend on it.
    Time::WallTime now = sys_days(December / 22 / 2026) + 5h;
};

// The parameter says what happens at the moment the season ends. End and EarnEverything compare it
// as text, so a renamed value must be changed there too. "ItsWindowIsOpen" is compared nowhere: it
// is the branch that remains in End.
class EndOfASeason : public Seasons, public testing::WithParamInterface<const char*> {
protected:
    // Gives the player 50 units of each currency that the season removes at its end. Returns the coins that it should pay for them.
    static int FillPurse(const SeasonInstance& season) {
        int due = 0;
        for (auto* module : season.GetModulesImplementing<AResetCurrencyOnSeasonEndModule>()) {
            CurrencyAmounts purse;
            for (const CurrencyAmount& amount : module->GetCurrenciesBeforeReset()) {
                AGame::Service<ICurrencyManager>()->SetCurrency(amount.CopyWithValue(50));
                purse.push_back(amount.CopyWithValue(50));
                // Asks for the price of this currency alone, because a worthless one would go
                // unnoticed in the sum. The amount due is then computed once for the whole purse,
                // in the same way as the module would be asked for all of it.
                EXPECT_GT(CoinsIn(module->GenerateCompensationReward({purse.back()})), 0)
                    << purse.back().Definition()->UniqueID() << " is worth nothing";
            }
            due += CoinsIn(module->GenerateCompensationReward(purse));
        }
        return due;
    }
    // Counts the gifts in all letters, whoever sent them. Letters without a reward component add
    // nothing.
    static int CoinsInLetters() {
        int coins = 0;
        for (const auto& letter : AGame::Service<Orvo::News::NewsManager>()->NewsInstances()) {
            if (auto* gift = letter->TryGetComponent<Orvo::News::RewardInstanceNewsComponent>()) coins += CoinsIn(gift->Reward());
        }
        return coins;
    }

    // Earns all rewards without taking them. Returns the IDs of the features that must send these rewards by letter.
    std::vector<std::string> EarnEverything(const SeasonInstance& season) {
        std::vector<std::string> senders;
        // A letter about a reward begins with the run of the season and the ID of the module that
        // sends it. All senders collected below have this form, and HasLetterFrom looks for it.
        std::string run = season.IDText() + "_";
        for (auto* wheel : season.GetModulesImplementing<LuckyDrawModule>()) wheel->SetDrawCount(50);
        for (auto* ladder : season.GetModulesImplementing<LuckyDrawProgressRewardsModule>()) senders.push_back(run + ladder->UniqueID());
        for (auto* chain : season.GetModulesImplementing<OfferChainModule>()) {
            // The player has bought the second offer of the chain, and hasn't taken the third one, which is free.
            chain->ParentSeason()->GetOrCreateModuleData<OfferChainModuleData>(chain->ID()->SaveID()).SetPurchasedOffers(2);
            senders.push_back(run + chain->UniqueID());
        }
        // The clock is moved to two minutes before the end while the track is unlocked, and
        // `today` keeps the real date of the test to put it back afterwards. Without that, End
        // would begin from the last minutes of the season. If an operator closes the season, the
        // exchange writes back the same time and the track is bought on the present day.
        for (auto* pass : season.GetModulesImplementing<BattlePassSeasonModule>()) {
            // If the season is closed, the rewards of a track are also sent if it was bought early.
            Time::WallTime today = std::exchange(now, GetParam() == std::string("AnOperatorClosesTheSeason") ? now : EndOf(season) - 2min);
            pass->AddProgressPoints(100);
            pass->TryUnlockTrack(pass->Tracks().back().TrackDefinition.Get());
            now = today;
            senders.push_back(run + pass->UniqueID());
        }
        for (auto* best : season.GetModulesImplementing<AChallengeProgressRewardsModule>()) {
            best->TryUpdateProgress(5);
            senders.push_back(run + best->UniqueID());
        }
        // The progress belongs to the board, but the letter comes from a separate mail module, so
        // the IDs of those modules are expected and not the one of the board.
        for (auto* board : season.GetModulesImplementing<BoardEventModule>()) {
            AGame::Service<ICurrencyManager>()->SetCurrency({board->ProgressCurrency().Currency.Get(), 600});
            for (auto* mail : season.GetModulesImplementing<BoardEndOfEventMailModule>()) senders.push_back(run + mail->UniqueID());
        }
        // Completes the quests of the categories that belong to this season; for others the loop
        // runs over an empty list. Nothing is added to the senders here, so the test doesn't ask
        // for a letter from a quest.
        for (const auto& category : AGame::Service<Orvo::QuestSystem::QuestManager>()->QuestCategories()) {
            bool isOfSeason = std::ranges::any_of(season.GetModulesImplementing<SeasonalQuestModule>(),
                                                  [&](auto* module) { return module->Contains(category.Get()); });
            for (const auto& quest :
                 isOfSeason ? Orvo::QuestSystem::Quests(category->RunningCategory().CurrentQuests()) : Orvo::QuestSystem::Quests()) {
                // The largest int completes the quest without the test having to know its goal.
                if (auto* counting = As<Orvo::QuestSystem::ACountingQuest>(quest.get())) counting->RaiseTo(std::numeric_limits<int>::max());
            }
        }
        return senders;
    }
    static Entities::Level::AStageDefinition* FirstStage() {
        return AGame::Service<Entities::WorldProgress::WorldManager>()->GetStageDefinition(0, Entities::Level::StageDiffMode::Normal);
    }
    // Converts the end date of the game to the clock of the test. The two count from different
    // days, so the ticks of 1 January 1970 are subtracted first. An end on 2 January 1970 would
    // leave one day, which is 24 hours after the epoch of the system clock.
    static Time::WallTime EndOf(const SeasonInstance& season) {
        return Time::WallTime(duration_cast<Time::WallTime::duration>(season.EndDate().ToUtc().ticks - DateTimeOf(sys_days(January / 1 / 1970))));
    }
    // Leads the season over its end in the way the parameter names. The first two ways restart the
    // game and return early. The other two keep it running, so the end arrives while a level or
    // windows are open.
    void End(const SeasonInstance& season) {
        Time::WallTime end = EndOf(season);
        std::string how = GetParam();
        if (how == "ThePlayerIsAwayForTwoMonths") {
            Play(0.2);
            return StartAt(end + days(60));
        }
        if (how == "AnOperatorClosesTheSeason") return CloseUntil(end, IdOfAsset(season.Definition()));
        auto* levels = AGame::Service<Entities::Level::LevelManager>();
        auto* challenge = season.TryGetModule<CheckpointChallengeModule>();
        // Prefers an attempt at the challenge of the season and falls back to the first ordinary
        // stage if it has none. The level stays open across the end and is closed only after the
        // clock has moved.
        if (how == "ANightRuns") {
            if (challenge) EXPECT_TRUE(challenge->TryStartRun());
            else levels->StartLevel(std::make_shared<Entities::Level::StageLevelContext>(FirstStage(), 0));
            Play(5);
            EXPECT_TRUE(levels->IsLevelOpen());
        } else {
            for (auto* module : season.GetModulesImplementing<IModuleWithWindow>()) {
                if (auto window = module->TryGetWindowWithContext()) window->definition->OpenWindow(window->context);
                Play(0.5);
            }
        }
        // Opened last, so that the window for buying attempts lies on top when the season ends.
        // PayForNothing depends on that.
        if (auto* attempts = season.TryGetModule<ChallengeEntryCostModule>()) attempts->OpenPurchaseWindow();
        Play(0.5);
        // Moves the clock without a restart: the running game has to notice the end by itself
        // during the next second.
        now = end + 1min;
        Play(1);
        PayForNothing();
        if (levels->IsLevelOpen()) levels->CloseLevel();
        Play(4);
        CloseWhatCame();
        now = end + days(9);  // after all grace periods have ended
        Play(4);
    }
    // The player returns twice while the season is closed: during the run and after its end.
    void CloseUntil(Time::WallTime end, const std::string& season) {
        Play(0.2);
        Close(season);
        StartAt(now + 1min);
        Play(0.2);
        StartAt(end + 1min);
        // Later starts use the unchanged content again. The test goes through several seasons with
        // one fixture, and the next search must not find this one still closed.
        changeContent = nullptr;
    }
    // Tries to buy another attempt. The game must refuse this without taking any gems.
    void PayForNothing() {
        // Leaves at once unless the window for attempts is on top, so seasons without such a
        // window, and those where it has closed by itself, pass without a check.
        if (!TopWindow() || TopWindow()->Name() != "ChallengeAttempts(Clone)") return;
        // A known amount in the purse makes a payment visible: any value other than 100 after the
        // tap means that gems were moved.
        Pocket("gems").Set(100, DirtyFlag::OnEndOfFrame);
        Tap(*TopWindow(), "Buy");
        EXPECT_EQ(Pocket("gems").Value(), 100);
        // It may be missing or merely inactive; both count as not shown.
        StageObject* video = Find(*TopWindow(), "Torches(Clone)");
        EXPECT_FALSE(video && video->IsActiveInHierarchy());
    }
    static Orvo::TimeSpan DateTimeOf(sys_days day) { return Orvo::DateTime(year_month_day(day)).ticks; }
};

TEST_P(EndOfASeason, PaysForUnusedCurrencyAndUnclaimedRewards) {
    StartAt(now);
    std::vector<std::string> ids;
    // Keeps the IDs and not the definitions, because StartOver ends the game that has loaded them.
    for (const auto& season : All()) ids.push_back(season->UniqueID());
    ASSERT_FALSE(ids.empty());
    for (const std::string& id : ids) {
        SCOPED_TRACE(id);
        StartOver();
        Ref season = FindRun(id);
        ASSERT_NE(season, nullptr);
        int due = FillPurse(*season);
        auto senders = EarnEverything(*season);
        // Read after the purse is filled and everything is earned, so that coins received on the
        // way aren't taken for a payment at the end.
        int coins = Pocket("coins").Value();
        End(*season);
        // The payment may reach the purse directly or wait in a letter, so both are added. With
        // 1000 coins before and 200 due, 1150 in the purse and 50 in letters are enough, but 1199
        // together are not. More is allowed, because unclaimed rewards can contain coins as well.
        EXPECT_GE(Pocket("coins").Value() + CoinsInLetters(), coins + due);
        for (const std::string& sender : senders) EXPECT_TRUE(HasLetterFrom(sender)) << sender;
    }
}
// The values also become the names of the tests, so they must be unique and free of spaces and
// punctuation.
INSTANTIATE_TEST_SUITE_P(While, EndOfASeason,
                         testing::Values("ANightRuns", "ItsWindowIsOpen", "ThePlayerIsAwayForTwoMonths", "AnOperatorClosesTheSeason"),
                         [](const auto& how) { return std::string(how.param); });

// The season ends while the player buys something, or between the order and the payment.
class EndOfASale : public Seasons, public testing::WithParamInterface<const char*> {
protected:
    bool IsAway() const { return GetParam() == std::string("ThePlayerIsAwayForTwoMonths"); }
    // Reaches the store through the object of the purchase manager. This needs the game to run
    // with an IAPManager that has a LocalStore beside it. It is looked up at each call, since a
    // restart replaces it.
    static Orvo::Purchasing::LocalStore& Store() {
        auto* purchasing = As<Orvo::Purchasing::IAPManager>(AGame::Service<Orvo::Purchasing::IPurchasingManager>());
        return *purchasing->GetObject().GetComponent<Orvo::Purchasing::LocalStore>();
    }
    // The player confirms the purchase two months later, or confirms it in time and it is approved two months later.
    void PayTwoMonthsLater() {
        Play(1);
        Ref<StageObject> question = TopWindow();
        // A failed assertion leaves only this helper; the test itself goes on after the call.
        ASSERT_TRUE(question) << "The store asks for a confirmation";
        // If the player stays, two months pass with the question still open. Windows that appear
        // meanwhile are closed from the top down until the question is reached again, so it must
        // still be among the open ones.
        if (!IsAway()) now += days(60);
        Play(1);
        while (TopWindow() != question.Get())
            AGame::Service<WindowManager>()->CloseWindowImmediately(*AGame::Service<WindowManager>()->GetTopWindow());
        // The answer of the store is chosen before the tap on "Yes", because that tap sends the
        // order. A deferred order is left pending, and the restart 60 days later is where it must
        // be granted. Either way `now` ends up 60 days later.
        Store().SetTrouble(IsAway() ? Orvo::Purchasing::StoreTrouble::Defer : Orvo::Purchasing::StoreTrouble::None);
        Tap(*question, "Yes");
        Play(1);
        if (IsAway()) StartAt(now + days(60));
        Play(3);
        CloseWhatCame();
    }
    // An empty product means that nothing is on sale today.
    struct Sale {
        std::string Product;
        int Coins = 0;
    };
    // Finds an offer for real money that is only available during the season.
    static Sale FindSale() {
        // Passes over providers without a current offer, those that currently show their first
        // offer, offers without a product ID, which are not sold for real money, and unavailable
        // ones. The special packs are asked only if no provider is left.
        for (const auto& provider : Orvo::UniversalOffers::OfferDefinitionsTranslator::Instance()->GetDefinitions()) {
            auto* offer = provider->GetCurrentBaseOffer();
            if (!offer || offer == provider->GetAllOffers().front() || offer->Pricing().ProductID().empty() || !offer->IsAvailable()) continue;
            // Product and coins are copied before the purchase starts, so the comparison later
            // doesn't depend on what the offer shows by then.
            Sale sale{offer->Pricing().ProductID(), CoinsIn(offer->GenerateFullReward())};
            Orvo::UniversalOffers::PurchaseOffer(*offer, "test");
            return sale;
        }
        auto* packs = AGame::Service<Orvo::SpecialOffers::SpecialPacksManager>();
        packs->TryStartOffer();
        if (!packs->ActiveOffer()) return {};
        Sale sale{packs->ActiveOffer()->OfferID, CoinsIn(packs->ActiveOffer()->RewardInstance)};
        AGame::Service<Orvo::Purchasing::IPurchasingManager>()->InitiatePurchase(sale.Product);
        return sale;
    }
};

TEST_P(EndOfASale, GrantsAPurchaseThatIsPaidLater) {
    StartAt(now);
    // A set, so a product that is sold twice counts once. The test wants four different ones
    // within 20 turns.
    std::set<std::string> sold;
    // Each purchase takes 60 days. With twelve more, the test meets all days of a sale that repeats every five weeks.
    for (int month = 0; month < 20 && sold.size() < 4; ++month, now += days(12)) {
        // A turn with a sale moves the clock by 72 days, which is two days further in a rhythm of
        // 35. A turn without one moves it by just 12, because the step of the loop also runs after
        // `continue`.
        Sale sale = FindSale();
        if (sale.Product.empty()) continue;
        SCOPED_TRACE(sale.Product);
        int coins = Pocket("coins").Value();
        PayTwoMonthsLater();
        EXPECT_GE(Pocket("coins").Value(), coins + sale.Coins);
        sold.insert(sale.Product);
    }
    EXPECT_EQ(sold.size(), 4u) << fmt::format("{}", fmt::join(sold, " "));
}
INSTANTIATE_TEST_SUITE_P(While, EndOfASale, testing::Values("ThePlayerPays", "ThePlayerIsAwayForTwoMonths"),
                         [](const auto& how) { return std::string(how.param); });

TEST_F(Seasons, ShowTheirPictureIfThePlayerReturnsMuchLater) {
    Ref season = FindRun("fireflyNights");
    ASSERT_NE(season, nullptr);
    // Leaves unused currency behind, so that there is something to settle when the season has
    // ended.
    for (auto* module : season->GetModulesImplementing<AResetCurrencyOnSeasonEndModule>()) {
        for (const CurrencyAmount& amount : module->GetCurrenciesBeforeReset())
            AGame::Service<ICurrencyManager>()->SetCurrency(amount.CopyWithValue(50));
    }
    Play(0.2);
    now += days(90);
    // Calls Start directly, because StartAt would close the window that this test waits for. The
    // loop then clears away other windows, one second at a time, and stops as soon as the right
    // one is on top.
    Start();
    for (int i = 0; i < 20 && !(TopWindow() && TopWindow()->Name() == "Season end(Clone)"); ++i) {
        CloseWhatCame();
        Play(1);
    }
    EXPECT_NE(Find(*TopWindow(), "Picture")->GetComponent<Image>()->GetSprite(), nullptr);
}

TEST_F(Seasons, PayAllDaysOfAnExpiredMembership) {
    using namespace Entities::Vip;
    // Asks for the manager at each use, since StartAt replaces the running game and its services.
    auto circle = [] { return AGame::Service<VipManager>(); };
    StageObject* window = nullptr;
    // Captures `window` by reference, because it is set only later, in each turn of the loop.
    auto take = [&](VipType tier) { Find(*Find(*window, tier == VipType::Basic ? "Friend" : "Premium"), "Take")->GetComponent<Button>()->Click(); };
    std::map<std::string, std::function<void(VipType)>> ways{
        {"its window is open", take},
        {"he is away", [&](VipType tier) { StartAt(now + days(60)), circle()->TryClaimDailyReward(tier); }},
        {"he joins again", [&](VipType tier) { circle()->TryHandleVipPurchase(tier); }},
    };
    for (VipType tier : VIP_TYPES) {
        for (const auto& [when, takeDays] : ways) {
            SCOPED_TRACE(when);
            StartOver();
            StartAt(sys_days(December / 22 / 2026) + 5h);
            circle()->TryHandleVipPurchase(tier);
            // Nothing is claimed during the membership, so all 30 daily rewards are owed on top of
            // the coins that the player has right after joining.
            int coins = Pocket("coins").Value() + CoinsIn(circle()->GenerateDailyRewards(tier, 30));
            // The player joins on 22 December at 05:00 and comes back on 21 January at 04:00, one
            // hour before 30 days are over. The window is thus opened while the membership is
            // active. Two more hours lead to 06:00, and it expires with the window open.
            StartAt(now + days(29) + 23h);
            auto* circleWindow = Assets::Load<Orvo::View::WindowDefinition>("data/windows/vip")->OpenWindow();
            Play(1);
            window = &circleWindow->GetWindowController()->GetObject();
            now += 2h;
            Play(1);
            EXPECT_FALSE(circle()->IsActive(tier));
            takeDays(tier);
            Play(3);
            EXPECT_GE(Pocket("coins").Value(), coins);
        }
    }
}

// Rewards that are left in a pass expire with its season. So Home opens the pass on its last day if there are any.
TEST_F(Seasons, OpenThePassOnTheirLastDay) {
    Ref season = FindRun("fireflyNights");
    // Adds the time that is left on the clock of the game to `now`, which gives the end on the
    // clock of the test.
    auto end = now + duration_cast<Time::WallTime::duration>(season->EndDate() - Orvo::DateTime::UtcNow());
    // Restarts the game `before` hours ahead of the end and tells whether Home opens the season
    // window. The season must still be in progress then, because RunOf finds no other.
    auto opensPass = [&](hours before, bool isEmpty) {
        StartAt(end - before);
        auto* profile = AGame::Service<Entities::Level::ILevelableProfileManager>();
        auto silently = std::make_shared<Orvo::Rewards::InstantClaimMetaData>();
        // Takes the level-up rewards first, from level 2 to the present one inclusive, so that
        // they are out of the way of the pass.
        for (int level = 2; level <= profile->Level(); ++level) profile->ClaimLvlUpReward(level, silently);
        for (auto* pass : RunOf("fireflyNights")->GetModulesImplementing<BattlePassSeasonModule>()) {
            pass->AddProgressPoints(100);
            if (isEmpty) pass->TryClaimReward(BattlePassClaimMode::All);
            if (isEmpty) EXPECT_FALSE(pass->HasUnclaimedRewards());
        }
        std::set<std::string> opened;
        // Goes back to Home four times and collects the window on top after each visit, since
        // another window may come before the pass.
        for (int i = 0; i < 4; ++i) {
            CloseWhatCame();
            GoTo("towers");
            GoTo("home");
            Play(3);
            if (TopWindow()) opened.insert(TopWindow()->Name());
        }
        return opened.contains("Season(Clone)");
    };
    // The three calls share a save and go forward in time. With 30 hours left it isn't the last
    // day yet, with 20 hours left the pass is empty, and with 10 hours left new points have filled
    // it again after the second call took everything.
    EXPECT_FALSE(opensPass(30h, false));
    EXPECT_FALSE(opensPass(20h, true));
    EXPECT_TRUE(opensPass(10h, false));
}

// Letters, reminders and the sources of rewards mean the pass, even if the player has seen another tab last.
TEST_F(Seasons, OpenAtTheLastTabOnlyByTheButton) {
    Ref season = FindRun("fireflyNights");
    // Closes the earlier window first, so the returned reference is good only until the next call.
    auto open = [this](const Orvo::Core::Param& context) -> StageObject& {
        CloseWhatCame();
        auto* window = Assets::Load<Orvo::View::WindowDefinition>("data/windows/season")->OpenWindow(context);
        Play(1);
        return window->GetWindowController()->GetObject();
    };
    auto showsPass = [&](const Orvo::Core::Param& context) { return Find(open(context), "Pages")->FindChild("Pass")->IsActive(); };
    EXPECT_TRUE(showsPass(season));
    // From here on the player has seen another tab last. The context makes the difference: with
    // the season the window returns to that tab, with an empty context it shows the pass.
    open(season).GetComponentInChildren<SeasonTabGroupController>()->TrySelectByModuleID(
        Assets::Load<SeasonModuleID>("data/seasons/modules/luckyDraw"));
    EXPECT_FALSE(showsPass(season));
    EXPECT_TRUE(showsPass({}));
}

TEST_F(Seasons, HideTheirLetterWhileTheyAreClosed) {
    std::string letter = FindRun("fireflyNights")->IDText() + "_" + Assets::Load<SeasonModuleID>("data/seasons/modules/letter")->UniqueID();
    EXPECT_TRUE(HasLetterFrom(letter));
    Play(0.2);
    Close("data/seasons/fireflyNights");
    // Starts again at the same time, so the missing letter can come only from the closed season
    // and not from a later date.
    StartAt(now);
    EXPECT_FALSE(HasLetterFrom(letter));
    Play(0.2);
    changeContent = nullptr;
    StartAt(now);
    EXPECT_TRUE(HasLetterFrom(letter));
}

TEST_F(Seasons, SellThePassTrackAtTheShownPrice) {
    Ref season = FindRun("fireflyNights");
    // Goes back to 12 hours after the start of the season. If 60 hours have passed, 60 - 12 = 48
    // hours are subtracted. The save was made at a later date than this, so StartOver removes it
    // before the game starts again.
    now -= duration_cast<Time::WallTime::duration>(Orvo::DateTime::UtcNow() - season->StartDate()) - 12h;
    StartOver();
    StartAt(now);
    auto* pass = RunOf("fireflyNights")->TryGetModule<BattlePassSeasonModule>();
    auto* track = Assets::Load<BattlePassSeasonModule::Track>("data/seasons/pass/lantern");
    WindowManager::GetWindowDefinitionFromID("pass")->OpenWindow(BattlePassTrackContext{pass->ID(), track});
    Play(1);
    // Collects the texts below the "Buy" button and looks for the price anywhere in them.
    auto isAskedFor = [this](const char* price) {
        std::string said;
        Describe(*Find(*TopWindow(), "Buy"), "", said);
        return said.find(price) != std::string::npos;
    };
    EXPECT_TRUE(isAskedFor("110")) << "The early price is lower";
    // The window stays open over these four days, so it must change its price without being opened
    // again.
    now += days(4);
    Play(1);
    EXPECT_TRUE(isAskedFor("150"));
    Pocket("gems").Set(200, DirtyFlag::OnEndOfFrame);
    Tap(*TopWindow(), "Buy", 1);
    if (TopWindow() && Find(*TopWindow(), "Yes")) Tap(*TopWindow(), "Yes", 1);  // high prices need a confirmation
    EXPECT_TRUE(pass->IsTrackUnlocked(track));
    // 200 gems less the shown 150 leave 50. A payment at the early price would leave 90.
    EXPECT_EQ(Pocket("gems").Value(), 50);
}

TEST_F(Seasons, CountBossDamageIfTheSeasonEndsDuringTheFight) {
    using namespace Entities::Level;
    StartAt(sys_days(January / 10 / 2027));
    // This Ref is kept for the whole test, because RunOf would no longer find the season after its
    // end.
    Ref<SeasonInstance> season = RunOf("challenge.ogre");
    ASSERT_TRUE(season);
    auto* score = season->TryGetModule<ChallengeBossDamageScoreModule>();
    EXPECT_TRUE(season->TryGetModule<CheckpointChallengeModule>()->TryStartRun());
    Play(4);
    Tap(Level(), "Go");
    Play(1);
    AnswerDrafts();
    RunInstance& run = *CurrentLevel::Run();
    EnemySpawnerController& spawner = *CurrentLevel::Get<EnemySpawnerController>();
    auto enemies = spawner.GetSpawnableEnemyDefinitions(run);
    // A boss is recognized by its class having a health bar for the screen. The search below is
    // used without a check, so the run must have such an enemy among those it can spawn.
    auto isBoss = [](EnemyDefinition* enemy) { return enemy->EnemyClass() && enemy->EnemyClass()->ScreenHpBarPrefab(); };
    EnemyController* ogre = spawner.SpawnEnemy(run, **std::ranges::find_if(enemies, isBoss), Vector3(0, 0, 20));
    // The season ends while the boss is still unhurt. Its damage and the surrender both come
    // afterwards, and the score must count them nevertheless.
    now += days(1) + 1min;
    Play(0.5);
    EXPECT_EQ(season->CurrentState(), SeasonState::Ended);
    ogre->OverrideHealth(ogre->MaxHealth() * 0.5f);
    run.Surrender();
    Play(3);
    EXPECT_GT(score->TotalScore(), 0);
    auto isFromHim = [](const auto& letter) { return letter->ID().starts_with("challenge.ogre"); };
    EXPECT_TRUE(std::ranges::any_of(AGame::Service<Orvo::News::NewsManager>()->NewsInstances(), isFromHim))
        << "The reward for the boss damage is sent by letter";
}

// The last reward of each challenge must be within reach. In measured attempts with towers of levels 4 and 5, the hero reached level 11 to 13 in
// challenges with three floors, and level 7 in challenges with two.
TEST_F(Seasons, HaveNoChallengeWithARewardOutOfReach) {
    StartAt(now);
    int found = 0;
    for (const auto& season : AGame::Service<SeasonalityManager>()->Seasons()) {
        auto* challenge = season->TryGetModule<CheckpointChallengeModule>();
        auto* best = season->TryGetModule<AChallengeProgressRewardsModule>();
        if (!challenge || !best) continue;
        ++found;
        // The type of the module decides the unit. For levels the limit is 3.5 per stage, rounded
        // up: three stages give 10.5 and so 11, two give 7, the lowest values of the measured
        // attempts.
        bool countsLevels = Is<ChallengeStageProgressRewardsModule>(best);
        // The progress counts the levels of the hero, or the broken health bars of the boss, which has 5.
        int reached = countsLevels ? static_cast<int>(std::ceil(3.5 * challenge->StagesPerAttempt())) : 5;
        // Raises the limit of displayed rewards, so that the last entry is really the last reward.
        // The comparison takes this entry as the highest goal.
        best->SetDisplayLimit(1000);
        ASSERT_FALSE(best->Rewards().empty());
        EXPECT_LE(best->Rewards().back().Goal, reached) << season->IDText();
    }
    // Without this the test would also pass if it had found no challenge to check.
    EXPECT_GE(found, 3);
}

// A player who comes each day, does the daily tasks and uses all dice must reach the end of the board.
TEST_F(Seasons, HaveADiceBoardWithNoRewardOutOfReach) {
    // One day before the usual start, so that the seven turns cover 21 to 27 December.
    now = sys_days(December / 21 / 2026) + 5h;
    StartAt(now);
    Ref round = RunOf("nightRound");
    ASSERT_NE(round, nullptr);
    auto* board = round->TryGetModule<BoardEventModule>();
    auto* goals = round->TryGetModule<BoardProgressRewardsModule>();
    board->OpenBoardEventWindow();
    Play(1);
    std::vector<int> steps;
    for (int day = 0; day < 7; ++day, now += days(1)) {
        Play(1);
        for (auto* ladder : round->GetModulesImplementing<ABoardLadderModule>())
            ladder->ClaimAllRewards(std::make_shared<Orvo::Rewards::InstantClaimMetaData>());
        // Finishes and claims the open quests before each roll, so that dice from their rewards
        // are used on the same day. The day is over when neither kind of roll is possible.
        for (bool rolls = true; rolls;) {
            for (const auto& quest :
                 Assets::Load<Orvo::QuestSystem::AQuestCategoryDefinition>("data/quests/round")->RunningCategory().CurrentQuests()) {
                if (auto* counting = As<Orvo::QuestSystem::ACountingQuest>(quest.get()); counting && !quest->IsClaimed()) {
                    counting->RaiseTo(std::numeric_limits<int>::max());
                    quest->TryClaim();
                }
            }
            // The custom roll of 6 is tried only if the ordinary one is refused. Both use the
            // first multiplier of the board.
            rolls =
                board->TryRoll(board->Board()->Multipliers().front()).has_value() || board->TryRollCustom(6, board->Board()->Multipliers().front());
        }
        // Only for the message of a failure, which then shows how far the player came on each day.
        steps.push_back(goals->Reached());
    }
    EXPECT_GE(goals->Reached(), goals->Rewards().back().Goal) << fmt::format("{}", fmt::join(steps, " "));
}

TEST_F(Seasons, SendNoLetterAboutADiceBoardThatThePlayerHasNotSeen) {
    StartAt(now, 10);
    // The ID is copied as text, because it is still needed after the restarts, when the season is
    // no longer in progress.
    std::string round = RunOf("nightRound")->IDText();
    EXPECT_EQ(Pocket("dice").Value(), 10);
    for (int day : {6, 8}) {  // in the overtime and after it
        Play(0.2);
        StartAt(sys_days(December / 22 / 2026) + days(day) + 5h, 10);
        for (const auto& letter : AGame::Service<Orvo::News::NewsManager>()->NewsInstances())
            EXPECT_FALSE(letter->ID().starts_with(round)) << letter->ID();
        // The dice must be gone on both days, 28 and 30 December, although no letter tells the
        // player about them.
        EXPECT_EQ(Pocket("dice").Value(), 0);
    }
}

TEST_F(Seasons, AddQuestsForChallenges) {
    StartAt(now);
    auto isGiven = [](const char* category, const char* quest) {
        const auto& all = Assets::Load<Orvo::QuestSystem::AQuestCategoryDefinition>(category)->RunningCategory().CurrentQuests();
        return std::ranges::any_of(all, [&](const auto& given) { return given->Definition()->UniqueID() == quest; });
    };
    EXPECT_FALSE(isGiven("data/quests/deeds", "deeds.floors"));
    int floors = 0;
    for (int day = 0; day < 20; ++day) {
        now += days(1);
        StartAt(now);
        // Adds 1 for a day with the quest and 0 for a day without it, so one such day in 20 is
        // enough.
        floors += isGiven("data/quests/daily", "daily.floors");
    }
    EXPECT_GT(floors, 0) << "No day had a quest for challenges";
    auto* challenge = AGame::Service<SeasonalityManager>()->TryGetActiveModule<CheckpointChallengeModule>();
    ASSERT_TRUE(challenge && challenge->TryStartRun());
    Play(4);
    Tap(Level(), "Go");
    Play(1);
    AnswerDrafts();
    Entities::Level::CurrentLevel::Run()->ForceWin();
    Play(4);
    EXPECT_TRUE(isGiven("data/quests/deeds", "deeds.floors")) << "The quest appears after the first completed floor";
}

TEST_F(Seasons, IgnoreLinksBeforeTheirFeatureIsUnlocked) {
    expected.push_back("[DeepLink]");
    // Both turns use the same save: first a beginner, then the same player with 40 nights won.
    for (int nightsWon : {1, 40}) {
        StartAt(now, nightsWon);
        auto settled = App::SkipTutorials();  // ends the current lesson
        for (int i = 0; i < 100 && !settled.IsDone(); ++i) Play(0.1);
        CloseWhatCame();
        // The link is accepted in both cases. Only its effect differs: the board opens after 40
        // nights and stays closed after one.
        EXPECT_TRUE(Orvo::DeepLinking::LinkSocket::SendToRunningGame("hexwatch://go?act=season&module=" + RoundID()));
        Play(3);
        auto isBoard = [](auto* window) { return window->ID() == "board"; };
        EXPECT_EQ(std::ranges::any_of(AGame::Service<WindowManager>()->OpenedWindows(), isBoard), nightsWon == 40);
    }
}

TEST_F(Seasons, BeginWithRecordsAboveThePlayersFarthestNight) {
    StartAt(sys_days(January / 4 / 2027), 120);
    // Moves from 4 January to 1 February in the running game, so the leaderboard has to change to
    // the new season without a restart.
    now += days(28);
    Play(2);
    auto& board = Assets::Load<Entities::Leaderboards::LeaderboardDefinition>("data/leaderboards/stages")->Board();
    board.Load();
    // Makes sure that the loop below has records to compare.
    ASSERT_GT(board.LoadedEntries().size(), 5u);
    // The player has no score in the new season yet.
    for (const auto& record : board.LoadedEntries()) EXPECT_TRUE(record.Score > 120 || record.Score == 0) << record.PlayerName;
}

TEST_F(Seasons, ShowTheSameRandomRewardEachTime) {
    Ref season = FindRun("fireflyNights");
    auto* profile = AGame::Service<Entities::Profile::LocalProfileManager>();
    for (int look = 0; look < 20; ++look) {
        // Writes the amounts and currencies in their order, so two rewards are equal only if they
        // agree in all of these.
        auto text = [](const Orvo::Rewards::Reward& reward) {
            std::string all;
            for (const CurrencyAmount& amount : CurrencyRewardsExtensionMethods::CollectCurrencyRewards(reward))
                all += fmt::format("{} {}, ", amount.Value(), amount.Definition()->UniqueID());
            return all;
        };
        // Asks twice for the same level, from 17 to 36 over the loop. Many repetitions are needed,
        // since two random rewards can be equal by chance.
        EXPECT_EQ(text(profile->GetRewardForLevelUp(17 + look)), text(profile->GetRewardForLevelUp(17 + look)));
        auto* pass = season->TryGetModule<BattlePassSeasonModule>();
        auto* track = Assets::Load<BattlePassSeasonModule::Track>("data/seasons/pass/free");
        EXPECT_EQ(text(pass->GetTierReward(25, track)), text(pass->GetTierReward(25, track)));
    }
}

TEST_F(Seasons, SellNoAttemptsBeforeAChallengeBegins) {
    StartAt(now);
    Tap(*Find(Home(), "Challenges"), "Button");
    Play(1);
    // The second condition accepts a season in any state. The challenge hasn't begun yet, so a
    // search for active ones would miss it.
    auto* wings = AGame::Service<SeasonalityManager>()->TryGetModule<CheckpointChallengeModule>(
        [](const auto& challenge) { return challenge.UniqueID() == "challenge.wings"; }, [](const SeasonInstance&) { return true; });
    ASSERT_NE(wings, nullptr);
    wings->OpenWindow();
    Play(1);
    if (TopWindow()->Name() != "Challenge(Clone)") Tap(*TopWindow(), "Done", 1);  // closes the description of the challenge
    EXPECT_FALSE(Find(*TopWindow(), "Play")->IsActiveInHierarchy());
    StageObject& when = *Find(*TopWindow(), "When");
    EXPECT_TRUE(when.IsActiveInHierarchy());
    // From 22 December at 05:00, 5 days and 19 hours lead to 28 December at 00:00 UTC. The text
    // changes if the start time of the fixture does.
    EXPECT_EQ(Find(when, "Left")->GetComponent<Text>()->GetText(), "5d 19h");
    StageObject* window = TopWindow();
    wings->TryGetModule<ChallengeEntryCostModule>()->OpenPurchaseWindow();
    Play(0.5);
    // The same window must still be on top, which shows that the one for buying attempts didn't
    // open.
    EXPECT_EQ(TopWindow(), window);
}

}  // namespace
