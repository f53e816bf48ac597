/*
 * Plays whole purchases through the manager, a simulated store and a listener that grants
 * currency, and checks that the player gets what was paid for, once, when answers are late, lists
 * are outdated or the game restarts. A test usually sets a trouble, buys, lets frames pass, and
 * then compares the store's book of orders and charges with the wallet and the reported events.
 * Waiting times run with the frames, while subscriptions expire by `wallClock`, so some tests
 * advance both. Where the timing of the store itself matters, a template with SlowStore replaces
 * the usual one before another Restart.
 */
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"
#include "services/account/IPlayerAccount.h"
#include "services/purchasing/display/IAPPurchaseDisplay.h"
#include "services/purchasing/tests/PurchasingTest.h"

namespace Orvo::Purchasing {
namespace {

using testing::ElementsAre;

class Purchases : public PurchasingTest {
protected:
    // Takes 13 * (5 + 4 * 0.01) = 65.52 seconds. It is split into steps, because the manager asks
    // the store repeatedly, and the short frames let the answers arrive before the next long one.
    void PassAMinute() {
        for (int i = 0; i < 13; ++i) Frame(5), Frames(4);
    }
    // Approves the only order. The store reports it with a new ID.
    void ApproveWithNewId() {
        // The book must contain the waiting order, because front() of an empty list is undefined.
        LocalStoreBook book = store->Book();
        LocalOrder waiting = book.Orders().front();
        // LocalStoreBook::Approve would keep the ID. Removing the order and adding another one
        // leaves the product as the only link between the two.
        book.Remove(waiting.TransactionID);
        LocalOrder order = book.Add({.ProductId = waiting.ProductId});
        store->OrderReported.Dispatch({.Cart = {{manager->GetProduct(order.ProductId), 1}}, .TransactionID = order.TransactionID});
    }
};

// While isSlow is true, its lists of orders are on the way, and become outdated. While confirmsSlowly is true, it still lists confirmed orders. While
// listsOnlyExpired is true, it doesn't list current orders. Its clock is behind that of the device by `clockError`.
class SlowStore : public LocalStore {
public:
    static void Describe(Engine::TypeBuilder<SlowStore>& type) { type.Base<LocalStore>(); }
    Engine::Task<std::vector<StoreOrder>> LoadOrders(std::vector<StoreProductRef> products) override {
        // The list is read first and held back afterwards. So it shows the orders at the time of
        // the request, however much the book changes until isSlow is false again.
        std::vector<StoreOrder> orders = co_await LocalStore::LoadOrders(std::move(products));
        co_await Engine::While([this] { return isSlow; });
        // Filters by the real dates, before the wrong clock shifts them.
        if (listsOnlyExpired) std::erase_if(orders, [](const StoreOrder& order) { return !HasExpired(order); });
        for (StoreOrder& order : orders) {
            // With an error of 60 days, a subscription that ends in 30 days seems to have ended 30
            // days ago. Each listed product needs an expiry date here, because the optional is
            // read without a check.
            for (SubscriptionInfo& info : order.PurchasedProductInfo) info.ExpireDate = *info.ExpireDate - clockError;
        }
        co_return orders;
    }
    Engine::Task<> Confirm(StoreOrder order) override {
        // At this moment the product is granted, but the book still contains the order as
        // unconfirmed.
        if (beforeConfirm) beforeConfirm();
        co_await Engine::While([this] { return confirmsSlowly; });
        co_await LocalStore::Confirm(std::move(order));
    }
    std::string AccountId() const override { return account; }
    std::string account;
    bool isSlow = false, confirmsSlowly = false, listsOnlyExpired = false;
    std::chrono::days clockError{0};
    std::function<void()> beforeConfirm;
};
// Makes the type known by its name, so that a template can create it with "$type": "SlowStore".
const Engine::Described<SlowStore> slowStore;

TEST_F(Purchases, APurchaseIsGrantedSavedAndConfirmed) {
    // Nothing can be bought before Open has started purchasing.
    EXPECT_FALSE(manager->InitiatePurchase("gems"));
    Open();
    EXPECT_TRUE(manager->Initialized());
    EXPECT_EQ(manager->GetProduct("gems")->Metadata.LocalizedPriceString, "4.99 EUR");
    // The catalog of the game contains "gone", but the store doesn't sell it. "unheard" is the
    // opposite case: it is sold, but can't be bought, because no listener would grant it.
    EXPECT_EQ(manager->GetProduct("gone"), nullptr);
    EXPECT_FALSE(manager->InitiatePurchase("unheard"));
    ASSERT_TRUE(manager->InitiatePurchase("gems"));
    EXPECT_TRUE(manager->IsPurchaseInProgress("gems"));
    EXPECT_FALSE(manager->IsPurchaseInProgress("coins"));
    Frames();
    EXPECT_THAT(results, ElementsAre("gems bought, granted"));
    EXPECT_FALSE(manager->IsPurchaseInProgress("gems"));
    EXPECT_THAT(store->Book().Orders(), testing::IsEmpty());
    EXPECT_EQ(GemsBought(), 1);
    // The rates are 1 for EUR and 0.5 for USD, so 4.99 EUR count as 4.99 / 0.5 = 9.98 USD.
    EXPECT_FLOAT_EQ(manager->GetCumulativeSpendInUsd(), 9.98f);
    // Open isn't called again, so the gems and the claim can only come from the saved files.
    Restart();
    EXPECT_EQ(GemsBought(), 1);
    EXPECT_TRUE(manager->HasProductBeenClaimed("gems"));
}

TEST_F(Purchases, WaitForApprovalAfterARestart) {
    Open();
    store->SetTrouble(StoreTrouble::Defer);
    Buy("basic");
    Restart();
    store->SetTrouble(StoreTrouble::Defer);  // nobody has approved it yet
    Open();
    EXPECT_TRUE(manager->IsProductDeferred("basic"));
    EXPECT_FALSE(manager->InitiatePurchase("basic"));
    EXPECT_FALSE(manager->IsSubscriptionActive("basic"));
    // The order has waited for 20 days when this restart, now without a trouble, lets it through.
    // If the month were counted from the tap on the button, only 10 days would be left.
    wallClock += std::chrono::days(20);
    Restart();
    Open();
    EXPECT_EQ(manager->GetSubscriptionStatus("basic")->ExpiryUtc, DateTime::UtcNow() + std::chrono::days(30)) << "It begins when it is approved";
}

TEST_F(Purchases, ARefusalIsReportedAfterAMinute) {
    Open();
    // The round without a restart must come first. Restart creates a new listener with an empty
    // list of failures, so each round sees only its own. In the opposite order, the second round
    // would start with the failure of the first.
    for (bool restarts : {false, true}) {
        store->SetTrouble(StoreTrouble::Defer);
        Buy("gems");
        LocalStoreBook book = store->Book();
        // A refused order simply disappears from the book. The manager gets no message about it
        // and has to conclude it from the store's lists.
        book.Remove(book.Orders().front().TransactionID);
        if (restarts) Restart();
        restarts ? Open() : manager->RetryPendingPurchases();
        Frames();
        EXPECT_THAT(listener->failures, testing::IsEmpty());
        EXPECT_TRUE(manager->MayBePaid("gems")) << "An approved order may be listed late";
        PassAMinute();
        EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::OrderCancelled)) << restarts;
        EXPECT_FALSE(manager->MayBePaid("gems"));
    }
}

