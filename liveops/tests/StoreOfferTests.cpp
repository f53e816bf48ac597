/*
 * Runs offer purchases against a simulated store and checks that each paid order ends as exactly
 * the right reward in the wallet. The fixture writes JSON assets, Restart() builds the store,
 * listener and purchasing manager from them, and Buy() places an order and runs a few frames for
 * the answer. Wallets, purchase history and the store's book outlive a Restart(), so a test can
 * change an asset, restart and compare balances. Rewards are coins whose claimer asks a static
 * function for its behaviour. The last test drives all of this at random while the game is killed
 * again and again.
 */
#include <unistd.h>

#include "engine/Log.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/saving/tests/KilledGame.h"
#include "liveops/offers/StorePurchases.h"
#include "liveops/tests/OfferTest.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/LocalStore.h"

namespace Orvo::UniversalOffers {
namespace {

using Purchasing::StoreTrouble;
using testing::ElementsAre;
using enum OfferPurchaseFailureReason;

// A reward of coins. Claiming it may fail, throw, or buy something else first.
struct MoodyReward : Rewards::ARewardInstance {
    static void Describe(Engine::TypeBuilder<MoodyReward>& type) {
        type.Base<ARewardInstance>();
        // The amount is part of the saved data, because a purchase can be granted after a restart,
        // when the offer may already show another reward.
        type.Saved<&MoodyReward::amount>();
    }
    Rewards::Reward GetCopy() const override { return std::make_shared<MoodyReward>(*this); }
    int amount = 0;
};
struct MoodyPreset : Rewards::ARewardPreset {
    static void Describe(Engine::TypeBuilder<MoodyPreset>& type) { type.Field<&MoodyPreset::amount>(); }
    // Both arguments are ignored and each call makes a new instance, so the reward depends on the
    // amount alone and tests can predict balances exactly.
    Rewards::Reward TryGenerateReward(bool, const Rewards::IRewardGeneratorContext*) const override {
        auto reward = std::make_shared<MoodyReward>();
        reward->amount = amount;
        return reward;
    }
    int amount = 0;
};
struct MoodyClaimer : Rewards::ARewardClaimer<MoodyReward> {
    static void Describe(Engine::TypeBuilder<MoodyClaimer>&) {}
    bool Claim(MoodyReward& reward, Rewards::ClaimResultContext&) override {
        // The mood is asked before any coins are added, so a refusal or an exception leaves the
        // wallet as it was. A mood that buys something else finishes that purchase first. An empty
        // function means the claim succeeds.
        if (mood && !mood()) return false;
        auto* currencies = Core::AGame::Service<Currencies::ICurrencyManager>();
        currencies->AddCurrency({Engine::Assets::Load<Currencies::ABaseCurrencyDefinition>("data/coins"), static_cast<double>(reward.amount)});
        return true;
    }
    // Static because the claimer is created from JSON and tests hold no pointer to it. It
    // therefore outlives a single test and has to be cleared.
    inline static std::function<bool()> mood;
};
const Engine::Described<MoodyReward> reward;
const Engine::Described<MoodyPreset> preset;
const Engine::Described<MoodyClaimer> claimer;

// The store sells "patron" once and "crate" without a limit.
class StoreOfferTest : public OfferTest {
protected:
    // Only writes assets and doesn't start the game, so a test can still replace any of them
    // before its first Restart().
    explicit StoreOfferTest(std::filesystem::path saves = {}) : OfferTest(std::move(saves)) {
        Write("templates/economy", R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"},
            {"$type": "GlobalRewardClaimer", "claimers": [{"$type": "GlobalWalletRewardClaimer", "claimSilently": true}, {"$type": "MoodyClaimer"}]},
            {"$type": "GlobalCurrencyClaimer", "regInGlobalManager": true}]})");
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "OfferDefinitionsTranslator", "asset": "data/offers"},
            {"type": "CustomProductCatalog", "asset": "data/sold"}]})");
        // The game's catalog and the store's own catalog list the same IDs. A test that sells
        // another product has to replace both.
        Write("data/sold", R"({"$type": "CustomProductCatalog", "products": [{"ID": "one"}, {"ID": "two"}]})");
        Write("data/store", R"({"$type": "LocalStoreCatalog", "products": [{"ID": "one"}, {"ID": "two"}]})");
        Write("data/history", R"({"$type": "PurchasingHistorySaveVariable", "saveID": "purchases", "dataContainerDefinition": "data/progress"})");
        WriteStore("None");
        WriteOffer("patron", Product("one"), R"(, "oneTimePurchase": true, "reward": )" + Coins(1000));
        WriteOffer("crate", Product("two"), R"(, "reward": )" + Coins(300));
    }
    // OfferTorture stores a lambda that captures its fixture. If it stayed in the static member, a
    // claim in a later test would call into a destroyed object.
    ~StoreOfferTest() override { MoodyClaimer::mood = nullptr; }

    // Doubled braces are fmt's escape for a single one. Product("one") gives a "pricing" member
    // without outer braces, to be placed inside an offer, while Coins(300) gives the complete
    // object {"$type": "MoodyPreset", "amount": 300}.
    static std::string Product(const char* id) { return fmt::format(R"("pricing": {{"type": "RealCurrency", "product": "{}"}})", id); }
    static std::string Coins(int amount) { return fmt::format(R"({{"$type": "MoodyPreset", "amount": {}}})", amount); }

    // The trouble goes into the template, so a store has it from its creation in Restart().
    // SetTrouble() instead changes only the store that is running.
    void WriteStore(const std::string& trouble) {
        Write("templates/purchasing", R"({"name": "Purchasing", "components": [
            {"$type": "LocalStore", "catalog": "data/store", "trouble": ")" +
                                          trouble + R"("}, "OfferPurchaseListener",
            {"$type": "IAPManager", "initializeOnAwake": false, "purchaseListeners": ["#Purchasing:OfferPurchaseListener"],
             "purchasingHistorySaveVariable": "data/history"}]})");
    }
    void Restart() override {
        OfferTest::Restart();
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/purchasing"));
        store = object.GetComponent<Purchasing::LocalStore>();
        listener = object.GetComponent<OfferPurchaseListener>();
        purchasing = object.GetComponent<Purchasing::IAPManager>();
        // The template turns off initializeOnAwake, so purchasing starts only with the explicit
        // call below, after Load() and after the game counts as loaded. The frames at the end give
        // the initialization time to finish.
        purchasing->Load({});
        Core::AGame::SetIsLoaded(true);
        purchasing->InitializePurchasing();
        Frames();
    }
    void Frames(int count = 8) {
        // Eight frames are only 0.08 seconds of game time. That is enough for an answer from the
        // store, but far below the waits that tests step through with whole seconds.
        for (int i = 0; i < count; ++i) Frame(0.01);
    }
    void PassAMinute() {
        // 70 steps of one second, which leaves a margin beyond the full minute.
        for (int second = 0; second < 70; ++second) Frame(1);
    }
    PurchaseState Buy(const std::string& offer) {
        auto purchase = PurchaseOffer(Offer(offer), "test");
        Frames();
        // Undefined means that no answer has come within the eight frames, for example for a
        // deferred order. It must not be confused with Failed, because the order may still be
        // granted later.
        return purchase.IsDone() ? purchase.Result().State : PurchaseState::Undefined;
    }

    // Set by Restart() and null before the first one. Every Restart() replaces them, so don't keep
    // copies across it.
    Purchasing::LocalStore* store = nullptr;
    OfferPurchaseListener* listener = nullptr;
    Purchasing::IAPManager* purchasing = nullptr;
};

