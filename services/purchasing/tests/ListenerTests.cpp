/*
 * Tests the parts around a purchase: the listener that grants rewards, the tracker of purchases
 * started on this device, tiered subscriptions, price conversion, management links and account
 * tokens. Most tests write JSON assets, instantiate a template and then drive the fixture's store
 * through Buy, SetTrouble and Restart. Restart stands for a new session, so components and
 * listeners have to be set up again after it, while saved data remains. The last two tests call
 * static functions and need no fixture.
 */
#include "framework/core/platform/PlatformNames.h"
#include "services/purchasing/LocallyInitiatedPurchases.h"
#include "services/purchasing/PurchaseListener.h"
#include "services/purchasing/StoreAccountTokens.h"
#include "services/purchasing/Subscriptions.h"
#include "services/purchasing/tests/PurchasingTest.h"

namespace Orvo::Purchasing {
namespace {

class PurchaseListeners : public PurchasingTest {};

TEST_F(PurchaseListeners, GrantTheRewardsOfTheProductsResolver) {
    Write("data/bundle",
          R"({"$type": "BundleDefinition", "uniqueID": "b", "records": [
            {"preset": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 7}}]})");
    Write("data/resolver", R"({"$type": "GlobalCurrencyRewardResolver", "reward": "data/bundle", "openClaimWindow": false})");
    Write("templates/listener",
          R"({"components": [{"$type": "PurchaseListener", "purchaseDefinitions": [{"productID": " gems ", "rewardResolver": "data/resolver"},
        {"productID": "coins"}]}]})");
    auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/listener"));
    auto* products = object.GetComponent<PurchaseListener>();
    // The definition says " gems ", so spaces around an ID are ignored, but upper and lower case
    // are not.
    EXPECT_TRUE(products->IsListeningToId("gems"));
    EXPECT_FALSE(products->IsListeningToId("Gems"));
    StoreProduct gemsSold{.Definition = {.Id = "gems"}}, coinsSold{.Definition = {.Id = "coins"}};
    EXPECT_TRUE(products->ProcessPurchase(gemsSold, 3));
    // The bundle gives 7 gems, and the quantity is 3: 7 * 3 = 21.
    EXPECT_EQ(Balance(gems), 21);
    // The definition of coins has no rewardResolver. There is nothing to grant, so the purchase
    // has to be refused instead of being completed without a reward.
    EXPECT_FALSE(products->CanProcessPurchase(coinsSold, 1));
    EXPECT_FALSE(products->ProcessPurchase(coinsSold, 1));
}

TEST_F(PurchaseListeners, GrantTheRewardThatWasShownEvenIfAnUpdateChangesIt) {
    Write("templates/listener",
          R"({"components": [{"$type": "PurchaseListener", "purchaseDefinitions": [{"productID": "gems1", "rewardResolver": "data/resolver"}]}]})");
    // Simulates an update of the game that changes the reward. The new amount must be written
    // before Restart, and the listener has to be added before Open, so that it is there when the
    // store delivers waiting orders.
    auto updateTo = [&](int amount) {
        Write("data/bundle", fmt::format(R"({{"$type": "BundleDefinition", "uniqueID": "b", "records": [
            {{"preset": {{"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": {}}}}}]}})",
                                         amount));
        Write("data/resolver", R"({"$type": "GlobalCurrencyRewardResolver", "reward": "data/bundle", "openClaimWindow": false})");
        Restart();
        // The fixture's own listener turns gems1 down, which leaves the purchase to the listener
        // from the template.
        listener->refused = {"gems1"};
        manager->AddPurchaseListener(
            *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/listener")).GetComponent<PurchaseListener>());
        Open();
    };
    updateTo(450);
    // The purchase is made while the reward is 450 but delivered when it is 100. The balance of
    // 450 shows that the remembered reward counts.
    store->SetTrouble(StoreTrouble::DeliverAfterRestart);
    Buy("gems1");
    updateTo(100);
    EXPECT_EQ(Balance(gems), 450);
    Buy("gems1");
    // A new purchase gets the present reward: 450 + 100 = 550.
    EXPECT_EQ(Balance(gems), 550);
    // The refused purchase would have given 100. The later one from outside the game must give the
    // present 900, for a total of 1450; a leftover memory would lead to 650.
    store->SetTrouble(StoreTrouble::Refuse);
    Buy("gems1");
    updateTo(900);
    store->Book().Add({.ProductId = "gems1"});  // a purchase outside the game
    manager->RetryPendingPurchases();
    Frames();
    EXPECT_EQ(Balance(gems), 550 + 900) << "What the player was shown before the cancelled purchase doesn't matter any more";
}