TEST_F(Purchases, AnApprovedOrderMayHaveANewId) {
    std::vector<std::string> waiting;
    Open();
    manager->OnPurchaseDeferredEvent().AddListener({store, [&](const StoreProduct& product) { waiting.push_back(product.Definition.Id); }});
    store->SetTrouble(StoreTrouble::Defer);
    Buy("gems");
    // Each retry finds the same waiting order again, but the player must be told only once that it
    // waits.
    for (int i = 0; i < 3; ++i) manager->RetryPendingPurchases(), Frames();
    ApproveWithNewId();
    Frames();
    // The order with the new ID must end the old wait. Otherwise the product would stay locked,
    // although its gems have arrived.
    EXPECT_THAT(waiting, ElementsAre("gems"));
    EXPECT_EQ(GemsBought(), 1);
    EXPECT_FALSE(manager->IsPurchaseInProgress("gems"));
    EXPECT_FALSE(manager->MayBePaid("gems"));
}

TEST_F(Purchases, ARepeatedOrderDoesNotEndAWaitingPurchase) {
    StoreOrder earlier;
    Open();
    // Keeps the granted order, including its ID, so that the store can report it a second time.
    manager->OnPurchaseClaimedEvent().AddListener({store, [&](const StoreProduct&, const StoreOrder& order) { earlier = order; }});
    Buy("gems");
    store->SetTrouble(StoreTrouble::Defer);
    Buy("gems");
    // This ID is already processed, so it must neither grant gems again nor be taken for the
    // approval of the second purchase, although the product is the same.
    store->OrderReported.Dispatch(earlier);
    Frames();
    // Refuses the second order. The first one has left the book when it was confirmed, so front()
    // is the waiting one. The refusal can only be reported below if the repeated order hasn't
    // ended the wait.
    store->Book().Remove(store->Book().Orders().front().TransactionID);
    manager->RetryPendingPurchases();
    Frames();
    PassAMinute();
    EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::OrderCancelled));
    EXPECT_EQ(GemsBought(), 1);
}

// The player has paid again, but the store's page was closed, or its answer is late.
TEST_F(Purchases, ARepeatedOrderDoesNotEndAPaidPurchase) {
    StoreOrder earlier;
    Open();
    // The event also fires for the purchases in the loop, so the second round repeats the order
    // that was granted in the first one.
    manager->OnPurchaseClaimedEvent().AddListener({store, [&](const StoreProduct&, const StoreOrder& order) { earlier = order; }});
    Buy("gems");
    int paid = 1;
    for (StoreTrouble trouble : {StoreTrouble::ListLate, StoreTrouble::AnswerLate}) {
        store->SetTrouble(trouble);
        Buy("gems");
        store->OrderReported.Dispatch(earlier);
        Frames();
        // The store works again, but the manager doesn't know yet whether the last tap was paid.
        // It must look for that order instead of starting another purchase. So the charges grow by
        // one in each round, to 2 and then 3, although the player taps twice.
        store->SetTrouble(StoreTrouble::None);
        Buy("gems");
        EXPECT_EQ(store->Book().Charged()["gems"], ++paid) << "The last tap must not charge the player";
        wallClock += std::chrono::minutes(1);
        PassAMinute();
        EXPECT_EQ(GemsBought(), paid);
        EXPECT_FALSE(manager->MayBePaid("gems"));
    }
}

// Another device has granted the order, and the cloud's save already contains it.
TEST_F(Purchases, TheAnswerOfTheStoreEndsAPurchaseThatIsAlreadyGranted) {
    Open();
    store->SetTrouble(StoreTrouble::AnswerLate);
    Buy("gems");
    // The ID is read now, because a confirmed order of a consumable product leaves the book.
    std::string order = store->Book().Orders().front().TransactionID;
    // Changes the history as a merged save of the cloud would, without granting anything here. The
    // late answer then brings a known ID. It must still unlock the product, or the player could
    // never buy it again.
    Engine::Assets::Load<PurchasingHistorySaveVariable>("data/bought")->GetValue()->RegisterTransactionProcessed(order);
    PassAMinute();
    EXPECT_FALSE(manager->MayBePaid("gems"));
}

