/*
 * Checks how towers are priced, upgraded, equipped and unlocked, and how their cards are handed
 * out as rewards. The fixture writes its game data as JSON assets, and Restart builds the set
 * manager and the loadout manager from them. A test that changes these data writes the asset again
 * and restarts, and it runs a Frame before that if progress has to survive. The reward tests at
 * the end mostly generate rewards without claiming them, so they can call a generator repeatedly
 * while the towers' cards stay as they are.
 */
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/run/AfterLevelData.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/towers/progression/TowerUpgradePricing.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/TowerMaterialRewards.h"
#include "game/meta/profile/TowerUnlockReward.h"
#include "game/meta/world/RunRewardModifiers.h"

namespace Entities::Loadout {
namespace {

using Equipment::EquipmentSetsManager;
using Orvo::Currencies::CurrencyAmount;
namespace Extensions = TowerMaterialRewardsExtensionMethods;

// A hero with two bows, and three guns for two slots. The second level of the first gun costs 10 coins and 2 cards.
class Loadout : public Orvo::Currencies::EconomyTest {
protected:
    Loadout() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "TowerDefinitionsTranslator", "asset": "data/towers"},
            {"type": "TowerCategoryDefinitionTranslator", "asset": "data/categories"}, {"type": "EquipmentSetDefinitionsTranslator", "asset": "data/sets"}]})");
        Write("data/hero", R"({"$type": "TowerCategoryDefinition", "uniqueID": "hero", "maxEquipSlotCount": 1})");
        Write("data/guns", R"({"$type": "TowerCategoryDefinition", "uniqueID": "guns", "maxEquipSlotCount": 2})");
        Write("data/categories",
              R"({"$type": "TowerCategoryDefinitionTranslator", "definitions": ["data/hero", "data/guns"], "heroTowers": "data/hero"})");
        // An increment applies from its level on until a higher entry replaces it. The entry for
        // level 5 stands first on purpose of the price test: the order in the list must not
        // matter.
        Write("data/price", R"({"$type": "TowerUpgradePricingDefinition", "uniqueID": "p", "materialLevelData": [{"level": 1, "increment": 2}],
            "currencies": [{"currency": "data/coins", "levelData": [{"level": 5, "increment": 20}, {"level": 1, "increment": 10}]}]})");
        for (auto [id, category] : {std::pair("bow", "hero"), {"sling", "hero"}, {"gun1", "guns"}, {"gun2", "guns"}, {"gun3", "guns"}})
            WriteTower(id, category);
        WriteTowers(R"("data/bow", "data/sling", "data/gun1", "data/gun2", "data/gun3")");
        Write("data/first", R"({"$type": "EquipmentSetDefinition", "uniqueID": "first"})");
        Write("data/second", R"({"$type": "EquipmentSetDefinition", "uniqueID": "second"})");
        Write("data/sets", R"({"$type": "EquipmentSetDefinitionsTranslator", "definitions": ["data/first", "data/second"]})");
        Write("data/active", R"({"$type": "EquipmentSetsDataVariable", "saveID": "sets", "dataContainerDefinition": "data/progress"})");
        Write("data/loadout", R"({"$type": "LoadoutSaveDataVariable", "saveID": "loadout", "dataContainerDefinition": "data/progress"})");
        Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
        Write("templates/economy", R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"},
            {"$type": "GlobalRewardClaimer", "claimers": [{"$type": "TowerMaterialRewardClaimer"}, {"$type": "TowerUnlockRewardClaimer"}]}]})");
        Write("templates/sets", R"({"components": [{"$type": "EquipmentSetsManager", "save": "data/active", "defaultEquipmentSet": "data/first"}]})");
        Write("templates/loadout",
              R"({"components": [{"$type": "LoadoutManager", "save": "data/loadout", "upgradeAvailableNotification": "data/badge"}]})");
        // The data must be complete by now, because Restart loads the templates and through them
        // the assets. Called from the constructor, it is the Restart of this class that runs, not
        // one of a class derived from it.
        Restart();
    }
    // A maximum of 6 allows five upgrades, which take 2 + 4 + 6 + 8 + 10 = 30 cards and 10 + 20 +
    // 30 + 40 + 60 = 160 coins. The tower also has to be listed in data/towers before the game
    // knows it.
    void WriteTower(const std::string& id, const std::string& category) {
        Write("data/" + id, fmt::format(R"({{"$type": "HealTowerDefinition", "uniqueID": "{}", "category": "data/{}", "maxLoadoutLevel": 6,
            "upgradePricing": "data/price"}})",
                                        id, category));
    }
    // The list is inserted twice, so that all its towers are unlocked at profile level 1. The text
    // in "more" goes unchanged behind the last field of the JSON object and therefore has to begin
    // with a comma.
    void WriteTowers(const std::string& list, const std::string& more = "") {
        Write("data/towers", fmt::format(R"({{"$type": "TowerDefinitionsTranslator", "definitions": [{0}],
            "unlockingConfig": [{{"profileLevel": 1, "towers": [{0}]}}]{1}}})",
                                         list, more));
    }
    void Restart() override {
        EconomyTest::Restart();
        // The sets come first, because the loadout belongs to the active equipment set. Each
        // template has a single component, so GetComponent finds the one to load.
        for (const char* id : {"templates/sets", "templates/loadout"}) {
            Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>(id)).GetComponent<Orvo::Loader::ILoadable>()->Load({});
        }
        // The pointer from before a restart belongs to the previous game, so it is fetched again
        // each time.
        loadout = Orvo::Core::AGame::Service<LoadoutManager>();
    }

    static ATowerDefinition& Tower(const std::string& id) { return *Engine::Assets::Load<ATowerDefinition>("data/" + id); }
    static Reward Cards(const std::string& tower, int count) { return std::make_shared<TowerMaterialRewardInstance>(&Tower(tower), count); }
    std::string Guns() {
        std::string guns;
        // Asks for both slots even if a test has reduced the category to one. A slot without a
        // tower gives "- ", so "gun1 - " means that only the first one is filled.
        for (int i = 0; i < 2; ++i) {
            auto* gun = loadout->GetTowerInCategory(*Engine::Assets::Load<TowerCategoryDefinition>("data/guns"), i);
            guns += gun ? gun->UniqueID() + " " : "- ";
        }
        return guns;
    }
    int Badge() {
        Frame();  // updates it
        return Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationsCount();
    }

    // Belongs to the game and not to the fixture. It is valid until the next restart.
    LoadoutManager* loadout = nullptr;
};

