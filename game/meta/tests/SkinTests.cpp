/*
 * These tests write a small set of game data as JSON assets, start the game on it, and drive hero
 * and wall skins through unlocking, star upgrades, equipping, rewards and saving. The fixture's
 * constructor lays down the assets and then starts the game, so a test that changes an asset
 * afterwards calls Restart to have it applied. Frame lets deferred work happen, such as writing
 * saves and refreshing bonuses, and a test that restarts calls it first to keep its progress. Old
 * save formats, cloud saves and shortened configurations are covered by editing the stored data
 * and loading it again.
 */
#include "engine/json/JsonSerializer.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/skins/BuildingSkinNotificationModule.h"
#include "game/meta/skins/EquippedSkins.h"
#include "game/meta/skins/SkinRewards.h"
#include "game/meta/skins/heroes/HeroSkinsManager.h"
#include "game/meta/skins/walls/WallSkins.h"
#include "services/analytics/tests/ReceivedAnalytics.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Entities::Skins {
namespace {

using Orvo::Core::AGame;
using Orvo::Saving::DirtyFlag;

// A stand-alone stat owner with a base maximum health of 100. Whatever a test reads above 100
// comes from modifiers, so the expected totals can be worked out by hand.
struct Wanderer : Level::WithStats<Engine::Tracked, Level::Stat<Level::IMaxHealthVariableOwner, 100>> {};

// Three heroes, of which the knight is unlocked from the start, and a wall. The first three stars cost 10, 20 and 40 shards. Dust is the universal
// currency for rare skins. Each star of a hero adds 1 health if the player owns the hero. If the hero is equipped, two further bonuses add 10 and 100
// health for each star.
class SkinTest : public Orvo::Currencies::EconomyTest {
protected:
    // The assets refer to one another by path, so they can be written in any order, but Restart
    // has to come last because it loads the templates that lead to them.
    SkinTest() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "EquipmentSetDefinitionsTranslator", "asset": "data/sets"},
            {"type": "Orvo.Rewards.RarityDefinitionsTranslator", "asset": "data/rarities"}, {"type": "SkinDefinitionTranslator", "asset": "data/skins"},
            {"type": "SkinModuleDefinitionTranslator", "asset": "data/modules"}]})");
        Write("data/rare", R"({"$type": "RarityDefinition", "uniqueID": "rare"})");
        Write("data/rarities", R"({"$type": "RarityDefinitionsTranslator", "definitions": ["data/rare"]})");
        Write("data/first", R"({"$type": "EquipmentSetDefinition", "uniqueID": "first"})");
        Write("data/second", R"({"$type": "EquipmentSetDefinition", "uniqueID": "second"})");
        Write("data/sets", R"({"$type": "EquipmentSetDefinitionsTranslator", "definitions": ["data/first", "data/second"]})");
        Write("data/active", R"({"$type": "EquipmentSetsDataVariable", "saveID": "sets", "dataContainerDefinition": "data/progress"})");
        Write("data/save", R"({"$type": "SkinDataVariable", "saveID": "skins", "dataContainerDefinition": "data/progress"})");
        Write("data/stars", R"({"$type": "HeroUpgradingConfig", "shards": [10, 20, 40]})");
        Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
        // Builds the JSON of one flat health modifier. The doubled braces are escapes of fmt, and
        // the single pair takes the amount. The one entry at level 1 is also applied to later
        // stars: an increment of 1 gives 2 health at star 2.
        auto health = [](int amount) {
            return fmt::format(
                R"({{"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "type": "Flat", "levelData": [{{"level": 1, "increment": {}}}]}})",
                amount);
        };
        // The heroes differ in nothing but their ID, so a test can swap one for another. The two
        // equipped modifiers change the same stat on purpose, to show that neither replaces the
        // other.
        for (const char* hero : {"knight", "archer", "mage"}) {
            Write(std::string("data/") + hero,
                  fmt::format(R"({{"$type": "HeroDefinition", "uniqueID": "{}", "upgrading": "data/stars", "rarity": "data/rare",
                "equippedModifiers": [{}, {}], "collectionModifiers": [{}]}})",
                              hero, health(10), health(100), health(1)));
        }
        for (const char* wall : {"fence", "moat"})
            Write(std::string("data/") + wall,
                  fmt::format(R"({{"$type": "WallSkinDefinition", "uniqueID": "{}", "upgrading": "data/stars", "rarity": "data/rare"}})", wall));
        // The wall module names this building as its own, which is how a new wall can raise a
        // notification on the gate. The migration test replaces the asset with a gate that has
        // talents instead.
        Write("data/gate", R"({"$type": "BuildingDefinition", "uniqueID": "gate", "modules": [{"$type": "BuildingSkinNotificationModule"}]})");
        WriteHeroes(R"("data/knight", "data/archer", "data/mage")");
        Write(
            "data/walls",
            R"({"$type": "WallSkinModule", "uniqueID": "walls", "defaultSkin": "data/fence", "skins": ["data/fence", "data/moat"], "building": "data/gate"})");
        Write("data/modules", R"({"$type": "SkinModuleDefinitionTranslator", "definitions": ["data/heroes", "data/walls"]})");
        Write("templates/economy", R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"},
            {"$type": "GlobalRewardClaimer", "claimers": [{"$type": "GachaCurrencyRewardClaimer"}, {"$type": "SkinRewardClaimer"}]}]})");
        Write(
            "templates/sets",
            R"({"components": ["ModifierManager", {"$type": "EquipmentSetsManager", "save": "data/active", "defaultEquipmentSet": "data/first"}]})");
        Write(
            "templates/skins",
            R"({"components": [{"$type": "SkinManager", "data": "data/save", "modules": ["data/heroes", "data/walls"]}, "EquippedSkins", "GachaSkinAnalyticsModule"]})");
        Restart();
    }
    // Takes a comma-separated list of quoted asset paths and puts it into both the global skin
    // list and the hero module, so that the two agree. The list must not be empty, since a comma
    // follows it in the first asset. A later Restart is needed before a running game sees the
    // change.
    void WriteHeroes(const std::string& list) {
        Write("data/skins", fmt::format(R"({{"$type": "SkinDefinitionTranslator", "definitions": [{}, "data/fence", "data/moat"]}})", list));
        Write("data/heroes", fmt::format(R"({{"$type": "HeroSkinModule", "uniqueID": "heroes", "defaultSkin": "data/knight", "skins": [{}],
            "upgradeNotification": "data/badge", "universalCurrencies": [{{"rarity": "data/rare", "currency": "data/gems"}}]}})",
                                         list));
    }
    // Starts the game again on the same files. The equipment sets are loaded before the skins,
    // because the worn hero depends on the active set. The constructor calls this too; at that
    // point the call reaches this override, not one from a further derived class.
    void Restart() override {
        EconomyTest::Restart();
        for (const char* id : {"templates/sets", "templates/skins"}) {
            Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>(id)).GetComponent<Orvo::Loader::ILoadable>()->Load({});
        }
        // The module belongs to the game that was just started, so the pointer from before a
        // restart must not be used any more and is fetched anew.
        heroes = AGame::Service<SkinManager>()->TryGetModule<HeroSkinModule>();
        Frame();
    }
    // Tests call this again after a Restart instead of keeping a reference to the hero across it.
    static HeroDefinition& Hero(const std::string& id) { return *Engine::Assets::Load<HeroDefinition>("data/" + id); }
    static SkinDataVariable& Save() { return *Engine::Assets::Load<SkinDataVariable>("data/save"); }
    // Asks the service that the level uses instead of the hero module, so the tests also cover the
    // way from the equipped skin to the fight.
    static std::string Worn() { return AGame::Service<Level::IEquippedSkins>()->Hero()->Name(); }

    // Not owned by the fixture, and replaced in each Restart.
    HeroSkinModule* heroes = nullptr;
};