// The order contains two packs of gems. Another device has granted the first one.
TEST_F(Purchases, WhatAnotherDeviceHasGrantedIsNotGrantedAgain) {
    // Stands for the record of grants that the devices of a player share. An entry consists of the
    // order, the product and the number of the pack, so "order:two:gems:1" covers the first pack
    // of order "two" but not the second. Only one of the two packs in the cart is left to grant.
    struct : Engine::Tracked, Rewards::IGrantLedger {
        bool Has(const std::string& id) const override { return id == "order:two:gems:1"; }
        void Write(const std::string&, const Rewards::RewardList&) override {}
        bool IsAllKnown() const override { return true; }
        Engine::Task<bool> Synchronize() override { co_return true; }
        void ReportAgain() override {}
    } account;
    Core::AGame::RegisterService<Rewards::IGrantLedger>(&account);
    Open();
    store->OrderReported.Dispatch({.Cart = {{manager->GetProduct("gems")}, {manager->GetProduct("gems")}}, .TransactionID = "two"});
    EXPECT_EQ(GemsBought(), 1);
    // The ledger is a local variable, so the game must forget its address before the test returns.
    Core::AGame::UnregisterService<Rewards::IGrantLedger>(&account);
}

TEST_F(Purchases, AWaitingOrderOfAnotherDeviceOnlyLocksItsProduct) {
    Open();
    store->SetTrouble(StoreTrouble::Defer);
    // Written directly into the book, so this game has never started the purchase and learns of it
    // only from the store.
    std::string order = store->Book().Add({.ProductId = "gems", .State = OrderState::Deferred}).TransactionID;
    Buy("gems");
    EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::ExistingPurchasePending));
    EXPECT_TRUE(manager->IsProductDeferred("gems"));
    // An order that this device didn't start unlocks its product as soon as the store no longer
    // lists it. The player's own purchase would be in doubt for a minute.
    store->Book().Remove(order);
    manager->RetryPendingPurchases();
    Frames();
    EXPECT_FALSE(manager->MayBePaid("gems"));
    PassAMinute();
    // The only failure is still the one from the tap above. The player of this device isn't told
    // about the end of an order that was made elsewhere.
    EXPECT_EQ(listener->failures.size(), 1u);
}

// Another device has received the approved order, and the cloud's save already contains it.
TEST_F(Purchases, WhatThePlayerOwnsWasNotRefused) {
    Open();
    store->SetTrouble(StoreTrouble::Defer);
    Buy("hat");
    EXPECT_THAT(listener->ownerships, testing::IsEmpty()) << "The order waits for an approval";
    LocalStoreBook book = store->Book();
    // The ID stays the same here, unlike in ApproveWithNewId, so the history can recognise the
    // order.
    std::string order = book.Orders().front().TransactionID;
    book.Approve(order);
    book.Confirm(order, ProductType::NonConsumable);
    Engine::Assets::Load<PurchasingHistorySaveVariable>("data/bought")->GetValue()->RegisterTransactionProcessed(order, true);
    manager->RetryPendingPurchases();
    PassAMinute();
    // Other failures would be accepted. What counts is that an order which no longer waits isn't
    // taken for a refused one.
    EXPECT_THAT(listener->failures, testing::Not(testing::Contains(PurchaseFailureReason::OrderCancelled)));
    EXPECT_FALSE(manager->MayBePaid("hat"));
}

TEST_F(Purchases, AnOrderFromBeforeARestartIsHandledOnce) {
    Open();
    // The store charges the player, but keeps the order back until the game starts again.
    store->SetTrouble(StoreTrouble::DeliverAfterRestart);
    Buy("gems");
    Restart();
    int warnings = 0;
    // Counts entries above Info. It is added before Open, because the order arrives there,
    // possibly from more than one source, and a second attempt to handle it should leave no
    // warning.
    int log = Engine::Log::AddListener([&](const Engine::LogEntry& line) { warnings += line.level > Engine::LogLevel::Info; });
    Open();
    Engine::Log::RemoveListener(log);
    EXPECT_EQ(GemsBought(), 1);
    EXPECT_EQ(warnings, 0);
}

// The game restarts when the store confirms the order, before the frame ends.
TEST_F(Purchases, AGrantedProductCanBeBoughtAgainAfterARestart) {
    Write("templates/purchasing", R"({"name": "Purchasing", "components": [{"$type": "SlowStore", "catalog": "data/store"},
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates"}]})");
    Restart();
    Open();
    auto device = Saving::AJsonDocDataStorage::GetFilePath("purchases", "device");
    // The copy shows the save at the moment when the store is asked to confirm: the gems are in
    // it, but not yet that the order is confirmed.
    auto whenConfirmed = Saving::AJsonDocDataStorage::GetFilePath("purchases", "copy");
    // Runs only once, because Restart creates a store without this hook. A second call would
    // throw, as copy_file doesn't replace an existing file.
    Engine::As<SlowStore>(store)->beforeConfirm = [&] { std::filesystem::copy_file(device, whenConfirmed); };
    Buy("gems");
    // The game must end before its file is replaced, or it could write its newer state over the
    // copy.
    application.reset();
    std::filesystem::rename(whenConfirmed, device);
    Restart();
    Open();
    // The save still knows an unconfirmed order that the store no longer lists. It was granted, so
    // it mustn't lock the product as a payment in doubt.
    EXPECT_FALSE(manager->MayBePaid("gems"));
    Buy("gems");
    EXPECT_EQ(GemsBought(), 2);
}