TEST_F(PurchaseListeners, RecognizeLocallyStartedPurchasesAfterARestart) {
    Write("data/begun", R"({"$type": "DevicePrefsStringListVariable", "uniqueSaveID": "begun"})");
    Write("templates/tracker", R"({"components": [{"$type": "LocallyInitiatedPurchasesTracker", "purchaseIDs": "data/begun"}]})");
    std::vector<std::string> told;
    // Needed once per session, because a restart removes the tracker and its listeners. They are
    // added before Open so that no order is missed, while told lives outside and collects the
    // results of both sessions.
    auto track = [&] {
        Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/tracker"));
        auto* tracker = Core::AGame::Service<ILocallyInitiatedPurchases>();
        tracker->OnLocallyInitializedPurchaseClaimed().AddListener({store, [&](const StoreProduct&, const StoreOrder&) { told.push_back("here"); }});
        tracker->OnRestorePurchaseClaimed().AddListener({store, [&](const StoreProduct&, const StoreOrder&) { told.push_back("elsewhere"); }});
        Open();
    };
    track();
    // Gems are begun here and delivered in the next session, so the saved ID must lead to "here".
    // Coins are refused, which has to remove their ID again.
    store->SetTrouble(StoreTrouble::DeliverAfterRestart);
    Buy("gems");
    store->SetTrouble(StoreTrouble::Refuse);
    Buy("coins");
    Restart();
    track();
    // Reports an order for coins directly. As the refused attempt no longer counts, it must be
    // taken for a purchase made elsewhere.
    store->OrderReported.Dispatch(StoreOrder{.Cart = {{manager->GetProduct("coins"), 1}}, .TransactionID = "other"});
    EXPECT_THAT(told, testing::ElementsAre("here", "elsewhere"));
}

// A minimal manager with two tiers, 1 for "basic" and 2 for "grand". Its cached state claims an
// active "basic" subscription before the store has been asked.
class Plans : public Subscriptions::ATieredSubscriptionManager<int> {
public:
    const std::vector<int>& TiersLowToHigh() const override { return _tiers; }
    std::string ProductIdForTier(int tier) const override { return tier == 1 ? "basic" : "grand"; }

protected:
    // Simulates the subscription status that the last session has stored.
    void LoadCachedState() override { SetKnownStatus({.ProductId = "basic", .IsActive = true}); }

private:
    std::vector<int> _tiers{1, 2};
};

TEST_F(PurchaseListeners, KeepASubscriptionUntilTheStoreReportsItsEnd) {
    auto& plans = Engine::StageObject::Create("Plans").AddComponent<Plans>();
    int expired = 0;
    plans.OnExpired.AddListener({&plans, [&] { ++expired; }});
    // Only the cached status is known before Open, and it is enough for tier 1 but not for tier 2.
    EXPECT_TRUE(plans.IsAtLeast(1));
    EXPECT_FALSE(plans.IsAtLeast(2));
    Open();
    // The store has no subscription for this player, so its answer replaces the cached status, and
    // OnExpired fires exactly once.
    EXPECT_FALSE(plans.IsActive());
    EXPECT_EQ(expired, 1);
    plans.RequestChangeTier(2);
    Frames();
    EXPECT_EQ(plans.ActiveTier(), 2);
    // A higher tier includes the lower ones.
    EXPECT_TRUE(plans.IsAtLeast(1));
}

