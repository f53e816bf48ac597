/*
 * Tests the battle pass in a running game that is built from JSON data. A test writes its season
 * and template, starts the game with StartSeason() or Restart(), earns points or moves the clock,
 * and then compares the purse, the tier states or the letters with numbers worked out by hand.
 * Data must be written before the start that should load it, and a second start with other data
 * acts as an update of the game with the same save. The last part plays a long pass in a game that
 * is killed again and again, and checks that the currencies still match the progress.
 */
#include <unistd.h>

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/saving/tests/KilledGame.h"
#include "framework/stats/unlockables/SharedRequirement.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/seasons/battlepass/BattlePassRewards.h"
#include "liveops/seasons/battlepass/MultiBattlePassViews.h"
#include "liveops/tests/Letters.h"
#include "liveops/tests/SeasonsTest.h"
#include "services/news/NewsManager.h"

namespace Orvo::Seasonality {
namespace {

using enum BattlePassClaimMode;
using std::chrono::days;
using testing::ElementsAre;
using UniversalOffers::OfferPurchaseFailureReason;

// A season of four weeks with a pass. Each tier gives ten coins on the free track, and three gems on the track that costs 100 gems.
class BattlePassTest : public SeasonsTest {
protected:
    // Only writes the data and doesn't start the game, so each test can still replace a file
    // first. The claimers listed for the economy include those for the test rewards further below.
    explicit BattlePassTest(std::filesystem::path saves = {}) : SeasonsTest(saves) {
        Write("GlobalData",
              R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "SeasonDefinitionTranslator", "asset": "data/seasons"},
            {"type": "SeasonGeneratorProvider", "asset": "data/generators"}, {"type": "SeasonModuleIDTranslator", "asset": "data/moduleIDs"},
            {"type": "BattlePassTrackDefinitionTranslator", "asset": "data/tracks"}]})");
        Write("data/pass", R"({"$type": "SeasonModuleID", "uniqueID": "pass"})");
        Write("data/other", R"({"$type": "SeasonModuleID", "uniqueID": "other"})");
        Write("data/choice", R"({"$type": "SeasonModuleID", "uniqueID": "choice"})");
        Write("data/moduleIDs", R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/pass", "data/other", "data/choice"]})");
        Write("data/free", R"({"$type": "BattlePassTrackDefinition", "uniqueID": "free"})");
        Write("data/gold", R"({"$type": "BattlePassTrackDefinition", "uniqueID": "gold", "index": 1})");
        Write("data/tracks", R"({"$type": "BattlePassTrackDefinitionTranslator", "definitions": ["data/free", "data/gold"]})");
        Write("data/goldOffer",
              R"({"$type": "OfferDefinitionProvider", "uniqueID": "goldOffer",
            "pricing": {"type": "VirtualCurrency", "prices": [{"currency": "data/gems", "amount": 100}]},
            "reward": {"$type": "BattlePassRewardDefinition", "bpID": "data/pass", "track": "data/gold"}})");
        Write("templates/economy",
              R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"}, {"$type": "GlobalRewardClaimer",
            "claimers": [{"$type": "GlobalWalletRewardClaimer", "claimSilently": true}, {"$type": "ChestRewardClaimer"}, {"$type": "BattlePassRewardClaimer"}, {"$type": "MirageClaimer"}, {"$type": "TrophyClaimer"}]}]})");
        // Tier 0 is reached without points, and the others at 10, 30, 40 and 50 points. The two
        // tiers of the bonus bank follow at 55 and 60, so 60 points finish the pass. Most numbers
        // in the tests come from this table.
        WriteTemplate(R"("requiredTierPoints": [10, 20, 10, 10], "bonusBankTiers": 2, "bonusBankRequiredPoints": 5)");
    }
    // The points text holds the fields for the tiers, and the source text may list several
    // listeners, separated by commas. By default, each spent unit of runXP gives half a point.
    void WriteTemplate(
        const std::string& points,
        const std::string& source = R"({"$type": "CurrencySpentPointsListener", "currencyDefinition": "data/runXP", "currencyMultiplier": 0.5})") {
        Write("data/template",
              R"({"$type": "BattlePassSeasonTemplate", "uniqueID": "template", "skipTierCost": {"currency": "data/gems", "amount": 5},
            "listeners": [)" +
                  source + "], " + points + "}");
    }
    // Joins copies with commas for a JSON list. The result has at least one entry, even if tiers
    // is zero.
    static std::string Repeat(const std::string& reward, int tiers) {
        std::string list = reward;
        for (int i = 1; i < tiers; ++i) list += ", " + reward;
        return list;
    }
    // The additional fields are inserted right after the ID, so they must begin with a comma. The
    // number of tiers must be one more than the number of required points in the template, because
    // tier 0 needs none. The free track comes first in the text, which is why tests that replace
    // the first match always change the free track.
    static std::string Pass(const std::string& more = "", const std::string& id = "pass", int tiers = 5) {
        return R"({"$type": "BattlePassSeasonModule", "template": "data/template", "id": "data/)" + id + "\"" + more +
               R"(, "tracks": [
            {"trackDefinition": "data/free", "unlockedByDefault": true, "bonusBankReward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 1},
             "tiers": [)" +
               Repeat(R"({"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10})", tiers) + R"(]},
            {"trackDefinition": "data/gold", "trackOffer": "data/goldOffer", "bonusBankReward": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 2},
             "tiers": [)" +
               Repeat(R"({"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 3})", tiers) + "]}]}";
    }
    // Returns a pass whose first two tiers and bonus bank are unknown. They grant 7, 50 and 200 coins after an update that knows the type.
    static std::string PassWithUnknownRewards(const std::string& type = "CrcRewPres") {
        std::string pass = Pass();
        auto unknown = [&](int coins) {
            // The unknown reward is JSON inside a JSON string, so its quotes are escaped, and its
            // braces are doubled for the format call. The type is inserted as it is, so it can
            // also close its string and add another field.
            return fmt::format(R"({{"$type": "UnknownRewardPreset", "json": "{{\"$type\": \"{}\", \"Crc\": \"coins\", \"Amt\": {}}}"}})", type,
                               coins);
        };
        const std::string tier = R"({"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10}, )",
                          bank = R"({"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 1})";
        pass.replace(pass.find(bank), bank.size(), unknown(200));
        // The two unknown rewards are put before the five known ones. The template still has five
        // tiers, so tiers 0 and 1 are unknown, tiers 2 to 4 give ten coins each, and the last two
        // rewards can't be reached.
        pass.insert(pass.find(tier), unknown(7) + ", " + unknown(50) + ", ");
        return pass;
    }
    // The season runs for 28 days from the first of January. Calling this again in a test keeps
    // the save and only replaces the season's data, like an update.
    void StartSeason(const std::string& modules = Pass()) {
        WriteSeason("summer", R"({"$type": "UniqueSeasonPreset", "id": "summer", "start": "2026-01-01T00:00:00Z", "duration": "28.00:00:00"})",
                    modules);
        Restart();
    }
    void Restart() override {
        SeasonsTest::Restart();
        // The tracks are loaded again after each start, so that both pointers refer to the assets
        // of the running game.
        free = Engine::Assets::Load<BattlePassTrackDefinition>("data/free");
        gold = Engine::Assets::Load<BattlePassTrackDefinition>("data/gold");
    }

    // Returns null if no pass with this ID is active, for example after the season. ThePass()
    // doesn't check this, so use it only while the pass is active.
    BattlePassSeasonModule* Find(const std::string& id = "pass") {
        return seasons->TryGetActiveUniqueModule<BattlePassSeasonModule>(Engine::Assets::Load<SeasonModuleID>("data/" + id));
    }
    BattlePassSeasonModule& ThePass() { return *Find(); }
    // Spends the currency runXP. The pass gives one point for every two units.
    void Spend(int runXP) {
        // The units are added first so that there is enough to spend. Only the spending earns
        // points.
        Money().AddCurrency({this->runXP, double(runXP)});
        Money().SpendCurrency({this->runXP, double(runXP)});
    }
    std::vector<int> Purse() { return {Balance(coins), Balance(gems)}; }
    // Adds the news service, which delivers the letters, to the seasons template. Call it before
    // the game starts, and before TakeLetters(), which needs that service.
    void DeliverLetters() {
        Write("data/newsSave", R"({"$type": "NewsDataVariable", "saveID": "news", "dataContainerDefinition": "data/progress"})");
        Write("data/news", R"({"$type": "NewsConfig", "window": "data/window"})");
        Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
            {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"}, {"$type": "SeasonalityManager", "data": "data/seasonsSave"}]})");
    }
    static void TakeLetters() {
        for (const auto& letter : Core::AGame::Service<News::NewsManager>()->NewsInstances())
            EXPECT_TRUE(letter->TryGetComponent<News::ARewardNewsComponent>()->InvokeAction(letter));
    }

    BattlePassTrackDefinition *free = nullptr, *gold = nullptr;
};