// The player closes the store's page, perhaps after paying.
TEST_F(Purchases, AClosedPageIsOnlyUnansweredIfTheStoreCannotBeReached) {
    std::vector<std::string> unanswered;
    manager->OnPurchaseUnansweredEvent().AddListener({store, [&](const StoreProduct& product) { unanswered.push_back(product.Definition.Id); }});
    Open();
    // Both products are paid, and both orders are hidden from the store's lists. For the coins the
    // store can be asked and lists no order, which is an answer. For the gems it can't be asked,
    // so the player has to be told that the result is unknown.
    for (auto [product, trouble] : {std::pair("coins", StoreTrouble::None), {"gems", StoreTrouble::Unreachable}}) {
        store->SetTrouble(StoreTrouble::ListLate);
        manager->InitiatePurchase(product);
        while (!store->Book().Charged().contains(product)) Frame(0.01);
        // Changed only after the charge. If the store were unreachable earlier, the purchase
        // itself would fail.
        store->SetTrouble(trouble);
        Frames();
        Frame(31);
        Frames();
    }
    EXPECT_THAT(unanswered, ElementsAre("gems"));
    EXPECT_FALSE(manager->IsPurchaseInProgress("gems"));
    // The message to the player was not the end of the purchase: once the store answers again, the
    // paid order must still be found and granted.
    store->SetTrouble(StoreTrouble::None);
    wallClock += std::chrono::minutes(1);
    Frame(60);
    Frames();
    EXPECT_EQ(GemsBought(), 1);
}

TEST_F(Purchases, StopWaitingIfTheStoreDoesNotAnswer) {
    std::vector<std::string> unanswered;
    manager->OnPurchaseUnansweredEvent().AddListener({store, [&](const StoreProduct& product) { unanswered.push_back(product.Definition.Id); }});
    Open();
    store->SetTrouble(StoreTrouble::AnswerLate);
    Buy("gems");
    // 29 seconds, the return to the game and 5 more make 34, and the purchase is still in
    // progress. For the coins below, 31 seconds without such a return are enough to end the wait.
    // So the time that the player spends in the store's window must not use up the wait.
    Frame(29);
    manager->OnApplicationPause(false);  // simulates the return from the store's own window
    Frame(5);
    EXPECT_TRUE(manager->IsPurchaseInProgress("gems"));
    Frame(3);
    Frame(30);
    EXPECT_EQ(GemsBought(), 1);
    EXPECT_THAT(unanswered, testing::IsEmpty()) << "The answer was slow, but in time";
    // This time no answer can come before a restart, so the wait has to end with a message.
    store->SetTrouble(StoreTrouble::DeliverAfterRestart);
    Buy("coins");
    Frame(31);
    Frames();
    EXPECT_FALSE(manager->IsPurchaseInProgress("coins"));
    EXPECT_THAT(unanswered, ElementsAre("coins"));
}

TEST_F(Purchases, OrderWaitsUntilTheGameCanGrantIt) {
    Open();
    store->SetTrouble(StoreTrouble::DeliverAfterRestart);
    Buy("gems");
    Restart();
    // Open isn't used, because it would also mark the game as loaded. The order arrives while the
    // wallet may not be ready for it.
    manager->InitializePurchasing();
    Frames();
    EXPECT_EQ(GemsBought(), 0) << "while the game still loads";
    // The game is loaded now, but the listener can't grant yet. The order has to stay open and its
    // product locked.
    listener->canGrant = false;
    Core::AGame::SetIsLoaded(true);
    Frames();
    EXPECT_EQ(GemsBought(), 0);
    EXPECT_TRUE(manager->IsPurchaseInProgress("gems"));
    listener->canGrant = true;
    // Nothing announces that the listener can grant again, so the manager has to try once more
    // after some time or when the player returns.
    Frame(31);
    manager->OnApplicationPause(false);
    Frames();
    EXPECT_EQ(GemsBought(), 1);
}

// After the player has switched accounts or deleted the save, nothing is saved any more until the game restarts. An order must wait for the restart.
TEST_F(Purchases, OrderWaitsWhileSavingIsDisabled) {
    Open();
    // The flag is static and survives Restart, so the test has to reset it itself.
    auto setWritesNothing = [](bool isOn) { Saving::AJsonDocDataStorage::WritesNothing = isOn; };
    setWritesNothing(true);
    Buy("gems");
    EXPECT_THAT(store->Book().Orders(), testing::IsEmpty()) << "It couldn't be recorded that the player may have paid";
    // An order that was paid earlier. It can't be granted now, because the grant would be lost at
    // the restart while the store considers the order done.
    store->Book().Add({.ProductId = "gems"});
    manager->RetryPendingPurchases();
    Frames();
    setWritesNothing(false);
    // Disables saving in the middle of a purchase, after the manager has started it. The coins
    // reach the wallet, but not the files, so the order must not be confirmed.
    listener->beforeGrant = [&] { setWritesNothing(true); };
    Buy("coins");
    setWritesNothing(false);
    EXPECT_THAT(store->Book().Orders(), testing::SizeIs(2));
    Restart();
    Open();
    // The unsaved coins are gone after the restart, and both open orders are granted again. The
    // balance is 5 coins, not 10, because only the second grant was saved.
    EXPECT_EQ(GemsBought(), 1);
    EXPECT_EQ(Balance(coins), GemListener::Coins);
}

// Only `isLeaving` matters here: it says that a sign-in is under way which may replace the player.
// The other answers are fixed, and the signal for names reuses that for IDs, because the interface
// demands one.
struct Account : Engine::Component, Accounts::IPlayerAccount {
    std::string PlayerId() const override { return "one"; }
    std::string PlayerName() const override { return ""; }
    std::string FallBackUserName() const override { return ""; }
    bool HasChangedName() const override { return false; }
    Engine::Task<bool> ChangePlayerName(std::string) override { co_return false; }
    Engine::Signal<const std::string&>& NameChangedSignal() override { return PlayerIdChanged(); }
    bool IsLeaving() const override { return isLeaving; }
    bool isLeaving = true;
};

