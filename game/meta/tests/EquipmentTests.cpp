/*
 * Exercises the equipment system end to end: levelling items, socketing, merging and rerolling
 * gems, saving, and the displays. The fixture describes a small game as JSON content, starts it,
 * and fetches the manager services, which the tests then drive as a player would. A test that
 * needs other content writes over the entry and calls Restart, which loads it and also shows what
 * survives in the save. State is mostly compared as short strings of worn and waiting gems, so the
 * order of gems matters in the expectations. The last test only needs a template and uses a
 * lighter fixture.
 */
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/tests/TemplateTest.h"
#include "game/level/fight/attributes/StatModifiers.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/meta/equipment/EquipmentDisplays.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/equipment/GemBonusRerollManager.h"
#include "game/meta/equipment/GemGenerator.h"
#include "game/meta/equipment/GemMergeManager.h"
#include "game/meta/equipment/GemRewards.h"
#include "game/meta/equipment/QuickUpgradeOrder.h"
#include "services/analytics/tests/ReceivedAnalytics.h"

namespace Entities::Equipment {
namespace {

using Orvo::Core::AGame;
using Orvo::Rewards::RarityDefinition;

// A coat and a hat with two sockets each, three gem bonuses and two rarities. The first upgrade costs 10 coins, and each further one 5 coins more.
class EquipmentTest : public Orvo::Currencies::EconomyTest {
protected:
    // All content has to be written before the Restart at the end, because loading the managers
    // reads it. Tests can later replace single entries by writing the same name again. Note that
    // "gems" is also a currency here, the one that pays for blueprints of the coat, and has
    // nothing to do with the GemInstance objects that go into sockets.
    EquipmentTest() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "EquipmentSetDefinitionsTranslator", "asset": "data/sets"},
            {"type": "EquipmentItemTypeDefinitionsTranslator", "asset": "data/items"}, {"type": "GemDefinitionsTranslator", "asset": "data/gemBonuses"},
            {"type": "Orvo.Rewards.RarityDefinitionsTranslator", "asset": "data/rarities"}]})");
        WriteItem("coat", "gems");
        WriteItem("hat", "sketches");
        Write("data/sketches", R"({"$type": "CurrencyDefinitionInt", "uniqueID": "sketches"})");
        Write("data/items", R"({"$type": "EquipmentItemTypeDefinitionsTranslator", "definitions": ["data/coat", "data/hat"]})");
        for (const char* bonus : {"red", "green", "blue"})
            Write(
                std::string("data/") + bonus,
                fmt::format(
                    R"({{"$type": "GemBonusDefinition", "uniqueID": "{}", "rarityModifierTemplates": [{{"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "levelData": [{{"level": 1}}]}}]}})",
                    bonus));
        WriteBonuses(R"("data/red", "data/green", "data/blue")");
        Write("data/common", R"({"$type": "RarityDefinition", "uniqueID": "common"})");
        // The sortIndex puts rare above common, which has none. With only two rarities, rare is
        // also the highest one, so rare gems are the end of every merge.
        Write("data/rare", R"({"$type": "RarityDefinition", "uniqueID": "rare", "sortIndex": 1})");
        Write("data/rarities", R"({"$type": "RarityDefinitionsTranslator", "definitions": ["data/common", "data/rare"]})");
        Write("data/first", R"({"$type": "EquipmentSetDefinition", "uniqueID": "first"})");
        Write("data/sets", R"({"$type": "EquipmentSetDefinitionsTranslator", "definitions": ["data/first", "data/second", "data/third"]})");
        Write("data/second", R"({"$type": "EquipmentSetDefinition", "uniqueID": "second"})");
        // The third set requires VIP and therefore starts locked, which the test about closed sets
        // relies on.
        Write("data/third", R"({"$type": "EquipmentSetDefinition", "uniqueID": "third", "requireVIP": true})");
        Write("data/active", R"({"$type": "EquipmentSetsDataVariable", "saveID": "sets", "dataContainerDefinition": "data/progress"})");
        Write("data/save", R"({"$type": "SocketedEquipmentSaveVariable", "saveID": "equipment", "dataContainerDefinition": "data/progress"})");
        // Coins cost 5 + 5 * level, so going from level 1 to 2 takes 10 and from 2 to 3 takes 15.
        // The second price is zero for the first three upgrades and two for the fourth. It is
        // given in sketches, the unknownBlueprintCurrency of the manager, and each item pays it in
        // its own blueprintUpgradeCurrency instead: the coat in gems.
        Write("data/pricing", R"({"$type": "LevelUpPricingDefinition", "uniqueID": "p", "pricingPerCurrency": [
            {"currency": "data/coins", "levelingFormula": {"$type": "LinearLevelingFormula", "baseValue": 5, "levelFactor": 5}},
            {"currency": "data/sketches", "levelingFormula": {"$type": "LevelUpPricePreset", "levelIncrement": 3, "valueIncrement": 2}}]})");
        Write("templates/economy", R"({"components": ["ModifierManager", {"$type": "BaseCurrencyManager", "save": "data/wallets"},
            {"$type": "GlobalRewardClaimer", "claimers": [{"$type": "GemRewardClaimer"}]}]})");
        Write("templates/sets", R"({"components": [{"$type": "EquipmentSetsManager", "save": "data/active", "defaultEquipmentSet": "data/first"}]})");
        // The numbers are chosen for the tests below: two sockets, so that a third gem finds no
        // place; merges by hand that always succeed with three gems and about half of the time
        // with two; and a reroll for 4 gems that only rare gems can get.
        Write("templates/equipment", R"({"components": [{"$type": "SocketedEquipmentManager", "save": "data/save", "gemSocketCount": 2,
            "unknownBlueprintCurrency": "data/sketches", "defaultLevelUpPricingDefinition": "data/pricing"},
            {"$type": "EquipmentPower", "damageModifierTemplate": {"$type": "DamageModifier", "type": "AdditiveFraction"}},
            {"$type": "GemMergeManager", "successChances": [0, 0.5, 1], "otherItemChance": 0},
            {"$type": "GemBonusRerollManager", "rerollCost": {"currency": "data/gems", "amount": 4}, "supportedRarities": ["data/rare"]},
            "SocketedEquipmentAnalyticsModule"]})");
        // A virtual call inside a constructor reaches the override of the class under
        // construction, so this runs the Restart below and the pointers are set before a test body
        // begins.
        Restart();
    }
    // Doubled braces are literal braces for fmt; the single pairs take the id and the currency.
    // The modifier starts at level 1, so the item has it from the beginning.
    void WriteItem(const std::string& id, const std::string& currency) {
        Write("data/" + id, fmt::format(R"({{"$type": "EquipmentItemTypeDefinition", "uniqueID": "{}", "blueprintUpgradeCurrency": "data/{}",
            "modifiers": [{{"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "levelData": [{{"level": 1}}]}}]}})",
                                        id, currency));
    }
    // Takes the inside of a JSON array, quotes and commas included. Leaving a bonus out makes its
    // definition unknown to the game after the next Restart, while its own file stays in place.
    void WriteBonuses(const std::string& list) {
        Write("data/gemBonuses", fmt::format(R"({{"$type": "GemDefinitionsTranslator", "definitions": [{}]}})", list));
    }
    // The base class starts the game anew, then both templates are instantiated and loaded by
    // hand. The sets come first, as the gems an item wears depend on the active set. The two
    // pointers are fetched again at the end because the old ones belong to the previous run.
    void Restart() override {
        EconomyTest::Restart();
        for (const char* id : {"templates/sets", "templates/equipment"}) {
            Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>(id)).GetComponent<Orvo::Loader::ILoadable>()->Load({});
        }
        equipment = AGame::Service<SocketedEquipmentManager>();
        coat = Engine::Assets::Load<EquipmentItemTypeDefinition>("data/coat");
    }
    // Creates a gem for the coat that the player doesn't own yet. The definitions are loaded
    // directly by name, so a bonus works here even if it isn't listed in data/gemBonuses.
    static std::shared_ptr<GemInstance> NewGem(const std::string& bonus, const std::string& rarity) {
        return std::make_shared<GemInstance>(*Engine::Assets::Load<GemBonusDefinition>("data/" + bonus),
                                             *Engine::Assets::Load<EquipmentItemTypeDefinition>("data/coat"),
                                             *Engine::Assets::Load<RarityDefinition>("data/" + rarity));
    }
    // The local pointer ends with this method, so the returned reference is only good as long as
    // the equipment keeps the gem. Don't use it after the gem was merged or removed, or after a
    // Restart.
    GemInstance& Gem(const std::string& bonus, const std::string& rarity = "common") {
        auto gem = NewGem(bonus, rarity);
        equipment->AddGem(gem);
        return *gem;
    }
    // Each gem adds its bonus, its rarity and a closing space, as in "red rare blue common ".
    // Expected strings need that last space too, and no gems give an empty string.
    static std::string Names(const SocketedEquipmentManager::Gems& gems) {
        std::string names;
        for (const GemInstance* gem : gems) names += gem->BonusDefinition()->UniqueID() + " " + gem->Rarity()->UniqueID() + " ";
        return names;
    }
    static GemMergeManager& Merging() { return *AGame::Service<GemMergeManager>(); }
    // Worn and Waiting both look at the coat in the active set only. A gem that sits in a socket
    // of another set counts as waiting.
    std::string Worn() { return Names(equipment->GetEquippedGems(*coat)); }
    std::string Waiting() { return Names(equipment->GetUnequippedGems(coat)); }

    // Neither pointer owns anything. Restart replaces both, so a copy taken before it is stale
    // afterwards.
    SocketedEquipmentManager* equipment = nullptr;
    EquipmentItemTypeDefinition* coat = nullptr;
};

// Needs no game content, hence no fixture. The values follow 1.5 * level² + 3 * level + 102
// without the half: level 3 makes 124.5 and costs 124. For the largest int the result would
// overflow, and the price has to stop at the largest int instead of wrapping around.
TEST(LevelUpPricing, PriceIncreasesGrowWithTheLevel) {
    EquipmentSoftCurrencyPriceScalingPreset price;
    for (auto [level, coins] : {std::pair(0, 102), {1, 106}, {2, 114}, {3, 124}, {4, 138}, {5, 154}, {10, 282}, {100, 15402}, {INT_MAX, INT_MAX}}) {
        EXPECT_EQ(price.Evaluate(level), coins) << level;
    }
}

// 24 coins are chosen with care. After the first payment 14 are left, which would pay the old
// price of 10 again but not the next price of 15. If the level still had its old value while the
// payment is announced, the listener below would buy it twice.
TEST_F(EquipmentTest, LevelsUpOnceForOnePayment) {
    Money().AddCurrency({coins, 24});
    // Counts items that can be upgraded now, each on its own: both cost 10. After the purchase the
    // coat costs 15 and only the hat can still be paid with 14 coins.
    EXPECT_EQ(equipment->AvailableUpgradeCount(), 2);
    // A listener of the payment tries to buy the same level again.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [&](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { equipment->TryLevelUp(*coat); });
    // This listener fails after the coins are spent. The upgrade must still count as successful
    // and be saved, or the player would have paid for nothing.
    AGame::GlobalEventAggregator().Register<EventEquipmentLeveledUp>([](const EventEquipmentLeveledUp&) { throw std::runtime_error("Not now"); });
    EXPECT_TRUE(equipment->TryLevelUp(*coat));
    EXPECT_FALSE(equipment->TryLevelUp(*coat)) << "15 coins are more than 14";
    EXPECT_EQ(equipment->AvailableUpgradeCount(), 1);
    Frame();
    Restart();
    EXPECT_EQ(equipment->GetEquipmentByType(*coat).Level(), 2);
    EXPECT_EQ(Balance(coins), 14);
}

// The manual upgrade takes 10 of 45 coins. The quick one has 35 left and buys the hat for 10 and
// again for 15; the remaining 10 pay for nothing more. On the equal price of 15 the hat is
// preferred to the coat. The cost of a quick upgrade is reported once for the whole order, so its
// line for the hat has no amount.
TEST_F(EquipmentTest, ReportsUpgradesAndEquippedGemsToAnalytics) {
    auto& analytics = Orvo::Analytics::ListenToAnalytics();
    Money().AddCurrency({coins, 45});
    equipment->TryLevelUp(*coat);
    QuickUpgradeOrder::Calculate(*equipment).TryExecute(*equipment);
    equipment->TryEquipGem(Gem("red"));
    Frame();
    EXPECT_THAT(analytics.received,
                testing::ElementsAre(
                    R"(economy_spend {"sink":"equipment_upgrade","sink_id":"coat","level_from":1,"level_to":2,"method":"manual","coins_amount":10})",
                    R"(economy_spend {"sink":"equipment_upgrade","sink_id":"hat","level_from":1,"level_to":3,"method":"quick"})",
                    R"(economy_spend {"sink":"equipment_quick_upgrade","coins_amount":25})",
                    R"(engagement_action {"feature":"equipment","action":"gem_equip","target_id":"gcoatcommon","target_detail":"first:coat"})"));
}

// Three upgrades for 10, 15 and 20 coins need no blueprints. The fourth also asks for two, so it
// fails at first despite plenty of coins.
TEST_F(EquipmentTest, HigherLevelsCostBlueprintsOfTheItem) {
    Money().AddCurrency({coins, 1000});
    for (int level = 1; level < 4; ++level) EXPECT_TRUE(equipment->TryLevelUp(*coat));
    EXPECT_FALSE(equipment->TryLevelUp(*coat));
    // Just the hat remains, still at level 1. With three blueprints of the coat both items count
    // again, and the upgrade leaves one of them.
    EXPECT_EQ(equipment->AvailableUpgradeCount(), 1);
    Money().AddCurrency({gems, 3});
    EXPECT_EQ(equipment->AvailableUpgradeCount(), 2);
    EXPECT_TRUE(equipment->TryLevelUp(*coat));
    EXPECT_EQ(Balance(gems), 1);
}

// The first four upgrades of each item cost two blueprints. A won night pays 300 coins.
TEST_F(EquipmentTest, SurplusBlueprintsGoToOtherItemsOrBecomeMoney) {
    // Gives the hat blueprints that differ from the sketches in the default price, to show that
    // surplus is judged by the currency of each item.
    WriteItem("hat", "feathers");
    Write("data/feathers", R"({"$type": "CurrencyDefinitionInt", "uniqueID": "feathers"})");
    // The currency list and the global data are read, extended and written back, so that the
    // entries already in them stay. The new currency has to be listed, and nothing here takes
    // effect before the Restart below.
    Engine::Json all = Engine::Content::Read("data/all");
    all["definitions"].push_back("data/feathers");
    Write("data/all", all.dump());
    Write(
        "data/night",
        R"({"$type": "IncrementalLevelPricingDefinition", "uniqueID": "n", "price": {"currency": "data/coins", "levelData": [{"level": 0, "increment": 300}]}})");
    Write("data/scale", R"({"$type": "PayScale", "wonNight": ["data/night"]})");
    Engine::Json global = Engine::Content::Read("GlobalData");
    global["registeredDataSheets"].push_back({{"type", "PayScale"}, {"asset", "data/scale"}});
    Write("GlobalData", global.dump());
    Write("data/chest",
          R"({"$type": "BundleDefinition", "uniqueID": "chest", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/gems",
        "amount": 2, "modifier": {"$type": "SurplusModifier", "upgradesAhead": 4, "nightsForABlueprint": 0.1}}}]})");
    Write("data/purse",
          R"({"$type": "BundleDefinition", "uniqueID": "purse", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/feathers",
        "amount": 2, "modifier": {"$type": "SurplusModifier", "upgradesAhead": 4, "enough": {"currency": "data/feathers", "amount": 2}, "nightsForMore": 0.2}}}]})");
    Restart();
    // Only generates the reward and doesn't claim it. The balances therefore change through
    // SetCurrency alone, and asking twice under equal conditions gives the same answer. An empty
    // string would mean a reward without currency.
    auto given = [](const char* generator = "data/chest") {
        auto reward = Engine::Assets::Load<Orvo::Rewards::ARewardGenerator>(generator)->GenerateReward(true);
        auto money = Orvo::Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(reward);
        return money.empty() ? "" : fmt::format("{} {}", money.front().Value(), money.front().Definition()->UniqueID());
    };
    auto& wallet = *AGame::Service<Orvo::Currencies::ICurrencyManager>();
    // The player has no blueprints and the next four upgrades of the coat need two, so the reward
    // stays as it is. Once the wallet holds two, further ones would be surplus, and the hat gets
    // two feathers instead.
    EXPECT_EQ(given(), "2 gems");
    wallet.SetCurrency({Engine::Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/gems"), 2});
    EXPECT_EQ(given(), "2 feathers");
    EXPECT_EQ(given("data/purse"), "2 feathers");
    wallet.SetCurrency({Engine::Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/feathers"), 2});
    // Both items have enough now, so each of the two blueprints becomes 0.1 of a night: 2 * 0.1 *
    // 300 = 60 coins. The purse has its own limit of two feathers and a rate of 0.2, which makes 2
    // * 0.2 * 300 = 120.
    EXPECT_EQ(given(), "60 coins");
    EXPECT_EQ(given("data/purse"), "120 coins") << "The player has enough feathers";
}

// The rare red gem has to replace the common one of its kind, and the free socket has to take the
// rare blue gem although the green one was added earlier. The result is the number of gems put
// into sockets, so a second call with nothing to improve returns 0.
TEST_F(EquipmentTest, EquipsTheRarestOfAllGemsAtOnce) {
    equipment->TryEquipGem(Gem("red"));
    Gem("green"), Gem("blue", "rare"), Gem("red", "rare"), Gem("red");
    EXPECT_EQ(equipment->EquipRecommendedGems(), 2);
    EXPECT_EQ(Worn(), "red rare blue rare ");
    EXPECT_EQ(equipment->EquipRecommendedGems(), 0) << "Gems with other bonuses keep their places";
}

// A coat can't wear two gems with the same bonus. A rarer one takes the socket of its twin even
// when all sockets are full, while a gem of another kind needs a free socket or the name of the
// gem it shall replace.
TEST_F(EquipmentTest, AllowsOneGemOfEachKindAndOnlyBetterReplacements) {
    GemInstance &red = Gem("red"), &green = Gem("green"), &blue = Gem("blue"), &better = Gem("red", "rare");
    EXPECT_TRUE(equipment->TryEquipGem(red));
    EXPECT_TRUE(equipment->TryEquipGem(green));
    EXPECT_FALSE(equipment->TryEquipGem(blue)) << "There is no third socket";
    EXPECT_TRUE(equipment->HasBetterGem(*coat));
    EXPECT_TRUE(equipment->TryEquipGem(better)) << "in place of the worse one";
    EXPECT_FALSE(equipment->TryEquipGem(red));
    EXPECT_EQ(equipment->DetermineGemEquipState(red), GemEquipState::SameOrBetterEquipped);
    EXPECT_FALSE(equipment->HasBetterGem(*coat));
    // The second argument names the gem that has to leave. Blue takes the place of green, and
    // green goes back to the waiting gems.
    EXPECT_TRUE(equipment->TryEquipGem(blue, &green));
    EXPECT_EQ(Worn(), "red rare blue common ");
    EXPECT_EQ(Waiting(), "red common green common ");
    Frame();
    Restart();
    EXPECT_EQ(Worn(), "red rare blue common ");
    // Unlike unequipping, this takes the gems out of the inventory: the rare red and the blue one
    // don't show up among the waiting gems afterwards.
    equipment->RemoveGems(equipment->GetEquippedGems(*coat));
    EXPECT_EQ(Worn(), "");
    EXPECT_EQ(Waiting(), "red common green common ");
}

// Content may lack a bonus for a while, and the gems of the player must survive that. While red is
// unknown, its gem is hidden and its socket is free for another. When the definition returns, both
// sockets are taken, so the gem comes back as a waiting one instead of pushing blue out.
TEST_F(EquipmentTest, KeepsGemsWhoseDefinitionIsTemporarilyMissing) {
    equipment->TryEquipGem(Gem("red"));
    equipment->TryEquipGem(Gem("green"));
    Frame();
    WriteBonuses(R"("data/green", "data/blue")");
    Restart();
    EXPECT_EQ(Worn(), "green common ");
    EXPECT_TRUE(equipment->TryEquipGem(Gem("blue"))) << "A missing gem must not occupy a socket";
    Frame();
    WriteBonuses(R"("data/red", "data/green", "data/blue")");
    Restart();
    EXPECT_EQ(Worn(), "green common blue common ");
    EXPECT_EQ(Waiting(), "red common ");
}

// Power given by any provider is turned into one damage modifier with the ID "SocketedEquipment".
// Here 50 power gives an additive fraction of 0.5.
TEST_F(EquipmentTest, PowerModifiersIncreaseTheDamage) {
    auto modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>();
    auto more = std::make_shared<Level::HeroPowerModifier>();
    more->Initialize("More", 50, nullptr, nullptr);
    Orvo::Modifiers::SimpleModifierProvider provider({more});
    modifiers->AddProvider(&provider);
    Frame();
    auto damage = std::ranges::find(modifiers->CurrentModifiers(), "SocketedEquipment", [](const auto& modifier) { return modifier->ID(); });
    ASSERT_NE(damage, modifiers->CurrentModifiers().end());
    EXPECT_EQ(Engine::As<Level::DamageModifier>(damage->get())->Value(), 0.5f);
    // The provider is a local variable and the manager was given its address, so it has to be
    // taken out before the test ends.
    modifiers->RemoveProvider(&provider);
}

// Of 45 coins the order spends 10 for each item and then 15 for one of them, 35 in total. The last
// 10 don't cover another 15. Which item gets the third level is left open, so only the sum of the
// levels is compared: 3 + 2.
TEST_F(EquipmentTest, BuysTheCheapestLevelsFirst) {
    Money().AddCurrency({coins, 45});
    auto* hat = Engine::Assets::Load<EquipmentItemTypeDefinition>("data/hat");
    QuickUpgradeOrder order = QuickUpgradeOrder::Calculate(*equipment);
    EXPECT_EQ(order.TotalCost(), LevelUpPricingDefinition::Prices({{coins, 35}}));
    EXPECT_TRUE(order.TryExecute(*equipment));
    // An order keeps the prices it was calculated with. Running it again would need 35 coins while
    // 10 are left, and it must then buy nothing at all, as the levels and the balance below
    // confirm.
    EXPECT_FALSE(order.TryExecute(*equipment)) << "Nothing is left to pay it with";
    EXPECT_EQ(equipment->GetEquipmentByType(*coat).Level() + equipment->GetEquipmentByType(*hat).Level(), 5);
    EXPECT_EQ(Balance(coins), 10);
}

// Of the six red gems five become one rare gem with a random bonus and one remains. The locked
// green and the worn blue gem must not be used, though they are common as well.
TEST_F(EquipmentTest, MergesFiveGemsIntoARarerGem) {
    for (int i = 0; i < 6; ++i) Gem("red");
    Gem("green").SetLockedForMerge(true);
    equipment->TryEquipGem(Gem("blue"));
    // A listener that throws in the middle of a merge must not leave it half done, with gems taken
    // and no reward given.
    equipment->EquipmentChangedSignal.AddListener([] { throw std::runtime_error("Whoever listens may fail"); });
    Merging().MergeAll();
    EXPECT_THAT(Waiting(), testing::MatchesRegex("(red|green|blue) rare red common green common "));
    EXPECT_EQ(Worn(), "blue common ");
    // Nine more rare gems would be enough for another merge if there were a higher rarity. The 12
    // waiting gems are ten rare ones, the red and the locked green.
    for (int i = 0; i < 9; ++i) Gem("green", "rare");
    Merging().MergeAll();
    EXPECT_EQ(equipment->GetAllUnequippedGems().size(), 12u) << "Gems of the highest rarity can't be merged";
}

TEST_F(EquipmentTest, SelectedGemsMergeWithAChanceOfSuccess) {
    GemInstance &first = Gem("red"), &second = Gem("green"), &worn = Gem("blue"), &rare = Gem("red", "rare"), &locked = Gem("blue");
    equipment->TryEquipGem(worn);
    locked.SetLockedForMerge(true);
    // Refused in turn: no gems, a single gem, the same gem three times, a worn gem, mixed rarities
    // and a locked gem. The first element names its type so that the bare braces after it can
    // become the same type.
    for (const auto& refused : {GemMergeManager::Gems{},
                                {&first},
                                {&first, &first, &first},
                                {&first, &second, &worn},
                                {&first, &second, &rare},
                                {&first, &second, &locked}}) {
        EXPECT_FALSE(Merging().TryMergeGems(refused));
    }
    EXPECT_EQ(equipment->AllGems().size(), 5u) << "A refused merge must not remove gems";
    // Three gems succeed every time. They leave the inventory and one rare gem joins the old rare
    // one, which makes four gems with the worn and the locked one. The count at the end starts
    // from these four.
    EXPECT_TRUE(Merging().TryMergeGems({&first, &second, &Gem("green")}));
    EXPECT_THAT(Waiting(), testing::MatchesRegex("(red|green|blue) rare (red|green|blue) rare blue common "));

    int merged = 0, told = 0;
    // Sums the rewards instead of counting events, so it has to match the number of successes,
    // whatever is announced for a failed merge.
    AGame::GlobalEventAggregator().Register<EventGemsMerged>([&](const EventGemsMerged& event) { told += event.RewardCount; });
    for (int i = 0; i < 40; ++i) merged += Merging().TryMergeGems({&Gem("red"), &Gem("red")});
    // With a chance of one half about 20 of 40 merges succeed, give or take 3. The limits are more
    // than four times that far away, so luck alone hardly ever breaks this test.
    EXPECT_GT(merged, 5);
    EXPECT_LT(merged, 35);
    EXPECT_EQ(told, merged);
    EXPECT_EQ(equipment->AllGems().size(), 4u + merged) << "The selected gems are always used up";
}

// Sockets belong to a set, so a gem can be in several sets at a time and only gives its bonus
// while a set that wears it is active. That is why the number of modifiers falls by one after the
// switch.
TEST_F(EquipmentTest, AGemCanBeEquippedInSeveralSets) {
    GemInstance& red = Gem("red");
    for (int i = 0; i < 4; ++i) Gem("green");
    equipment->TryEquipGem(red);
    Frame();
    auto bonuses = [] { return AGame::Service<Orvo::Modifiers::ModifierManager>()->CurrentModifiers().size(); };
    std::size_t bonusesWithGem = bonuses();
    AGame::Service<EquipmentSetsManager>()->SetActiveEquipmentSet(Engine::Assets::Load<EquipmentSetDefinition>("data/second"));
    Frame();
    EXPECT_EQ(bonuses(), bonusesWithGem - 1);
    EXPECT_EQ(Worn(), "");
    EXPECT_THAT(Waiting(), testing::StartsWith("red common "));
    // There are five common gems, just enough for a merge. As red is worn in a set that isn't
    // active, only the four green ones are free, and that is one too few.
    EXPECT_TRUE(Merging().FindMergeableGems().empty()) << "The gem is equipped in the first set";
    EXPECT_TRUE(equipment->TryEquipGem(red));
    // Takes the gem out of the active second set only. Back in the first set it must still be in
    // its socket.
    equipment->UnequipGem(red);
    AGame::Service<EquipmentSetsManager>()->SetActiveEquipmentSet(Engine::Assets::Load<EquipmentSetDefinition>("data/first"));
    EXPECT_EQ(Worn(), "red common ");
}

// A player can't open a locked set to take a gem out, so its sockets must not block a merge by
// hand. Merging everything at once still spares such gems, since the player didn't choose them.
TEST_F(EquipmentTest, MergesGemsOfAClosedEquipmentSetOnlyByHand) {
    for (int i = 0; i < 5; ++i) Gem("green");
    auto& third = *Engine::Assets::Load<EquipmentSetDefinition>("data/third");
    ASSERT_TRUE(third.IsLocked());
    GemInstance& gem = Gem("green");
    // Writes the socket directly, because equipping goes to the active set and this one is neither
    // active nor open. The five other green gems suffice for a merge without this one.
    equipment->GetEquipmentByType(*coat).SetSockets(third, {gem.InstanceID()});
    Merging().MergeAll();
    EXPECT_EQ(equipment->GetEquipmentByType(*coat).Sockets(third).size(), 1u);
    // Undefined means that there is no objection. Once the set is active the player can reach the
    // socket, and the same gem is refused as equipped.
    EXPECT_EQ(Merging().GetCannotMergeReason(gem, nullptr), CannotMergeReason::Undefined);
    AGame::Service<EquipmentSetsManager>()->SetActiveEquipmentSet(&third);
    EXPECT_EQ(Merging().GetCannotMergeReason(gem, nullptr), CannotMergeReason::Equipped) << "The player can still remove it from its socket";
}

// A reroll costs 4 of the currency. With 7 the refused common gem must cost nothing and the rare
// one leaves 3. A worn gem can be rerolled in place and keeps its socket.
TEST_F(EquipmentTest, RerollsTheBonusOfRareGemsForAPrice) {
    GemInstance &rare = Gem("red", "rare"), &common = Gem("red");
    EXPECT_FALSE(AGame::Service<GemBonusRerollManager>()->TryRerollGem(rare)) << "The player can't pay the price";
    Money().AddCurrency({gems, 7});
    EXPECT_FALSE(AGame::Service<GemBonusRerollManager>()->TryRerollGem(common));
    equipment->TryEquipGem(rare);
    EXPECT_TRUE(AGame::Service<GemBonusRerollManager>()->TryRerollGem(rare));
    EXPECT_NE(rare.BonusDefinition()->UniqueID(), "red");
    EXPECT_EQ(equipment->DetermineGemEquipState(rare), GemEquipState::Equipped);
    EXPECT_EQ(Balance(gems), 3);

    // The reroll may have turned the gem green, and then the green gem below could not be equipped
    // beside it. Going back to red makes the start of the second part certain.
    rare.SetBonusDefinition(*common.BonusDefinition());
    EXPECT_TRUE(equipment->TryEquipGem(Gem("green")));
    // Ten rerolls need 40, and 3 are left from before. Each result has to differ from the current
    // bonus and from the green one in the other socket, so of three bonuses one remains and the
    // gem alternates between blue and red.
    Money().AddCurrency({gems, 40});
    for (int i = 0; i < 10; ++i) {
        EXPECT_TRUE(AGame::Service<GemBonusRerollManager>()->TryRerollGem(rare));
        EXPECT_NE(rare.BonusDefinition()->UniqueID(), "green") << "The coat has one already";
    }
}

// One reward holds a sample gem and an amount. Claiming it must add three separate gems with their
// own IDs, as sockets and saves refer to gems by ID. A second claim adds nothing, and a reward
// without a gem is refused instead of failing.
TEST_F(EquipmentTest, GemsAreClaimedOnce) {
    auto reward = std::make_shared<GemRewardInstance>(NewGem("red", "rare"), 3);
    EXPECT_TRUE(Claimer().TryClaim(reward));
    EXPECT_FALSE(Claimer().TryClaim(reward));
    auto gems = equipment->GetAllUnequippedGems();
    ASSERT_EQ(gems.size(), 3u);
    EXPECT_NE(gems[0]->InstanceID(), gems[1]->InstanceID());
    EXPECT_FALSE(Claimer().TryClaim(std::make_shared<GemRewardInstance>()));
}

// MinRarity is a lower limit, but as rare is the highest rarity the result has to be exactly that.
// Repeated because each gem is random.
TEST_F(EquipmentTest, RandomGemsMatchTheRequestedRarityAndItem) {
    auto* rare = Engine::Assets::Load<RarityDefinition>("data/rare");
    for (int i = 0; i < 20; ++i) {
        auto gem = GemGenerator{.MinRarity = rare, .ItemType = coat}.TryGenerate();
        EXPECT_EQ(gem->Rarity(), rare);
        EXPECT_EQ(gem->ItemType(), coat);
    }
}

// The requirement is never switched on here, so red stays locked. Blue is left out of the list to
// make green the only bonus a generated gem can have.
TEST_F(EquipmentTest, LockedGemBonusesComeOnlyFromMerges) {
    Write("data/red", R"({"$type": "GemBonusDefinition", "uniqueID": "red", "unlockRequirement": {"$type": "ManualToggleRequirement"},
        "rarityModifierTemplates": [{"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "levelData": [{"level": 1}]}]})");
    WriteBonuses(R"("data/red", "data/green")");
    Restart();
    for (int i = 0; i < 20; ++i) EXPECT_EQ(GemGenerator{}.TryGenerate()->BonusDefinition()->UniqueID(), "green");
    // Gives 20 merges of five gems. If both bonuses are equally likely, the chance that none of
    // them turns red is about one in a million.
    for (int i = 0; i < 100; ++i) Gem("green");
    Merging().MergeAll();
    EXPECT_THAT(Waiting(), testing::HasSubstr("red rare"));
}

// The save holds two pairs of equal IDs, a negative one and the largest int, which is also the
// stored nID. Counting up from there would overflow, so new IDs have to be found elsewhere.
TEST_F(EquipmentTest, AssignsUniqueGemIdsIfASaveContainsDuplicates) {
    SocketedEquipmentSaveData save;
    Engine::JsonSerializer().Populate(R"({"nID": 2147483647, "gs": [{"Id": 7}, {"Id": 7}, {"Id": 2147483647}, {"Id": 2147483647}, {"Id": -1}]})",
                                      save);
    save.Initialize();
    // Added after Initialize, so the new gem has to get an ID that differs from the repaired ones
    // too: five loaded gems and this one make six.
    save.AddGem(NewGem("red", "common"));
    std::set<int> numbers;
    for (const auto& gem : save.AllGems()) numbers.insert(gem->InstanceID());
    EXPECT_EQ(numbers.size(), 6u);
    // A set is sorted, so its first number is the smallest, and checking that one proves that all
    // IDs are positive.
    EXPECT_GT(*numbers.begin(), 0);
}

// Equal gems share an entry that lists their IDs. The worn gem and the locked one sit in the
// middle of the others, so the grouping has to keep their order, IDs and flags apart from the
// rest.
TEST_F(EquipmentTest, SavesEqualGemsInOneEntryWithoutLosingTheirState) {
    for (int i = 0; i < 1000; ++i) Gem(i % 2 ? "red" : "green");
    GemInstance& worn = *equipment->AllGems()[500];
    EXPECT_TRUE(equipment->TryEquipGem(worn));
    equipment->SetLockedForMerge(*equipment->AllGems()[7], true);
    // Describes everything that has to survive: the worn gems, then the ID, bonus and flags of
    // each gem in inventory order.
    auto list = [this] {
        std::string text = Worn() + ": ";
        for (const auto& gem : equipment->AllGems())
            text += fmt::format("{} {}{}{}, ", gem->InstanceID(), gem->BonusDefinition()->UniqueID(), gem->IsNew() ? " new" : "",
                                gem->IsLockedForMerge() ? " locked" : "");
        return text;
    };
    std::string before = list();
    Restart();
    EXPECT_EQ(list(), before);
    // An entry takes about 70 characters, so 1000 separate ones would need some 70,000. The IDs 1
    // to 1000 with their commas alone take about 3,900, which leaves little room for anything
    // beside them.
    EXPECT_LT(Engine::JsonSerializer().Write(*Engine::Assets::Load<SocketedEquipmentSaveVariable>("data/save")->GetValue()).size(), 6000u);
}

// A player may return to an older game after a newer one saved fields that it doesn't know. Such a
// field has to be kept and written back.
TEST_F(EquipmentTest, KeepsWhatANewerVersionSavedWithGems) {
    auto save = [] { return Engine::Assets::Load<SocketedEquipmentSaveVariable>("data/save"); };
    for (int i = 0; i < 3; ++i) Gem("red");
    std::string newer = save()->TrySerializeData().value();
    // Puts an unknown field into the first entry, which stands for all three gems.
    newer.insert(newer.find(R"("Id":)"), R"("Shine":2,)");
    save()->TryLoadDataFromExternalString(newer, DirtyFlag::OnEndOfFrame);
    // Equal to the others in all known fields, but it has no "Shine". It must get an entry of its
    // own, or it would take over a value that isn't its own.
    Gem("red");
    Frame();
    Restart();
    EXPECT_THAT(save()->TrySerializeData().value(),
                testing::AllOf(testing::HasSubstr(R"({"Id":1,"Ids":[2,3],"Def":"red","Typ":"coat","Rrt":"common","New":true,"Lck":false,"Shine":2})"),
                               testing::HasSubstr(R"({"Id":4,"Def":"red","Typ":"coat","Rrt":"common","New":true,"Lck":false})")));
}

// The list names red twice, then an ID that no gem has, and after green one gem more than there
// are sockets. Repeated and unknown IDs take no socket, so red and green fill both and blue stays
// waiting.
TEST_F(EquipmentTest, IgnoresSavedGemsThatExceedTheSockets) {
    GemInstance& gem = Gem("red");
    int red = gem.InstanceID(), green = Gem("green").InstanceID(), blue = Gem("blue").InstanceID();
    equipment->GetEquipmentByType(*coat).SetSockets(*Engine::Assets::Load<EquipmentSetDefinition>("data/first"), {red, red, 99, green, blue});
    EXPECT_EQ(Worn(), "red common green common ");
    EXPECT_EQ(Waiting(), "blue common ");
    // Removes the gem for good: neither its second entry nor the surplus blue one may move up into
    // the free socket.
    EXPECT_TRUE(equipment->UnequipGem(gem));
    EXPECT_EQ(Worn(), "green common ");
}

// Sockets can be stored as a list of sets with gem objects or as a map from set to IDs. Both are
// read into the same numbers, and writing uses the list form in either case. A level below 1, such
// as -2, is raised to 1.
TEST_F(EquipmentTest, ReadsOldAndNewSaveFormats) {
    for (const char* sockets : {R"([{"Set": "first", "Gems": [{"ID": 3}, {"ID": 5}]}])", R"({"first": [3, 5]})"}) {
        EquipmentItemInstance item(coat);
        Engine::JsonSerializer().Populate(fmt::format(R"({{"Lvl": -2, "Sets": {}}})", sockets), item);
        EXPECT_EQ(item.Level(), 1);
        EXPECT_EQ(item.Sockets(*Engine::Assets::Load<EquipmentSetDefinition>("data/first")), (std::vector{3, 5}));
        EXPECT_NE(Engine::JsonSerializer().Write(item).find(R"("Sets":[{"Set":"first","Gems":[{"ID":3},{"ID":5}]}])"), std::string::npos);
    }
    // The amount of a gem reward is also read from the short key "amt".
    GemRewardPreset preset;
    Engine::JsonSerializer().Populate(R"({"amt": 4})", preset);
    EXPECT_EQ(preset.Amount(), 4);
}

// The restart shows that the reset reached the save as well, and that neither the level nor the
// gem comes back with the next start.
TEST_F(EquipmentTest, CanBeReset) {
    Money().AddCurrency({coins, 100});
    Money().AddCurrency({gems, 100});
    EXPECT_TRUE(equipment->TryLevelUp(*coat));
    EXPECT_TRUE(equipment->TryEquipGem(Gem("red")));
    equipment->ResetInventory();
    Frame();
    Restart();
    EXPECT_EQ(equipment->GetEquipmentByType(*coat).Level(), 1);
    EXPECT_EQ(Worn() + Waiting(), "");
}

// A click takes a detour: the gem display tells the item display, which only raises a signal, and
// whoever listens decides what to do. Here the listener does what a screen would do and unequips
// the gem.
TEST_F(EquipmentTest, SocketsHaveButtonsThatRemoveTheirGems) {
    Write("templates/item", R"({"name": "Item", "components": [{"$type": "EquipmentItemDisplay", "equippedGemDisplays":
        {"template": "#Item/Socket", "parent": "#Item"}}], "children": [{"name": "Socket", "components": ["RectTransform", "Button",
        {"$type": "GemDisplay", "unequipButton": "#Item/Socket"}]}]})");
    ASSERT_TRUE(equipment->TryEquipGem(Gem("red")));
    auto& item = *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/item")).GetComponent<EquipmentItemDisplay>();
    item.SignalRequestUnequipGem.AddListener([&](GemDisplay& socket) { equipment->UnequipGem(*socket.Gem()); });
    item.SetItemType(*coat);
    auto buttons = item.GetObject().GetComponentsInChildren<Engine::Button>();
    // One button for each of the two sockets, in socket order, so the first belongs to the red
    // gem. An empty socket has its button as well, but it can't be clicked.
    ASSERT_EQ(buttons.size(), 2);
    EXPECT_FALSE(buttons[1]->IsInteractable()) << "The second socket is empty";
    buttons[0]->Click();
    EXPECT_EQ(Worn(), "");
}

// The three modifiers begin at levels 2, 3 and 2. A common gem counts as level 1 and has none of
// them; a rare one counts as level 2 and shows 10 and 30 but not 20.
TEST_F(EquipmentTest, ShowsALineForEachModifierWithAnEffect) {
    Write("data/twins", R"({"$type": "GemBonusDefinition", "uniqueID": "twins", "rarityModifierTemplates": [
        {"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "levelData": [{"level": 2, "increment": 10}]},
        {"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "levelData": [{"level": 3, "increment": 20}]},
        {"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "levelData": [{"level": 2, "increment": 30}]}]})");
    Write("templates/rune", R"({"name": "Rune", "components": [{"$type": "GemDisplay",
        "modifierDisplays": {"lines": {"template": "#Rune/Line", "parent": "#Rune"}, "toggleIsEmpty": "#Rune/None"}}], "children": [
        {"name": "Line", "components": ["Text", {"$type": "LevelableModifierValueDisplay", "totalValue": "#Rune/Line"}]},
        {"name": "None", "components": [{"$type": "ToggleStageObject", "on": ["#Rune/None/Hint"]}], "children": [{"name": "Hint", "components": ["Text"]}]}]})");
    auto& rune = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/rune"));
    // Common comes again after rare to show that the lines of the previous gem disappear and the
    // hint returns when the same display is reused.
    for (auto [rarity, expected] : {std::pair("common", "None "), {"rare", "10 30 "}, {"common", "None "}}) {
        auto gem = NewGem("twins", rarity);
        rune.GetComponent<GemDisplay>()->SetGem(gem.get());
        std::string lines = rune.FindChild("None")->FindChild("Hint")->IsActive() ? "None " : "";
        // Looks only at direct children, so the text of the hint, one level deeper, isn't taken
        // for a line. Inactive children are skipped, as a display may keep lines it doesn't need.
        for (const auto& line : rune.Children()) {
            auto* text = line->IsActive() ? line->GetComponent<Engine::Text>() : nullptr;
            if (text) lines += text->GetText() + " ";
        }
        EXPECT_EQ(lines, expected) << rarity;
    }
}

using BonusDisplayTest = Orvo::TemplateTest;

// The bonus begins at level 3. A display with a laterText can show it at level 1 already, as an
// announcement with the level filled in and no value. From level 3 on the value appears and the
// announcement is hidden.
TEST_F(BonusDisplayTest, SaysAtWhichLevelABonusBegins) {
    content.Write("texts/en.json", R"({"Gear": {"Later": "from level {LEVEL}"}})");
    content.Write("data/cape.json", R"({"$type": "GemBonusDefinition", "uniqueID": "cape", "rarityModifierTemplates": [
        {"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "levelData": [{"level": 3, "increment": 10}]}]})");
    const auto& bonus = *Engine::Assets::Load<GemBonusDefinition>("data/cape")->RarityModifierTemplates().front();
    Engine::StageObject& object = Make(R"({"name": "Bonus", "children": [
        {"name": "Now", "components": ["Text"]}, {"name": "Later", "components": ["Text", {"$type": "LocalizeStringEvent", "string": "Gear/Later"}]}],
        "components": [{"$type": "LevelableModifierValueDisplay", "totalValue": "#Bonus/Now", "laterText": "#Bonus/Later"}]})");
    auto& display = Get<Level::LevelableModifierValueDisplay>(object);
    EXPECT_TRUE(display.CanShow(bonus, 1));
    display.SetValue(bonus, 1);
    EXPECT_EQ(Get<Engine::Text>(object, "Later").GetText(), "from level 3");
    EXPECT_EQ(Get<Engine::Text>(object, "Now").GetText(), "");
    display.SetValue(bonus, 3);
    EXPECT_EQ(Get<Engine::Text>(object, "Now").GetText(), "10");
    EXPECT_FALSE(object.FindChild("Later")->IsActive());
}

}  // namespace
}  // namespace Entities::Equipment
