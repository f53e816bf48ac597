/*
 * Follows rewards from creation to payout. Presets, generators, definitions and dividers create
 * reward instances, helper functions flatten, sum, multiply or extract them, and claimers pay them
 * into a wallet. A reward can be a tree of combined rewards whose parts carry their own claimed
 * flags, and these flags keep repeated, nested and partly failed claims from paying twice. Most
 * tests build rewards with the small factories of the fixture and compare them as short texts,
 * while the tests about saving compare the JSON, because it also shows what the game can't
 * interpret.
 */
#include "engine/json/JsonSerializer.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/economy/rewards/RewardClaimers.h"
#include "framework/economy/rewards/RewardDividers.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "framework/economy/tests/EconomyTest.h"

namespace Orvo::Rewards {
namespace {

using Currencies::CurrencyAmount;
namespace Methods = CurrencyRewardsExtensionMethods;

// A reward that can't be claimed until a test adds a claimer for it.
class Trophy : public ARewardInstance {
public:
    Reward GetCopy() const override { return std::make_shared<Trophy>(*this); }
};
struct TrophyClaimer : ARewardClaimer<Trophy> {
    bool Claim(Trophy&, ClaimResultContext&) override { return true; }
};
// A preset whose reward depends on a service that isn't loaded yet when saves are read.
class LatePreset : public ARewardPreset {
public:
    static inline bool isLoaded = false;
    // The empty reward means that the real one isn't known yet. Code that reads a save must not
    // take it as the final result, or the player would lose the trophy.
    Reward TryGenerateReward(bool, const IRewardGeneratorContext*) const override {
        return isLoaded ? Reward(std::make_shared<Trophy>()) : std::make_shared<EmptyRewardInstance>();
    }
};
// Registers the type during static initialization, before a test runs, so that JSON can name it in
// "$type".
static const Engine::Described<LatePreset> described;

class RewardTest : public Currencies::EconomyTest {
protected:
    Reward Coins(int amount) { return std::make_shared<CurrencyIntRewardInstance>(coins, amount); }
    Reward Gems(int amount) { return std::make_shared<CurrencyIntRewardInstance>(gems, amount); }
    static Reward Several(RewardList rewards) { return std::make_shared<MultiRewardInstance>(std::move(rewards)); }
    static Reward One() { return std::make_shared<Trophy>(); }
    // Describes a reward: "[10 coins, [5 gems], Trophy]". A * marks claimed parts.
    static std::string Text(const Reward& reward) {
        if (!reward) return "none";
        std::string text, claimed = reward->IsClaimed() ? "*" : "";
        // Combinations come first because their parts are described recursively. A null part
        // becomes "none", which the divider test uses to recognize buckets that got nothing.
        if (auto* several = Engine::As<MultiRewardInstance>(reward.get())) {
            for (const Reward& part : several->Rewards()) text += (text.empty() ? "" : ", ") + Text(part);
            return "[" + text + "]" + claimed;
        }
        auto* currency = Engine::As<ACurrencyRewardInstance>(reward.get());
        if (currency) return fmt::format("{} {}{}", currency->Amount(), currency->CurrencyDefinition()->UniqueID(), claimed);
        // Anything that is neither a combination, a currency nor empty is called a trophy. This
        // text therefore can't tell an unknown reward from a Trophy, so use HasUnknownParts or the
        // saved JSON for that.
        return (Engine::Is<EmptyRewardInstance>(reward.get()) ? "nothing" : "trophy") + claimed;
    }
    template <class T>
    T& Sheet(const std::string& text) {
        // A new id for each sheet keeps a test that makes several of them from overwriting an
        // earlier one or getting it back from the loaded assets.
        std::string id = fmt::format("data/made{}", ++sheets);
        Write(id, text);
        return *Engine::Assets::Load<T>(id);
    }
    int sheets = 0;
};

TEST_F(RewardTest, SumsUpAndMultipliesCurrenciesInNestedRewards) {
    Reward mixed = Several({Coins(10), Gems(5), One(), Coins(7), Several({Gems(3)})});
    EXPECT_EQ(Text(Methods::FlattenAndSimplifyCurrencies(mixed)), "[17 coins, 8 gems, trophy]");
    // Flattening also removes needless nesting: a single remaining reward is returned without a
    // combination around it, and an empty combination becomes an empty reward instead of null.
    EXPECT_EQ(Text(Methods::FlattenAndSimplifyCurrencies(Several({Several({Coins(4)})}))), "4 coins");
    EXPECT_EQ(Text(Methods::FlattenAndSimplifyCurrencies(Several({}))), "nothing");
    EXPECT_EQ(RewardsAnalytics::GetRewardString(mixed.get()), "coins:17,gems:8");
    EXPECT_THAT(Methods::ExtractAndSumUpCurrencyInstances(mixed), testing::SizeIs(2));
    EXPECT_EQ(Text(mixed), "[10 coins, 5 gems, trophy, 7 coins, [3 gems]]") << "reading a reward must not change it";

    Reward claimed = Several({Coins(1), Several({Gems(3)})});
    // Passing true marks the summed parts as claimed, down to the nested gems, so that the caller
    // can pay the sums without the originals being paid as well.
    Methods::ExtractAndSumUpCurrencyInstances(claimed, true);
    EXPECT_TRUE(claimed->IsClaimed());

    // The first call stays on the top level, so 10 coins become 20, 5 gems 10 and 7 coins 14,
    // while the nested 3 gems remain. The second call also goes into nested rewards but accepts
    // only gems: 10 become 20 and 3 become 6.
    Methods::MultiplyCurrencies(mixed, 2, false);
    Methods::MultiplyCurrencies(mixed, 2, true, [&](auto* currency) { return currency == gems; });
    EXPECT_EQ(Text(mixed), "[20 coins, 20 gems, trophy, 14 coins, [6 gems]]");
    // This changes the reward it is given: the gems removed here are also missing from the next
    // result. With false, removed parts disappear, together with a combination that has nothing
    // left. With true, an empty reward takes the place of each removed part.
    EXPECT_EQ(Text(Methods::RemoveCurrencyDefinitions(mixed, std::array{gems}, false)), "[20 coins, trophy, 14 coins]");
    EXPECT_EQ(Text(Methods::RemoveCurrencyDefinitions(mixed, std::array{coins}, true)), "[nothing, trophy, nothing]");

    MultiRewardInstance sum;
    // Adds 0 + 3 + 4 coins up to one entry of 7. The nested trophy moves up to the top level,
    // since it can't be summed.
    Methods::SimplifyAndAdd(sum, Several({Coins(0), Coins(3), Several({Coins(4), One()})}));
    EXPECT_EQ(Text(sum.GetCopy()), "[7 coins, trophy]");
}

TEST_F(RewardTest, KeepsUnclaimablePartsAndClaimsEachPartOnce) {
    Reward reward = Several({std::make_shared<EmptyRewardInstance>(), Coins(10), One()});
    EXPECT_FALSE(Claimer().TryClaim(reward));
    EXPECT_EQ(Balance(coins), 0) << "all or nothing";
    // The last argument permits a partial claim. The call still returns false because the trophy
    // is left, but the other parts are paid and marked, so a later claim only has to deal with the
    // rest.
    EXPECT_FALSE(Claimer().TryClaim(reward, nullptr, false));
    EXPECT_EQ(Text(reward), "[nothing*, 10 coins*, trophy]");
    EXPECT_EQ(Balance(coins), 10);

    MultiRewardClaimer both({std::make_shared<GlobalWalletRewardClaimer>(), std::make_shared<TrophyClaimer>()});
    EXPECT_TRUE(both.TryClaim(reward));
    EXPECT_EQ(Text(reward), "[nothing*, 10 coins*, trophy*]*");
    // The coins were paid by the partial claim above and have carried their flag since. Neither
    // this call nor the one before it may pay them again, although both include a wallet claimer.
    both.TryClaim(reward);
    EXPECT_EQ(Balance(coins), 10);
}

TEST_F(RewardTest, ClaimsOnceIfListenersClaimAgainOrThrow) {
    Reward reward = Coins(10);
    Claimer().RewardClaimedSignal.AddListener([](const Reward&, bool, const auto&) { throw std::runtime_error("No toast"); });
    // The wallet sends this signal while the claim is still running. The reward must already be
    // marked by then, or the nested claim would pay another 10 coins and trigger the signal again.
    Money().SignalOnCurrencyChange().AddListener([&](auto&, auto&) { Claimer().TryClaim(reward); });
    EXPECT_TRUE(Claimer().TryClaim(reward));
    EXPECT_EQ(Balance(coins), 10);
}

TEST_F(RewardTest, KeepsTheClaimedPartsIfAClaimerThrows) {
    struct Thrower : ARewardClaimer<Trophy> {
        bool Claim(Trophy&, ClaimResultContext&) override { throw std::runtime_error("The cabinet is full"); }
    };
    // The trophy comes first, so its claimer throws before the coins are reached. The exception
    // counts as a failure of that part alone: the coins are still paid and marked, and the trophy
    // stays open for another try.
    Reward reward = Several({One(), Coins(10)});
    EXPECT_FALSE(MultiRewardClaimer({std::make_shared<Thrower>(), std::make_shared<GlobalWalletRewardClaimer>()}).TryClaim(reward));
    EXPECT_EQ(Text(reward), "[trophy, 10 coins*]");
}

TEST_F(RewardTest, OpensAChestThatContainsItself) {
    // The chest contains three of itself and 4 coins. Unpacking has to leave out the inner chests,
    // because following them would never end, so only the coins remain.
    Write("data/content", R"({"$type": "BundleDefinition", "records": [{"preset": {"$type": "ChestRewardPreset", "chest": "data/chest", "amount": 3}},
        {"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 4}}]})");
    Write("data/chest", R"({"$type": "ChestDefinition", "rewardGenerator": "data/content"})");
    auto& chest = *Engine::Assets::Load<ChestDefinition>("data/chest");
    EXPECT_TRUE(chest.RewardGenerator()->ContainsReference(*chest.RewardGenerator()));
    EXPECT_EQ(Text(ChestRewardUnpacker::GetUnpackResult(std::make_shared<ChestRewardInstance>(&chest)).Reward), "4 coins");
}

TEST_F(RewardTest, ScalesRewardsAndPricesByNightAndRoundsThem) {
    Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
        {"type": "PriceList", "asset": "data/prices"}, {"type": "PayScale", "asset": "data/scale"}]})");
    Write(
        "data/pay",
        R"({"$type": "IncrementalLevelPricingDefinition", "price": {"currency": "data/coins", "levelData": [{"level": 0, "increment": 130}, {"level": 1, "increment": 7}]}})");
    Write(
        "data/more",
        R"({"$type": "IncrementalLevelPricingDefinition", "price": {"currency": "data/coins", "levelData": [{"level": 0, "increment": 10}, {"level": 1, "increment": 1}]}})");
    Write("data/scale", R"({"$type": "PayScale", "wonNight": ["data/pay", "data/more"]})");
    Write("data/prices", R"({"$type": "PriceList", "prices": [{"things": ["data/coins"], "gems": 10, "forNight": true}]})");
    // The constructor has already started a game with the old GlobalData. Only a new start
    // registers the price list and the pay scale.
    Restart();
    struct Case {
        int night;
        double nights;
        int reward, price;
    };
    // A whole night is worth the sum of both pay sheets, and night 1 uses level 0: 130 + 10 = 140.
    // Night 50 adds 49 increments: 130 + 49 * 7 + 10 + 49 = 532, and 0.3 of it is 159.6, so the
    // reward rounds up to 160 and the price down to 155. Night 300 is worth 2532, so half of it,
    // 1266, becomes 1300 or 1250. Tiny shares still give 1, but zero nights give 0.
    for (auto [night, nights, reward, price] : {Case{1, 1, 140, 140},
                                                {1, 0.5, 70, 70},
                                                {1, 0.05, 7, 7},
                                                {1, 0.001, 1, 1},
                                                {1, 0, 0, 0},
                                                {50, 0.3, 160, 155},
                                                {300, 0.5, 1300, 1250},
                                                {300, 13.5, 34500, 34000}}) {
        // Sets the night only while this object lives. After the loop the game is back at its own
        // night, where half a night is worth 70 coins.
        PayScale::AtNight reached(night);
        EXPECT_EQ(PayScale::RewardFor(nights).Value(), reward) << nights << " at night " << night;
        EXPECT_EQ(PayScale::PriceFor(nights).Value(), price) << nights << " at night " << night;
        // Rounding rewards up and prices down keeps a purchase for the same number of nights
        // worthwhile. Zero nights are left out, as there is nothing to buy.
        if (nights > 0) EXPECT_TRUE(IsWorthBuying(Coins(reward), std::vector{PayScale::PriceFor(nights)}));
    }