TEST_F(Loadout, PricesGrowWithTheLevel) {
    const auto& price = *Tower("gun1").UpgradePricing();
    // Level 5 costs 4 * 10 + 20 = 60 coins and level 6 costs 80, while the cards grow by 2
    // throughout.
    for (auto [level, coinsCost, cards] : {std::tuple(1, 10, 2), {4, 40, 8}, {5, 60, 10}, {6, 80, 12}}) {
        EXPECT_EQ(price.GetPrice(level), CurrencyAmount(coins, coinsCost)) << level;
        EXPECT_EQ(price.GetMaterialPrice(level), cards) << level;
    }
    // Levels 1 to 3 add 2 each and levels 4 to 6 add 3 each: 6 + 9 = 15.
    EXPECT_EQ(Orvo::Utils::SumIncrements({{1, 2}, {4, 3}}, 6), 15);
    // The first entry also covers the levels below its own, so five levels add 10 each.
    EXPECT_EQ(Orvo::Utils::SumIncrements({{3, 10}}, 5), 50);
    // An entry for level 0 makes the sum start there: levels 0 to 3 are four steps of 5.
    EXPECT_EQ(Orvo::Utils::SumIncrements({{0, 5}}, 3), 20);
}

TEST_F(Loadout, MarksATowerFromARewardAsNewOnce) {
    auto claim = [] {
        auto reward = std::make_shared<Profile::TowerUnlockReward>(&Tower("gun1"));
        EXPECT_TRUE(Orvo::Core::AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()->TryClaim(reward));
    };
    // The lambda makes a new reward for each call, so the second claim succeeds too. It must not
    // mark a tower as new that the player has already seen.
    claim();
    EXPECT_TRUE(Tower("gun1").SaveData()->IsNew());
    Tower("gun1").SaveData()->SetNew(false);
    claim();
    EXPECT_FALSE(Tower("gun1").SaveData()->IsNew());
}