// The archer gets 15 shards. Unlocking takes 10, so 5 remain for the second star, which costs 20,
// and 15 gems fill the gap. The third star costs 40 and is paid with gems alone, since no shards
// are left. A currency that contributed nothing is absent from the report, and shards are listed
// under the ID of their hero.
TEST_F(SkinTest, ReportsSpendingToAnalytics) {
    auto& analytics = Orvo::Analytics::ListenToAnalytics();
    HeroDefinition& archer = Hero("archer");
    Money().AddCurrency({gems, 60});
    archer.AddGachaCurrency(15);
    archer.TryUnlockWithCurrency();
    archer.TryUpgradeStarLevel();
    archer.TryUpgradeStarLevel();
    Frame();
    EXPECT_THAT(
        analytics.received,
        testing::ElementsAre(
            R"(economy_spend {"sink":"skin_unlock","sink_id":"archer","sink_detail":"rare","currencies":"archer:10"})",
            R"(economy_spend {"sink":"skin_upgrade","sink_id":"archer","sink_detail":"rare","level_from":1,"level_to":2,"currencies":"archer:5,gems:15"})",
            R"(economy_spend {"sink":"skin_upgrade","sink_id":"archer","sink_detail":"rare","level_from":2,"level_to":3,"currencies":"gems:40"})"));
}

