/*
 * Runs purchases through simulated stores, namely the phone's own, a web shop and Xsolla, and
 * checks that players receive what they paid for and aren't charged twice. The fixture writes a
 * purchasing template, names the wanted store in StoreDevice and opens the manager. Tests then
 * buy, cause trouble, restart the game or move the clock, and compare the granted results with the
 * charges in each LocalStoreBook. The books, the preferences and the saved game outlive a restart,
 * which lets a test follow one player over several starts but means that a new player needs all of
 * them deleted.
 */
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

// A phone on which all stores are available.
class OtherStores : public PurchasingTest {
protected:
    OtherStores() {
        Engine::Preferences::DeleteAll();  // removes the stored sign-in
        // initializeOnAwake is off so that a test can choose a store or cause trouble between
        // Restart and Open. The compliance gate asks for accepted terms but for no account, so the
        // web shop refuses to sell until a test calls SetTermsAccepted(true).
        Write("templates/purchasing", R"({"name": "Purchasing", "components": [
            {"$type": "LocalStore", "catalog": "data/store"},
            {"$type": "LocalWebShop", "catalog": "data/store", "providers": ["One", "Two"]}, "D2CStoreProvider",
            {"$type": "D2CComplianceGate", "requireSignedInAccount": false, "requireTermsAccepted": true},
            {"$type": "LocalXsollaSdk", "catalog": "data/store"}, "XsollaAccountService", "XsollaStore", "XsollaStoreProvider",
            {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates"}]})");
        Restart();
    }
    // The device is shared by all tests of the process, so a country or wanted store left here
    // would decide which store the next test gets.
    ~OtherStores() override { StoreDevice::Current() = {}; }
    // The wanted store has to be set before Open, which chooses by it. The check on the name
    // matters because the manager may fall back to another store without failing.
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
    // In "ru", written in small letters here, Xsolla is chosen even on a phone with Google Play.
    // In "KZ" it is chosen only if Google Play is missing or the game was installed from
    // elsewhere. Other countries and an unknown one never get it, even without Google Play.
    for (const Case& testCase : {Case{"ru", true, true, true},
                                 {"KZ", true, true, false},
                                 {"KZ", false, true, true},
                                 {"KZ", true, false, true},
                                 {"DE", false, false, false},
                                 {"", false, false, false}}) {
        // Assigning the whole struct also resets WantedStore, so that the rules are decided by
        // these three values alone.
        StoreDevice::Current() = {
            .Country = testCase.country, .HasGooglePlay = testCase.hasGooglePlay, .IsInstalledFromGooglePlay = testCase.isFromThere};
        EXPECT_EQ(StoreRules().ShouldUse("Xsolla"), testCase.isChosen) << testCase.country;
    }
}

TEST_F(OtherStores, UseTheirOwnProductIDs) {
    // The game asks for "gems" in both stores, but GooglePlay knows the product as "gems.ten".
    // That entry costs 5 and exists only there, while the plain "gems" has no price, so the price
    // shows which entry was used.
    Write("data/sold", R"({"$type": "CustomProductCatalog", "products": [{"ID": "gems", "storeIDOverrides": {"GooglePlay": "gems.ten"}}]})");
    Write("data/store", R"({"$type": "LocalStoreCatalog", "products": [{"ID": "gems"}, {"ID": "gems.ten", "price": 5, "onlyIn": "GooglePlay"}]})");
    for (const char* name : {"GooglePlay", LocalStore::Name}) {
        Restart();
        Enter(name);
        EXPECT_EQ(manager->GetProduct("gems")->Metadata.LocalizedPrice.ToString(0), name == LocalStore::Name ? "0" : "5");
        Buy("gems");
    }
    // One purchase was made in each store, and the first must still count after the second
    // Restart.
    EXPECT_EQ(GemsBought(), 2);
}

TEST_F(OtherStores, WebShopSellsOnlyToEligiblePlayers) {
    Enter("PaymentProvider");
    EXPECT_THAT(manager->GetWebShop().EligiblePaymentProviders(), ElementsAre("One", "Two"));
    Buy("gems");
    // The terms aren't accepted yet, so the purchase ends with a reason instead of staying open.
    EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::NotSupported));
    manager->GetObject().GetComponent<D2CComplianceGate>()->SetTermsAccepted(true);
    Buy("gems");
    EXPECT_EQ(GemsBought(), 1);
    // A missing check counts as a refusal. Otherwise a setup without the gate would sell to
    // everybody.
    manager->GetWebShop().SetD2CComplianceCheck(nullptr);
    Buy("gems");
    EXPECT_EQ(GemsBought(), 1) << "Without a compliance check, nothing is sold";
    std::string trouble;
    // RedirectToWebshop returns nothing that is looked at here; its failure reaches the game
    // through this event.
    manager->OnBillingUnavailableEvent().AddListener([&](const std::string& reason) { trouble = reason; });
    manager->RedirectToWebshop();
    Frames();
    EXPECT_EQ(trouble, "The shop on the web hasn't opened");
}