TEST_F(PurchaseListeners, ConvertPricesToACommonCurrency) {
    // The rates of 0 and -1 are there to be rejected. The valid rates in data/rates aren't written
    // by this test.
    Write("data/odd", R"({"$type": "IAPPriceConversions", "conversionRates": {"EUR": 1, "USD": 0, "GBP": -1}})");
    Write("data/cuts", R"({"$type": "IAPChargesDefinition", "taxCuts": {"EUR": 20}})");
    auto *rates = Engine::Assets::Load<IAPPriceConversions>("data/rates"), *odd = Engine::Assets::Load<IAPPriceConversions>("data/odd");
    EXPECT_EQ(rates->TryGetPriceInUSD(5, "EUR"), 10);
    // An unknown currency gives no value instead of a price of 0.
    EXPECT_EQ(rates->TryGetPriceInUSD(5, "XYZ"), std::nullopt);
    EXPECT_EQ(odd->TryGetPriceInUSD(5, "EUR"), std::nullopt) << "A conversion rate of 0 is invalid";
    EXPECT_EQ(odd->TryGetPriceInEUR(5, "GBP"), std::nullopt);
    auto* charges = Engine::Assets::Load<IAPChargesDefinition>("data/cuts");
    // 20% tax leaves 8 of 10, and a store share of 30% leaves 5.6 of that. The shares are applied
    // one after the other; adding them up to 50% would give 5. USD has no tax entry, so only the
    // store's share is subtracted, which leaves 7.
    EXPECT_NEAR(charges->GetPriceWithoutCharges(10, "EUR"), 5.6, 1e-5);
    EXPECT_NEAR(charges->GetPriceWithoutCharges(10, "USD"), 7, 1e-5);
}

TEST_F(PurchaseListeners, SubtractTheShareOfThePhonesOwnStore) {
    Write("data/cuts", R"({"$type": "IAPChargesDefinition", "googlePlayCut": 20, "appStoreCut": 50})");
    auto* charges = Engine::Assets::Load<IAPChargesDefinition>("data/cuts");
    // The platform is shared by all tests in the process, so the old value is kept and put back
    // below. EXPECT_NEAR doesn't end the test when it fails, so the value is restored even then.
    std::string platform = std::exchange(Engine::Application::Platform, std::string(Utils::PlatformNames::Ios));
    EXPECT_NEAR(charges->GetPriceWithoutCharges(10, "USD"), 5, 1e-5);
    Engine::Application::Platform = platform;
    // Back on the default platform, googlePlayCut applies: 20% of 10 leaves 8.
    EXPECT_NEAR(charges->GetPriceWithoutCharges(10, "USD"), 8, 1e-5);
}

TEST(Subscriptions, LinkToTheManagementPageOfTheStore) {
    auto url = &Subscriptions::SubscriptionStoreLinks::GetManageSubscriptionsUrl;
    // The product ID has to be encoded for the address, so the space becomes %20. Without an ID,
    // or for an unknown store such as "fake", the link leads to the general list of subscriptions.
    EXPECT_EQ(url("a b", "GooglePlay"), "https://play.google.com/store/account/subscriptions?sku=a%20b&package=com.founders.hexwatch");
    EXPECT_EQ(url("", "GooglePlay"), "https://play.google.com/store/account/subscriptions");
    EXPECT_EQ(url("a", "fake"), "https://play.google.com/store/account/subscriptions");
    // Only the scheme is compared, which opens the App Store app instead of a browser.
    EXPECT_TRUE(url("a", "AppleAppStore").starts_with("itms-apps://"));
}

TEST(StoreTokens, AreHashesOfThePlayerID) {
    // The fixed texts reveal any change of the calculation or the format: 64 hexadecimal digits
    // for Google, and groups of 8, 4, 4, 4 and 12 digits for Apple.
    EXPECT_EQ(StoreAccountTokens::GoogleObfuscatedAccountId(""), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    EXPECT_EQ(StoreAccountTokens::AppleAppAccountToken(""), "42c4b0e3-fc98-141c-9afb-f4c8996fb924");
}

}  // namespace
}  // namespace Orvo::Purchasing