TEST_F(Loadout, UpgradesATowerOnceForOnePayment) {
    auto& gun = Tower("gun1");
    // 25 coins pay for the first upgrade at 10 but not for the second at 20, as only 15 are left
    // then.
    Money().AddCurrency({coins, 25});
    EXPECT_FALSE(loadout->UpgradeTower(gun)) << "There are no cards";
    EXPECT_EQ(Badge(), 0);
    // Of 7 cards the upgrade takes 2. The remaining 5 would be enough for the next one, which
    // needs 4, so that later only the coins are missing.
    loadout->AddMaterials(gun, 7);
    EXPECT_EQ(Badge(), 1);

    // A listener of the payment tries to buy the same level again.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [&](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { loadout->UpgradeTower(gun); });
    // During the payment the listener finds 15 coins and at least 5 cards. If the tower still
    // counted as level 1 then, the nested call could pay another 10 coins for the same level, and
    // the balance would be 5 in place of 15.
    EXPECT_TRUE(loadout->UpgradeTower(gun));
    EXPECT_EQ(gun.CurrentLoadoutLevel(), 2);
    EXPECT_EQ(gun.MaterialCount(), 5);
    EXPECT_EQ(Balance(coins), 15);
    EXPECT_FALSE(loadout->UpgradeTower(gun)) << "20 coins are more than 15";
    EXPECT_EQ(Badge(), 0);

    // The frame lets the changes be saved before the restart reads them back.
    Frame();
    Restart();
    EXPECT_EQ(Tower("gun1").CurrentLoadoutLevel(), 2);
    EXPECT_EQ(Tower("gun1").MaterialCount(), 5);
    Money().AddCurrency({coins, 1000});
    loadout->AddMaterials(Tower("gun1"), 1000);
    // Coins and cards are plentiful, so the loop ends only because the tower reaches its highest
    // level.
    while (loadout->UpgradeTower(Tower("gun1"))) {
    }
    EXPECT_EQ(Tower("gun1").CurrentLoadoutLevel(), 6);
    // Compares only the stock with the price. It stays true at the highest level, where
    // UpgradeTower refuses, so it doesn't tell alone whether an upgrade is possible.
    EXPECT_TRUE(loadout->HasEnoughForNextUpgrade(Tower("gun1")));
    // 15 coins were left before the 1000 were added. The upgrades from level 2 to 6 take 150 of
    // them, the last one 60 and not 50 because of the larger increment from level 5 on.
    EXPECT_EQ(Balance(coins), 1015 - 20 - 30 - 40 - 60);
}

TEST_F(Loadout, NotifiesWhenATowerUnlocksAPerk) {
    Write("data/gun1",
          R"({"$type": "HealTowerDefinition", "uniqueID": "gun1", "category": "data/guns", "maxLoadoutLevel": 4, "upgradePricing": "data/price",
        "loadoutLevelOverrides": [{"level": 2, "attributeOverrides": [{"$type": "FloatConstantAttributeField"}]},
                                  {"level": 3, "hitModifierOverrides": [{"$type": "ApplyEffectHitModifier"}]}]})");
    // The tower has to be loaded again with its new overrides. Level 2 only changes an attribute,
    // while level 3 brings a hit modifier.
    Restart();
    auto& gun = Tower("gun1");
    Money().AddCurrency({coins, 1000});
    loadout->AddMaterials(gun, 1000);
    std::vector<int> lessons;
    // The listener reads the level during the event, so the expected 3 also proves that the level
    // is raised before the event is sent.
    Orvo::Core::AGame::GlobalEventAggregator().Register<EventLoadoutPerkUnlocked>(
        [&](const EventLoadoutPerkUnlocked&) { lessons.push_back(gun.CurrentLoadoutLevel()); });
    while (loadout->UpgradeTower(gun)) {
    }
    // Neither the attribute of level 2 nor the plain level 4 counts as a perk.
    EXPECT_EQ(lessons, std::vector{3});
}