TEST_F(OtherStores, WebShopSellsThroughTheNamedPaymentProvider) {
    // No store has been opened at this point, so naming a valid provider isn't enough.
    EXPECT_FALSE(manager->PurchaseViaProvider("gems", "Two")) << "Another store is active";
    Enter("PaymentProvider");
    manager->GetObject().GetComponent<D2CComplianceGate>()->SetTermsAccepted(true);
    EXPECT_FALSE(manager->PurchaseViaProvider("gems", ""));
    EXPECT_TRUE(manager->PurchaseViaProvider("gems", "Two"));
    // No frame has passed since the first call, so that purchase is still open and blocks another
    // one for the same product, even through a different provider.
    EXPECT_FALSE(manager->PurchaseViaProvider("gems", "One")) << "The second touch of a double tap";
    Frames();
    EXPECT_EQ(GemsBought(), 1);
}

TEST_F(OtherStores, CancelThePurchaseIfTheirWindowCannotOpen) {
    // The window's template is never written, so opening the window fails. The phone's store uses
    // it as its dialog and the web shop as its choice of payment options.
    Write("data/broken", R"({"$type": "WindowDefinition", "ID": "broken", "templateObjectReference": "templates/notThere"})");
    Write("templates/purchasing", R"({"name": "Purchasing", "children": [{"name": "Top", "components": ["RectTransform", "Canvas"]}], "components": [
        {"$type": "WindowManager", "topUI": "#Purchasing/Top", "mainUI": "#Purchasing/Top", "bottomUI": "#Purchasing/Top"},
        {"$type": "LocalStore", "catalog": "data/store", "dialog": "data/broken"},
        {"$type": "LocalWebShop", "catalog": "data/store", "providers": ["One", "Two"]}, "D2CStoreProvider",
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates",
         "webShop": {"paymentOptionWindow": "data/broken"}}]})");
    for (const char* name : {LocalStore::Name, "PaymentProvider"}) {
        Restart();
        // Each Restart brings a new WindowManager, which has to be loaded before a store tries to
        // open a window.
        manager->GetObject().GetComponent<View::WindowManager>()->Load({});
        Enter(name);
        // The second purchase must fail for the same reason as the first. If the first stayed open
        // after its window failed, the second would be reported as pending instead.
        for (int i = 0; i < 2; ++i) Buy("gems");
        EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::UserCancelled, PurchaseFailureReason::UserCancelled)) << name;
    }
}