// The old manager hands its data to the hero module when it is loaded. The old save is therefore
// filled first, and the manager is created and loaded after that.
TEST_F(SkinTest, MigratesHeroesFromOldSaves) {
    Write("data/old", R"({"$type": "HeroSkinsSaveVariable", "saveID": "old", "dataContainerDefinition": "data/progress"})");
    Write("templates/oldHeroes", R"({"components": [{"$type": "HeroSkinsManager", "save": "data/old"}]})");
    auto& old = *Engine::Assets::Load<HeroSkinsSaveVariable>("data/old")->GetValue();
    // The mage has an entry with default values. It must stay locked, which shows that the flag
    // decides and not the mere presence of an entry.
    old.Heroes = {{"archer", {.IsUnlocked = true}}, {"mage", {}}};
    // The second set isn't the active one, so this checks that the choice is carried over for each
    // set and not just for the hero worn at the moment.
    old.EquippedHeroes["second"] = &Hero("archer");
    Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/oldHeroes")).GetComponent<Orvo::Loader::ILoadable>()->Load({});
    EXPECT_TRUE(Hero("archer").IsUnlocked());
    EXPECT_FALSE(Hero("mage").IsUnlocked());
    EXPECT_EQ(heroes->GetHeroForSet(*Engine::Assets::Load<Equipment::EquipmentSetDefinition>("data/second")), &Hero("archer"));
    // An emptied old save is what keeps a later start from migrating the same heroes again and
    // overwriting newer choices.
    EXPECT_TRUE(old.IsEmpty()) << "Only once";
}