    auto preset = Engine::JsonSerializer().Read<std::shared_ptr<ARewardPreset>>(R"({"$type": "CrcRewPres", "Nights": 0.5})");
    Reward waiting = preset->TryGenerateReward(true, nullptr);
    PayScale::AtNight later(300);
    EXPECT_EQ(Text(waiting), "70 coins") << "A generated reward keeps its amount";
    EXPECT_EQ(Text(preset->TryGenerateReward(true, nullptr)), "1300 coins");
}

TEST_F(RewardTest, KeepsTheRewardIfTheWalletHasNoPocketForItsCurrency) {
    Currencies::Wallet& wallet = Money().GetOrCreateCustomWallet("Season");
    // Asking for the pocket creates it while automatic creation is still on. Once that is off,
    // coins have a pocket and gems can't get one, so the order of these lines matters.
    wallet.GetCurrencyPocket(coins);
    wallet.AutoCreatePockets = false;
    CustomWalletRewardClaimer claimer(wallet, false);
    Reward known = Coins(3), unknown = Gems(3);
    EXPECT_TRUE(claimer.IsFullyClaimable(known));
    EXPECT_FALSE(claimer.IsFullyClaimable(unknown));
    ClaimResultContext result;
    EXPECT_TRUE(claimer.TryClaim(known, result));
    EXPECT_FALSE(claimer.TryClaim(unknown, result));
    EXPECT_EQ(Text(unknown), "3 gems");
}