// With ten points for the first tier, tier 0 begins at 10 points, tier 1 at 20 and tier 2 at 40,
// and the bonus tiers at 45 and 50. So 39 points are tier 1 with 19 of 20 points, and below 10
// points the progress is negative. After the last tier the progress keeps growing: 1000 points are
// 950 above 50. Without a bonus bank, the last tier needs 0 more points.
TEST_F(BattlePassTest, CalculatesTheTierFromThePoints) {
    struct Case {
        std::string points;
        std::map<int, std::array<int, 3>> expected;  // by total points: the tier, the points in it, and the points that it needs
    };
    const std::string tenAndTwenty =
        R"("firstTierRequiredPoints": 10, "requiredTierPoints": [10, 20], "bonusBankTiers": 2, "bonusBankRequiredPoints": 5)";
    const std::vector<Case> cases = {
        {tenAndTwenty,
         {{0, {0, -10, 10}},
          {19, {0, 9, 10}},
          {20, {1, 0, 20}},
          {39, {1, 19, 20}},
          {40, {2, 0, 5}},
          {45, {3, 0, 5}},
          {50, {4, 0, 5}},
          {1000, {4, 950, 5}}}},
        {tenAndTwenty + R"(, "useBonusBank": false)", {{39, {1, 19, 20}}, {40, {2, 0, 0}}, {90, {2, 50, 0}}}},
        {R"("requiredTierPoints": [])", {{0, {0, 0, 0}}, {5, {0, 5, 0}}}},
    };
    WriteSeason("summer", R"({"$type": "UniqueSeasonPreset", "id": "summer", "start": "2026-01-01T00:00:00Z", "duration": "28.00:00:00"})", Pass());
    for (const Case& example : cases) {
        WriteTemplate(example.points);
        Restart();
        for (const auto& [points, expected] : example.expected) {
            // Adds the difference from the present total, so each row is tested with exactly its
            // points, whatever the pass has after the restart.
            ThePass().AddProgressPoints(points - ThePass().CumulativeProgressPoints());
            EXPECT_THAT((std::array{ThePass().CurrentTier(), ThePass().ProgressPoints(), ThePass().RequiredPoints()}),
                        testing::ElementsAreArray(expected))
                << points << " points with " << example.points;
        }
    }
}

TEST_F(BattlePassTest, EachClaimTypeGrantsReachedRewardsOnce) {
    StartSeason();
    std::vector<std::string> received;
    Core::AGame::GlobalEventAggregator().Register<BattlePassRewardClaimedEvent>(
        [&](const BattlePassRewardClaimedEvent& event) { received.push_back(fmt::format("{} {}", event.ClaimType, event.BpTrack.size())); });
    // 40 points reach tier 3, so each track has four rewards to claim, in tiers 0 to 3.
    ThePass().AddProgressPoints(40);
    EXPECT_EQ(ThePass().CurrentTier(), 3);

    // Tier 4 needs 50 points and the gold track is still locked. Both claims are refused before an
    // event is sent.
    EXPECT_FALSE(ThePass().TryClaimReward(Single, 4, free));
    EXPECT_FALSE(ThePass().TryClaimReward(Single, 0, gold));
    EXPECT_TRUE(received.empty());
    EXPECT_TRUE(ThePass().TryClaimReward(Single, 1, free));
    EXPECT_FALSE(ThePass().TryClaimReward(Single, 1, free));
    EXPECT_THAT(Purse(), ElementsAre(10, 0));
    // Tier 1 is already claimed, so this grants tiers 0 and 2: 20 coins more. Tier 3 is then the
    // only one left on the free track.
    EXPECT_TRUE(ThePass().TryClaimReward(UpToTier, 2, free));
    EXPECT_THAT(Purse(), ElementsAre(30, 0));
    EXPECT_EQ(ThePass().GetNumberOfUnclaimedRewards(), 1);

    EXPECT_TRUE(ThePass().TryUnlockTrack(gold));
    // One free reward and the four of the gold track, since unlocking it also opens the tiers that
    // were reached before.
    EXPECT_EQ(ThePass().GetNumberOfUnclaimedRewards(), 5);
    // The free track has nothing left up to tier 1, so only gold pays: two tiers with three gems
    // each. That is also why the event names one track.
    EXPECT_TRUE(ThePass().TryClaimReward(UpToTierAllTracks, 1));
    EXPECT_THAT(Purse(), ElementsAre(30, 6));
    EXPECT_TRUE(ThePass().TryClaimReward(All));
    EXPECT_FALSE(ThePass().TryClaimReward(All));
    EXPECT_THAT(Purse(), ElementsAre(40, 12));
    // The repeated claims of tier 1 and of everything return false but still send an event. The
    // last one names no track, because nothing was left.
    EXPECT_THAT(received, ElementsAre("Single 1", "Single 1", "UpToTier 1", "UpToTierAllTracks 1", "All 2", "All 0"));

    // A frame lets the game save its state before the restart. Afterwards the claimed tiers must
    // still be claimed and must not pay again.
    Frame();
    Restart();
    EXPECT_EQ(ThePass().CurrentTier(), 3);
    EXPECT_EQ(ThePass().GetRewardState(3, gold), BattlePassTierState::Claimed);
    EXPECT_EQ(ThePass().GetRewardState(4, gold), BattlePassTierState::Locked);
    EXPECT_FALSE(ThePass().TryClaimReward(All));
    EXPECT_THAT(Purse(), ElementsAre(40, 12));
}