TEST_F(Loadout, ATowerOccupiesOnlyOneSlotOfASet) {
    // Nothing has been chosen yet, so the slots show the default towers in the order of the
    // definitions.
    EXPECT_EQ(Guns(), "gun1 gun2 ");
    EXPECT_EQ(loadout->HeroTower(), &Tower("bow"));
    // gun2 already stands in slot 1, so the two towers swap places and none of them is lost.
    loadout->SetTowerEquipped(0, Tower("gun2"));
    EXPECT_EQ(Guns(), "gun2 gun1 ");
    loadout->SetTowerEquipped(1, Tower("gun3"));
    // The category has slots 0 and 1 only. A request for slot 2 is ignored and leaves gun1
    // unequipped.
    loadout->SetTowerEquipped(2, Tower("gun1"));
    EXPECT_EQ(Guns(), "gun2 gun3 ");
    EXPECT_FALSE(loadout->IsEquipped(Tower("gun1")));
    // The slot number counts within the tower's own category, so slot 0 means the hero here and
    // the guns stay as they are.
    loadout->SetTowerEquipped(0, Tower("sling"));
    EXPECT_EQ(loadout->HeroTower(), &Tower("sling"));

    auto& sets = *Orvo::Core::AGame::Service<EquipmentSetsManager>();
    // Each set has its own loadout, and a set that was never changed starts with the default
    // towers.
    sets.SetActiveEquipmentSet(Engine::Assets::Load<Equipment::EquipmentSetDefinition>("data/second"));
    EXPECT_EQ(Guns(), "gun1 gun2 ");
    EXPECT_EQ(loadout->HeroTower(), &Tower("bow"));
    Frame();
    Restart();
    // The second set is still active after the restart, so the choice of the set is saved as well.
    EXPECT_EQ(Guns(), "gun1 gun2 ");
    Orvo::Core::AGame::Service<EquipmentSetsManager>()->SetActiveEquipmentSet(Engine::Assets::Load<Equipment::EquipmentSetDefinition>("data/first"));
    EXPECT_EQ(Guns(), "gun2 gun3 ");
}

TEST_F(Loadout, KeepsTheTowersInSlotsOfANewerVersion) {
    loadout->SetTowerEquipped(1, Tower("gun3"));
    Frame();
    // Plays the part of a version with fewer slots, which reads a save that has gun3 in slot 1.
    Write("data/guns", R"({"$type": "TowerCategoryDefinition", "uniqueID": "guns", "maxEquipSlotCount": 1})");
    Restart();
    EXPECT_EQ(Guns(), "gun1 - ");
    // This change saves the loadout again while slot 1 doesn't exist. The save must keep the entry
    // for gun3 nevertheless, because it returns below once the category has two slots again.
    loadout->SetTowerEquipped(0, Tower("gun2"));
    Frame();
    Write("data/guns", R"({"$type": "TowerCategoryDefinition", "uniqueID": "guns", "maxEquipSlotCount": 2})");
    Restart();
    EXPECT_EQ(Guns(), "gun2 gun3 ");
}

TEST_F(Loadout, KeepsProgressIfTowersAreRenamedOrRemoved) {
    loadout->AddMaterials(Tower("gun1"), 5);
    Frame();
    WriteTower("cannon", "guns");
    // gun1 continues as cannon through the migration entry, while gun2 and sling vanish without a
    // successor.
    WriteTowers(R"("data/bow", "data/cannon", "data/gun3")", R"(, "migrationPresets": [{"originalID": "gun1", "definition": "data/cannon"}])");
    Restart();
    EXPECT_EQ(Tower("cannon").MaterialCount(), 5);
    // cannon takes the first slot, and gun3 moves up into the one that gun2 had by default.
    EXPECT_EQ(Guns(), "cannon gun3 ") << "The removed tower must not occupy a slot";
}