TEST_F(RewardTest, UpdatesTheDisplayedValueWhenTheClaimIsShown) {
    auto shown = [&] { return Money().GetCurrencyPocket(coins)->DisplayValue(); };
    Reward reward = Several({Coins(10), Coins(7)});
    IGlobalRewardClaimer::Result result;
    ASSERT_TRUE(Claimer().TryClaimSilently(reward, result));
    // Both coin rewards share one display update, which later shows 10 + 7 = 17 in a single step.
    EXPECT_EQ(result->GetContextParts<DisplayValueContextPart>().size(), 1u);
    EXPECT_EQ(shown(), 0);
    RewardList summary = Methods::FlattenAndSimplifyCurrenciesToList(reward);  // flattens the reward, as a claim window does
    // Destroying the flattened rewards must not show the change early. The update waits in the
    // result until a visual claim performs it.
    summary.clear();
    EXPECT_EQ(shown(), 0);
    Claimer().PerformVisualClaim(result);
    EXPECT_EQ(shown(), 17);
    Claimer().PerformInstantClaim(result);  // refused, because this reward was already shown to the player
    EXPECT_EQ(shown(), 17);

    IGlobalCurrencyClaimer::Updates updates;
    // The trophy has no claimer, so nothing is claimed and no update is added. The two updates
    // counted below come from the next call alone, one for each coin reward and in their order.
    EXPECT_FALSE(Core::AGame::Service<IGlobalCurrencyClaimer>()->TryClaimSilently(Several({Coins(1), One()}), true, updates));
    ASSERT_TRUE(Core::AGame::Service<IGlobalCurrencyClaimer>()->TryClaimSilently(Several({Coins(1), Coins(2)}), true, updates));
    ASSERT_EQ(updates.size(), 2u);
    EXPECT_EQ(updates[1]->Change().ChangeDelta, 2);
}