TEST_F(BattlePassTest, PaysTheRandomBonusThatItHasShown) {
    std::string pass = Pass();
    // The closing brace after the amount matters: without it, the text could also match a tier
    // with ten coins.
    const std::string fixed = R"("$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 1})";
    pass.replace(pass.find(fixed), fixed.size(),
                 R"("$type": "RangeCurrencyRewardPreset", "currency": "data/coins", "minAmount": 1, "maxAmount": 1000000})");
    StartSeason(pass);
    ThePass().AddProgressPoints(60);
    // The set keeps equal amounts only once. A single element means that all three looks showed
    // the same amount, and it must be what the claim paid, since the player has no other coins.
    // With such a wide range, a new draw would hardly ever match by chance.
    std::set<int> shown;
    for (int i = 0; i < 3; ++i)
        shown.insert(Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(ThePass().GetBonusBankReward()).at(0).Value());
    EXPECT_TRUE(ThePass().TryClaimBonusBankReward());
    EXPECT_THAT(shown, ElementsAre(Balance(coins)));
}

TEST_F(BattlePassTest, DoesNotCountTiersAddedByAnUpdateInTheBadge) {
    StartSeason();
    ThePass().AddProgressPoints(50);
    Frame();
    // The update adds a tier at 60 points, but the pass still lists only five rewards for each
    // track. The new tier is reached and reported as unclaimed, while the badge keeps counting
    // just the five free rewards that exist.
    WriteTemplate(R"("requiredTierPoints": [10, 20, 10, 10, 10])");
    Restart();
    ThePass().AddProgressPoints(10);
    EXPECT_EQ(ThePass().GetRewardState(5, free), BattlePassTierState::Unclaimed);
    EXPECT_EQ(ThePass().GetNumberOfUnclaimedRewards(), 5);
}

// A reward that seems to be claimable, but whose claim always fails.
class Mirage : public Rewards::ARewardInstance {
public:
    static void Describe(Engine::TypeBuilder<Mirage>& type) { type.Base<ARewardInstance>(); }
    Rewards::Reward GetCopy() const override { return std::make_shared<Mirage>(*this); }
};
class MiragePreset : public Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<MiragePreset>&) {}
    Rewards::Reward TryGenerateReward(bool, const Rewards::IRewardGeneratorContext*) const override { return std::make_shared<Mirage>(); }
};
class MirageClaimer : public Rewards::ARewardClaimer<Mirage> {
public:
    static void Describe(Engine::TypeBuilder<MirageClaimer>&) {}

protected:
    bool Claim(Mirage&, Rewards::ClaimResultContext&) override { return false; }
};
// Registers the type, so that the JSON of the tests can name it.
const Engine::Described<MiragePreset> miragePreset;
const Engine::Described<MirageClaimer> mirageClaimer;

// A reward that the player can own only once, like a hero.
class Trophy : public Rewards::ARewardInstance, public Rewards::IOwnableReward {
public:
    static void Describe(Engine::TypeBuilder<Trophy>& type) { type.Base<ARewardInstance>(); }
    Rewards::Reward GetCopy() const override { return std::make_shared<Trophy>(*this); }
    bool IsOwned() const override { return IsWon; }
    // Shared by all trophies and kept through a restart of the game. A test that uses trophies
    // must therefore reset it first.
    static inline bool IsWon = false;
};
class TrophyPreset : public Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<TrophyPreset>&) {}
    Rewards::Reward TryGenerateReward(bool, const Rewards::IRewardGeneratorContext*) const override { return std::make_shared<Trophy>(); }
};
class TrophyClaimer : public Rewards::ARewardClaimer<Trophy> {
public:
    static void Describe(Engine::TypeBuilder<TrophyClaimer>&) {}

protected:
    // The assignment is intended: it marks the trophy as won and returns true for the successful
    // claim.
    bool Claim(Trophy&, Rewards::ClaimResultContext&) override { return Trophy::IsWon = true; }
};
const Engine::Described<TrophyPreset> trophyPreset;
const Engine::Described<TrophyClaimer> trophyClaimer;