TEST_F(OtherStores, XsollaIsReplacedByThePhonesOwnStoreIfItsComponentIsMissing) {
    // Everything for Xsolla is present except the XsollaStore component itself.
    Write("templates/purchasing", R"({"name": "Purchasing", "components": [
        {"$type": "LocalStore", "catalog": "data/store"}, {"$type": "LocalXsollaSdk", "catalog": "data/store"}, "XsollaAccountService", "XsollaStoreProvider",
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates"}]})");
    Restart();
    StoreDevice::Current().WantedStore = "Xsolla";
    // Enter can't be used here, as it expects the wanted store to become the active one.
    Open();
    EXPECT_EQ(manager->ActiveStoreName(), LocalStore::Name);
}

TEST_F(OtherStores, XsollaSellsNoSubscriptions) {
    Write("data/sold", R"({"$type": "CustomProductCatalog", "products": [{"ID": "gems"}, {"ID": "month", "type": "Subscription"}]})");
    Write("data/store", R"({"$type": "LocalStoreCatalog", "products": [{"ID": "gems"}, {"ID": "month", "days": 30}]})");
    Restart();
    Enter("Xsolla");
    EXPECT_TRUE(manager->GetProduct("gems"));
    // The product is in both catalogs, so only the kind of the product can be the reason that it
    // is missing. Tests that run for each store therefore ask GetProduct before they use a
    // subscription.
    EXPECT_FALSE(manager->GetProduct("month"));
}

// Runs every store through the same troubles.
class EachStore : public OtherStores, public testing::WithParamInterface<const char*> {
protected:
    // What the player or the game does, while StoreTrouble is what the store does; tests combine
    // the two. AccidentCount is the bound of the loop over all accidents and has to stay last.
    enum Accident { Nothing, GameIsKilled, PlayerSignsIn, GameStartsOffline, GameCannotGrant, OtherStoreSells, AccidentCount };

    // Gives the web shop for the phone's own store, and the phone's own store for the others. One
    // side is a std::string so that the text is compared and not the pointers.
    static const char* OtherStore() { return GetParam() == std::string(LocalStore::Name) ? WebShop::StoreName : LocalStore::Name; }

