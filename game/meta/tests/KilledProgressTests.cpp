/*
 * Plays rounds of giving, spending and claiming, is killed at some moment, starts again from what
 * was saved and checks that the books still balance. The lambda of the test calls Restart, which
 * loads the managers and registers two listeners, and then the endless PlayUntilKilled. Check adds
 * what is left to what the reached levels must have cost and compares the sums with persistent
 * counters. Give, Spend and the listeners raise these counters without a frame between the action
 * and its count. Code that adds another gain or payment therefore has to extend Check too.
 */
#include <unistd.h>

#include "engine/Log.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/saving/tests/KilledGame.h"
#include "game/meta/buildings/CurrencyGeneratorModule.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/GemGenerator.h"
#include "game/meta/equipment/GemMergeManager.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace Entities {
namespace {

using namespace Buildings;
using Orvo::Core::AGame;

// The player upgrades a tower and a building, merges gems and claims from a mine. However the game ends, nothing may be lost or doubled. The clock
// doesn't advance, so that all gains come from the player's actions.
class KilledProgress : public Orvo::Currencies::EconomyTest {
protected:
    // Uses the memory disk if there is one, because on a busy disk this test takes minutes.
    KilledProgress() : EconomyTest(std::filesystem::exists("/dev/shm") ? fmt::format("/dev/shm/killed-progress-{}", getpid()) : "") {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "TowerDefinitionsTranslator", "asset": "data/towers"},
            {"type": "TowerCategoryDefinitionTranslator", "asset": "data/categories"}, {"type": "EquipmentSetDefinitionsTranslator", "asset": "data/sets"},
            {"type": "EquipmentItemTypeDefinitionsTranslator", "asset": "data/items"}, {"type": "GemDefinitionsTranslator", "asset": "data/bonuses"},
            {"type": "Orvo.Rewards.RarityDefinitionsTranslator", "asset": "data/rarities"}]})");
        // The counters lie in data/progress, like the saves of loadout, gems and buildings below.
        // A counter that was saved apart from the thing it counts could differ from it after a
        // kill, and Check would report a loss.
        for (std::string name : {"given", "skips", "gemsForSkips", "made", "claimed"}) {
            Write("data/" + name,
                  fmt::format(R"({{"$type": "PersistentIntVariable", "saveID": "{}", "dataContainerDefinition": "data/progress", "autoSave": true}})",
                              name));
        }
        Write("data/guns", R"({"$type": "TowerCategoryDefinition", "uniqueID": "guns", "maxEquipSlotCount": 2})");
        Write("data/categories", R"({"$type": "TowerCategoryDefinitionTranslator", "definitions": ["data/guns"]})");
        // Leaving level n costs 10 * n coins and 2 * n cards: 10 and 2 for the first upgrade, 20
        // and 4 for the second. Check relies on these numbers.
        Write("data/price", R"({"$type": "TowerUpgradePricingDefinition", "uniqueID": "p", "materialLevelData": [{"level": 1, "increment": 2}],
            "currencies": [{"currency": "data/coins", "levelData": [{"level": 1, "increment": 10}]}]})");
        Write(
            "data/gun",
            R"({"$type": "HealTowerDefinition", "uniqueID": "gun", "category": "data/guns", "maxLoadoutLevel": 10000, "upgradePricing": "data/price"})");
        Write(
            "data/towers",
            R"({"$type": "TowerDefinitionsTranslator", "definitions": ["data/gun"], "unlockingConfig": [{"profileLevel": 1, "towers": ["data/gun"]}]})");
        Write("data/first", R"({"$type": "EquipmentSetDefinition", "uniqueID": "first"})");
        Write("data/sets", R"({"$type": "EquipmentSetDefinitionsTranslator", "definitions": ["data/first"]})");
        Write("data/coat", R"({"$type": "EquipmentItemTypeDefinition", "uniqueID": "coat", "blueprintUpgradeCurrency": "data/gems",
            "modifiers": [{"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "levelData": [{"level": 1}]}]})");
        Write("data/items", R"({"$type": "EquipmentItemTypeDefinitionsTranslator", "definitions": ["data/coat"]})");
        Write(
            "data/red",
            R"({"$type": "GemBonusDefinition", "uniqueID": "red", "rarityModifierTemplates": [{"$type": "FloatLevelableModifierTemplate<MaxHealthModifier>", "levelData": [{"level": 1}]}]})");
        Write("data/bonuses", R"({"$type": "GemDefinitionsTranslator", "definitions": ["data/red"]})");
        Write("data/common", R"({"$type": "RarityDefinition", "uniqueID": "common"})");
        Write("data/rare", R"({"$type": "RarityDefinition", "uniqueID": "rare", "sortIndex": 1})");
        Write("data/rarities", R"({"$type": "RarityDefinitionsTranslator", "definitions": ["data/common", "data/rare"]})");
        // The n-th upgrade costs 20 * n coins. As the clock stands still, its five minutes don't
        // pass, and only a skip paid with gems finishes it. The increment of 0 from level 2 on
        // keeps a portion at 3 gems whatever the level is, so that Check can simply multiply the
        // claimed portions by 3.
        Write("data/mill", R"({"$type": "BuildingDefinition", "uniqueID": "mill", "modules": [{"$type": "ConstructionModule", "autoConstr": true},
            {"$type": "UpgradingModule", "upgradeConfig": {"$type": "IncrementalUpgradingConfig", "maxLevel": 10000,
                "costs": [{"currency": "data/coins", "levelData": [{"level": 1, "increment": 20}]}], "upgradeTime": {"levelData": [{"level": 1, "increment": "00:05:00"}]}}},
            {"$type": "CurrencyGeneratorModule", "currencyAmount": {"currency": "data/gems", "levelData": [{"level": 1, "increment": 3}, {"level": 2, "increment": 0}]},
                "upgrades": [{"generationTime": "01:00:00", "storageLimit": 4}]}]})");
        Write("data/activeSet", R"({"$type": "EquipmentSetsDataVariable", "saveID": "sets", "dataContainerDefinition": "data/progress"})");
        Write("data/loadout", R"({"$type": "LoadoutSaveDataVariable", "saveID": "loadout", "dataContainerDefinition": "data/progress"})");
        Write("data/equipment", R"({"$type": "SocketedEquipmentSaveVariable", "saveID": "equipment", "dataContainerDefinition": "data/progress"})");
        Write("data/buildings", R"({"$type": "MapBuildingVariable", "saveID": "buildings", "dataContainerDefinition": "data/progress"})");
        // Spend offers three gems, and the third chance is 1, so the merge doesn't depend on luck.
        // Check counts on three common gems turning into one rare gem.
        Write("templates/meta", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, "ModifierManager",
            {"$type": "EquipmentSetsManager", "save": "data/activeSet", "defaultEquipmentSet": "data/first"}, {"$type": "LoadoutManager", "save": "data/loadout"},
            {"$type": "SocketedEquipmentManager", "save": "data/equipment", "gemSocketCount": 2},
            {"$type": "GemMergeManager", "successChances": [0, 0, 1], "otherItemChance": 0},
            {"$type": "MapBuildingManager", "data": "data/buildings", "buildings": ["data/mill"]}]})");
    }
    ~KilledProgress() override {
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        // The log level isn't part of the fixture, so it is set back for the tests that follow in
        // the same process.
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }
    void Restart() override {
        EconomyTest::Restart();
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/meta"));
        // Loading comes before the listeners below are registered, so an event raised while
        // loading would not be counted.
        for (auto* service : services.GetComponents<Orvo::Loader::ILoadable>()) service->Load({});
        // The price of a skip isn't known in advance, so the event's cost is added up. If a skip
        // takes 7 gems, the balance falls by 7 and gemsForSkips grows by 7, and the sum in Check
        // stays the same.
        AGame::GlobalEventAggregator().Register<UpgradeFinishNowEvent>([](const UpgradeFinishNowEvent& event) {
            ++Count("skips");
            Count("gemsForSkips").SetValue(Count("gemsForSkips").GetValue() + static_cast<int>(event.Cost.Value()));
        });
        // One claim can empty several slots, so the slots are added up and not the claims.
        AGame::GlobalEventAggregator().Register<CurrencyGeneratorClaimedEvent>(
            [](const CurrencyGeneratorClaimedEvent& event) { Count("claimed").SetValue(Count("claimed").GetValue() + event.SlotsClaimed); });
    }

    static Orvo::Saving::PersistentIntVariable& Count(const std::string& name) {
        return *Engine::Assets::Load<Orvo::Saving::PersistentIntVariable>("data/" + name);
    }
    static Level::ATowerDefinition& Gun() { return *Engine::Assets::Load<Level::ATowerDefinition>("data/gun"); }
    static Equipment::SocketedEquipmentManager& Warden() { return *AGame::Service<Equipment::SocketedEquipmentManager>(); }
    template <class T>
    static T& Mill() {
        // T must be one of the modules that data/mill lists, because the result is dereferenced
        // without a check.
        return *Engine::Assets::Load<BuildingDefinition>("data/mill")->TryGetBuildingModule<T>();
    }

    // Returns how often something was granted, or -1 if anything was lost or doubled.
    int Check() {
        int given = Count("given").GetValue(), gun = Gun().CurrentLoadoutLevel();
        // The coins for an upgrade are spent when it starts, so a running upgrade counts as paid
        // although the level hasn't risen yet.
        int mill = Mill<UpgradingModule>().CurrentLevel(), paid = mill - 1 + Mill<UpgradingModule>().IsUpgradeInProgress();
        int worth = 0;
        // A rare gem counts as the three common ones it was merged from, so a merge leaves the
        // worth unchanged.
        for (const auto& gem : Warden().AllGems()) worth += gem->Rarity()->UniqueID() == "rare" ? 3 : 1;
        // Each row holds a name, the actual sum and the expected one. The costs are sums of the
        // rising prices: at gun level 4 the upgrades took 10 + 20 + 30 = 60 coins, which is 5 * 4
        // * 3, and 2 + 4 + 6 = 12 cards, which is 4 * 3. Two paid mill upgrades took 20 + 40 = 60
        // coins, which is 10 * 2 * 3. The portions start from 1, a portion that "made" doesn't
        // count. The last row only fails if there were more skips than levels gained.
        for (auto [what, has, should] :
             {std::tuple("coins", Balance(coins) + 5 * gun * (gun - 1) + 10 * paid * (paid + 1), 1000 * given),
              {"cards", Gun().MaterialCount() + gun * (gun - 1), 100 * given},
              {"gems", worth, 3 * given},
              {"money", Balance(gems) + Count("gemsForSkips").GetValue(), 1000 * given + 3 * Count("claimed").GetValue()},
              {"portions", Mill<CurrencyGeneratorModule>().GeneratedStorageCount() + Count("claimed").GetValue(), 1 + Count("made").GetValue()},
              {"levels paid with gems", std::min(mill - 1, Count("skips").GetValue()), Count("skips").GetValue()}}) {
            if (has == should) continue;
            fmt::print(stderr, "There are {} {} in place of {}\n", has, what, should);
            return -1;
        }
        return given;
    }
    void Give() {
        Money().AddCurrency({coins, 1000});
        Money().AddCurrency({gems, 1000});
        AGame::Service<Loadout::LoadoutManager>()->AddMaterials(Gun(), 100);
        auto* common = Engine::Assets::Load<Orvo::Rewards::RarityDefinition>("data/common");
        // With common as the highest rarity, each gem is worth 1, so one call of Give adds 3 to
        // the expected worth.
        for (int i = 0; i < 3; ++i) Warden().AddGem(Equipment::GemGenerator{.MaxRarity = common}.TryGenerate());
        ++Count("given");
    }
    void Spend() {
        // The result can be ignored: Check derives the cost from the level, so a refused upgrade
        // has to leave coins and cards alone.
        AGame::Service<Loadout::LoadoutManager>()->UpgradeTower(Gun());
        std::vector<Equipment::GemInstance*> commons;
        for (auto* gem : Warden().GetAllUnequippedGems()) {
            // A kill between Give and Spend can leave more than three common gems. The surplus
            // stays in the inventory and still counts 1 each.
            if (gem->Rarity()->UniqueID() == "common" && commons.size() < 3) commons.push_back(gem);
        }
        AGame::Service<Equipment::GemMergeManager>()->TryMergeGems(commons);
        Mill<UpgradingModule>().TryStartUpgrade(true);
        // Only a successful call counts, because a full storage can't take another portion.
        if (Mill<CurrencyGeneratorModule>().TryGenerateNow()) ++Count("made");
    }
    // The loop has no exit, so the game ends only from outside. The frames separate giving,
    // spending and claiming, so that a kill can also fall between two of these steps.
    [[noreturn]] void PlayUntilKilled(const Orvo::Saving::KilledGame::Report& report) {
        for (;;) {
            // In the first round this checks what the restart has loaded, before anything new is
            // given.
            report(Check());
            Give();
            Frame(0.02);
            Spend();
            Frame(0.02);
            // Here the mill's upgrade may be running, which tests the state between payment and
            // the new level.
            report(Check());
            Mill<UpgradingModule>().TrySkipUpgrade();
            // Without a kill, the first portion and one more per round make three in the second
            // round, which are then claimed together. Waiting for three also leaves unclaimed
            // portions in the save over several rounds.
            if (Mill<CurrencyGeneratorModule>().GeneratedStorageCount() > 2) Mill<CurrencyGeneratorModule>().ClaimAllRewards();
            Frame(0.02);
        }
    }
};

TEST_F(KilledProgress, StaysExactIfTheGameIsKilledAtAnyMoment) {
    // Each game continues with the progress of the one before, so the counters and the levels keep
    // growing over all the restarts. Nothing placed after PlayUntilKilled would run.
    Orvo::Saving::KilledGame::PlayAndKill(50, [this](const auto& report) {
        Restart();
        PlayUntilKilled(report);
    });
}

}  // namespace
}  // namespace Entities