TEST_F(RewardTest, SavesAndLoadsNestedRewards) {
    Reward reward = Several({Coins(10), std::make_shared<CurrencyDoubleRewardInstance>(water, 2.5), std::make_shared<EmptyRewardInstance>()});
    // Marks just one nested part, so the text below shows that parts save their flags separately
    // from the combination.
    Engine::As<MultiRewardInstance>(reward.get())->Rewards()[0]->SetClaimed(true);
    Engine::JsonSerializer saves(Saving::SaveSerializer::CreateSettings());
    std::string text = saves.Write(reward);
    // These type names and keys are the save format. Renaming one of them would make rewards in
    // existing saves unreadable.
    EXPECT_EQ(text, R"({"$type":"multiRew","clmd":false,"rews":[{"$type":"crcIRew","clmd":true,"UID":"coins","V":10},)"
                    R"({"$type":"crcDRew","clmd":false,"UID":"water","V":2.5},{"$type":"EmptyRew","clmd":false}]})");
    EXPECT_EQ(saves.Write(saves.Read<Reward>(text)), text);
}

TEST_F(RewardTest, IgnoresNegativeAmountsAndLimitsHugeCounts) {
    // Starting with 10 coins makes a wrongly applied -500 visible. The negative part counts as
    // claimed without taking anything, so only the 1 is added.
    Money().AddCurrency({coins, 10});
    EXPECT_TRUE(Claimer().TryClaim(Several({Coins(-500), Coins(1)}), std::make_shared<InstantClaimMetaData>()));
    EXPECT_EQ(Balance(coins), 11);

    auto many = std::make_shared<MultiRewardDefinition>(RewardDefinitionList{std::make_shared<CurrencyIntRewardDefinition>(coins, 1)});
    many->RandomAmountMode = RandomAmountMode::Linear;
    // Equal limits fix the random count at the largest int. The count is cut to 10'000 before
    // rewards are created, since a wrong value in the data could otherwise use up the memory.
    many->Min = many->Max = std::numeric_limits<int>::max();
    EXPECT_THAT(RewardUtils::FlattenRewardInstanceToList(many->CreateReward()), testing::SizeIs(10'000));
}

TEST_F(RewardTest, ExtractsRewardsOfATypeButNotFromSkippedCombinations) {
    struct Bonus : MultiRewardInstance {
        using MultiRewardInstance::MultiRewardInstance;
    };
    Reward reward = Several({Coins(1), std::make_shared<Bonus>(RewardList{Coins(2)}), Several({Coins(3)})});
    EXPECT_EQ(RewardUtils::ExtractRewardInstanceType<ACurrencyRewardInstance>(reward).size(), 3u);
    // The depth limits how far the search goes into combinations: 1 covers the direct parts only,
    // which leaves the first coin reward. Without a limit all three are found.
    EXPECT_EQ(RewardUtils::ExtractRewardInstanceType<ACurrencyRewardInstance>(reward, 1).size(), 1u);
    // Types listed after the first one are not searched, so the 2 coins inside Bonus are missing
    // and the 3 coins in the plain combination come second.
    auto unskipped = RewardUtils::ExtractRewardInstanceType<ACurrencyRewardInstance, Bonus>(reward);
    ASSERT_EQ(unskipped.size(), 2u);
    EXPECT_EQ(Text(unskipped[1]), "3 coins");
}

TEST_F(RewardTest, GeneratorsCreateTheConfiguredRewards) {
    struct Case {
        std::string generator, expected;
    };
    std::string ten = R"({"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10}})";
    // Half of one gem is less than a whole unit, so this preset yields an empty reward. In a
    // bundle it still keeps its place as "nothing".
    std::string half = R"({"preset": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 1,
        "modifier": {"$type": "CurrencyRewardMultiplierModifier", "multiplier": 0.5}}})";
    Write("data/empty", R"({"$type": "RollTableDefinition", "useAdaptiveWeights": true})");
    // The first record has no preset and a frequency of 0, so a roll table doesn't draw it. The
    // second names no currency, so generators skip it: a bundle returns its other reward, and a
    // table with nothing else returns an empty one.
    std::string empty = R"({"frequency": 0})", broken = R"({"preset": {"$type": "CurrencyRewardPreset"}})";
    for (const Case& test : {
             Case{R"("$type": "BundleDefinition", "records": [)" + ten + ", " + ten + ", " + half + "]", "[10 coins, 10 coins, nothing]"},
             {R"("$type": "BundleDefinition", "records": [)" + broken + ", " + ten + "]", "10 coins"},
             {R"("$type": "BundleDefinition")", "[]"},
             {R"("$type": "RollTableDefinition", "records": [)" + ten + ", " + empty + "]", "10 coins"},
             {R"("$type": "RollTableDefinition", "records": [)" + broken + "]", "nothing"},
             {R"("$type": "RollTableDefinition")", "nothing"},
             {R"("$type": "BundleDefinition", "records": [{"preset": {"$type": "RollTableRewardPreset", "generator": "data/empty", "amount": 2}}, )" +
                  ten + "]",
              "[[], 10 coins]"},
             {R"("$type": "TieredBundleDefinition", "records": [{"index": 1}, {"index": 5, )" + ten.substr(1) + R"(, {"index": 10}])", "10 coins"},
         }) {
        // A tiered bundle picks the record with the highest index that the context has reached.
        // For 7 this is 5, as 10 is still out of reach. The other generators get the same context
        // but don't need it.
        TieredBundleGeneratorContext seventh(7);
        EXPECT_EQ(Text(Sheet<ARewardGenerator>("{" + test.generator + "}").GenerateReward(false, &seventh)), test.expected) << test.generator;
    }
    // The bundle refers to itself. Generating has to end and return a reward, even if an empty
    // one, instead of recursing until the stack overflows.
    Write("data/circle", R"({"$type": "BundleDefinition", "records": [{"preset": {"$type": "BundleRewardPreset", "generator": "data/circle"}}]})");
    EXPECT_NE(Engine::Assets::Load<ARewardGenerator>("data/circle")->GenerateReward(), nullptr);
}