    // Returns how often the products were paid for.
    static int Paid() {
        // Adds up the books of all stores, so that a second charge is noticed even if another
        // store made it. The empty name is the book of the phone's own store. A store with a
        // further book has to be added here, or its charges would go unseen.
        int paid = 0;
        for (const char* book : {"", "PaymentProvider", "Xsolla", "XsollaAccount"}) {
            for (const auto& [product, times] : LocalStoreBook::Read(book).Charged()) paid += times;
        }
        return paid;
    }
    // Counts results such as "hat bought, granted". The results are kept over restarts until
    // StartOver clears them, so they can be compared with Paid, which also spans restarts.
    int Granted() const {
        return static_cast<int>(std::ranges::count_if(results, [](const auto& result) { return result.ends_with("granted"); }));
    }
    // Reaches every simulated store on the purchasing object, including those that aren't active.
    static void SetTrouble(StoreTrouble trouble) {
        auto& purchasing = Engine::As<Engine::Component>(Core::AGame::Service<IPurchasingManager>())->GetObject();
        for (auto* simulated : purchasing.GetComponents<ASimulatedStore>()) simulated->SetTrouble(trouble);
    }
    // Starts the game again for the same player. The terms and the listener are set on the manager
    // of this start, so tests that restart use this instead of Restart.
    void Start() {
        Restart();
        manager->GetObject().GetComponent<D2CComplianceGate>()->SetTermsAccepted(true);
        manager->OnPurchaseResultEvent().AddListener({store, [this](const StoreProduct&, bool isPurchased, bool, PurchaseFailureReason reason) {
                                                          // For these two reasons an earlier purchase of the
                                                          // product exists and may be charged in the meantime.
                                                          // Any other failure tells the player that no money
                                                          // was taken, so Paid must still equal the number
                                                          // that Touch stored.
                                                          bool isQuiet = reason == PurchaseFailureReason::ExistingPurchasePending ||
                                                                         reason == PurchaseFailureReason::DuplicateTransaction;
                                                          if (!isPurchased && !isQuiet)
                                                              EXPECT_EQ(Paid(), paidBefore) << "The message to the player is false";
                                                      }});
    }
    static LocalStoreBook BookOf(const std::string& store) { return LocalStoreBook::Read(store == LocalStore::Name ? "" : store); }
    // Deletes the player's progress, as if the cloud had replaced it by a save that doesn't contain the purchases of this device.
    void DeleteSave() {
        // The game has to be shut down first, because a running one could write its progress
        // again. The books of the stores stay, so the payments are still known there.
        application.reset();
        for (const char* file : {"dat", "old"}) std::filesystem::remove(Saving::AJsonDocDataStorage::GetFilePath("progress", file));
    }
    void StartOver() {
        // Makes a new player: without the files and preferences there are no orders, no progress
        // and no sign-in. The clock isn't set back, so it keeps rising from case to case.
        application.reset();
        for (const auto& file : std::filesystem::directory_iterator(Engine::Paths::PersistentData())) std::filesystem::remove_all(file);
        Engine::Preferences::DeleteAll();
        results.clear();
        Start();
        Enter(GetParam());
    }
    // Purchases made by other means leave paidBefore as it was, and the listener would then
    // compare with an old number.
    void Touch(const std::string& product) {
        paidBefore = Paid();
        Buy(product);
    }
    // Moves the wall clock and the game's own time together in steps of 30 seconds, so Wait(2)
    // makes 4 steps. The frames after each step let answers arrive before the next one.
    void Wait(int minutes) {
        for (int i = 0; i < minutes * 2; ++i) {
            wallClock += std::chrono::seconds(30);
            Frame(30);
            Frames();
        }
    }
    void Suffer(StoreTrouble trouble, Accident accident) {
        // The sign-in comes before a possible restart, so the purchase was made as a guest and its
        // answer arrives for an account.
        if (accident == PlayerSignsIn) Core::AGame::Service<XsollaAccountService>()->SignIn();
        // These two troubles are settled only by a new start, so the game is restarted whatever
        // the accident is.
        bool isAnsweredAtNextStart = trouble == StoreTrouble::Defer || trouble == StoreTrouble::DeliverAfterRestart;
        if (isAnsweredAtNextStart || accident == GameIsKilled || accident == GameStartsOffline || accident == OtherStoreSells) Start();
        // Set between Start and Enter, so that the store is already unreachable when it is opened.
        if (accident == GameStartsOffline) SetTrouble(StoreTrouble::Unreachable);
        Enter(accident == OtherStoreSells ? OtherStore() : GetParam());
        // One minute passes in trouble. Then the store works and the game can grant again, the
        // manager is told that the game returned from the background, and twelve minutes leave
        // room for delayed retries.
        Wait(1);
        SetTrouble(StoreTrouble::None);
        listener->canGrant = true;
        manager->OnApplicationPause(false);
        Wait(12);
    }

    int paidBefore = 0;
};

// Goes through every pair of trouble and accident for a product that can be bought repeatedly, one
// that is owned for good and a subscription. Whatever happened in between, the number of grants
// has to equal the number of payments at the end.
TEST_P(EachStore, GrantsWhatIsPaidOnce) {
    for (std::string product : {"gems", "hat", "basic"}) {
        // Troubles declared after ListLate aren't run here, so the place of a new value in the
        // enum decides whether this test covers it.
        for (int trouble = 0; trouble <= static_cast<int>(StoreTrouble::ListLate); ++trouble) {
            for (int accident = 0; accident < AccidentCount; ++accident) {
                SCOPED_TRACE(fmt::format("{} {} {}", product, Engine::EnumText(static_cast<StoreTrouble>(trouble)), accident));
                StartOver();
                if (!manager->GetProduct(product)) continue;  // some stores sell no subscriptions
                listener->canGrant = accident != GameCannotGrant;
                SetTrouble(static_cast<StoreTrouble>(trouble));
                Touch(product);
                int paid = Paid();
                // An impatient player touches the button again. As long as the first purchase has
                // no result, this must not lead to a second payment.
                if (Granted() == 0) Touch(product);
                EXPECT_EQ(Paid(), paid) << "The first purchase has no result yet";
                Suffer(static_cast<StoreTrouble>(trouble), static_cast<Accident>(accident));
                EXPECT_EQ(Granted(), Paid());
                paid = Paid();
                Touch(product);
                EXPECT_EQ(Granted(), Paid());
                // Gems can be bought again, so one payment becomes two. The others end at one: a
                // product paid for before the trouble isn't charged again, and one that was
                // refused is bought now.
                EXPECT_EQ(Paid(), product == "gems" ? paid + 1 : 1);
                EXPECT_EQ(manager->IsSubscriptionActive(product), product == "basic");
            }
        }
    }
}

