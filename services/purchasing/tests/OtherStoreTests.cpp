#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/ui/window/WindowManager.h"
#include "services/purchasing/stores/D2CComplianceGate.h"
#include "services/purchasing/stores/LocalXsollaSdk.h"
#include "services/purchasing/stores/XsollaAccountService.h"
#include "services/purchasing/stores/XsollaStore.h"
#include "services/purchasing/tests/PurchasingTest.h"

namespace Orvo::Purchasing {
namespace {

using testing::ElementsAre;

// Simulates a payment whose answer arrives after the timeout.
struct SlowXsollaSdk : LocalXsollaSdk {
    static void Describe(Engine::TypeBuilder<SlowXsollaSdk>& type) { type.Base<LocalXsollaSdk>(); }
    Engine::Task<XsollaPurchase> Purchase(std::string sku) override {
        XsollaPurchase purchase = co_await LocalXsollaSdk::Purchase(std::move(sku));
        co_await Engine::UnscaledSeconds(700);
        co_return purchase;
    }
};
const Engine::Described<SlowXsollaSdk> slow;

// Simulates an SDK that continues to use the previous account if it fails to change to another one.
struct LostXsollaSdk : LocalXsollaSdk {
    static void Describe(Engine::TypeBuilder<LostXsollaSdk>& type) { type.Base<LocalXsollaSdk>(); }
    Engine::Task<std::vector<XsollaProduct>> Initialize(std::string accessToken, std::vector<std::string> skus) override {
        if (isLost) throw XsollaError(XsollaErrorCode::Internal, "No network");
        account = accessToken;
        co_return co_await LocalXsollaSdk::Initialize(std::move(accessToken), std::move(skus));
    }
    bool isLost = false;
    std::string account;
};
const Engine::Described<LostXsollaSdk> lost;

// A phone on which all stores are available.
class OtherStores : public PurchasingTest {
protected:
    OtherStores() {
        Engine::Preferences::DeleteAll();  // removes the stored sign-in
        Write("templates/purchasing", R"({"name": "Purchasing", "components": [
            {"$type": "LocalStore", "catalog": "data/store"},
            {"$type": "LocalWebShop", "catalog": "data/store", "providers": ["One", "Two"]}, "D2CStoreProvider",
            {"$type": "D2CComplianceGate", "requireSignedInAccount": false, "requireTermsAccepted": true},
            {"$type": "LocalXsollaSdk", "catalog": "data/store"}, "XsollaAccountService", "XsollaStore", "XsollaStoreProvider",
            {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates"}]})");
        Restart();
    }
    ~OtherStores() override { StoreDevice::Current() = {}; }
    void Enter(const char* name) {
        StoreDevice::Current().WantedStore = name;
        Open();
        EXPECT_EQ(manager->ActiveStoreName(), name);
    }
};

TEST_F(OtherStores, AreChosenByCountryAndInstallationSource) {
    struct Case {
        const char* country;
        bool hasGooglePlay, isFromThere;
        bool isChosen;
    };
    for (const Case& one : {Case{"ru", true, true, true},
                            {"KZ", true, true, false},
                            {"KZ", false, true, true},
                            {"KZ", true, false, true},
                            {"DE", false, false, false},
                            {"", false, false, false}}) {
        StoreDevice::Current() = {.Country = one.country, .HasGooglePlay = one.hasGooglePlay, .IsInstalledFromGooglePlay = one.isFromThere};
        EXPECT_EQ(StoreRules().Choose("Xsolla"), one.isChosen) << one.country;
    }
}

TEST_F(OtherStores, UseTheirOwnProductIDs) {
    Write("data/sold", R"({"$type": "CustomProductCatalog", "products": [{"ID": "gems", "storeIDOverrides": {"GooglePlay": "gems.ten"}}]})");
    Write("data/store", R"({"$type": "LocalStoreCatalog", "products": [{"ID": "gems"}, {"ID": "gems.ten", "price": 5, "onlyIn": "GooglePlay"}]})");
    for (const char* name : {"GooglePlay", LocalStore::Name}) {
        Restart();
        Enter(name);
        EXPECT_EQ(manager->GetProduct("gems")->Metadata.LocalizedPrice.ToString(0), name == LocalStore::Name ? "0" : "5");
        Buy("gems");
    }
    EXPECT_EQ(GemsBought(), 2);
}

TEST_F(OtherStores, WebShopSellsOnlyToEligiblePlayers) {
    Enter("PaymentProvider");
    EXPECT_THAT(manager->GetWebShop().EligiblePaymentProviders(), ElementsAre("One", "Two"));
    Buy("gems");
    EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::NotSupported));
    manager->GetObject().GetComponent<D2CComplianceGate>()->SetTermsAccepted(true);
    Buy("gems");
    EXPECT_EQ(GemsBought(), 1);
    manager->GetWebShop().SetD2CComplianceCheck(nullptr);
    Buy("gems");
    EXPECT_EQ(GemsBought(), 1) << "Without a compliance check, nothing is sold";
    std::string trouble;
    manager->OnBillingUnavailableEvent().AddListener([&](const std::string& reason) { trouble = reason; });
    manager->RedirectToWebshop();
    Frames();
    EXPECT_EQ(trouble, "The shop on the web hasn't opened");
}

TEST_F(OtherStores, CancelThePurchaseIfTheirWindowCannotOpen) {
    Write("data/broken", R"({"$type": "WindowDefinition", "ID": "broken", "templateObjectReference": "templates/notThere"})");
    Write("templates/purchasing", R"({"name": "Purchasing", "children": [{"name": "Top", "components": ["RectTransform", "Canvas"]}], "components": [
        {"$type": "WindowManager", "topUI": "#Purchasing/Top", "mainUI": "#Purchasing/Top", "bottomUI": "#Purchasing/Top"},
        {"$type": "LocalStore", "catalog": "data/store", "dialog": "data/broken"},
        {"$type": "LocalWebShop", "catalog": "data/store", "providers": ["One", "Two"]}, "D2CStoreProvider",
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates",
         "webShop": {"paymentOptionWindow": "data/broken"}}]})");
    for (const char* name : {LocalStore::Name, "PaymentProvider"}) {
        Restart();
        manager->GetObject().GetComponent<View::WindowManager>()->Load({});
        Enter(name);
        for (int i = 0; i < 2; ++i) Buy("gems");
        EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::UserCancelled, PurchaseFailureReason::UserCancelled)) << name;
    }
}