TEST_F(Loadout, TheArmoryBadgeShowsNewTowers) {
    // This badge has its own holder, so that the notifications about possible upgrades don't mix
    // with those about new towers.
    Write("templates/armory", R"({"components": [{"$type": "ArmoryManager", "armoryNotificationHolder": "data/badge2"}]})");
    Write("data/badge2", R"({"$type": "GlobalNotificationHolder"})");
    Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/armory")).GetComponent<Orvo::Loader::ILoadable>()->Load({});
    auto* badge = Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge2");
    EXPECT_EQ(badge->OwnNotificationsCount(), 0);
    Tower("gun2").SaveData()->SetNew(true);
    Tower("gun3").SaveData()->SetNew(true);
    // Two new towers still give 1: the badge tells that there is something new, not how much. No
    // frame runs in between, so it has to follow each change of the flag at once.
    EXPECT_EQ(badge->OwnNotificationsCount(), 1);
    Tower("gun2").SaveData()->SetNew(false);
    // gun3 is still new, so clearing one tower must not clear the badge.
    EXPECT_EQ(badge->OwnNotificationsCount(), 1);
    Tower("gun3").SaveData()->SetNew(false);
    EXPECT_EQ(badge->OwnNotificationsCount(), 0);
}

TEST_F(Loadout, CardsAreClaimedOnce) {
    Reward cards = Cards("gun1", 5);
    EXPECT_TRUE(Claimer().TryClaim(cards));
    // The reward remembers that it was claimed, so the same object can't add its cards twice.
    EXPECT_FALSE(Claimer().TryClaim(cards));
    EXPECT_EQ(Tower("gun1").MaterialCount(), 5);
    // A reward without a tower must be refused and not crash, for there is nothing to add its
    // cards to.
    EXPECT_FALSE(Claimer().CanBeFullyClaimed(std::make_shared<TowerMaterialRewardInstance>(nullptr, 5)));
}

TEST_F(Loadout, CardsOfOneTowerAreSummedUp) {
    Reward five = Cards("gun1", 5);
    auto money = std::make_shared<Orvo::Rewards::EmptyRewardInstance>();
    // Contains each case once: a reward without cards, a tower with 0 cards, a tower that occurs
    // once and one that occurs twice.
    auto all = std::make_shared<Orvo::Rewards::MultiRewardInstance>(
        Orvo::Rewards::RewardList{money, five, Cards("gun2", 0), Cards("gun3", 1), Cards("gun1", 7)});
    // If the sum were written into the first reward of gun1, that one would hold 12 after the
    // first pass, and the second pass would find 12 + 7 = 19.
    for (int i = 0; i < 2; ++i) {
        auto simple = Extensions::FlattenAndSimplifyTowerMaterialsToList(all);
        // gun1 with 5 + 7 cards, gun3 with 1 and the other reward remain. The entry with 0 cards
        // is dropped, and what isn't a card comes last.
        ASSERT_EQ(simple.size(), 3u);
        EXPECT_EQ(Engine::As<TowerMaterialRewardInstance>(simple[0].get())->Amount(), 12) << "also the second time";
        EXPECT_EQ(simple[2], money);
    }
    Reward copy = five->GetCopy();
    // Half of 5 is 2.5, which becomes 2. Only the copy may change, because the original can still
    // be shared with other lists.
    WorldProgress::ARewardsMultiplier::MultiplyReward(copy, 0.5f);
    EXPECT_EQ(Engine::As<TowerMaterialRewardInstance>(copy.get())->Amount(), 2);
    EXPECT_EQ(Engine::As<TowerMaterialRewardInstance>(five.get())->Amount(), 5);
}

TEST_F(Loadout, KeepsAnImprovedTowerThatMovesToALaterProfileLevel) {
    Tower("gun1").SaveData()->SetCurrentLoadoutLevel(2);
    // The level has to be saved before the data change below.
    Frame();
    Engine::Json towers = Engine::Content::Read("data/towers");
    // gun1 and gun2 now need profile level 5, and the other towers have no entry at all.
    towers["unlockingConfig"] = Engine::Json::parse(R"([{"profileLevel": 5, "towers": ["data/gun1", "data/gun2"]}])");
    Write("data/towers", towers.dump());
    Engine::Assets::Forget();
    Restart();
    // Only gun1 was improved, so it alone stays unlocked. gun2 moved to the same profile level but
    // is still at its first level.
    EXPECT_THAT(loadout->AllUnlockedTowers(), testing::ElementsAre(&Tower("gun1")));
}