// The old save holds two walls, a talent level and a castle. The moat still belongs to the wall
// module and is kept, the ditch doesn't and is refunded, the talent level moves to the gate, and
// the castle is paid back by its level.
TEST_F(SkinTest, MigratesOrRefundsWallsFromOldSaves) {
    std::string global = Engine::ReadFile(folder / "content/GlobalData.json").value();
    // Adds one more data sheet in front of the first registered one. The search can't match the
    // start of the file, because the outer object begins with "$type" and not with "type".
    Write("GlobalData", global.insert(global.find(R"({"type")"), R"({"type": "BuildingTalentDefinitionTranslator", "asset": "data/talents"}, )"));
    Write(
        "data/haste",
        R"({"$type": "ModifierTalentDefinition", "uniqueID": "haste", "modifier": {"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>"}})");
    Write("data/talents", R"({"$type": "BuildingTalentDefinitionTranslator", "definitions": ["data/haste"]})");
    // Three upgrade costs are enough steps to get from level 1 to the level 4 that the old save
    // contains.
    Write("data/gate", R"({"$type": "BuildingDefinition", "uniqueID": "gate", "modules": [{"$type": "TalentModule", "upgradeCost": [{}, {}, {}]}]})");
    Write("data/castle", R"({"$type": "BuildingDefinition", "uniqueID": "castle"})");
    Write("data/buildings", R"({"$type": "MapBuildingVariable", "saveID": "buildings", "dataContainerDefinition": "data/progress"})");
    Write("data/ditch", R"({"$type": "WallSkinDefinition", "uniqueID": "ditch", "upgrading": "data/stars", "rarity": "data/rare"})");
    // The ditch must stay a known skin so that the save and the refund table can refer to it.
    // Leaving it out of the module's own list below is what turns it into a refund.
    Write("data/skins", R"({"$type": "SkinDefinitionTranslator", "definitions": ["data/knight", "data/fence", "data/moat", "data/ditch"]})");
    // The castle is at level 3, so the third coin value, 250, applies. The gem list has just two
    // values and therefore adds nothing at that level. Together with 40 coins for the ditch, the
    // refund is one amount of 290 coins.
    Write(
        "data/walls",
        R"({"$type": "WallSkinModule", "uniqueID": "walls", "defaultSkin": "data/fence", "skins": ["data/fence", "data/moat"], "building": "data/gate",
        "refunds": {"skins": [{"skin": "data/ditch", "refund": {"currency": "data/coins", "amount": 40}}], "castle": "data/castle", "buildings": "data/buildings",
            "castleLevels": [{"currency": "data/coins", "valuesPerLevel": [0, 100, 250]}, {"currency": "data/gems", "valuesPerLevel": [5, 5]}]}})");
    Restart();
    // Both lambdas load the asset at each call, because the loop below restarts the game and a
    // stored pointer would belong to the previous start.
    auto buildings = [] { return Engine::Assets::Load<Buildings::MapBuildingVariable>("data/buildings")->GetValue(); };
    auto castle = [] { return Engine::Assets::Load<Buildings::BuildingDefinition>("data/castle"); };
    buildings()->GetOrCreateData(*castle())->GetOrCreateDataModule<Buildings::BuildingUpgradeData>().SetLevel(3);
    // Fills the current save object from text in the old layout, including the old type names, so
    // the next start has to recognise them.
    Orvo::Saving::SaveSerializer::Global().Populate(
        R"({"moduleData": {"walls": {"$type": "MechSkinModuleSaveData", "unlockedSkins": ["moat", "ditch"]},
        "SkinWithTalents": {"$type": "Entities.BuildingSkins.Modules.WallModule.Data.WallSkinSaveData, Entities", "talentLevels": {"haste": 4}}}})",
        *Save().GetValue());
    // The value was filled directly, so it is marked as changed by hand. The following Frame then
    // writes it, and the Restart in the loop reads it back.
    Save().GetValue()->SetDirty(DirtyFlag::OnEndOfFrame);
    Frame();

    // Collects the refunded amounts in place of the real news feed. It expects the reward to be
    // the first component of an entry. The object lives outside the loop, so a second refund at
    // the second start would show up as a further number.
    struct : Orvo::News::INewsFeed, Engine::Tracked {
        void AddPersistentNewsEntry(Orvo::News::NewsEntry entry) override {
            auto* refund = Engine::As<Orvo::News::RewardInstanceNewsComponent>(entry.Components.at(0).get());
            for (const auto& amount : Orvo::Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(refund->Reward()))
                refunds.push_back(amount.Value());
        }
        std::vector<int> refunds;
    } letters;
    // The first start migrates, and the second must find nothing left to migrate.
    for (int start = 0; start < 2; ++start) {
        Restart();
        // The feed is registered after the game has already started and run a frame. The refund
        // thus has to wait until there is a feed to receive it.
        AGame::RegisterService<Orvo::News::INewsFeed>(&letters);
        auto* gate = Engine::Assets::Load<Buildings::BuildingDefinition>("data/gate");
        // The gate gets empty data at both starts. Level 4 can then come from nowhere but the skin
        // save, and level 1 at the second start proves that the saved level was used up by the
        // first.
        auto talents = std::make_shared<Buildings::MainBuildingData>();
        gate->Initialize(talents);
        Frame();
        EXPECT_TRUE(Engine::Assets::Load<WallSkinDefinition>("data/moat")->IsUnlocked());
        // The castle's data is removed along with its refund. If it stayed, the next start would
        // pay the 250 coins again.
        EXPECT_EQ(buildings()->TryGetData(*castle()), nullptr);
        int level = gate->TryGetBuildingModule<Buildings::TalentModule>()->GetTalentLevel(
            *Engine::Assets::Load<Buildings::ASkinTalentDefinition>("data/haste"));
        EXPECT_EQ(level, start == 0 ? 4 : 1) << "Only once";
        // The feed is a local object that is destroyed before the fixture, so the game must not
        // keep a pointer to it.
        AGame::UnregisterService<Orvo::News::INewsFeed>();
        Frame();
    }
    EXPECT_EQ(letters.refunds, std::vector{290}) << "40 for the ditch and 250 for the castle, once";
}