TEST_F(BattlePassTest, PromisesNothingThatThePlayerOwnsAndStillShowsWhatItHasGranted) {
    Write("data/prize", R"({"$type": "BundleDefinition", "uniqueID": "prize", "records": [{"preset": {"$type": "TrophyPreset"}},
        {"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 7}}]})");
    const std::string prize = R"({"$type": "BundleRewardPreset", "generator": "data/prize"}, )";
    std::string pass = Pass();
    // A length of zero inserts text without removing any. The first two tiers of the free track
    // become a bundle of a trophy and seven coins.
    pass.replace(pass.find(R"({"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10})"), 0, prize + prize);
    Trophy::IsWon = false;
    StartSeason(pass);
    ThePass().AddProgressPoints(10);
    // Looks for a trophy in the reward that the pass shows for this tier, whether it is claimed or
    // not.
    auto hasTrophy = [this](int tier) {
        return !Rewards::RewardUtils::ExtractRewardInstanceType<Trophy>(ThePass().GetTierReward(tier, free)).empty();
    };
    EXPECT_TRUE(hasTrophy(0) && hasTrophy(1));
    EXPECT_TRUE(ThePass().TryClaimReward(Single, 0, free));
    EXPECT_TRUE(hasTrophy(0)) << "The player has just got it";
    // The trophy is owned now, so the second bundle only promises its coins. Both tiers together
    // pay 7 + 7 = 14 coins.
    EXPECT_FALSE(hasTrophy(1));
    EXPECT_TRUE(ThePass().TryClaimReward(Single, 1, free));
    EXPECT_THAT(Purse(), ElementsAre(14, 0));
    // Ownership is forgotten on purpose. If the pass worked out claimed rewards anew, the trophy
    // would come back in tier 1, so the correct result must come from the save.
    Trophy::IsWon = false;
    Frame();
    Restart();
    EXPECT_TRUE(hasTrophy(0));
    EXPECT_FALSE(hasTrophy(1)) << "This tier has only granted coins";
}

TEST_F(BattlePassTest, DoesNotGrantRewardsAgainAfterAPartialClaim) {
    std::string pass = Pass();
    // The failing reward becomes tier 0, and the ten coins move to tier 1.
    pass.replace(pass.find(R"({"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10})"), 0, R"({"$type": "MiragePreset"}, )");
    StartSeason(pass);
    EXPECT_FALSE(ThePass().TryClaimReward(Single, 0, free));
    ThePass().AddProgressPoints(10);
    // Claiming everything succeeds if at least one tier pays. The second call must return false,
    // and the purse must still hold ten coins, although tier 0 has failed each time.
    EXPECT_TRUE(ThePass().TryClaimReward(All));
    EXPECT_FALSE(ThePass().TryClaimReward(All));
    EXPECT_THAT(Purse(), ElementsAre(10, 0));

    Rewards::RewardList parts{std::make_shared<Rewards::EmptyRewardInstance>(), std::make_shared<Mirage>()};
    EXPECT_FALSE(Claimer().TryClaim(std::make_shared<Rewards::MultiRewardInstance>(parts))) << "An empty part doesn't count as granted";
}

TEST_F(BattlePassTest, GrantsTheCurrentRewardAfterAFailedClaim) {
    std::string pass = Pass();
    pass.replace(pass.find(R"({"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10})"), 0, R"({"$type": "MiragePreset"}, )");
    StartSeason(pass);
    // Refreshes the seasons while the claim is still being handled. The claim must cope with a
    // pass that changes under it.
    auto replacePass = [this](const Rewards::Reward&, bool, const auto&) { seasons->RefreshSeasons(true); };
    Claimer().RewardClaimedSignal.AddListener(replacePass);
    EXPECT_FALSE(ThePass().TryClaimReward(Single, 0, free));
    Frame();
    StartSeason();  // an update has replaced the reward
    // A failed claim must leave tier 0 open, and must not keep the old reward in the save.
    // Otherwise the player wouldn't get the ten coins of the new one.
    EXPECT_TRUE(ThePass().TryClaimReward(Single, 0, free));
    EXPECT_THAT(Purse(), ElementsAre(10, 0));
}

TEST_F(BattlePassTest, KeepsARewardUnclaimedIfItCannotBeGranted) {
    Write("data/chest", R"({"$type": "ChestDefinition", "uniqueID": "empty"})");  // no claimer can open this chest
    std::string pass = Pass();
    pass.replace(pass.find(R"({"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10})"), 0,
                 R"({"$type": "ChestRewardPreset", "chest": "data/chest"}, )");
    StartSeason(pass);
    // The chest in tier 0 is the only reward reached so far. As it can't be granted, the claim
    // fails and the chest stays available.
    EXPECT_FALSE(ThePass().TryClaimReward(All));
    EXPECT_TRUE(ThePass().HasUnclaimedRewards());
    ThePass().AddProgressPoints(10);
    // A stuck reward doesn't block the next tier. The chest is still unclaimed after it.
    EXPECT_TRUE(ThePass().TryClaimReward(Single, 1, free));
    EXPECT_TRUE(ThePass().HasUnclaimedRewards());
}

TEST_F(BattlePassTest, BonusBankGrantsTheRewardOfTheBestUnlockedTrack) {
    Write("data/reward", R"({"$type": "GlobalNotificationHolder"})");
    StartSeason(Pass(R"(, "newRewardNotification": "data/reward")"));
    auto& badge = *Engine::Assets::Load<NotificationIcons::GlobalNotificationHolder>("data/reward");
    // One point less than the first bonus tier needs. Claiming the five free tiers gives 50 coins,
    // which are spent so that the purse only shows bonus rewards from here on.
    ThePass().AddProgressPoints(54);
    EXPECT_TRUE(ThePass().TryClaimReward(All));
    Money().SpendCurrency({coins, 50});
    EXPECT_FALSE(ThePass().TryClaimBonusBankReward());
    EXPECT_FALSE(badge.OwnNotificationEnabled());
    // The 55th point fills the bank once. The badge must turn on with it and off with the claim,
    // which pays the one coin of the free track.
    ThePass().AddProgressPoints(1);
    EXPECT_TRUE(badge.OwnNotificationEnabled());
    EXPECT_TRUE(ThePass().TryClaimBonusBankReward());
    EXPECT_FALSE(badge.OwnNotificationEnabled());
    EXPECT_THAT(Purse(), ElementsAre(1, 0));
    ThePass().TryUnlockTrack(gold);
    // Adding the highest number to the 55 points would overflow an int. The pass must still count
    // as finished, with one bonus tier left. The gold track is now the best one, so that tier pays
    // two gems and no coin.
    ThePass().AddProgressPoints(std::numeric_limits<int>::max());
    EXPECT_TRUE(ThePass().TryClaimBonusBankReward());
    EXPECT_FALSE(ThePass().TryClaimBonusBankReward());
    EXPECT_THAT(Purse(), ElementsAre(1, 2));
}

TEST_F(BattlePassTest, KeepsEarnedPointsWhenATierIsSkipped) {
    WriteTemplate(R"("firstTierRequiredPoints": 7, "requiredTierPoints": [10, 20], "useBonusBank": false)");
    StartSeason();
    // The skip costs five gems for each of the ten points that tier 1 needs. The player has no
    // gems here: TrySkipTier() only adds points, and its caller has to take the payment.
    EXPECT_EQ(ThePass().GetCurrentTierSkipCost().Value(), 50);
    EXPECT_TRUE(ThePass().TrySkipTier());
    // The pass began with the 7 points of its first tier, and the skip adds the 10 of the next
    // one.
    EXPECT_EQ(ThePass().CumulativeProgressPoints(), 17);
    ThePass().AddProgressPoints(4);
    // The total grows from 21 to 41, and tier 2 begins at 37, so the four earned points remain.
    // There is no tier after it, so the third skip is refused and changes nothing.
    EXPECT_TRUE(ThePass().TrySkipTier());
    EXPECT_EQ(ThePass().CurrentTier(), 2);
    EXPECT_EQ(ThePass().ProgressPoints(), 4);
    EXPECT_FALSE(ThePass().TrySkipTier());
    EXPECT_EQ(ThePass().ProgressPoints(), 4);
}