TEST_F(Loadout, RandomRewardsDistributeAllCards) {
    WriteTower("locked", "guns");
    Engine::Json towers = Engine::Content::Read("data/towers");
    towers["definitions"].push_back("data/locked");
    // The tower exists but needs profile level 2, so a random reward must not choose it.
    towers["unlockingConfig"].push_back({{"profileLevel", 2}, {"towers", {"data/locked"}}});
    Write("data/towers", towers.dump());
    // 0 means no limit, and 5 is more than the three guns that are available.
    for (int maxTowers : {0, 1, 2, 5}) {
        Write("data/box",
              fmt::format(R"({{"$type": "BundleDefinition", "uniqueID": "box", "records": [{{"preset": {{"$type": "TowerMaterialRandomRewardPreset",
            "amount": 10, "maxTowers": {}}}}}]}})",
                          maxTowers));
        Engine::Assets::Forget();
        Restart();
        // The choice is random, so one draw would prove little.
        for (int i = 0; i < 50; ++i) {
            int sum = 0;
            std::set<ATowerDefinition*> towers;
            Reward reward = Engine::Assets::Load<Orvo::Rewards::ARewardGenerator>("data/box")->GenerateReward();
            for (const auto& cards : Orvo::Rewards::RewardUtils::ExtractRewardInstanceType<TowerMaterialRewardInstance>(reward)) {
                sum += cards->Amount();
                towers.insert(cards->Tower());
                EXPECT_EQ(cards->Tower()->Category()->UniqueID(), "guns");
                EXPECT_NE(cards->Tower()->UniqueID(), "locked");
            }
            // 10 cards can't be divided evenly among three towers, so the remainder has to be
            // handed out as well.
            EXPECT_EQ(sum, 10);
            EXPECT_LE(static_cast<int>(towers.size()), maxTowers < 1 ? 3 : maxTowers);
        }
    }
}

TEST_F(Loadout, RandomRewardsOfAnUnfinishedRunContainTheShownNumberOfCards) {
    Write("data/box", R"({"$type": "BundleDefinition", "uniqueID": "box", "records": [{"preset": {"$type": "TowerMaterialRandomRewardPreset",
        "amount": 10, "maxTowers": 3, "modifier": {"$type": "RunPercentageRewardModifier"}}}]})");
    // Covers the whole range from no progress, where no card may be given, to a full 10 tenths.
    for (int tenths = 0; tenths <= 10; ++tenths) {
        Level::RunRewardContext run(0, Level::RunResultType::Loss, static_cast<float>(tenths) / 10, 100);
        for (int i = 0; i < 30; ++i) {
            int sum = 0;
            Reward reward = Engine::Assets::Load<Orvo::Rewards::ARewardGenerator>("data/box")->GenerateReward(false, &run);
            for (const auto& cards : Orvo::Rewards::RewardUtils::ExtractRewardInstanceType<TowerMaterialRewardInstance>(reward))
                sum += cards->Amount();
            // The total has to be scaled before it is divided. If parts of 4, 3 and 3 cards were
            // halved and cut off one by one, 2 + 1 + 1 = 4 cards would remain in place of 5.
            // Rounding matters too, because 0.7 as a float is slightly less than seven tenths.
            EXPECT_EQ(sum, tenths);
        }
    }
}

