/*
 * Builds a small economy out of JSON assets and starts a game on it, so that tests can use real
 * services. The constructor points the clock and the save folder at the test, writes the assets
 * and then calls Restart, which starts the game, waits for the global data, creates the services
 * and looks up the currencies. Later starts reuse the same files, so a test can overwrite an asset
 * and call Restart to run with it.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "framework/economy/currencies/BaseCurrencyManager.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/tests/SavingTest.h"

namespace Orvo::Currencies {

// Runs a game with a wallet and five currencies: two normal ones, one with fractions, one for a single run and one that regenerates. The clock
// advances only if the test changes it.
class EconomyTest : public Saving::SavingTest {
protected:
    using DirtyFlag = Saving::DirtyFlag;

    explicit EconomyTest(std::filesystem::path saves = {}) {
        if (!saves.empty()) Engine::Paths::SetPersistentData(saves);
        Engine::Time::SetWallClock([this] { return wallClock; });
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}]})");
        Write("data/all",
              R"({"$type": "CurrencyDefinitionsTranslator", "definitions": ["data/coins", "data/gems", "data/water", "data/runXP", "data/energy"]})");
        Write("data/known", R"({"$type": "CurrencyGlobalData", "softCurrency": "data/coins", "gems": "data/gems"})");
        Write("data/coins", R"({"$type": "CurrencyDefinitionInt", "uniqueID": "coins"})");
        Write("data/gems", R"({"$type": "CurrencyDefinitionInt", "uniqueID": "gems"})");
        Write("data/water", R"({"$type": "CurrencyDefinitionDouble", "uniqueID": "water"})");
        Write("data/runXP", R"({"$type": "CurrencyDefinitionInt", "uniqueID": "runXP", "isSaved": false})");
        Write("data/energy", R"({"$type": "CurrencyDefinitionRegenInt", "uniqueID": "energy", "regenMax": 30, "regenPerDay": 240})");
        Write("data/progress", R"({"$type": "DataContainerDefinition", "uniqueFilePath": "progress"})");
        Write("data/wallets", R"({"$type": "CurrencySaveVariable", "saveID": "wallets", "dataContainerDefinition": "data/progress"})");
        Write("data/seeds", R"({"$type": "RewardSeedsVariable", "saveID": "seeds", "dataContainerDefinition": "data/progress"})");
        // These claimers handle currencies and chests. A reward of another type has no claimer
        // here, and tests of refused or partial claims rely on that.
        Write("templates/economy", R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"},
            {"$type": "GlobalRewardClaimer", "claimers": [{"$type": "GlobalWalletRewardClaimer", "claimSilently": true}, {"$type": "ChestRewardClaimer"}]},
            {"$type": "GlobalCurrencyClaimer", "regInGlobalManager": true}, {"$type": "RewardSeeds", "save": "data/seeds"}]})");
        // A virtual call in a constructor runs the version of this class, so an override in a
        // derived fixture takes effect only in later calls.
        Restart();
    }

    ~EconomyTest() override { application.reset(); }  // ends the game first, because it uses the clock of this test

    virtual void Restart() {
        application.reset();
        Engine::Assets::Forget();
        StartGame();
        // Data sheets load over several frames. The limit keeps a sheet that never loads from
        // hanging the test.
        for (int i = 0; i < 50 && !Data::GlobalData::IsRuntimeLoaded(); ++i) Frame();
        auto& economy = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/economy"));
        for (Loader::ILoadable* service : economy.GetComponents<Loader::ILoadable>()) service->Load({});
        for (auto [definition, id] :
             {std::pair(&coins, "data/coins"), {&gems, "data/gems"}, {&water, "data/water"}, {&runXP, "data/runXP"}, {&energy, "data/energy"}}) {
            *definition = Engine::Assets::Load<ABaseCurrencyDefinition>(id);
        }
    }

    static ICurrencyManager& Money() { return *Core::AGame::Service<ICurrencyManager>(); }
    static Rewards::IGlobalRewardClaimer& Claimer() { return *Core::AGame::Service<Rewards::IGlobalRewardClaimer>(); }
    static int Balance(ABaseCurrencyDefinition* currency) { return Money().GetCurrencyPocket(currency)->Value(); }

    // Unset until Restart fills them, and looked up again after each restart because the assets
    // were forgotten.
    ABaseCurrencyDefinition *coins, *gems, *water, *runXP, *energy;
    // Noon UTC. Member initializers run before the constructor body, so the clock is already set
    // when the game first asks for it.
    Engine::Time::WallTime wallClock = std::chrono::sys_days(std::chrono::May / 1 / 2024) + std::chrono::hours(12);
};

}  // namespace Orvo::Currencies