TEST_F(OtherStores, XsollaGrantsEachPaidOrderOnce) {
    Enter("Xsolla");
    Buy("gems");
    EXPECT_EQ(GemsBought(), 1);
    listener->canGrant = false;
    Buy("gems");
    EXPECT_EQ(GemsBought(), 1);
    listener->canGrant = true;
    manager->RetryPendingPurchases();
    Frames();
    EXPECT_EQ(GemsBought(), 2);
    listener->canGrant = false;
    Buy("gems");
    Restart();
    Enter("Xsolla");
    EXPECT_EQ(GemsBought(), 3);
    manager->RetryPendingPurchases();
    Frames();
    EXPECT_EQ(GemsBought(), 3);
    EXPECT_THAT(LocalStoreBook::Read("Xsolla").Orders(), testing::IsEmpty());
}

TEST_F(OtherStores, XsollaSellsNoSubscriptions) {
    Write("data/sold", R"({"$type": "CustomProductCatalog", "products": [{"ID": "gems"}, {"ID": "month", "type": "Subscription"}]})");
    Write("data/store", R"({"$type": "LocalStoreCatalog", "products": [{"ID": "gems"}, {"ID": "month", "days": 30}]})");
    Restart();
    Enter("Xsolla");
    EXPECT_TRUE(manager->GetProduct("gems"));
    EXPECT_FALSE(manager->GetProduct("month"));
}

TEST_F(OtherStores, GrantAPurchaseConfirmedAfterTheTimeout) {
    Write("templates/purchasing", R"({"name": "Purchasing", "components": [{"$type": "LocalStore", "catalog": "data/store"},
        {"$type": "SlowXsollaSdk", "catalog": "data/store"}, "XsollaAccountService", "XsollaStore", "XsollaStoreProvider",
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates"}]})");
    Restart();
    Enter("Xsolla");
    Buy("gems");
    Frame(650);
    Frames();
    EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::Unknown));
    EXPECT_EQ(GemsBought(), 0);
    Frame(60);
    Frames();
    EXPECT_EQ(GemsBought(), 1);
}

TEST_F(OtherStores, XsollaReportsAFailedRestoreAndCanRetry) {
    Write("templates/purchasing", R"({"name": "Purchasing", "components": [{"$type": "LocalStore", "catalog": "data/store"},
        {"$type": "LostXsollaSdk", "catalog": "data/store"}, "XsollaAccountService", "XsollaStore", "XsollaStoreProvider",
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates"}]})");
    Restart();
    Enter("Xsolla");
    auto* account = Core::AGame::Service<XsollaAccountService>();
    auto& sdk = *manager->GetObject().GetComponent<LostXsollaSdk>();
    std::vector<bool> answers;
    for (bool isLost : {true, false}) {
        sdk.isLost = isLost;
        manager->GetObject().GetComponent<XsollaStore>()->RestoreTransactions(
            [&](bool isSuccess, const std::string&) { answers.push_back(isSuccess); });
        Frames();
    }
    EXPECT_THAT(answers, ElementsAre(false, true));
    account->SignIn();
    Frames();
    for (bool isLost : {true, false}) {
        sdk.isLost = isLost;
        Buy("gems");
        EXPECT_EQ(sdk.account, isLost ? "" : account->CurrentAccessToken());
    }
}

TEST_F(OtherStores, XsollaKeepsTheAccountSignedInAfterARestart) {
    Enter("Xsolla");
    auto* account = Core::AGame::Service<XsollaAccountService>();
    account->SignIn();
    Frames();
    EXPECT_EQ(account->Current().DisplayName, "Watchman");
    Restart();
    Enter("Xsolla");
    account = Core::AGame::Service<XsollaAccountService>();
    EXPECT_TRUE(account->IsSignedIn());
    account->SignOut();
    Frames();
    EXPECT_FALSE(account->IsSignedIn());
    EXPECT_FALSE(XsollaAccountService::HasAccountLogin());
}

TEST(XsollaTokens, AreRejectedIfInvalid) {
    auto read = [](std::string_view claims) { return XsollaAccountInfo::FromAccessToken(LocalXsollaSdk::MakeToken(claims)); };
    EXPECT_EQ(read(R"({"username": "", "email": "a@b", "exp": 99999999999999})").DisplayName, "a@b");
    EXPECT_FALSE(read(R"({"type": "DEVICE", "name": "A"})").IsSignedIn);
    EXPECT_TRUE(read(R"({"exp": 1000})").IsExpired());
    EXPECT_FALSE(read(R"({"exp": "soon"})").IsExpired());
    for (const char* token : {"", "a", "a.b.c", "a.bbbbb", "..", "a.W10.b"})
        EXPECT_FALSE(XsollaAccountInfo::FromAccessToken(token).IsSignedIn) << token;
}

}  // namespace
}  // namespace Orvo::Purchasing