TEST_F(StoreOfferTest, ReportsIfAStorePurchaseSucceededOrFailed) {
    Restart();
    std::vector<std::string> told;
    auto& manager = *Core::AGame::Service<OfferManager>();
    manager.OfferPurchased.AddListener([&](const PurchaseContext& purchase) { told.push_back(purchase.OfferID + " at " + purchase.LocationID); });
    manager.OfferFailed.AddListener([&](const PurchaseContext& purchase) { told.push_back("no " + purchase.OfferID); });
    store->SetTrouble(StoreTrouble::Refuse);
    EXPECT_EQ(Buy("patron"), PurchaseState::Failed);
    store->SetTrouble(StoreTrouble::None);
    EXPECT_EQ(Buy("patron"), PurchaseState::Success);
    EXPECT_EQ(Buy("patron"), PurchaseState::Failed) << "It is sold once";
    EXPECT_THAT(told, ElementsAre("no patron", "patron at test", "no patron"));
    EXPECT_EQ(Balance(coins), 1000);
    // Calls the listener directly, without an order in the store's book. The quantity multiplies
    // the reward: 1000 + 3 * 300 = 1900.
    EXPECT_TRUE(listener->ProcessPurchase(*purchasing->GetProduct("two"), 3)) << "An order of three from another device";
    EXPECT_EQ(Balance(coins), 1900);
}