// Follows one hero from locked to its last star and checks, at each step, which currency pays and
// how much more the hero can take.
TEST_F(SkinTest, StarUpgradesUseShardsAndThenTheUniversalCurrency) {
    HeroDefinition& archer = Hero("archer");
    std::string events;
    auto& bus = AGame::GlobalEventAggregator();
    // This listener is registered ahead of the recording one and throws at each upgrade. The
    // upgrade must still succeed, and the later listener must still be called.
    bus.Register<EventGachaSkinUpgraded>([](const EventGachaSkinUpgraded&) { throw std::runtime_error("Not now"); });
    bus.Register<EventGachaSkinUnlocked>(
        [&](const EventGachaSkinUnlocked& event) { events += fmt::format("{} for {}, ", event.Skin->UniqueID(), event.GachaCurrencySpent); });
    bus.Register<EventGachaSkinUpgraded>([&](const EventGachaSkinUpgraded& event) {
        events +=
            fmt::format("{} to {} for {} and {}, ", event.FromStarLevel, event.ToStarLevel, event.GachaCurrencySpent, event.UniversalCurrencySpent);
    });
    Money().AddCurrency({gems, 35});
    archer.AddGachaCurrency(9);
    // The hero has 9 of the 10 shards needed. The 35 gems would cover the missing one if gems
    // counted here.
    EXPECT_FALSE(archer.TryUnlockWithCurrency()) << "The universal currency can't unlock a hero";
    // A locked hero has no upper limit for shards. Once it is unlocked, the capacity is the cost
    // of the remaining stars minus the shards in hand: 20 + 40 - 5 = 55.
    EXPECT_EQ(archer.GetRemainingCurrencyCapacity(), INT_MAX);
    archer.AddGachaCurrency(6);
    EXPECT_TRUE(archer.TryUnlockWithCurrency());
    EXPECT_EQ(archer.GetRemainingUpgradeCost(), 60);
    EXPECT_EQ(archer.GetRemainingCurrencyCapacity(), 55);
    // A listener of the payment tries to buy the same star again.
    Money().GetCurrencyPocket(gems)->SignalOnCurrencyChange.AddListener(
        [&](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { archer.TryUpgradeStarLevel(); });
    // Shards go first: 5 shards and 15 gems make 20, which leaves 20 gems. If the listener's
    // nested call could buy the same star, those 20 gems would be gone as well.
    EXPECT_TRUE(archer.TryUpgradeStarLevel());
    EXPECT_EQ(Balance(gems), 20);
    EXPECT_FALSE(archer.TryUpgradeStarLevel()) << "20 are less than 40";
    // Adding the largest integer twice must not wrap around to a negative count. The 40 for the
    // last star then come from shards alone, as the final event shows.
    archer.AddGachaCurrency(INT_MAX);
    archer.AddGachaCurrency(INT_MAX);
    EXPECT_TRUE(archer.TryUpgradeStarLevel());
    EXPECT_FALSE(archer.TryUpgradeStarLevel());
    // At the last star there is no next cost, which is reported as -1 and not as 0, so that it
    // can't be mistaken for a free upgrade.
    EXPECT_EQ(archer.GetNextUpgradeCost(), -1);
    EXPECT_TRUE(archer.IsSaturated());
    EXPECT_EQ(events, "archer for 10, 1 to 2 for 5 and 15, 2 to 3 for 40 and 0, ");
}

// If the game stops between paying and raising the star, the player must lose neither. The test
// captures the file at the moment of payment and later starts the game from it.
TEST_F(SkinTest, SavesThePaymentAndTheStarTogether) {
    Money().AddCurrency({gems, 20});
    Hero("archer").AddGachaCurrency(10);
    Hero("archer").TryUnlockWithCurrency();
    // Writes the unlocked hero and the 20 gems, so that the file captured below has a complete
    // state to fall back on.
    Frame();
    auto file = Orvo::Saving::AJsonDocDataStorage::GetFilePath("progress");
    std::string atPayment;
    // Runs in the middle of the upgrade, when the gems have changed. The file read here must still
    // hold the state from before the purchase: star 1 and 20 gems.
    Money().GetCurrencyPocket(gems)->SignalOnCurrencyChange.AddListener(
        [&](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { atPayment = Engine::ReadFile(file).value(); });
    ASSERT_TRUE(Hero("archer").TryUpgradeStarLevel());
    Frame();
    Restart();
    EXPECT_EQ(Hero("archer").StarLevel(), 2);
    EXPECT_EQ(Balance(gems), 0);
    // Ends the running game before its file is replaced, so that it can't write its newer state
    // over the captured one.
    application.reset();
    Engine::WriteFile(file, atPayment);
    Restart();
    EXPECT_EQ(Hero("archer").StarLevel(), 1);
    EXPECT_EQ(Balance(gems), 20);
}

// The choice of hero is stored per equipment set. A set without a choice uses the default hero,
// and so does one whose hero has left the game, but the stored choice survives.
TEST_F(SkinTest, EachEquipmentSetHasItsOwnHero) {
    EXPECT_EQ(Worn(), "knight") << "the default hero";
    int changes = 0;
    AGame::Service<Level::IEquippedSkins>()->HeroChangedSignal.AddListener([&] { ++changes; });
    heroes->SetEquippedSkin(&Hero("mage"));
    EXPECT_EQ(Worn(), "knight") << "The hero is locked";
    heroes->UnlockGachaSkin(Hero("archer"));
    // A hero that was just unlocked asks to be looked at. Equipping it counts as having seen it,
    // so it is no longer new afterwards.
    EXPECT_TRUE(heroes->ShouldDisplayEquipNotification(&Hero("archer")));
    Hero("archer").Equip();
    EXPECT_FALSE(Hero("archer").IsNew());
    EXPECT_TRUE(Hero("archer").IsEquipped());
    auto* sets = AGame::Service<Equipment::EquipmentSetsManager>();
    sets->SetActiveEquipmentSet(Engine::Assets::Load<Equipment::EquipmentSetDefinition>("data/second"));
    EXPECT_EQ(Worn(), "knight");
    // Equipping the archer is the first change and switching to the second set, which falls back
    // to the knight, is the second. The refused attempt with the mage adds none.
    EXPECT_EQ(changes, 2);
    // Returns to the set that wears the archer and saves it before the archer is taken out of the
    // data.
    sets->SetActiveEquipmentSet(Engine::Assets::Load<Equipment::EquipmentSetDefinition>("data/first"));
    Frame();

    WriteHeroes(R"("data/knight", "data/mage")");
    Restart();
    EXPECT_EQ(Worn(), "knight") << "The archer was removed from the game";
    // Unlocking the mage changes the save, so the file is written while the archer is unknown. The
    // archer's entry must survive that, or the last Restart couldn't bring it back.
    heroes->UnlockGachaSkin(Hero("mage"));
    Frame();
    WriteHeroes(R"("data/knight", "data/archer", "data/mage")");
    Restart();
    EXPECT_EQ(Worn(), "archer") << "The archer was added to the game again";
    EXPECT_TRUE(Hero("mage").IsUnlocked());
}

// The wall module and the gate's notification module are connected through the building named in
// the wall module. Unlocking the moat switches the notification on and equipping it switches it
// off, with one signal for each change.
TEST_F(SkinTest, TheGateShowsANotificationForNewWalls) {
    auto& gate = *Engine::Assets::Load<Buildings::BuildingDefinition>("data/gate");
    gate.Initialize(std::make_shared<Buildings::MainBuildingData>());
    auto& news = *gate.TryGetBuildingModule<Buildings::BuildingSkinNotificationModule>();
    int changes = 0;
    news.NotificationStateChanged.AddListener([&] { ++changes; });
    EXPECT_FALSE(news.IsNotificationEnabled());
    auto& moat = *Engine::Assets::Load<WallSkinDefinition>("data/moat");
    AGame::Service<SkinManager>()->TryGetModule<WallSkinModule>()->UnlockGachaSkin(moat);
    EXPECT_TRUE(news.IsNotificationEnabled());
    moat.Equip();
    EXPECT_FALSE(news.IsNotificationEnabled());
    EXPECT_EQ(changes, 2);
    gate.Terminate();
}

// The knight starts at one star and is worn: 100 + 1 + 10 + 100 = 211. An owned archer at two
// stars adds 2, which makes 213. Wearing the archer instead takes away the knight's 110 and adds 2
// * 110, so the result is 323.
TEST_F(SkinTest, HeroBonusesIncreaseThePlayersHealth) {
    Wanderer player;
    AGame::Service<Orvo::Modifiers::ModifierManager>()->AddReceiver(player);
    EXPECT_EQ(player.MaxHealth(), 211) << "Two bonuses of one hero for the same stat both count";
    // 10 shards unlock the archer and the other 20 pay for the second star.
    Hero("archer").AddGachaCurrency(30);
    Hero("archer").TryUnlockWithCurrency();
    Hero("archer").TryUpgradeStarLevel();
    Frame();
    EXPECT_EQ(player.MaxHealth(), 213);
    Hero("archer").Equip();
    Frame();
    EXPECT_EQ(player.MaxHealth(), 323);
    AGame::Service<Orvo::Modifiers::ModifierManager>()->RemoveReceiver(player);
}

// Loading a save from outside while the game runs must refresh everything derived from it: the
// worn hero, the shards, the health bonuses and the upgrade badge.
TEST_F(SkinTest, ACloudSaveReplacesTheEquippedHero) {
    Wanderer player;
    AGame::Service<Orvo::Modifiers::ModifierManager>()->AddReceiver(player);
    std::string atFirst = Save().TrySerializeData().value();
    Hero("archer").AddGachaCurrency(50);
    Hero("archer").TryUnlockWithCurrency();
    Hero("archer").Equip();
    Frame();
    // 50 shards minus 10 for unlocking leave 40, enough for the next star at 20, so the badge is
    // lit.
    EXPECT_TRUE(Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationEnabled());
    std::string later = Save().TrySerializeData().value();

    Save().TryLoadDataFromExternalString(atFirst, DirtyFlag::OnEndOfFrame);
    Frame();
    EXPECT_EQ(Worn(), "knight");
    EXPECT_FALSE(Hero("archer").IsUnlocked());
    EXPECT_EQ(Hero("archer").GachaCurrency(), 0);
    EXPECT_EQ(player.MaxHealth(), 211);
    EXPECT_FALSE(Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationEnabled());

    // Here the worn hero is checked without a Frame in between, so the loaded data must take
    // effect at once.
    Save().TryLoadDataFromExternalString(later, DirtyFlag::OnEndOfFrame);
    EXPECT_EQ(Worn(), "archer");
    // This upgrade has to change the data that was just loaded. If it went into the replaced save
    // instead, the star would be missing after the restart.
    EXPECT_TRUE(Hero("archer").TryUpgradeStarLevel());
    Frame();
    Restart();
    EXPECT_EQ(Hero("archer").StarLevel(), 2) << "The new save is the one that is written";
}

// 70 shards pay for exactly three stars. When the configuration knows just two, the hero counts as
// having two, but the save must go on holding three.
TEST_F(SkinTest, KeepsStarsOfANewerVersion) {
    Hero("archer").AddGachaCurrency(70);
    Hero("archer").TryUnlockWithCurrency();
    while (Hero("archer").TryUpgradeStarLevel()) {
    }
    Frame();
    Write("data/stars", R"({"$type": "HeroUpgradingConfig", "shards": [10, 20]})");
    Restart();
    EXPECT_EQ(Hero("archer").StarLevel(), 2);
    // Equipping changes the save and forces it to be written under the shorter configuration. Were
    // the reduced star level stored here, the third star would be lost for good.
    Hero("archer").Equip();
    Frame();
    Write("data/stars", R"({"$type": "HeroUpgradingConfig", "shards": [10, 20, 40]})");
    Restart();
    EXPECT_EQ(Hero("archer").StarLevel(), 3);
}

TEST_F(SkinTest, ConvertsSurplusShardsToTheUniversalCurrency) {
    HeroDefinition& archer = Hero("archer");
    // Generates a reward without claiming it and lists its parts, so the split can be checked
    // while the hero stays as it is.
    auto given = [&](int amount) {
        std::vector<Orvo::Rewards::AnalyticsRewardData> parts;
        GachaCurrencyRewardPreset::GenerateReward(archer, amount)->PopulateAnalyticsRewardData(parts);
        std::string text;
        for (const auto& part : parts) text += fmt::format("{} {} ", part.Amount, part.AnalyticsId);
        return text;
    };
    EXPECT_EQ(given(500), "500 archer ") << "A locked hero accepts any number of shards";
    archer.AddGachaCurrency(10);
    archer.TryUnlockWithCurrency();
    // After unlocking, the two remaining stars cost 60. With 55 shards in hand there is room for
    // 5, so a reward of 8 becomes 5 shards and 3 gems.
    archer.AddGachaCurrency(55);
    EXPECT_EQ(given(8), "5 archer 3 gems ");
    // Both rewards are generated while there is room for 5, so neither is split yet. Claiming the
    // first brings the hero to 59, and the second has room for 1 and turns its other 3 into gems.
    // The split therefore has to be made again at the time of claiming.
    std::vector<Reward> pass{GachaCurrencyRewardPreset::GenerateReward(archer, 4), GachaCurrencyRewardPreset::GenerateReward(archer, 4)};
    EXPECT_TRUE(Claimer().TryClaim(std::make_shared<Orvo::Rewards::MultiRewardInstance>(pass)));
    EXPECT_EQ(archer.GachaCurrency(), 60);
    EXPECT_EQ(Balance(gems), 3) << "Each reward fits, but not both";
    EXPECT_EQ(given(8), "8 gems ");
    Write("data/unknown", R"({"$type": "HeroDefinition", "uniqueID": "unknown", "upgrading": "data/stars", "rarity": "data/rare"})");
    // The rewards are built directly for a hero that no module contains. They must be refused as a
    // whole, both in the check beforehand and in the claim itself.
    for (Reward reward : {Reward(std::make_shared<GachaCurrencyRewardInstance>(&Hero("unknown"), 5)),
                          Reward(std::make_shared<SkinRewardInstance>(&Hero("unknown")))}) {
        EXPECT_FALSE(Claimer().CanBeFullyClaimed(reward)) << "The hero is in no module";
        EXPECT_FALSE(Claimer().TryClaim(reward));
    }
    EXPECT_TRUE(Claimer().TryClaim(std::make_shared<SkinRewardInstance>(&Hero("mage"))));
    EXPECT_EQ(Hero("mage").StarLevel(), 1);
    EXPECT_TRUE(Hero("mage").IsNew()) << "Nothing leads the player to the new hero";
}

// A random reward is split among at most two heroes, and the parts must add up to the full amount
// with nothing lost to rounding.
TEST_F(SkinTest, RandomRewardsDistributeAllShards) {
    // The shorter type and member names must be readable as well. Without a module there are no
    // heroes to choose from, so the result is null instead of an empty reward.
    auto preset = Engine::JsonSerializer().Read<std::shared_ptr<Orvo::Rewards::ARewardPreset>>(
        R"({"$type": "GachaCurRandRewPres", "Amt": 100, "maxItems": 2})");
    EXPECT_EQ(preset->TryGenerateReward(false, nullptr), nullptr) << "the preset has no module";
    Write(
        "data/luck",
        R"({"$type": "BundleDefinition", "uniqueID": "luck", "records": [{"preset": {"$type": "GachaCurrencyRandomRewardPreset", "module": "data/heroes", "amount": 100, "maxSkins": 2}}]})");
    auto* luck = Engine::Assets::Load<Orvo::Rewards::ARewardGenerator>("data/luck");
    // The choice is random, so it is repeated 50 times to meet different splits. The sum runs over
    // the parts of a reward whatever their currency.
    for (int i = 0; i < 50; ++i) {
        std::vector<Orvo::Rewards::AnalyticsRewardData> parts;
        luck->GenerateReward(false)->PopulateAnalyticsRewardData(parts);
        EXPECT_TRUE(parts.size() == 1 || parts.size() == 2);
        EXPECT_EQ(std::accumulate(parts.begin(), parts.end(), 0, [](int sum, const auto& part) { return sum + part.Amount; }), 100);
    }
}

}  // namespace
}  // namespace Entities::Skins