TEST_F(BattlePassTest, AppliesTheMultiplierToPointsEarnedInTheSeason) {
    // The multiplier applies from the end of the season until two days later, and its module keeps
    // the pass active for that time.
    StartSeason(Pass() +
                R"(, {"$type": "BattlePassPointsMultiplierSeasonModule", "id": "data/other", "multiplier": 5, "module_ids": ["data/pass"],
        "start": {"anchor": "End", "distance": "00:00:00"}, "end": {"anchor": "End", "distance": "2.00:00:00"}})");
    Spend(3);  // gives 1.5 points, half a point for each run XP
    EXPECT_EQ(ThePass().CumulativeProgressPoints(), 2);
    // If each gain were rounded up at one half, the total would be 2 + 3 = 5 and not 4.
    Spend(5);  // gives 2.5 points
    EXPECT_EQ(ThePass().CumulativeProgressPoints(), 4);
    Later(days(28));
    // Two units give one point, which counts five times in these two days: 4 + 5 = 9.
    Spend(2);
    EXPECT_EQ(ThePass().CumulativeProgressPoints(), 9);
    Later(days(2));
    EXPECT_FALSE(Find());
    // The pass is gone now. Spending must still work without it.
    Spend(100);
}

TEST_F(BattlePassTest, ChargesForATrackOnlyIfItIsUnlocked) {
    StartSeason();
    ThePass().AddProgressPoints(10);
    // Loads the offer for each purchase, so it also works after the season has ended.
    auto buy = [&] {
        return TryPurchaseOffer(*Engine::Assets::Load<UniversalOffers::ABaseOfferDefinitionProvider>("data/goldOffer")->GetCurrentBaseOffer());
    };
    EXPECT_EQ(buy(), OfferPurchaseFailureReason::InsufficientFunds);
    EXPECT_FALSE(ThePass().IsTrackUnlocked(gold));
    Money().AddCurrency({gems, 250});
    // A listener that throws must not undo the purchase or make it look like a failure, because
    // the gems are already spent.
    Core::AGame::GlobalEventAggregator().Register<BattlePassTrackUnlockedEvent>(
        [](const BattlePassTrackUnlockedEvent&) { throw std::runtime_error("Not now"); });
    EXPECT_EQ(buy(), OfferPurchaseFailureReason::None);
    EXPECT_EQ(ThePass().GetRewardState(1, gold), BattlePassTierState::Unclaimed);
    // The player could pay again with the remaining 150 gems, but the track is already unlocked,
    // so nothing may be taken. The same holds after the season has ended.
    EXPECT_EQ(buy(), OfferPurchaseFailureReason::Unknown);
    EXPECT_EQ(Balance(gems), 150);

    Later(days(28));
    EXPECT_EQ(buy(), OfferPurchaseFailureReason::Unknown);
    EXPECT_EQ(Balance(gems), 150);
}

TEST_F(BattlePassTest, SendsTheRewardsOfATrackThatWasBoughtInTheLastHour) {
    WriteSeason("month", R"({"$type": "PeriodicSeasonPreset", "id": "month", "start": "2026-01-01T00:00:00Z", "duration": "28.00:00:00"})", Pass());
    Restart();
    News::Letters letters;
    // The season repeats, so each turn of the loop plays a new run from zero points. With 30
    // points, gold has three reached tiers, and one of them is claimed by hand. Bought two minutes
    // before the end, the other two come by letter: 2 * 3 = 6 gems. Bought two hours before, there
    // was time to claim them, so no letter comes.
    for (auto [timeLeft, letter] : {std::pair(std::chrono::minutes(2), "6 gems "), {std::chrono::minutes(120), ""}}) {
        ThePass().AddProgressPoints(30);
        Later(days(28) - timeLeft);
        ThePass().TryUnlockTrack(gold);
        ThePass().TryClaimReward(Single, 0, gold);
        Later(timeLeft);
        EXPECT_EQ(std::exchange(letters.text, ""), letter);
    }
}

TEST_F(BattlePassTest, GivesTheOtherTiersIfSomeAreUnknownAndSendsThoseByLetter) {
    StartSeason(PassWithUnknownRewards());
    ThePass().AddProgressPoints(60);
    // A reward that this version doesn't know looks locked, although its tier is reached. It is
    // neither counted nor granted, so only tiers 2 to 4 pay their 30 coins.
    EXPECT_EQ(ThePass().GetRewardState(0, free), BattlePassTierState::Locked);
    EXPECT_EQ(ThePass().GetNumberOfUnclaimedRewards(), 3);
    EXPECT_FALSE(ThePass().TryClaimReward(Single, 0, free));
    EXPECT_TRUE(ThePass().TryClaimReward(All));
    EXPECT_FALSE(ThePass().TryClaimBonusBankReward());
    EXPECT_EQ(Balance(coins), 30);
    EXPECT_FALSE(ThePass().HasUnclaimedRewards());
    News::Letters letters;
    SeasonInstance* season = ThePass().ParentSeason();
    Later(days(28));
    // Setting the clock back makes the season end a second time. The letters must not be sent
    // twice, which the two gifts at the end prove.
    wallClock -= days(28);  // the season continues and ends again
    season->RefreshCurrentState();
    Later(days(28));
    const Engine::JsonSerializer& saves = Saving::SaveSerializer::Global();
    std::vector<int> gifts;
    for (const News::NewsEntry& sent : letters.all) {
        // Writes and reads the letter as a save would. While it is read, the reward type is
        // recognized, as it would be in a version that knows it.
        auto letter = saves.Read<std::shared_ptr<News::ANewsComponent>>(saves.Write(sent.Components[0]));
        int before = Balance(coins);
        EXPECT_TRUE(Claimer().TryClaim(Engine::As<News::RewardInstanceNewsComponent>(letter.get())->Reward())) << "After the update";
        gifts.push_back(Balance(coins) - before);
    }
    // One letter holds the two unknown tiers, 7 + 50 coins, and one holds both bonus tiers, 2 *
    // 200 coins.
    EXPECT_THAT(gifts, ElementsAre(57, 400));
}