TEST_F(StoreOfferTest, GrantsTheDisplayedRewardAfterARestart) {
    Restart();
    store->SetTrouble(StoreTrouble::DeliverAfterRestart);
    Buy("patron");
    EXPECT_EQ(Balance(coins), 0);
    EXPECT_EQ(Buy("patron"), PurchaseState::Failed) << "The store is still processing the order";
    for (int second = 0; second < 40; ++second) Frame(1);  // until the game no longer waits for the store's answer
    auto restore = purchasing->RestoreTransactions();
    // No frame runs between the start of the restore and this purchase, so the restore can't have
    // finished yet.
    EXPECT_EQ(Buy("patron"), PurchaseState::Failed) << "Nothing can be bought during a restore";
    // One update changes the reward of the offer, and another one removes the offer.
    WriteOffer("patron", Product("one"), R"(, "oneTimePurchase": true, "reward": )" + Coins(1));
    Write("data/offers", R"({"$type": "OfferDefinitionsTranslator", "definitions": []})");
    // The first start must grant the 1000 coins shown at the purchase, not the 1 coin written
    // since. The second start proves that the same order isn't granted again, which would give
    // 2000.
    for (int start = 0; start < 2; ++start) {
        Restart();
        EXPECT_EQ(Balance(coins), 1000);
        EXPECT_EQ(Core::AGame::Service<OfferManager>()->PurchasedOffers().Count("patron"), 1);
    }
}

// The game is killed at each step of a purchase that another person approves later. Then an update changes the reward. The store may list the approved
// order late, with a new ID.
TEST_F(StoreOfferTest, GrantsTheDisplayedRewardAfterAnApproval) {
    // Counts orders over all rounds, because the wallet is never emptied between them.
    std::size_t paid = 0;
    for (int frames = 0; frames < 10; ++frames) {
        WriteOffer("crate", Product("two"), R"(, "reward": )" + Coins(300));
        WriteStore("Defer");
        Restart();
        auto purchase = PurchaseOffer(Offer("crate"), "test");
        // Values 0 to 9 give 0, 0, 1, 1, 2, 2, 3, 3, 4, 4 frames before the restart. Each moment
        // is thus tried twice: even rounds approve the order in place, odd rounds replace it by
        // one with a new ID.
        Frames(frames / 2);
        Restart();
        PassAMinute();  // nobody has approved it yet
        WriteOffer("crate", Product("two"), R"(, "reward": )" + Coins(1));
        Purchasing::LocalStoreBook book = store->Book();
        // Copied, because the loop below changes the book and the number of orders is still needed
        // afterwards. It is empty if the restart came before the store had noted the order, and
        // then nothing is owed.
        std::vector<Purchasing::LocalOrder> orders = book.Orders();
        bool hasNewId = frames % 2 == 1;
        for (const auto& order : orders) hasNewId ? book.Remove(order.TransactionID) : book.Approve(order.TransactionID);
        Restart();
        for (int second = 0; second < 40; ++second) Frame(1);
        // Comes 40 seconds after the start and without the old transaction ID, so only the product
        // can connect it with the saved purchase.
        if (hasNewId && !orders.empty()) book.Add({.ProductId = "two"});
        PassAMinute();
        paid += orders.size();
        // A grant at the new price would add 1 instead of 300 and show up here in the round where
        // it happens.
        EXPECT_EQ(Balance(coins), 300 * paid) << frames;
    }
    // Without any orders, each check above would pass as 0 == 0. At least six of the ten rounds
    // have to reach the store.
    EXPECT_GT(paid, 5u);
}