// The player tries again at the next start, while the store may not list the first order yet.
TEST_P(EachStore, ChargesOnceIfTheGameIsKilledDuringThePurchase) {
    for (StoreTrouble trouble : {StoreTrouble::None, StoreTrouble::ListLate}) {
        for (const char* nextStore : {GetParam(), OtherStore()}) {
            // The kill falls on a different step of the purchase each time, from right after the
            // call, with no frame at all, up to nine frames later.
            for (int frames = 0; frames < 10; ++frames) {
                SCOPED_TRACE(fmt::format("{} {} {}", Engine::EnumText(trouble), nextStore, frames));
                StartOver();
                SetTrouble(trouble);
                // Called directly instead of through Touch, so that the test itself counts the
                // frames until the kill.
                manager->InitiatePurchase("gems");
                Frames(frames);
                Start();
                Enter(nextStore);
                if (Granted() == 0) Touch("gems");
                Wait(2);
                EXPECT_EQ(Granted(), Paid());
                EXPECT_FALSE(manager->IsAnyPurchaseOpen());
                // The kill may have come before any payment. Then a last try has to work, so that
                // every round ends with exactly one payment and one grant.
                if (Paid() == 0) Touch("gems");
                EXPECT_EQ(Paid(), 1);
                EXPECT_EQ(Granted(), 1);
            }
        }
    }
}

TEST_P(EachStore, KeepsItsSubscriptionsWhileAnotherStoreSells) {
    StartOver();
    if (!manager->GetProduct("basic")) GTEST_SKIP() << "This store sells no subscriptions";
    Touch("basic");
    // Opens the other store 35 days later and tries to buy the same subscription there. The given
    // trouble hits only the store that sold it; the web shop is found among the LocalStore
    // components too and is told apart by its name.
    auto startInOtherStore = [&](StoreTrouble trouble) {
        Start();
        for (auto* first : manager->GetObject().GetComponents<LocalStore>()) {
            if (first->StoreName() == GetParam()) first->SetTrouble(trouble);
        }
        wallClock += std::chrono::days(35);
        Enter(OtherStore());
        Touch("basic");
        Wait(2);
        int subscriptions = 0;
        // The book of Xsolla is left out because it sells no subscriptions.
        for (const char* book : {"", WebShop::StoreName}) subscriptions += static_cast<int>(std::ssize(LocalStoreBook::Read(book).Orders()));
        EXPECT_EQ(subscriptions, 1) << "The player would pay for two";
    };
    // While its own store can't be asked, the subscription may still be running. The purchase in
    // the other store is therefore refused, and the state is reported as unknown instead of ended.
    startInOtherStore(StoreTrouble::Unreachable);
    EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::StoreNotConnected));
    EXPECT_FALSE(manager->GetSubscriptionStatus("basic")->IsKnown) << "Only its own store can end it";
    Engine::Task<bool> restore = manager->RestoreTransactions();
    Wait(2);
    // A store that can't answer may hold purchases, so restoring must not claim success.
    EXPECT_FALSE(restore.Result());

    // Now the first store answers, and the subscription counts as active although another store is
    // selling.
    startInOtherStore(StoreTrouble::None);
    EXPECT_TRUE(manager->IsSubscriptionActive("basic"));
    StoreLink* link = manager->FindSubscription("basic");
    ASSERT_TRUE(link);
    EXPECT_EQ(link->Store().StoreName(), GetParam());
    link->Store().EndSubscription(link->FindProduct("basic"));
    // After the subscription was ended, the clock moves on and the manager asks the stores again.
    // Only then is it inactive, and the next purchase may go to the other store.
    wallClock += std::chrono::days(35);
    manager->RetryPendingPurchases();
    Wait(1);
    EXPECT_FALSE(manager->IsSubscriptionActive("basic"));
    Touch("basic");
    EXPECT_EQ(manager->FindSubscription("basic")->Store().StoreName(), OtherStore());
}