// If another player signs in, this save is deleted. So orders must wait until the sign-in has ended.
TEST_F(Purchases, OrderWaitsUntilTheSignInHasEnded) {
    Open();
    auto& account = Engine::StageObject::Create("Account").AddComponent<Account>();
    Core::AGame::RegisterService<Accounts::IPlayerAccount>(&account);
    Buy("gems");
    // The store has charged the player and the order has arrived, but gems granted now might be
    // deleted with this save.
    Frame(3);
    EXPECT_EQ(GemsBought(), 0);
    EXPECT_THAT(store->Book().Orders(), testing::SizeIs(1));
    // No signal is sent, so the manager has to look again by itself.
    account.isLeaving = false;  // the other player couldn't sign in
    Frame(2);
    Frames();
    EXPECT_EQ(GemsBought(), 1);
    EXPECT_THAT(store->Book().Orders(), testing::IsEmpty());
}

// Each product of an order is granted once, even if others fail.
TEST_F(Purchases, PartlyGrantedOrderContinuesWithTheRest) {
    Open();
    // A quantity of 0 counts as one, as the 5 coins at the end show.
    StoreOrder order{.Cart = {{manager->GetProduct("gems"), 2}, {manager->GetProduct("coins"), 0}}, .TransactionID = "both"};
    listener->refused = {"coins"};
    // Dispatch handles the order before it returns, so the results can be checked without a frame.
    store->OrderReported.Dispatch(order);
    EXPECT_THAT(results, ElementsAre("gems bought, granted", "coins bought"));
    EXPECT_EQ(GemsBought(), 2);
    EXPECT_EQ(Balance(coins), 0);
    Frames();
    Restart();
    Open();
    // The gems are remembered across the restart. The coins are still open, but this attempt fails
    // as well and must not count as a grant.
    listener->beforeGrant = [] { throw std::runtime_error("The listener is ill"); };
    // The cart is reversed to show that granted products are recognised by their ID and not by
    // their position.
    order.Cart = {{manager->GetProduct("coins"), 0}, {manager->GetProduct("gems"), 2}};
    store->OrderReported.Dispatch(order);
    // The same order arrives again while it is being granted. If the manager handled it inside the
    // running grant, the hook would call itself without end or the coins would be granted twice.
    listener->beforeGrant = [&] { store->OrderReported.Dispatch(order); };
    for (int i = 0; i < 3; ++i) store->OrderReported.Dispatch(order);
    EXPECT_EQ(GemsBought(), 2);
    EXPECT_EQ(Balance(coins), GemListener::Coins);
}

// The first listener may have granted a part before it has thrown.
TEST_F(Purchases, NoOtherListenerGrantsAProductAfterOneHasThrown) {
    Open();
    // Would grant the same gems as the first listener, so it shows whether the manager goes on to
    // it after the exception: GemsBought would then be 1 instead of 0.
    auto& second = manager->GetObject().AddComponent<GemListener>();
    second.currency = listener->currency;
    manager->AddPurchaseListener(second);
    listener->beforeGrant = [] { throw std::runtime_error("The listener is ill"); };
    Buy("gems");
    EXPECT_THAT(results, ElementsAre("gems bought"));
    EXPECT_EQ(GemsBought(), 0);
    listener->beforeGrant = nullptr;
    // The order has stayed open. Both listeners could grant it now, but only one of them may.
    manager->RetryPendingPurchases();
    Frames();
    EXPECT_EQ(GemsBought(), 1);
}

TEST_F(Purchases, OrdersThatCannotBeGrantedAreNotConfirmed) {
    Open();
    LocalStoreBook book = store->Book();
    // Nobody listens to the first product, and the store's catalog doesn't contain the second. If
    // such orders were confirmed, the player would have paid for nothing.
    for (const char* product : {"unheard", "gone"}) book.Add({.ProductId = product});
    manager->RetryPendingPurchases();
    // Without an ID it couldn't be recorded that the order was granted, and each repetition would
    // grant it again.
    store->OrderReported.Dispatch({.Cart = {{manager->GetProduct("gems"), 1}}});  // it has no ID
    // A null product stands for one that the game doesn't know. Such an order is left alone as a
    // whole, including the gems that it also contains.
    store->OrderReported.Dispatch({.Cart = {{manager->GetProduct("gems"), 1}, {nullptr, 1}}, .TransactionID = "a"});
    Frames();
    EXPECT_THAT(store->Book().Orders(), testing::SizeIs(2));
    EXPECT_EQ(GemsBought(), 0);
}

TEST_F(Purchases, ListenersCanThrowBuyAgainOrDestroyTheManager) {
    Open();
    int told = 0;
    std::string log;
    // This number hides the member `listener` for the rest of the test.
    int listener = Engine::Log::AddListener([&](const Engine::LogEntry& line) { log += line.text; });
    // Added first, so the other listener is only reached if the manager catches the exception.
    manager->OnPurchaseClaimedEvent().AddListener({store, [](const StoreProduct&, const StoreOrder&) { throw std::runtime_error("No"); }});
    // Buys twice more from inside the event. The third call destroys the object while the manager
    // is still sending the event. The store is a component of the same object, so neither pointer
    // may be used until Restart has replaced them.
    manager->OnPurchaseClaimedEvent().AddListener({store, [&](const StoreProduct&, const StoreOrder&) {
                                                       if (++told < 3) manager->InitiatePurchase("gems");
                                                       else Engine::DestroyNow(&manager->GetObject());
                                                   }});
    Buy("gems");
    Frames();
    Engine::Log::RemoveListener(listener);
    EXPECT_EQ(told, 3);
    EXPECT_THAT(log, testing::HasSubstr("'OnPurchaseClaimedEvent -> LocalStore' threw for 'gems' in order '"));
    Restart();
    Open();
    // Three purchases were claimed. The last one must already have been saved when its event
    // destroyed the manager, or it would be lost or granted twice.
    EXPECT_EQ(GemsBought(), 3);
    EXPECT_THAT(store->Book().Orders(), testing::IsEmpty());
}