TEST_F(RewardTest, DrawsByWeightAndPutsGuaranteedRewardsFirst) {
    auto fixed = [&](int amount, RandomMode mode, float probability) {
        auto definition = std::make_shared<CurrencyIntRewardDefinition>(coins, amount);
        definition->RandomMode = mode;
        definition->Probability = probability;
        return definition;
    };
    // WithoutRandom is always included, while the weighted entries compete for a single place.
    // With weights 1, 3 and 0, the 3 coins win in 3 of 4 rolls and the 5 coins never do. A percent
    // chance of 0 never adds the 4 coins.
    MultiRewardDefinition rolled({fixed(1, RandomMode::WithoutRandom, 1), fixed(2, RandomMode::WeightedChance, 1),
                                  fixed(3, RandomMode::WeightedChance, 3), fixed(4, RandomMode::PercentChance, 0),
                                  fixed(5, RandomMode::WeightedChance, 0)});
    int threes = 0;
    for (int i = 0; i < 400; ++i) {
        std::string text = Text(rolled.CreateReward());
        threes += text == "[1 coins, 3 coins]";
        ASSERT_TRUE(text == "[1 coins, 3 coins]" || text == "[1 coins, 2 coins]") << text;
    }
    // 400 * 3/4 = 300 rolls are expected, with a standard deviation of about 9. The tolerance of
    // 60 is wide enough that chance practically never fails the test.
    EXPECT_NEAR(threes, 300, 60);
    MultiRewardDefinitionWithGuarantee sure(rolled, {fixed(50, RandomMode::WithoutRandom, 1)});
    // The guaranteed 50 coins go in front of the rolled rewards, but only once: the next roll from
    // the same object starts with the usual 1 coin.
    EXPECT_THAT(Text(sure.CreateReward()), testing::StartsWith("[50 coins, "));
    EXPECT_THAT(Text(sure.CreateReward()), testing::StartsWith("[1 coins, "));

    auto inner = std::make_shared<MultiRewardDefinition>(RewardDefinitionList{fixed(1, RandomMode::WithoutRandom, 1)});
    MultiRewardDefinition outer({inner, fixed(2, RandomMode::WithoutRandom, 1)});
    // Depth 0 finds nothing, depth 1 only the direct definition of 2 coins, and depth 2 also the
    // one inside the inner definition.
    for (auto [depth, count] : {std::pair(0, 0), {1, 1}, {2, 2}}) {
        EXPECT_EQ(std::ssize(RewardUtils::RewardDefinitionType<CurrencyIntRewardDefinition>(outer, depth)), count);
    }
}