TEST_P(EachStore, LosesNothingAndSellsNothingTwice) {
    std::string self = GetParam(), other = OtherStore();
    auto buyInTrouble = [&](const std::string& product, StoreTrouble trouble) {
        StartOver();
        SetTrouble(trouble);
        Touch(product);
    };
    auto startIn = [&](const std::string& storeName) {
        Start();
        Enter(storeName.c_str());
        Wait(1);
    };
    // Each story starts with a new player and must lead to at least one grant. The functions use
    // the names and helpers of this test by reference, so they may run only inside it.
    struct Case {
        const char* name;
        std::string product;
        std::function<void()> happens;
    };
    const std::vector<Case> cases = {
        {"The cloud's save replaces this one before the store lists the order", "hat",
         [&] {
             buyInTrouble("hat", StoreTrouble::ListLate);
             DeleteSave();
             Start();
             Enter(GetParam());
             Touch("hat");
         }},
        {"The order of the first purchase in this store arrives when another store sells", "gems",
         [&] {
             // The purchase was refused, but an order is then put into the book by hand, as if the
             // payment had gone through later. The game meets it while the other store is active.
             buyInTrouble("gems", StoreTrouble::Refuse);
             BookOf(self).Add({.ProductId = "gems"});
             startIn(other);
         }},
        {"The product is owned in two stores, and one payment is refunded", "hat",
         [&] {
             buyInTrouble("hat", StoreTrouble::None);
             // The first start in the other store lets the game see both orders, the second one
             // sees that one is gone. The hat is still owned through the remaining order, so no
             // change of ownership may be reported.
             std::string secondOrder = BookOf(other).Add({.ProductId = "hat", .State = OrderState::Confirmed}).TransactionID;
             startIn(other);
             BookOf(other).Remove(secondOrder);
             startIn(other);
             EXPECT_THAT(listener->ownerships, testing::IsEmpty());
         }},
        {"The other stores are silent while purchases are restored", "hat",
         [&] {
             buyInTrouble("hat", StoreTrouble::None);
             for (auto* simulated : manager->GetObject().GetComponents<ASimulatedStore>()) {
                 // LocalXsollaSdk is a simulated store but not a LocalStore, so it has no store
                 // name to compare and is recognised by its type.
                 auto* sdk = Engine::As<LocalXsollaSdk>(simulated);
                 bool isSelf = sdk ? self == XsollaStore::Name : Engine::As<LocalStore>(simulated)->StoreName() == self;
                 if (!isSelf) simulated->SetTrouble(StoreTrouble::Silent);
             }
             Engine::Task<bool> restore = manager->RestoreTransactions();
             Frames();
             // The silent stores never answer. After 30 seconds restoring must end without them,
             // and succeed because the active store has answered.
             Frame(30);
             EXPECT_TRUE(restore.IsDone() && restore.Result());
             EXPECT_EQ(Core::AGame::Service<XsollaAccountService>()->IsActive(), self == XsollaStore::Name)
                 << "The player could sign in to a store that doesn't sell";
         }},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.name);
        testCase.happens();
        Wait(2);
        // The results also hold grants from before the save was deleted, so the same hat may count
        // twice.
        EXPECT_GE(Granted(), 1);
        // Another purchase of gems is allowed, so a further charge would prove nothing.
        if (testCase.product == "gems") continue;
        int paid = Paid();
        Touch(testCase.product);
        EXPECT_EQ(Paid(), paid);
    }
}