TEST_F(Purchases, RestoreGrantsOwnedProductsMissingFromTheSave) {
    Open();
    Buy("hat");
    // The hat isn't consumable, so the store refuses to sell it again.
    Buy("hat");
    EXPECT_THAT(results, ElementsAre("hat bought, granted", "hat failed"));
    EXPECT_THAT(listener->failures, ElementsAre(PurchaseFailureReason::DuplicateTransaction));
    results.clear();
    auto* history = Engine::Assets::Load<PurchasingHistorySaveVariable>("data/bought");
    // Adds many later orders to the history. Even so, a restore must recognise the hat as owned
    // and not grant it again.
    for (int i = 0; i < 300; ++i) history->GetValue()->RegisterTransactionProcessed(std::to_string(i));
    manager->RestoreTransactions();
    // No purchase may start while a restore is running.
    EXPECT_FALSE(manager->InitiatePurchase("gems"));
    Frames();
    EXPECT_FALSE(manager->RestoringTransactions());
    EXPECT_THAT(results, testing::IsEmpty()) << "The player already owns the product";
    // Ends the game first, so that it can't write the progress again after the files are deleted.
    // Both files have to go, or the purchases could be loaded from the one that is left.
    application.reset();
    for (const char* file : {"dat", "old"}) std::filesystem::remove(Saving::AJsonDocDataStorage::GetFilePath("progress", file));
    Restart();
    Open();
    manager->RestoreTransactions();
    Frames();
    EXPECT_THAT(results, ElementsAre("hat bought, granted"));
}

TEST_F(Purchases, ARefundedProductCanBeBoughtAgainAtOnce) {
    Open();
    Buy("hat");
    // An order that isn't listed shortly after its payment may only be late. After a minute, its
    // absence means a refund.
    Frame(61);
    LocalStoreBook book = store->Book();
    // The hat's order stays in the book after it is confirmed, so removing it acts as the refund.
    // The manager isn't told and must find out when the player buys again.
    book.Remove(book.Orders().front().TransactionID);
    Buy("hat");
    EXPECT_THAT(results, ElementsAre("hat bought, granted", "hat bought, granted"));
}

// The player may close the shop before the stores have answered.
TEST_F(Purchases, RestoreReportsWhetherEverythingWasGranted) {
    using Toast = CustomUI::InGameNotifications::CustomUniversalNotificationEvent;
    Write("templates/shop", R"({"components": ["RectTransform", "Button",
        {"$type": "RestorePurchasesButton", "restored": "Store/Restored", "notRestored": "Store/NotRestored", "stillOpen": "Store/StillOpen"}]})");
    Open();
    std::vector<std::string> toasts;
    Core::AGame::GlobalEventAggregator().Register<Toast>([&](const Toast& toast) { toasts.push_back(toast.Translation.GetTerm()); });
    // The shop is destroyed right after the click, so the answer comes when the button no longer
    // exists. The message must still reach the listener of the global events.
    auto restore = [&] {
        auto& shop = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/shop"));
        shop.GetComponent<Engine::Button>()->Click();
        Engine::DestroyNow(&shop);
        Frames();
    };
    restore();
    // The four cases are: nothing is open, a paid order isn't delivered yet, another one waits for
    // an approval, and the store can't be reached.
    store->SetTrouble(StoreTrouble::DeliverAfterRestart);
    Buy("gems");
    restore();
    store->SetTrouble(StoreTrouble::Defer);
    Buy("coins");
    restore();
    store->SetTrouble(StoreTrouble::Unreachable);
    restore();
    EXPECT_THAT(toasts, ElementsAre("Store/Restored", "Store/StillOpen", "Store/StillOpen", "Store/NotRestored"));
}

TEST_F(Purchases, AnUnconfirmedOrderIsRememberedAfterManyOthers) {
    Open();
    // The order isn't in the store's book, so it can't be confirmed there, and the store might
    // report it again at any time.
    StoreOrder unconfirmed{.Cart = {{manager->GetProduct("gems"), 1}}, .TransactionID = "unknown to the store"};
    store->OrderReported.Dispatch(unconfirmed);
    Frames();
    auto& history = *Engine::Assets::Load<PurchasingHistorySaveVariable>("data/bought")->GetValue();
    // The history keeps a limited number of confirmed orders: after 300 of them, "0" is forgotten.
    // An unconfirmed order must not be dropped in the same way, or its next report would grant the
    // gems a second time.
    for (int i = 0; i < 300; ++i) {
        history.RegisterTransactionProcessed(std::to_string(i));
        history.RegisterTransactionConfirmed(std::to_string(i));
    }
    EXPECT_FALSE(history.HasTransactionBeenProcessed("0"));
    Restart();
    Open();
    store->OrderReported.Dispatch(unconfirmed);
    EXPECT_EQ(GemsBought(), 1);
}

TEST_F(Purchases, AChangeOfPlanReplacesTheActiveOrder) {
    Open();
    Buy("basic");
    store->EndSubscription(manager->GetProduct("basic"));
    Frames();
    // The first subscription has run out by now, so the next purchase adds a second order for the
    // same product. The change of plan has to replace this one. If it named the old order, "basic"
    // would continue beside "grand".
    wallClock += std::chrono::days(61);
    Buy("basic");
    manager->RetryPendingPurchases();
    Frames();
    manager->ChangeSubscription("basic", "grand");
    Frames();
    manager->RetryPendingPurchases();
    Frames();
    EXPECT_TRUE(manager->IsSubscriptionActive("grand"));
    EXPECT_FALSE(manager->IsSubscriptionActive("basic")) << "The player would pay for both plans";
}