// An older version of the game may read what a newer one has saved, or remote data that are meant for the newer one.
TEST_F(RewardTest, KeepsUnknownRewardsUnchangedUntilAnUpdate) {
    // The owner of a save would replace unreadable parts by those of an earlier save.
    const Engine::JsonSerializer saves = Saving::SaveSerializer::Tolerant(
        Saving::SaveSerializer::Global(), [](const Engine::JsonProblem& problem) { ADD_FAILURE() << problem.error.what(); });
    // The cases are an unknown type, a type that isn't a string, a value of the wrong kind, a
    // currency that doesn't exist and a known combination with one unknown part. In the last case
    // the 5 readable coins must not be paid either, because the whole reward counts as
    // unclaimable.
    for (std::string text : {
             R"({"$type":"OfALaterVersion","clmd":false,"parts":[1,{"size":2.5}]})",
             R"({"$type":["crcIRew"],"clmd":false,"UID":"coins","V":5})",
             R"({"$type":"crcIRew","clmd":false,"UID":"coins","V":"all"})",
             R"({"$type":"crcIRew","clmd":false,"UID":"shells","V":5})",
             R"({"$type":"multiRew","clmd":false,"rews":[{"$type":"crcIRew","clmd":false,"UID":"coins","V":5},{"$type":"OfALaterVersion"}]})",
         }) {
        Reward reward = saves.Read<Reward>(text);
        // Writes a copy rather than the original, so the unread JSON must survive copying as well
        // as loading.
        EXPECT_EQ(saves.Write(reward->GetCopy()), text);
        EXPECT_FALSE(Claimer().CanBeFullyClaimed(reward)) << text;
        EXPECT_FALSE(Claimer().TryClaim(reward)) << text;
        EXPECT_FALSE(MultiRewardInstance(reward).IsEmpty()) << text;
    }
    EXPECT_EQ(Balance(coins), 0);
    auto preset = saves.Read<std::shared_ptr<ARewardPreset>>(R"({"$type":"OfALaterVersion","Crc":"coins","Amt":7})");
    EXPECT_FALSE(preset->IsAvailable(nullptr));
    // The unknown preset isn't available, but it can still generate a reward that carries its
    // JSON. Replacing the type name, which is 15 characters long, imitates an update that knows
    // the type, and copying the loaded reward then turns it into coins.
    std::string text = saves.Write(preset->TryGenerateReward(true, nullptr));
    text.replace(text.find("OfALaterVersion"), 15, "CrcRewPres");
    EXPECT_EQ(Text(saves.Read<Reward>(text)->GetCopy()), "7 coins") << "After the update";

    Reward late = saves.Read<Reward>(R"({"$type":"LatePreset"})");
    EXPECT_TRUE(HasUnknownParts(late->GetCopy())) << "An empty reward would be lost";
    LatePreset::isLoaded = true;
    // Copying tries the preset again. The loaded reward itself is the same object as before, but
    // now its copy holds the trophy.
    EXPECT_FALSE(HasUnknownParts(late->GetCopy()));
}