// A sale has a product of its own. When it ends, the offer has another product than the purchase that waits for an approval or for the store's answer.
TEST_F(StoreOfferTest, SellsNoOfferTwiceWhileAPurchaseHasNoResult) {
    WriteOffer("purse", Product("one"),
               R"(, "oneTimePurchase": true, "variants": [{"$type": "PeriodicSaleVariant", "id": "sale", )" + Product("two") +
                   R"(, "start": "2024-05-01T00:00:00", "end": "2100-01-01T00:00:00", "duration": "2.00:00:00",
        "cooldown": "14.00:00:00"}], "reward": )" +
                   Coins(100));
    for (StoreTrouble trouble : {StoreTrouble::Defer, StoreTrouble::DeliverAfterRestart}) {
        Restart();
        store->SetTrouble(trouble);
        EXPECT_EQ(Offer("purse").Pricing().ProductID(), "two");
        Buy("purse");
        Frame(31);  // until the game no longer waits for the store's answer
        Frames();
        // The sale lasts two days, so three days later it is over and the offer is back to its
        // normal product.
        Later(std::chrono::days(3));
        EXPECT_EQ(Offer("purse").Pricing().ProductID(), "one");
        // Product "one" has no order of its own, so a check by the current product alone would let
        // this purchase through. The open order for "two" has to block the whole offer.
        EXPECT_EQ(Buy("purse"), PurchaseState::Failed);
        EXPECT_EQ(store->Book().Orders().size(), 1u) << Engine::EnumText(trouble);
        EXPECT_EQ(ProductInProgress(Offer("purse")), "two");
        // Withdrawing the order ends the open purchase without a grant. The next round needs that,
        // since it buys the same one-time offer and again expects exactly one order.
        store->Book().Remove(store->Book().Orders().front().TransactionID);
        purchasing->RetryPendingPurchases();
        PassAMinute();
        // Together with the three days above this makes 14, the length of the cooldown, so the
        // next round starts during a sale and sees product "two" again.
        Later(std::chrono::days(11));  // until the next sale
    }
}

TEST_F(StoreOfferTest, RefundOfAPermanentProductReturnsTheAds) {
    Write("data/sold", R"({"$type": "CustomProductCatalog", "products": [{"ID": "forever", "type": "NonConsumable"}]})");
    Write("data/store", R"({"$type": "LocalStoreCatalog", "products": [{"ID": "forever"}]})");
    Write("templates/economy", R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"},
        {"$type": "GlobalRewardClaimer", "claimers": [{"$type": "RemoveAdsRewardClaimer"}]}]})");
    WriteOffer("quiet", Product("forever"), R"(, "oneTimePurchase": true, "reward": {"$type": "RemoveAdsRewardPreset"})");
    Restart();
    EXPECT_EQ(Buy("quiet"), PurchaseState::Success);
    // The order is still in the book, so this retry must not take the ads back.
    purchasing->RetryPendingPurchases();
    Frames();
    EXPECT_TRUE(videos->HasRemoveAds());
    EXPECT_FALSE(Offer("quiet").IsAvailable());
    Purchasing::LocalStoreBook book = store->Book();
    // The order of a permanent product stays in the book after it was granted, so there is one to
    // take. Removing it plays the refund, which the next retry notices.
    Purchasing::LocalOrder order = book.Orders().front();
    book.Remove(order.TransactionID);
    purchasing->RetryPendingPurchases();
    Frames();
    EXPECT_FALSE(videos->HasRemoveAds());
    EXPECT_EQ(Buy("quiet"), PurchaseState::Success);
    EXPECT_TRUE(videos->HasRemoveAds());
}

// The store can report an order that this save doesn't contain, for example from another phone. Then the player gets the current reward of the offer.
TEST_F(StoreOfferTest, GrantsTheCurrentRewardForAnOrderFromAnotherDevice) {
    Restart();
    Buy("crate");
    EXPECT_EQ(Balance(coins), 300);
    // Leaves a refused purchase behind that was shown with 1000 coins. The last check would give
    // 1800 instead of 2800 if that reward were used.
    store->SetTrouble(StoreTrouble::Refuse);
    Buy("patron");
    Frame(1);
    auto restore = purchasing->RestoreTransactions();
    EXPECT_EQ(Buy("crate"), PurchaseState::Failed) << "Nothing can be bought during a restore";
    WriteOffer("crate", Product("two"), R"(, "reward": )" + Coins(500));
    WriteOffer("patron", Product("one"), R"(, "reward": )" + Coins(2000));
    Restart();
    EXPECT_TRUE(listener->ProcessPurchase(*purchasing->GetProduct("two"), 1));
    // 300 from the finished purchase plus the current 500. Neither that purchase nor the one that
    // failed during the restore may supply its old 300.
    EXPECT_EQ(Balance(coins), 800);
    EXPECT_TRUE(listener->ProcessPurchase(*purchasing->GetProduct("one"), 1));
    EXPECT_EQ(Balance(coins), 2800) << "A refused purchase must not determine the reward";
}