TEST_F(Purchases, SubscriptionLastsUntilTheStoreEndsIt) {
    Open();
    std::vector<std::string> news;
    manager->OnSubscriptionStatusChanged().AddListener(
        {store, [&](const SubscriptionStatus& status) { news.push_back(status.ProductId + (status.IsActive ? "+" : "-")); }});
    Buy("basic");
    EXPECT_TRUE(manager->IsSubscriptionActive("basic"));
    EXPECT_FALSE(manager->IsSubscriptionActive("grand"));
    // The status hasn't changed, so this list must not cause another "basic+" in the news.
    manager->RetryPendingPurchases();
    Frames();
    manager->ChangeSubscription("basic", "grand");
    Frames();
    EXPECT_TRUE(manager->IsSubscriptionActive("grand"));
    manager->RetryPendingPurchases();
    Frames();
    // The new plan is reported before the old one ends, so the player is never without a
    // subscription in between.
    EXPECT_THAT(news, ElementsAre("basic+", "grand+", "basic-"));
    auto isActiveAfterTwoMonths = [&] {
        // Two renewals of 30 days fall into 61 days. Together with the first payment, "grand" is
        // charged 3 times.
        wallClock += std::chrono::days(61);
        manager->RetryPendingPurchases();
        Frames();
        return manager->IsSubscriptionActive("grand");
    };
    EXPECT_TRUE(isActiveAfterTwoMonths()) << "The subscription is renewed";
    EXPECT_EQ(store->Book().Charged().at("grand"), 3);
    store->EndSubscription(manager->GetProduct("grand"));
    Frames();
    EXPECT_FALSE(store->CanEndSubscription("grand"));
    EXPECT_TRUE(manager->IsSubscriptionActive("grand")) << "The current month is already paid";
    // The end was set on day 61, when the month until day 90 was paid. After another 61 days it is
    // day 122, and the subscription is over.
    EXPECT_FALSE(isActiveAfterTwoMonths());
    Buy("basic");
    wallClock += std::chrono::days(31);
    // The subscription was renewed meanwhile, so this tap must not create a second order. The
    // count also shows that the order replaced by "grand" is gone.
    Buy("basic");
    EXPECT_TRUE(manager->IsSubscriptionActive("basic"));
    EXPECT_EQ(std::ranges::count(store->Book().Orders(), "basic", &LocalOrder::ProductId), 1);
    store->SetTrouble(StoreTrouble::Refuse);
    // Called only to let the time pass. Its result is about "grand" and is ignored.
    isActiveAfterTwoMonths();
    EXPECT_FALSE(manager->IsSubscriptionActive("basic"));
}

TEST_F(Purchases, AnEndedOrderDoesNotInterruptALaterSubscription) {
    Open();
    Buy("basic");
    store->EndSubscription(manager->GetProduct("basic"));
    Frames();
    // More than the 30 days that were paid, so the first order has expired, and the next purchase
    // creates another one for the same product.
    wallClock += std::chrono::days(40);
    Buy("basic");
    std::string news;
    // Added after the second purchase, so each "+" stands for a renewal in the loop. A "-" would
    // mean that the expired order was taken for the state of the product.
    manager->OnSubscriptionStatusChanged().AddListener({store, [&](const SubscriptionStatus& status) { news += status.IsActive ? '+' : '-'; }});
    for (int month = 0; month < 3; ++month) {
        wallClock += std::chrono::days(30);
        manager->RetryPendingPurchases();
        Frames();
    }
    EXPECT_EQ(news, "+++") << "The store still lists the order that has ended";
}

TEST_F(Purchases, SubscriptionOfAnAccountDoesNotEndWhenThePlayerSignsOut) {
    Write("templates/purchasing", R"({"name": "Purchasing", "components": [{"$type": "SlowStore", "catalog": "data/store"},
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates"}]})");
    Restart();
    auto signIn = [this](const std::string& account, bool isSubscriber) {
        auto& slow = *Engine::As<SlowStore>(store);
        slow.account = account;
        // For anyone but the subscriber, the store lists only orders that have expired, as if the
        // current one belonged to another account.
        slow.listsOnlyExpired = !isSubscriber;
        // Tells the manager that the store's answers may differ now, so it asks for the orders
        // again.
        slow.StoreChanged.Dispatch();
        Frames();
        return manager->IsSubscriptionActive("basic");
    };
    Open();
    signIn("Ann", true);
    Buy("basic");
    // Both clocks pass a minute, so that the payment no longer counts as too recent to be listed.
    wallClock += std::chrono::minutes(2);
    Frame(61);
    // Without an account the order isn't listed, but that says nothing about Ann's subscription,
    // which continues.
    EXPECT_TRUE(signIn("", false));
    LocalStoreBook book = store->Book();
    // An order that ended 9 days ago passes the store's filter. So the list now contains "basic",
    // but only as expired.
    book.Add({.ProductId = "basic", .State = OrderState::Confirmed, .ExpiresAt = DateTime::UtcNow() - std::chrono::days(9), .IsEnded = true});
    EXPECT_TRUE(signIn("", false)) << "An earlier subscription of this device has ended";
    EXPECT_TRUE(signIn("Ann", true));
    // Only a list for the account that paid can show that the subscription has ended.
    EXPECT_FALSE(signIn("Ann", false)) << "It was refunded";
}