// The new version sends the saved reward, or the current reward if the saved one was misspelt.
TEST_F(BattlePassTest, SendsUnknownRewardsByLetterIfTheGameIsUpdatedAfterTheSeason) {
    DeliverLetters();
    struct Case {
        std::string type;
        bool isUpdatedInTime;
        int coins;  // in the letters
    };
    // A reward counts as misspelt if its type is unknown even to the new version or if it has an
    // unknown field, as in the third case. Then the current rewards replace it: ten coins for each
    // of the two tiers and one coin for each bonus tier. The known tiers are in no sum, because
    // the player could have claimed them in time. The same goes for all tiers if the update comes
    // during the season.
    for (const Case& test : {Case{"CrcRewPres", false, 7 + 50 + 2 * 200},
                             {"Misspelt", false, 10 + 10 + 2 * 1},
                             {R"(CrcRewPres\", \"Misspelt\": \")", false, 10 + 10 + 2 * 1},
                             {"CrcRewPres", true, 0}}) {
        // The game is closed before its files are deleted, so that it can't write them again. Each
        // case then starts on the first day without a save.
        application.reset();
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        wallClock = std::chrono::sys_days(std::chrono::January / 1 / 2026);
        StartSeason(PassWithUnknownRewards(test.type));
        ThePass().AddProgressPoints(60);
        Frame();
        if (test.isUpdatedInTime) StartSeason();
        Frame();
        // The clock moves while no frame runs, so the season's end is first noticed by the updated
        // game after its start.
        wallClock += days(28);
        StartSeason();
        TakeLetters();
        EXPECT_EQ(Balance(coins), test.coins) << test.type;
    }
}

// An operator closes and opens the season in every possible order, while the player visits the game on five days. If the season was closed during its
// run, all reached rewards are granted, and each only once.
TEST_F(BattlePassTest, LosesNothingIfTheSeasonIsClosedDuringItsRun) {
    DeliverLetters();
    // The second module extends the season by an overtime of seven days, so the pass can be active
    // until day 35.
    WriteSeason("summer", R"({"$type": "UniqueSeasonPreset", "id": "summer", "start": "2026-01-01T00:00:00Z", "duration": "28.00:00:00"})",
                Pass() + R"(, {"$type": "TimedSeasonModule", "id": "data/other", "end": {"anchor": "End", "distance": "7.00:00:00"}})");
    const std::array visits{days(0), days(14), days(30), days(32), days(80)};  // twice during the run, twice in the overtime, and much later
    // Each bit of the number stands for a visit, with the first visit in the lowest bit, so the
    // loop covers all 32 combinations. In the trace text, the first visit is the last digit.
    for (unsigned order = 0; order < 1u << visits.size(); ++order) {
        SCOPED_TRACE(fmt::format("closed on the visits {:05b}", order));
        application.reset();
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        // Stays at -1 until the pass has been active on a visit.
        int reachedTier = -1;
        bool isOver = false, wasClosed = false;
        for (std::size_t visit = 0; visit < visits.size(); ++visit) {
            bool isClosed = order >> visit & 1;
            wallClock = std::chrono::sys_days(std::chrono::January / 1 / 2026) + visits[visit];
            SetOpen("summer", !isClosed);
            Restart();
            bool hasBegun = reachedTier >= 0;
            // Must come before the next line, because it needs to know whether the run was over
            // before this visit. Closing a season that hasn't begun takes nothing from the player.
            wasClosed |= isClosed && hasBegun && !isOver;
            // A season that is closed after its run has ended doesn't come back, but one closed on
            // day 14 can be opened again. If it stays open, it is over after the overtime on day
            // 35.
            isOver |= isClosed ? hasBegun && visits[visit] >= days(28) : visits[visit] >= days(35);
            EXPECT_EQ(Find() != nullptr, !isClosed && !isOver) << "on visit " << visit;
            if (auto* pass = Find()) {
                pass->TryUnlockTrack(gold);
                pass->AddProgressPoints(30);
                // Claims the same tier on each visit. The ten coins must be paid only the first
                // time.
                pass->TryClaimReward(Single, 1, free);
                reachedTier = pass->CurrentTier();
            }
            Frame();
        }
        TakeLetters();
        // Tiers above 4 belong to the bonus bank. After two visits, 60 points give tier 6, which
        // means two bonus tiers and five normal ones: 50 coins, and 5 * 3 + 2 * 2 = 19 gems. After
        // one visit, tier 2 gives 30 coins and 9 gems.
        int bonusTiers = std::max(reachedTier - 4, 0), tiers = reachedTier + 1 - bonusTiers;
        if (wasClosed) EXPECT_THAT(Purse(), ElementsAre(tiers * 10, tiers * 3 + bonusTiers * 2));
        else EXPECT_EQ(Balance(coins), reachedTier >= 0 ? 10 : 0) << "The player had enough time to claim the other rewards";
    }
}

TEST_F(BattlePassTest, RemovalFilterRemovesTheSeasonIfNoTrackWasBought) {
    // Replaces the seasons template before the start, so that the manager gets the filter.
    Write("templates/seasons",
          R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, {"$type": "SeasonalityManager", "data": "data/seasonsSave",
        "removalFilters": [{"$type": "BattlePassNotPurchasedRemovalFilter", "passes": ["data/pass"], "premiumTracks": ["data/gold"]}]}]})");
    StartSeason();
    // Saves the points in a frame before the restart. So a total of zero means that the filter has
    // removed the run, and not that the points were never stored.
    auto pointsAfterRestart = [&] {
        ThePass().AddProgressPoints(10);
        Frame();
        Restart();
        return ThePass().CumulativeProgressPoints();
    };
    EXPECT_EQ(pointsAfterRestart(), 0) << "Without a purchase, the run is removed and starts again";
    ASSERT_TRUE(ThePass().TryUnlockTrack(gold));
    EXPECT_EQ(pointsAfterRestart(), 10);
}

TEST_F(BattlePassTest, TrackRequirementUpdatesWhenANewRunStarts) {
    WriteSeason("month", R"({"$type": "PeriodicSeasonPreset", "id": "month", "start": "2026-01-01T00:00:00Z", "duration": "28.00:00:00"})", Pass());
    Write("data/hasGold", R"({"$type": "SharedRequirementDefinition",
        "requirement": {"$type": "BattlePassTrackUnlockedRequirement", "battlePassID": "data/pass", "battlePassTrack": "data/gold"}})");
    Restart();
    auto& hasGold = *Engine::Assets::Load<Unlockables::SharedRequirementDefinition>("data/hasGold");
    int changes = 0;
    // Without these listeners the requirement could still be evaluated, but the test is about its
    // signal. It only asks for at least one signal after each step, since the number of signals
    // doesn't matter.
    hasGold.RegisterListeners(*seasons);
    hasGold.StateChangedSignal()->AddListener([&] { ++changes; });
    ThePass().TryUnlockTrack(gold);
    EXPECT_GT(std::exchange(changes, 0), 0);
    EXPECT_TRUE(hasGold.EvaluateState().isMet);
    // The next run begins with a locked gold track. The requirement must notice this by itself,
    // because the player has done nothing.
    Later(days(28));
    EXPECT_GT(std::exchange(changes, 0), 0);
    EXPECT_FALSE(hasGold.EvaluateState().isMet);
    ThePass().TryUnlockTrack(gold);
    EXPECT_GT(changes, 0);
    EXPECT_TRUE(hasGold.EvaluateState().isMet);
}