TEST_F(StoreOfferTest, AnOrderWaitsUntilItsRewardIsKnown) {
    Restart();
    store->Book().Add({.ProductId = "two"});
    // The first element spells out std::pair because the type of the list can't be deduced from
    // the plain braces of the others. The rounds use an unknown reward type, no reward, and at
    // last a valid one.
    for (const auto& [reward, isKnown] :
         {std::pair(std::string(R"(, "reward": {"$type": "UnknownRewardPreset"})"), false), {"", false}, {R"(, "reward": )" + Coins(300), true}}) {
        WriteOffer("crate", Product("two"), reward);
        Restart();
        PassAMinute();
        EXPECT_EQ(Balance(coins), isKnown ? 300 : 0) << reward;
        // The order may leave the book only once its reward was granted. If it were confirmed
        // earlier, the paid reward would be lost.
        EXPECT_EQ(store->Book().Orders().empty(), isKnown) << reward;
    }
}

TEST_F(StoreOfferTest, CountsAWatchedVideoAdNextTimeIfThePurchaseFailed) {
    WriteOffer("film", R"("pricing": {"type": "AdvertVirtualCurrency", "prices": [{"currency": "data/gems", "amount": 5}]})",
               R"(, "reward": )" + Coins(7));
    Restart();
    Money().AddCurrency({gems, 5});
    auto purchase = PurchaseOffer(Offer("film"), "test");
    // The gems vanish while the video runs, so the video is watched but the price can't be paid.
    Money().SetCurrency({gems, 0});
    EndVideo(true);
    EXPECT_EQ(purchase.Result().FailureReason, InsufficientFunds);
    Money().AddCurrency({gems, 5});
    MoodyClaimer::mood = [] { return false; };
    // Finished at once without EndVideo(), because the video from the first attempt still counts.
    EXPECT_EQ(PurchaseOffer(Offer("film"), "test").Result().FailureReason, ClaimingRewardFailed);
    MoodyClaimer::mood = nullptr;
    EXPECT_EQ(PurchaseOffer(Offer("film"), "test").Result().State, PurchaseState::Success);
    // The third attempt succeeds with the same video and the same 5 gems, so the failed claim used
    // up neither. The list holds coins first, then gems.
    EXPECT_THAT(Purse(), ElementsAre(7, 0));
    Money().AddCurrency({gems, 5});
    EXPECT_FALSE(PurchaseOffer(Offer("film"), "test").IsDone()) << "The next purchase needs another video";
}

// A player buys with gems, ads and real money, while claimers and listeners fail or buy more, and the store has errors. The player must receive
// everything that was paid, exactly once.
class OfferTorture : public StoreOfferTest {
protected:
    // Enough for 100000 purses at 10 gems each. Check() works out the gems spent from this
    // starting value, so it is paid in only once, in the constructor.
    static constexpr int wealth = 1000000;

    // The process ID in the path keeps test runs at the same time from sharing saves.
    OfferTorture() : StoreOfferTest(std::filesystem::exists("/dev/shm") ? fmt::format("/dev/shm/offer-torture-{}", getpid()) : "") {
        // Raises the threshold above Exception, because BehaveRandomly() throws on purpose. The
        // destructor sets it back for the tests that follow.
        Engine::Log::PrintFrom(static_cast<Engine::LogLevel>(static_cast<int>(Engine::LogLevel::Exception) + 1));
        WriteOffer("purse", Price("gems", 10), R"(, "reward": )" + Coins(100));
        WriteOffer("film", R"("pricing": {"type": "Advert", "advertCount": 2})", R"(, "reward": )" + Coins(5));
        Write("data/seen", R"({"$type": "PersistentIntVariable", "saveID": "seen", "dataContainerDefinition": "data/progress"})");
        Restart();
        Money().AddCurrency({gems, wealth});
        Frame();
    }
    ~OfferTorture() override {
        std::filesystem::remove_all(Engine::Paths::PersistentData());
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }

    static int Random(int end) { return Engine::Random::Range(0, end); }
    static Saving::PersistentIntVariable& Seen() { return *Engine::Assets::Load<Saving::PersistentIntVariable>("data/seen"); }