// The store's name becomes part of the test's name, for which GoogleTest accepts only letters and
// digits. OtherStore, BookOf and Enter work with the same names.
INSTANTIATE_TEST_SUITE_P(Purchases, EachStore, testing::Values(LocalStore::Name, "PaymentProvider", "Xsolla"),
                         [](const auto& store) { return std::string(store.param); });

TEST_F(OtherStores, XsollaSellsNothingThatTheAccountOwns) {
    Enter("Xsolla");
    LocalStoreBook onOtherPhone = LocalXsollaSdk::Book("an account");
    // The order lies in the account's book before this phone knows the account. It shows up only
    // after the sign-in during Buy, which then has to grant it instead of charging a second time.
    onOtherPhone.Add({.ProductId = "hat"});
    Buy("hat");  // the player signs in first
    EXPECT_THAT(results, ElementsAre("hat bought, granted"));
    EXPECT_THAT(LocalXsollaSdk::Book("an account").Charged(), ElementsAre(testing::Pair("hat", 1)));
}

// The store lists the products of an account only while the player is signed in.
TEST_F(OtherStores, XsollaReportsARefundOnlyToTheAccountThatOwnedTheProduct) {
    Enter("Xsolla");
    auto& account = *Core::AGame::Service<XsollaAccountService>();
    auto updateOrders = [&] {
        manager->RetryPendingPurchases();
        Frames();
    };
    account.SignIn();
    Frames();
    Buy("hat");
    updateOrders();
    // Between sign-out and sign-in pass 0 to 7 frames, so the guest's answer arrives at different
    // moments. If its list without the hat were taken for the account's, a false would be added to
    // the ownerships.
    for (int frames = 0; frames < 8; ++frames) {
        account.SignOut();
        updateOrders();
        manager->RetryPendingPurchases();
        Frames(frames);  // the answer for the guest may arrive after the sign-in
        account.SignIn();
        Frame(2);
        updateOrders();
    }
    EXPECT_THAT(listener->ownerships, ElementsAre(true));
    LocalStoreBook book = LocalXsollaSdk::Book("an account");
    // Removing the order from the account's book is the refund. Now the account's own list lacks
    // the hat, and the loss must be reported once.
    book.Remove(book.Orders().front().TransactionID);
    updateOrders();
    EXPECT_THAT(listener->ownerships, ElementsAre(true, false));
}

TEST_F(OtherStores, XsollaGrantsWhatWasPaidBeforeTheSignIn) {
    Enter("Xsolla");
    // The guest's orders are kept under an empty account name. Restoring has to look there
    // although an account is signed in by then, and the order must be gone from that book once it
    // is granted.
    LocalStoreBook asGuest = LocalXsollaSdk::Book("");
    asGuest.Add({.ProductId = "gems"});
    Core::AGame::Service<XsollaAccountService>()->SignIn();
    Frames();
    manager->RestoreTransactions();
    Frames();
    EXPECT_EQ(GemsBought(), 1);
    EXPECT_THAT(LocalXsollaSdk::Book("").Orders(), testing::IsEmpty());
}