TEST_F(BattlePassTest, NewRunStartsFromZeroDuringTheOvertimeOfTheOldRun) {
    Write("data/reward", R"({"$type": "GlobalNotificationHolder"})");
    // The second module keeps the old run active for seven days after its end, so two runs exist
    // at the same time after day 28.
    WriteSeason("month", R"({"$type": "PeriodicSeasonPreset", "id": "month", "start": "2026-01-01T00:00:00Z", "duration": "28.00:00:00"})",
                Pass(R"(, "newRewardNotification": "data/reward")") + R"(, {"$type": "TimedSeasonModule", "id": "data/other",
                    "start": {"anchor": "Start", "distance": "00:00:00"}, "end": {"anchor": "End", "distance": "7.00:00:00"}})");
    Restart();
    auto& badge = *Engine::Assets::Load<NotificationIcons::GlobalNotificationHolder>("data/reward");
    // Keeps the first run, so that the test can tell it from the new one. Its tier 0 stays
    // unclaimed on both tracks, which turns the badge on.
    Engine::Ref<BattlePassSeasonModule> old = &ThePass();
    old->TryUnlockTrack(gold);
    EXPECT_TRUE(badge.OwnNotificationEnabled());
    Later(days(28));
    // From here on, the search for the pass must find the new run, although the old one is still
    // in its overtime.
    ASSERT_NE(old, &ThePass());
    EXPECT_FALSE(ThePass().IsTrackUnlocked(gold));
    ThePass().TryClaimReward(All);
    EXPECT_FALSE(badge.OwnNotificationEnabled());
    Spend(100);
    // All 50 points go to the new run, which reaches its last normal tier with them.
    EXPECT_EQ(ThePass().CumulativeProgressPoints(), 50);
    ThePass().TryClaimReward(All);
    EXPECT_FALSE(badge.OwnNotificationEnabled()) << "Unclaimed rewards of the old run must not enable the badge";
}

// A profile of level 12.
class FamousPlayer : public Engine::Tracked, public Entities::Level::ILevelableProfileManager {
public:
    Currencies::CurrencyDefinitionInt* ExperienceCurrency() const override { return nullptr; }
    int Level() const override { return level; }
    int CurrentExperience() const override { return 0; }
    int NextLevelRequiredExperience() const override { return 0; }
    Engine::Signal<>& OnExperienceChanged() override { return experienceChanged; }
    Engine::Signal<int>& OnLevelChanged() override { return levelChanged; }
    int MaxLvlUpClaimedLevel() const override { return level; }
    void ClaimLvlUpReward(int, Rewards::ClaimMetaData) override {}
    Rewards::Reward GetRewardForLevelUp(int) const override { return nullptr; }

    int level = 12;
    Engine::Signal<> experienceChanged;
    Engine::Signal<int> levelChanged;
};

TEST_F(BattlePassTest, CountsProfileLevelsReachedBeforeTheSeason) {
    WriteTemplate(R"("requiredTierPoints": [10, 20])", R"({"$type": "ProfileLevelPointsListener"})");
    StartSeason();
    FamousPlayer player;
    Core::AGame::RegisterService<Entities::Level::ILevelableProfileManager>(&player);
    // The player is registered after the start, so the seasons are refreshed to let the pass read
    // the level: 12 levels give 12 points.
    seasons->RefreshSeasons(true);
    EXPECT_EQ(ThePass().CumulativeProgressPoints(), 12);
    // The assignment changes the level before the signal is sent. The total becomes 14 and not 12
    // + 14, so levels that were already counted don't count again.
    player.levelChanged.Dispatch(player.level = 14);
    EXPECT_EQ(ThePass().CumulativeProgressPoints(), 14);
    EXPECT_EQ(ThePass().CurrentTier(), 1);
    // The player is a local object and must be unregistered before it goes out of scope.
    Core::AGame::UnregisterService<Entities::Level::ILevelableProfileManager>(&player);
}

TEST_F(BattlePassTest, CountsFloorsAboveTheHighestOneThatWasReachedBefore) {
    // Two sources feed the same pass: one point for each floor above the earlier record, and five
    // for each won run.
    WriteTemplate(R"("requiredTierPoints": [10])", R"({"$type": "ChallengeRunCompletedPointsListener", "onlyForMaxReached": true},
        {"$type": "RunWonPointsListener", "pointsPerRun": 5})");
    StartSeason();
    for (auto [floor, points] : {std::pair(4, 0), {5, 1}, {6, 2}}) {
        // The record stays at floor 4 for all three events. Floor 4 adds nothing, while floors 5
        // and 6 add one point each.
        Entities::Level::GameplayEvents::ChallengeFloorCompletedEvent won{.StageIndex = floor, .MaxReachedStageOnChallengeStartIndex = 4};
        Core::AGame::GlobalEventAggregator().Trigger(won);
        EXPECT_EQ(ThePass().CumulativeProgressPoints(), points) << floor;
    }
    // The lost run leaves the total at 2, and the won one raises it to 2 + 5 = 7.
    for (auto [result, points] : {std::pair(Entities::Level::RunResultType::Loss, 2), {Entities::Level::RunResultType::Win, 7}}) {
        Entities::Level::RunEndedEvent night;
        night.Run = std::make_shared<Entities::Level::RunInstance>();
        night.Run->Result = result;
        Core::AGame::GlobalEventAggregator().Trigger(night);
        EXPECT_EQ(ThePass().CumulativeProgressPoints(), points);
    }
}

TEST_F(BattlePassTest, OnlyTheActivatedPassEarnsPoints) {
    // The display shows one pass, and the other parts let the player look at either pass and
    // activate the one on show.
    Write("templates/choice", R"({"name": "Choice", "components": ["RectTransform", "ParentViewBehaviourEnable",
        {"$type": "BattlePassDisplay", "moduleID": "data/pass", "currentTierText": "#Choice/Tier"},
        {"$type": "ResolverSeasonController", "components": [{"$type": "MultiBattlePassComponent", "id": "data/choice", "views": ["#Choice:BattlePassDisplay"],
            "seasonSwapButtons": ["#Choice/A", "#Choice/B"], "battlePassActivateButton": "#Choice/Activate"}]}],
        "children": [{"name": "Tier", "components": ["RectTransform", "Text"]}, {"name": "A", "components": ["RectTransform", "SeasonSwapButton"]},
            {"name": "B", "components": ["RectTransform", "SeasonSwapButton"]}, {"name": "Activate", "components": ["RectTransform", "Button"]}]})");
    StartSeason(R"({"$type": "MultiBattlePassSeasonModule", "id": "data/choice", "battlePassModules": ["data/pass", "data/other"]}, )" + Pass() +
                ", " + Pass("", "other"));
    auto points = [&] { return std::pair(Find("pass")->CumulativeProgressPoints(), Find("other")->CumulativeProgressPoints()); };
    auto& view = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/choice"));
    auto tier = [&] { return view.GetComponentInChildren<Engine::Text>()->GetText(); };
    Spend(20);
    EXPECT_EQ(points(), std::pair(10, 0));
    // The text counts tiers from one, so it shows 2 for tier 1, which ten points have reached.
    EXPECT_EQ(tier(), "2");

    // The third child is the second swap button. It only changes which pass is displayed: the next
    // points still go to the first pass, until the activate button is clicked.
    view.Children()[2]->GetComponent<SeasonSwapButton>()->Clicked.Dispatch(Find("other")->ID());
    EXPECT_EQ(tier(), "1");
    Spend(2);
    EXPECT_EQ(points(), std::pair(11, 0));
    view.GetComponentInChildren<Engine::Button>()->Clicked.Dispatch();
    Frame();
    // The choice must survive a restart: the two new points go to the other pass.
    Restart();
    Spend(4);
    EXPECT_EQ(points(), std::pair(11, 2));
}