    // Returns the number of purchases, or -1 if something was lost or doubled.
    int Check(bool isQuiet) {
        auto& manager = *Core::AGame::Service<OfferManager>();
        auto count = [&](const char* offer) { return manager.PurchasedOffers().Count(offer); };
        Purchasing::LocalStoreBook book = Purchasing::LocalStoreBook::Read();
        // Rewards of video ads that aren't counted yet.
        auto earned = std::ssize(Engine::Assets::Load<Saving::PersistentStringListVariable>("data/earned")->GetValue()->List);
        int paid = 0, open = 0, received = count("crate");
        for (const auto& [product, times] : book.Charged()) paid += times;
        for (const auto& order : book.Orders()) open += order.State == Purchasing::OrderState::Pending;
        // Each watched video must be used up by a film (two each), counted towards the next one,
        // or still in the earned list. A pending order may or may not be granted yet: with 5 paid
        // and 1 open, 4 or 5 crates are right. In a quiet moment only 4 is, because an order that
        // is still open must not have been granted.
        bool isRight = Balance(gems) == wealth - 10 * count("purse") &&
                       Seen().GetValue() == 2 * count("film") + manager.WatchedVideos("film") + earned &&
                       Balance(coins) == 100 * count("purse") + 5 * count("film") + 300 * received && received <= paid && received >= paid - open &&
                       (!isQuiet || received == paid - open);
        return isRight ? count("purse") + count("film") + received : -1;
    }
    void BuySomethingMore() {
        // Purchases made here run claimers and listeners that can come back to this method. The
        // limit allows three levels, or the recursion might not end.
        if (_depth > 2) return;
        ++_depth;
        TryPurchaseOffer(Offer("purse"));
        --_depth;
    }
    // Decides at random how a claimer or listener behaves.
    bool BehaveRandomly() {
        int mood = Random(8);
        // 0 throws, 1 buys more and then succeeds, 2 refuses, and the rest succeed. The refusal
        // matters only to the claimer, since both listeners drop the result.
        if (mood == 0) throw std::runtime_error("A bad day");
        if (mood == 1) BuySomethingMore();
        return mood != 2;
    }
    void WatchVideo() {
        PurchaseOffer(Offer("film"), "test");
        // No video starts if enough of them were already counted, and then there is none to end.
        if (!Orvo::Adverts::IsVideoRunning()) return;
        bool isWatched = Random(4) > 0;
        if (isWatched) {
            // This is the test's own count, which Check() compares with the game's. It is marked
            // for saving at the end of the frame, because a kill that lost it while the game kept
            // the video would look like an error.
            ++Seen();
            Seen().SetDirty(DirtyFlag::OnEndOfFrame);
        }
        EndVideo(isWatched);
    }
    [[noreturn]] void PlayUntilKilled(const Saving::KilledGame::Report& report) {
        // Judges what the last kill left behind, before any random behaviour is installed. Orders
        // may still be open, so the strict rule doesn't apply yet.
        report(Check(false));
        MoodyClaimer::mood = [this] { return BehaveRandomly(); };
        Money().SignalOnCurrencyChange().AddListener([this](Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) { BehaveRandomly(); });
        Core::AGame::Service<OfferManager>()->OfferPurchased.AddListener([this](const PurchaseContext&) { BehaveRandomly(); });
        for (;;) {
            for (int i = Random(10); i >= 0; --i) {
                TryPurchaseOffer(Offer("purse"));
                WatchVideo();
                auto trouble = static_cast<StoreTrouble>(Random(8));
                bool waitsForRestart = trouble == StoreTrouble::Defer || trouble == StoreTrouble::DeliverAfterRestart;
                // An order that waits for a restart blocks further purchases of its offer, so
                // these two troubles are mostly replaced by None. Otherwise few crates would be
                // sold between two kills.
                store->SetTrouble(waitsForRestart && Random(4) > 0 ? StoreTrouble::None : trouble);
                PurchaseOffer(Offer("crate"), "test");
                Frames(Random(4));
            }
            store->SetTrouble(StoreTrouble::None);
            // Each step of 31 seconds is longer than the game waits for an answer from the store,
            // so open purchases can settle.
            for (int second = 0; second < 6; ++second) Frame(31);
            // The claimer must not fail during this retry, or a paid crate could stay ungranted
            // and break the strict check. The listeners keep behaving at random.
            auto mood = std::exchange(MoodyClaimer::mood, nullptr);
            purchasing->RetryPendingPurchases();
            Frames();
            MoodyClaimer::mood = mood;
            report(Check(true));
        }
    }

private:
    int _depth = 0;
};

TEST_F(OfferTorture, GrantsEachPaidOfferOnceIfTheGameIsKilled) {
    Saving::KilledGame::PlayAndKill(100, [this](const auto& report) {
        // Loads the saves as the killed game left them, so that the first report covers the damage
        // a kill could do.
        Restart();
        PlayUntilKilled(report);
    });
}

}  // namespace
}  // namespace Orvo::UniversalOffers