TEST_F(Purchases, AnOutdatedListOfOrdersRevertsNothing) {
    Write("templates/purchasing", R"({"name": "Purchasing", "components": [{"$type": "SlowStore", "catalog": "data/store"},
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates"}]})");
    Restart();
    Open();
    std::string news;
    manager->OnSubscriptionStatusChanged().AddListener({store, [&](const SubscriptionStatus& status) { news += status.IsActive ? '+' : '-'; }});
    bool& isSlow = Engine::As<SlowStore>(store)->isSlow;
    // Lets the manager ask for the orders, but holds the answer back. What the test does before
    // receiveList isn't in that list.
    auto requestList = [&] {
        isSlow = true;
        manager->RetryPendingPurchases();
        Frames();
    };
    auto receiveList = [&] {
        isSlow = false;
        Frames();
    };

    store->SetTrouble(StoreTrouble::Defer);
    Buy("coins");
    requestList();
    // The list on its way still contains the old ID as waiting. If the manager believed it, the
    // approved product would be locked again.
    ApproveWithNewId();
    receiveList();
    EXPECT_FALSE(manager->IsPurchaseInProgress("coins")) << "The order was approved after the request";
    store->SetTrouble(StoreTrouble::None);

    requestList();
    Buy("basic");
    receiveList();
    EXPECT_EQ(news, "+") << "The subscription was paid after the request";
    // Now the list is current, but lacks the order that was just paid.
    Engine::As<SlowStore>(store)->listsOnlyExpired = true;
    manager->RetryPendingPurchases();
    Frames();
    EXPECT_EQ(news, "+") << "A store may list the order some seconds after the payment";
    EXPECT_TRUE(manager->FindSubscription("basic"));
    Engine::As<SlowStore>(store)->listsOnlyExpired = false;

    // By this clock the new subscription has ended a month ago. It must stay on the device's
    // record of purchases all the same.
    Engine::As<SlowStore>(store)->clockError = std::chrono::days(60);
    manager->RetryPendingPurchases();
    Frames();
    EXPECT_TRUE(Core::AGame::Service<DevicePurchases>()->IsListed("basic")) << "Another store would sell the subscription again";
    Engine::As<SlowStore>(store)->clockError = {};

    listener->canGrant = false;
    Buy("gems");
    // The list contains the order as unconfirmed, because the listener couldn't grant it yet.
    requestList();
    listener->canGrant = true;
    // The same order arrives directly and is granted. The older list then brings it a second time.
    // back() is the latest order, the one for the gems.
    store->OrderReported.Dispatch({.Cart = {{manager->GetProduct("gems")}}, .TransactionID = store->Book().Orders().back().TransactionID});
    Frames();
    EXPECT_EQ(GemsBought(), 1);
    receiveList();
    EXPECT_FALSE(manager->IsPurchaseInProgress("gems")) << "The order was confirmed after the request";
    EXPECT_EQ(GemsBought(), 1);

    int warnings = 0;
    int log = Engine::Log::AddListener([&](const Engine::LogEntry& line) { warnings += line.level > Engine::LogLevel::Info; });
    // While the confirmation is on its way, the store still lists the order as open. The retry
    // must notice that it is already being confirmed.
    Engine::As<SlowStore>(store)->confirmsSlowly = true;
    Buy("gems");
    manager->RetryPendingPurchases();
    Frames();
    Engine::As<SlowStore>(store)->confirmsSlowly = false;
    Frames();
    Engine::Log::RemoveListener(log);
    EXPECT_EQ(GemsBought(), 2);
    EXPECT_EQ(warnings, 0) << "The order was confirmed twice";
}

// The phone sleeps while a list is on the way that doesn't contain the approved order yet.
TEST_F(Purchases, AListFromBeforeTheApprovalDoesNotShowARefusal) {
    Write("templates/purchasing", R"({"name": "Purchasing", "components": [{"$type": "SlowStore", "catalog": "data/store"},
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates"}]})");
    Restart();
    Open();
    store->SetTrouble(StoreTrouble::Defer);
    Buy("gems");
    // The ID that was waiting disappears, which looks like a refusal until the approved order is
    // listed with a new one.
    store->Book().Remove(store->Book().Orders().front().TransactionID);
    manager->RetryPendingPurchases();
    // About 50 seconds, just short of the minute after which a refusal is reported.
    for (int i = 0; i < 10; ++i) Frame(5), Frames(4);
    // The next list is requested before the approval and arrives after the minute is over. It
    // doesn't contain the order, but mustn't decide: only a list requested later can show a
    // refusal.
    Engine::As<SlowStore>(store)->isSlow = true;
    Frame(5), Frames(4);
    store->Book().Add({.ProductId = "gems"});
    Frame(20);
    Engine::As<SlowStore>(store)->isSlow = false;
    for (int i = 0; i < 3; ++i) Frame(5), Frames(4);
    EXPECT_THAT(listener->failures, testing::IsEmpty());
    EXPECT_EQ(GemsBought(), 1);
}

TEST_F(Purchases, ManagerInitializesWithoutAStoreConnection) {
    store->SetTrouble(StoreTrouble::Unreachable);
    std::vector<std::string> reasons;
    manager->OnBillingUnavailableEvent().AddListener({store, [&](const std::string& reason) { reasons.push_back(reason); }});
    Open();
    EXPECT_FALSE(manager->Initialized());
    // Moves the time without any frame. The attempt to connect must still end within the next ten
    // seconds of play.
    now += 3600;  // the device sleeps
    for (int i = 0; i < 10; ++i) Frame(1);
    // The manager counts as initialized, so the game can go on, although nothing can be bought.
    EXPECT_TRUE(manager->Initialized());
    EXPECT_THAT(reasons, ElementsAre("store connection threw: There is no connection to the store"));
    EXPECT_FALSE(manager->InitiatePurchase("gems"));
    store->SetTrouble(StoreTrouble::None);
    // The manager tries to connect again by itself after a while, without a call from the game.
    Frame(31);
    Frames();
    EXPECT_TRUE(manager->InitiatePurchase("gems"));

    store->SetTrouble(StoreTrouble::Unreachable);
    // The task is kept, because its result is the only sign of the failure: the event for the
    // player must not be sent again.
    Engine::Task<bool> restore = manager->RestoreTransactions();
    Frames();
    EXPECT_FALSE(restore.Result()) << "The restore must report its failure";
    manager->RetryPendingPurchases();
    for (int second = 0; second < 60; ++second) Frame(1);
    EXPECT_THAT(reasons, testing::SizeIs(1)) << "Players without a network must not be interrupted again";
}

}  // namespace
}  // namespace Orvo::Purchasing