// Another account has other prices, and an expired sign-in is renewed.
TEST_F(OtherStores, XsollaSellsToTheAccountThatTheButtonShows) {
    Enter("Xsolla");
    StoreProductRef forGuests = manager->GetProduct("gems");
    Core::AGame::Service<XsollaAccountService>()->SignIn();
    Frames();
    // A button that kept the guest's product would show a price that the account doesn't pay.
    EXPECT_NE(manager->GetProduct("gems"), forGuests);
    // Two days pass between purchases. The count in the account's book must rise to 1, 2 and 3; a
    // purchase that went to the guest after the sign-in expired would be missing there.
    for (int day = 1; day <= 3; ++day, wallClock += std::chrono::days(2)) {
        Buy("gems");
        EXPECT_EQ(LocalXsollaSdk::Book("an account").Charged()["gems"], day);
    }
}

// A player with a subscription may travel to a country in which another store replaces the phone's own.
TEST_F(OtherStores, KeepTheSubscriptionsOfThePhone) {
    // No store is wanted here, so the phone's own one opens and sells the subscription. It must
    // still be asked 40 and 80 days later, while the other stores are active.
    Open();
    Buy("basic");
    for (const char* name : {"Xsolla", "PaymentProvider"}) {
        Restart();
        Enter(name);
        wallClock += std::chrono::days(40);
        manager->RetryPendingPurchases();
        Frames();
        EXPECT_TRUE(manager->IsSubscriptionActive("basic")) << name;
    }
}

TEST_F(OtherStores, XsollaKeepsTheAccountSignedInAfterARestart) {
    Enter("Xsolla");
    auto* account = Core::AGame::Service<XsollaAccountService>();
    account->SignIn();
    Frames();
    EXPECT_EQ(account->Current().DisplayName, "Watchman");
    Restart();
    auto* sdk = manager->GetObject().GetComponent<LocalXsollaSdk>();
    // The SDK fails while the store opens, which must not be taken as a rejected sign-in. Once it
    // works again, five frames of one second leave time for another try.
    sdk->SetTrouble(StoreTrouble::Unreachable);
    Enter("Xsolla");
    sdk->SetTrouble(StoreTrouble::None);
    for (int second = 0; second < 5; ++second) Frame(1);
    // The old pointer belongs to the game before the restart, so the service has to be fetched
    // again.
    account = Core::AGame::Service<XsollaAccountService>();
    EXPECT_TRUE(account->IsSignedIn());
    account->SignOut();
    Frames();
    EXPECT_FALSE(account->IsSignedIn());
    // The login must be forgotten beyond the service object as well, or the next start would sign
    // the player in again.
    EXPECT_FALSE(XsollaAccountService::HasAccountLogin());
}

TEST(XsollaTokens, AreRejectedIfInvalid) {
    auto read = [](std::string_view claims) { return XsollaAccountInfo::FromAccessToken(LocalXsollaSdk::MakeToken(claims)); };
    // An empty user name is passed over in favour of the address, and a very large expiry time
    // must not spoil the reading.
    EXPECT_EQ(read(R"({"username": "", "email": "a@b", "exp": 99999999999999})").DisplayName, "a@b");
    // A token for a device has a name but stands for no account.
    EXPECT_FALSE(read(R"({"type": "DEVICE", "name": "A"})").IsSignedIn);
    EXPECT_TRUE(read(R"({"name": ">>>???"})").IsSignedIn) << "The token contains - and _";
    // The time counts in seconds from 1970, so 1000 is long past. In the next line the time isn't
    // a number and is ignored, so that token doesn't count as expired.
    EXPECT_TRUE(read(R"({"exp": 1000})").IsExpired());
    EXPECT_FALSE(read(R"({"exp": "soon"})").IsExpired());
    // Tokens with missing, empty or unreadable parts must give a result that isn't signed in, and
    // must not throw.
    for (const char* token : {"", "a", "a.b.c", "a.bbbbb", "..", "a.W10.b"})
        EXPECT_FALSE(XsollaAccountInfo::FromAccessToken(token).IsSignedIn) << token;
}

}  // namespace
}  // namespace Orvo::Purchasing