// A won night pays 300 coins, so a surplus card is worth 3 coins. A tower needs 30 cards for its five upgrades.
TEST_F(Loadout, SurplusCardsGoToOtherTowersOrBecomeMoney) {
    Write(
        "data/night",
        R"({"$type": "IncrementalLevelPricingDefinition", "uniqueID": "n", "price": {"currency": "data/coins", "levelData": [{"level": 0, "increment": 300}]}})");
    Write("data/scale", R"({"$type": "PayScale", "wonNight": ["data/night"]})");
    Engine::Json global = Engine::Content::Read("GlobalData");
    // The pay scale has to be registered before the restart below, since it gives the surplus
    // cards their value.
    global["registeredDataSheets"].push_back({{"type", "PayScale"}, {"asset", "data/scale"}});
    Write("GlobalData", global.dump());
    std::string cards = R"({"preset": {"$type": "TowerMaterialRewardPreset", "tower": "data/gun1", "amount": 10}})";
    Write("data/pay", R"({"$type": "BundleDefinition", "uniqueID": "pay", "records": [)" + cards + ", " + cards + "]}");
    // The modifier stands around the whole bundle, so it sees both records of 10 cards for gun1
    // together. A card is worth 0.01 nights, 0.01 * 300 = 3 coins.
    Write("data/run",
          R"({"$type": "BundleDefinition", "uniqueID": "run", "records": [{"preset": {"$type": "BundleRewardPreset", "generator": "data/pay",
        "modifier": {"$type": "SurplusModifier", "nightsForACard": 0.01, "reportKey": "data/spare"}}}]})");
    Write("data/spare", R"({"$type": "AfterLevelDataKey"})");
    // Here the modifier sits directly on a single card reward and has no key to report to.
    Write("data/single",
          R"({"$type": "BundleDefinition", "uniqueID": "single", "records": [{"preset": {"$type": "TowerMaterialRewardPreset", "tower": "data/gun1",
        "amount": 10, "modifier": {"$type": "SurplusModifier", "nightsForACard": 0.01}}}]})");
    Restart();
    // Adds up what a generator gives, by tower, and puts all that isn't cards under "coins". Each
    // part must have an amount, because the cast isn't checked. Nothing is claimed, so only
    // AddMaterials changes what the towers still need.
    auto given = [](const char* generator = "data/run") {
        std::map<std::string, int> amounts;
        Reward reward = Engine::Assets::Load<Orvo::Rewards::ARewardGenerator>(generator)->GenerateReward();
        for (const Reward& part : Orvo::Rewards::RewardUtils::FlattenRewardInstanceToList(reward)) {
            auto* cards = Engine::As<TowerMaterialRewardInstance>(part.get());
            amounts[cards ? cards->Tower()->UniqueID() : "coins"] += Engine::As<Orvo::Rewards::IHasAmount>(part.get())->Amount();
        }
        return amounts;
    };
    using Amounts = std::map<std::string, int>;
    EXPECT_EQ(given(), (Amounts{{"gun1", 20}}));
    loadout->AddMaterials(Tower("gun1"), 18);
    // These three now have all the 30 cards they need, so gun3 is the only other tower that can
    // take any.
    for (const char* other : {"bow", "sling", "gun2"}) loadout->AddMaterials(Tower(other), 30);
    // The first ten cards fit into the 12 that gun1 lacks. The second ten would exceed them and go
    // to gun3 as a whole, so the result is 10 and 10 and not 12 and 8.
    EXPECT_EQ(given(), (Amounts{{"gun1", 10}, {"gun3", 10}})) << "gun1 needs 12 more cards, and gun3 lacks most";
    loadout->AddMaterials(Tower("gun3"), 30);
    // No other tower lacks cards now, so gun1 is filled up with 12 and the remaining 8 become 8 *
    // 3 = 24 coins.
    EXPECT_EQ(given(), (Amounts{{"gun1", 12}, {"coins", 24}}));
    loadout->AddMaterials(Tower("gun1"), 12);
    // All towers are full, so the 20 cards become 60 coins.
    EXPECT_EQ(given(), (Amounts{{"coins", 60}}));
    EXPECT_EQ(given("data/single"), (Amounts{{"coins", 30}}));
    Level::RunInstance run(std::make_shared<Level::StageLevelContext>());
    Level::CurrentLevel::SetRun(&run);
    Level::RunRewardContext victory(0, Level::RunResultType::Win, 1, 180);
    // The reward itself isn't needed here. Generating it for a run has to leave the value of the
    // surplus in the data of the current run, under the key data/spare.
    Engine::Assets::Load<Orvo::Rewards::ARewardGenerator>("data/run")->GenerateReward(false, &victory);
    auto* reported = run.AfterLevelData().TryGet<int>(Engine::Assets::Load<Level::AfterLevelDataKey>("data/spare"));
    ASSERT_TRUE(reported);
    EXPECT_EQ(*reported, 60) << "coins, not cards";
    Level::CurrentLevel::Clear();
}

}  // namespace
}  // namespace Entities::Loadout