TEST_F(RewardTest, DividesAnAmountIntoBuckets) {
    struct Case {
        int amount;
        std::string settings, expected;
    };
    for (const Case& test : {
             // Without settings the buckets get equal whole shares and the last one also takes the
             // remainder: 10 / 4 gives 2 each, and 2 + 2 = 4 at the end. If there are fewer coins
             // than buckets, 2 coins go to both ends and a single one to the last. A whitelist
             // without entries accepts no currency.
             Case{10, "", "[2 coins, 2 coins, 2 coins, 4 coins]"},
             {4, "", "[1 coins, 1 coins, 1 coins, 1 coins]"},
             {2, "", "[1 coins, none, none, 1 coins]"},
             {1, "", "[none, none, none, 1 coins]"},
             {2, R"(, "shortageDistribution": "FillFromRight")", "[none, none, 1 coins, 1 coins]"},
             {8, R"(, "abundanceDistribution": "LinearWithRandom", "randomPortion": 0)", "[2 coins, 2 coins, 2 coins, 2 coins]"},
             {10, R"(, "steepness": 99)", "[1 coins, 2 coins, 3 coins, 4 coins]"},
             {10, R"(, "filterMode": "Whitelist")", "[none, none, none, none]"},
         }) {
        auto& divider = Sheet<IntCurrencyDivider>(R"({"$type": "IntCurrencyDivider")" + test.settings + "}");
        // The buckets start as null, and the divider leaves those without a share that way.
        RewardList buckets(4);
        divider.DivideToInstances(Coins(test.amount), buckets);
        EXPECT_EQ(Text(Several(buckets)), test.expected) << test.amount << test.settings;
    }
    // This divider needs a fixed id because the next sheet refers to it by name. Both coin rewards
    // add up to 6, so each of the three buckets combines 2 coins with 1 gem.
    Write("data/evenly", R"({"$type": "IntCurrencyDivider"})");
    auto& divider = Sheet<RewardDivider>(R"({"$type": "RewardDivider", "singleTypeDividers": ["data/evenly"]})");
    EXPECT_EQ(Text(Several(divider.DivideToInstances(Several({Coins(3), Gems(3), Coins(3)}), 3))),
              "[[2 coins, 1 gems], [2 coins, 1 gems], [2 coins, 1 gems]]");
}

}  // namespace
}  // namespace Orvo::Rewards