TEST_F(BattlePassTest, PointsGoToAnotherPassIfTheActivatedOneIsFinished) {
    StartSeason(R"({"$type": "MultiBattlePassSeasonModule", "id": "data/choice", "battlePassModules": ["data/pass", "data/other"]}, )" + Pass() +
                ", " + Pass("", "other"));
    auto points = [&] { return std::pair(Find("pass")->CumulativeProgressPoints(), Find("other")->CumulativeProgressPoints()); };
    // 120 units give exactly the 60 points that finish the pass with its bonus tiers. After the
    // next frame, the other pass is active and earns what follows, also after a restart.
    Spend(120);
    EXPECT_EQ(points(), std::pair(60, 0));  // the points that finish the pass count once
    Frame();
    auto* passes = seasons->TryGetActiveModule<MultiBattlePassSeasonModule>();
    EXPECT_EQ(passes->GetActiveBattlePassModule(), Find("other")->ID());
    Spend(20);
    EXPECT_EQ(points(), std::pair(60, 10));
    Restart();
    Spend(20);
    EXPECT_EQ(points(), std::pair(60, 20));
}

TEST_F(BattlePassTest, BonusTiersOnlyEarnPointsBeforeAnotherPassIfThePlayerChoosesThem) {
    StartSeason(R"({"$type": "MultiBattlePassSeasonModule", "id": "data/choice", "battlePassModules": ["data/pass", "data/other"]}, )" + Pass() +
                ", " + Pass("", "other"));
    auto* passes = seasons->TryGetActiveModule<MultiBattlePassSeasonModule>();
    // 50 points reach the last normal tier but no bonus tier. That is enough for the other pass to
    // become active.
    Spend(100);
    Frame();
    EXPECT_EQ(passes->GetActiveBattlePassModule(), Find("other")->ID());
    // The player goes back on purpose. Five more points then fill one bonus tier, and the pass
    // stays active because the second one is still open.
    passes->SetActiveBattlePassModule(Find("pass")->ID());
    Spend(10);
    Frame();
    EXPECT_EQ(Find("pass")->BonusTiersReached(), 1);
    EXPECT_EQ(passes->GetActiveBattlePassModule(), Find("pass")->ID());
}

// A player skips tiers for 50 gems each, and claims their rewards. The player's currencies must match the pass, even if the game is killed.
class BattlePassTorture : public BattlePassTest {
protected:
    // A skipped tier costs 50 gems, ten points at five gems each, so this wealth pays for 400
    // skips.
    static constexpr int tiers = 400, wealth = 50 * tiers;

    // Saves in shared memory if the system has it, because this test writes very often and doesn't
    // need a real disk. The process ID keeps parallel test runs apart.
    BattlePassTorture() : BattlePassTest(std::filesystem::exists("/dev/shm") ? fmt::format("/dev/shm/pass-torture-{}", getpid()) : "") {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        WriteTemplate(R"("useBonusBank": false, "requiredTierPoints": [)" + Repeat("10", tiers - 1) + "]");
        StartSeason(Pass("", "pass", tiers));
        Money().AddCurrency({gems, wealth});
        // Saves the gems before the first kill. Check() would report a loss if a game started
        // without them.
        Frame();
    }
    ~BattlePassTorture() override {
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }

    int Claimed(BattlePassTrackDefinition* track) {
        int claimed = 0;
        // Adds one for each tier whose comparison is true.
        for (int tier = 0; tier < tiers; ++tier) claimed += ThePass().GetRewardState(tier, track) == BattlePassTierState::Claimed;
        return claimed;
    }
    // Returns the player's tier, or -1 if something was lost or doubled.
    int Check() {
        // Works out both currencies from the pass alone. With tier 3, an unlocked gold track, four
        // claimed free tiers and two claimed gold tiers, there must be 40 coins and 20000 - 250 +
        // 6 = 19756 gems. The pass earns no points in another way here, so each tier must have
        // been paid for.
        int paid = 50 * ThePass().CurrentTier() + (ThePass().IsTrackUnlocked(gold) ? 100 : 0);
        bool isRight = Balance(coins) == 10 * Claimed(free) && Balance(gems) == wealth - paid + 3 * Claimed(gold);
        return isRight ? ThePass().CurrentTier() : -1;
    }
    // Never returns, since only the kill ends it. Each turn reports the state before it changes
    // anything, so the first report after a start shows what the last kill has left behind.
    [[noreturn]] void PlayUntilKilled(const Saving::KilledGame::Report& report) {
        for (int turn = 0;; ++turn) {
            report(Check());
            // The payment and the skip are two steps, and a kill can fall between them. A paid
            // skip that fails is reported as an error at once.
            if (Money().TrySpendCurrency(ThePass().GetCurrentTierSkipCost()) && !ThePass().TrySkipTier()) report(-1);
            if (turn == 2) TryPurchaseOffer(*ThePass().TryGetTrackOffer(gold));
            // Takes turns between a single tier and all tracks, so that kills hit both kinds of
            // claim. In the mode for all rewards, gold tiers are claimed too.
            ThePass().TryClaimReward(turn % 2 ? All : Single, ThePass().CurrentTier(), free);
            Frame(0.02);
        }
    }
};

TEST_F(BattlePassTorture, NeitherLosesNorDuplicatesProgressIfTheGameIsKilled) {
    Saving::KilledGame::PlayAndKill(40, [this](const auto& report) {
        // Each round continues with the save of the killed game and doesn't start from scratch, so
        // a small error in any round would remain visible in the later ones.
        Restart();
        PlayUntilKilled(report);
    });
}

}  // namespace
}  // namespace Orvo::Seasonality
