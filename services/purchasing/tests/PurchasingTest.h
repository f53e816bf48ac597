/*
 * Builds the game in which purchases are tested: data files for a catalog, a local store and a
 * manager, plus a listener that turns orders into currency. The constructor writes the files and
 * calls Restart, which creates the store and the manager from a template and connects the listener
 * to them. Purchasing only starts in Open, so that a test can change the store or the listener
 * before orders arrive. Afterwards a test lets frames pass and reads `results`, the listener's
 * records and the wallet.
 */
#pragma once

#include "engine/Log.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/tests/EconomyTest.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/LocalStore.h"

namespace Orvo::Purchasing {

// Grants ten gems for each product whose ID starts with "gems", and five coins for others, unless the test disables it.
class GemListener : public APurchaseListener {
public:
    static constexpr int Gems = 10, Coins = 5;
    bool IsListeningToId(const std::string& id) const override { return id != "unheard"; }
    void OnPurchaseInitiated(const std::string& productID) override { initiated.push_back(productID); }
    void OnPurchaseFailed(const StoreProduct&, PurchaseFailureReason reason) override { failures.push_back(reason); }
    void OnOwnershipChanged(const StoreProduct&, bool isOwned) override { ownerships.push_back(isOwned); }
    bool CanProcessPurchase(const StoreProduct&, int) override { return canGrant; }
    // The hook runs before anything is granted, so a test can throw or disable saving at the last
    // moment. Products that aren't consumable count as granted without any currency. Three packs
    // of gems are claimed at once, as 10 * 3 = 30 gems.
    bool ProcessPurchase(const StoreProduct& product, int quantity) override {
        if (beforeGrant) beforeGrant();
        if (refused.contains(product.Definition.Id)) return false;
        bool isGems = product.Definition.Id.starts_with("gems");
        if (product.Definition.Type != ProductType::Consumable) return true;
        Rewards::IGlobalRewardClaimer::Result result;
        return Core::AGame::Service<Rewards::IGlobalRewardClaimer>()->TryClaimSilently(
            std::make_shared<Rewards::CurrencyIntRewardInstance>(currency[isGems], (isGems ? Gems : Coins) * quantity), result);
    }

    // Indexed by `isGems`: coins come first, then gems.
    std::array<Currencies::ABaseCurrencyDefinition*, 2> currency;
    std::vector<std::string> initiated;
    std::vector<PurchaseFailureReason> failures;
    std::vector<bool> ownerships;  // the arguments of all calls of OnOwnershipChanged
    std::set<std::string> refused;
    // Answers for all products before a grant is tried, whereas `refused` lets the grant of single
    // products fail.
    bool canGrant = true;
    std::function<void()> beforeGrant;
};

// A game with a wallet. Its local store sells gems, coins and two subscriptions.
class PurchasingTest : public Currencies::EconomyTest {
protected:
    explicit PurchasingTest(std::filesystem::path saves = {}) : EconomyTest(std::move(saves)) {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "CustomProductCatalog", "asset": "data/sold"}]})");
        // The space in " gems" must be trimmed, or the store's "gems" wouldn't match. "gone" isn't
        // in the store's catalog below, and "unheard" is sold there, but GemListener doesn't
        // listen to it.
        Write("data/sold", R"({"$type": "CustomProductCatalog", "products": [{"ID": " gems"}, {"ID": "coins"}, {"ID": "unheard"}, {"ID": "gone"},
            {"ID": "gems1"}, {"ID": "gems2"}, {"ID": "gems3"}, {"ID": "gems4"},
            {"ID": "hat", "type": "NonConsumable"}, {"ID": "basic", "type": "Subscription"}, {"ID": "grand", "type": "Subscription"}]})");
        Write("data/store", R"({"$type": "LocalStoreCatalog", "products": [{"ID": "gems", "price": "4.99"}, {"ID": "coins", "price": "0.99"},
            {"ID": "gems1"}, {"ID": "gems2"}, {"ID": "gems3"}, {"ID": "gems4"},
            {"ID": "unheard"}, {"ID": "hat"}, {"ID": "basic", "price": 1}, {"ID": "grand", "price": 9}]})");
        Write("data/bought", R"({"$type": "PurchasingHistorySaveVariable", "saveID": "purchases", "dataContainerDefinition": "data/progress"})");
        Write("data/rates", R"({"$type": "IAPPriceConversions", "conversionRates": {"EUR": 1, "USD": 0.5}})");
        Write("templates/purchasing", R"({"name": "Purchasing", "components": [
            {"$type": "LocalStore", "catalog": "data/store"},
            {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought",
             "priceConversions": "data/rates"}]})");
        Restart();
    }

    // Creates a new store, manager and listener, so troubles, hooks and event listeners that a
    // test has set before are gone. `results` belongs to the test and keeps its entries.
    void Restart() override {
        EconomyTest::Restart();
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/purchasing"));
        store = object.GetComponent<LocalStore>();
        manager = object.GetComponent<IAPManager>();
        listener = &object.AddComponent<GemListener>();
        listener->currency = {coins, gems};
        manager->AddPurchaseListener(*listener);
        manager->Load({});
        manager->OnPurchaseResultEvent().AddListener(
            {store, [this](const StoreProduct& product, bool isPurchased, bool isGranted, PurchaseFailureReason) {
                 results.push_back(fmt::format("{} {}{}", product.Definition.Id, isPurchased ? "bought" : "failed", isGranted ? ", granted" : ""));
             }});
    }
    void Open() {
        Core::AGame::SetIsLoaded(true);
        manager->InitializePurchasing();
        Frames();
    }
    // Eight frames take only 0.08 seconds: enough for tasks to go on, but too short for any
    // timeout.
    void Frames(int count = 8) {
        for (int i = 0; i < count; ++i) Frame(0.01);
    }
    void Buy(const std::string& id) {
        manager->InitiatePurchase(id);
        Frames();
    }
    // Counts packs, not gems: a balance of 20 means 2.
    int GemsBought() { return Balance(gems) / GemListener::Gems; }

    LocalStore* store = nullptr;
    IAPManager* manager = nullptr;
    GemListener* listener = nullptr;
    std::vector<std::string> results;
};

}  // namespace Orvo::Purchasing
