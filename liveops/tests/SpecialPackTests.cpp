/*
 * Tests timed packs of coins and a VIP subscription, both bought through a local store. Restart
 * builds the game anew from the assets and the save, and Open then connects the store, so between
 * the two a test can check what the game knows without it. State lives in places that tests change
 * separately: the save, the device's preferences and purchase files, the store's book of orders,
 * and wallClock. Changing one of them plays another phone, a refund or a wrong clock. The results
 * are the active pack, the balance, and the membership with its unclaimed days.
 */
#include "engine/content/Preferences.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "framework/saving/SaveSerializer.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/specialpacks/SpecialPackDisplay.h"
#include "liveops/vip/VipSubscription.h"
#include "services/ads/IAds.h"
#include "services/cloud/backend/ParseBackend.h"
#include "services/purchasing/stores/StoreDevice.h"
#include "services/purchasing/tests/PurchasingTest.h"

namespace Orvo::SpecialOffers {
namespace {

using DataStructures::Decimal;
using testing::ElementsAre;

// Three packs of 10, 20 and 30 coins. Each is available for a day, and the next one comes three days after it. The product "grand" makes the player a
// VIP member.
class SpecialPackTest : public Purchasing::PurchasingTest {
protected:
    SpecialPackTest() {
        Write("data/packs", R"({"$type": "SpecialPacksVariable", "saveID": "packs", "dataContainerDefinition": "data/progress"})");
        Write("data/vip", R"({"$type": "VipDataVariable", "saveID": "vip", "dataContainerDefinition": "data/progress"})");
        Write("data/given", R"({"$type": "SpecialPackResolver"})");
        Write("data/circle", R"({"$type": "VipConfig"})");
        std::string offers, products;
        // Pack i gives 10 * i coins, so a balance shows which one was granted. Offers and products
        // use the same IDs, so both lists must change together.
        for (int i = 1; i <= 3; ++i) {
            offers += fmt::format(
                R"({}{{"ID": "gems{}", "duration": 24, "reward": {{"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": {}}}}})",
                i > 1 ? ", " : "", i, 10 * i);
            products += fmt::format(R"({}{{"productID": "gems{}", "rewardResolver": "data/given"}})", i > 1 ? ", " : "", i);
        }
        // RemoteDataCanChangeThePacksAndTheirConditions reaches the packs manager as
        // components[1], so the order of the components matters.
        Write("templates/packs", R"({"name": "Packs", "components": [{"$type": "LocalTimerManager", "updateInterval": 1},
            {"$type": "SpecialPacksManager", "data": "data/packs", "minDelayHours": 72, "offers": [)" +
                                     offers + R"(]},
            {"$type": "VipManager", "data": "data/vip", "config": "data/circle"}, {"$type": "VipSubscription", "productID": "grand", "vipType": "Premium", "removesAds": true},
            {"$type": "PurchaseListener", "purchaseDefinitions": [)" +
                                     products + "]}]}");
        Engine::Json economy = Engine::Content::Read("templates/economy");
        for (auto& service : economy["components"]) {
            // Memberships are claimed as rewards too, and the claimer of the economy needs this
            // part to accept them.
            if (service["$type"] == "GlobalRewardClaimer") service["claimers"].push_back({{"$type", "VipRewardClaimer"}});
        }
        Write("templates/economy", economy.dump());
        Restart();
        Open();
    }
    void Restart() override {
        PurchasingTest::Restart();
        listener->refused = {"gems1", "gems2", "gems3"};  // leaves these products to the purchase listener of the packs
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/packs"));
        for (auto* service : object.GetComponents<Loader::ILoadable>()) service->Load({});
        // Without this, the refused gems products would have no listener to grant them.
        manager->AddPurchaseListener(*object.GetComponent<Purchasing::PurchaseListener>());
    }
    void Later(TimeSpan time) {
        wallClock += time;
        // Moving the clock doesn't run the timers by itself. A frame of 2 is longer than their
        // update interval of 1, so both frames update them.
        Frame(2);
        Frame(2);
    }
    static SpecialPacksManager& Packs() { return *Core::AGame::Service<SpecialPacksManager>(); }
    static std::string Active() { return Packs().ActiveOffer() ? Packs().ActiveOffer()->OfferID : ""; }
    static SpecialPacksSO& Data() { return *Engine::Assets::Load<SpecialPacksVariable>("data/packs")->GetValue(); }
    // Looks the membership up on each call, so a test can use it after Restart or after another
    // save was loaded.
    static const Entities::Vip::VipMembership& Membership() {
        return Engine::Assets::Load<Entities::Vip::VipDataVariable>("data/vip")->GetValue()->Of(Entities::Vip::VipType::Premium);
    }
};

TEST_F(SpecialPackTest, OffersTheNextLargerPackAfterAPurchase) {
    EXPECT_TRUE(Packs().TryStartOffer());
    EXPECT_EQ(Active(), "gems1");
    EXPECT_FALSE(Packs().TryStartOffer());
    Later(std::chrono::hours(20));
    Buy("gems1");
    EXPECT_EQ(Balance(coins), 10);
    EXPECT_EQ(Active(), "");
    EXPECT_EQ(Packs().GetNumTimesBought("gems1"), 0) << "A purchase of the last 90 seconds isn't counted yet";
    // The rest of 72 hours starts with the purchase. After 71 hours it still runs, and the hour
    // added below ends it.
    Later(std::chrono::hours(71));
    EXPECT_EQ(Packs().GetNumTimesBought("gems1"), 1);
    // Puts the purchase a year into the future, as if the clock had been set back since. The rule
    // about the last 90 seconds must not hide it.
    Data().BoughtTimes["gems1"] = Timer::TimerUtils::Now() + std::chrono::days(365);
    EXPECT_EQ(Packs().GetNumTimesBought("gems1"), 1) << "Bought while the clock was ahead";
    EXPECT_FALSE(Packs().TryStartOffer());
    Later(std::chrono::hours(1));
    // One number for each pack in order. Pack 1 was bought, so pack 2 alone can come, with weight
    // 2.
    EXPECT_THAT(Packs().GetOfferWeights(), ElementsAre(0, 2, 0));
    EXPECT_TRUE(Packs().TryStartOffer());
    Later(std::chrono::hours(25));
    EXPECT_EQ(Active(), "") << "The pack has expired";
    // After its expiry pack 2 drops from 2 to 2/3, and the smaller pack 1 can come again with 1.
    EXPECT_THAT(Packs().GetOfferWeights(), ElementsAre(1, 2.0f / 3, 0));
    Data().BoughtCounts["gems2"] = 1;
    EXPECT_THAT(Packs().GetOfferWeights(), ElementsAre(0, 0, 3)) << "The largest pack that has never expired is preferred";
}

TEST_F(SpecialPackTest, RemoteDataCanChangeThePacksAndTheirConditions) {
    Write("data/specials", R"({"$type": "SpecialPacksConfig", "offers": [
        {"ID": "gems1", "duration": 24, "reward": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10}}]})");
    Engine::Json packs = Engine::Content::Read("templates/packs");
    packs["components"][1]["config"] = "data/specials";
    Write("templates/packs", packs.dump());
    Restart();
    Open();
    int refused = 0;
    // The tolerant serializer reports a problem and goes on, so the counter shows how many parts
    // of the data were refused.
    auto remote = Saving::SaveSerializer::Tolerant(Saving::SaveSerializer::Global(), [&](const Engine::JsonProblem&) { ++refused; });
    auto change = [&](const char* text) {
        // Changes the loaded config in place, so the manager sees the new values without a
        // restart, and what the text leaves out stays.
        remote.PopulateTree(Engine::Json::parse(text), *Engine::Assets::Load<SpecialPacksConfig>("data/specials"));
    };
    change(R"({"offerGens": {"gems1": {"requirement": {"$type": "ManualToggleRequirement", "enabledVal": false}}}})");
    EXPECT_FALSE(Packs().TryStartOffer()) << "The condition of the pack";
    change(R"({"offerGens": {"gems1": {"requirement": null}}})");
    change(R"({"requirement": {"$type": "ManualToggleRequirement", "enabledVal": false}})");
    EXPECT_FALSE(Packs().TryStartOffer()) << "The condition of all packs";
    // Names the amount alone. The reward keeps its type and currency, as the 70 coins below show.
    change(R"({"requirement": null, "offerGens": {"gems1": {"reward": {"Amt": 70}, "duration": 48}}})");
    EXPECT_EQ(refused, 0);
    // Two problems: a pack without a reward, and a pack that doesn't exist. The duration of 5
    // beside the null reward is dropped with it, so the pack still lasts 48 hours.
    change(R"({"offerGens": {"gems1": {"reward": null, "duration": 5}, "gems7": {"duration": 5}}})");
    EXPECT_EQ(refused, 2);
    ASSERT_TRUE(Packs().TryStartOffer());
    EXPECT_EQ(Packs().ActiveOffer()->HourDuration, 48);
    Buy("gems1");
    EXPECT_EQ(Balance(coins), 70);

    Later(std::chrono::hours(72));
    ASSERT_TRUE(Packs().TryStartOffer());
    // The pack stays in the save but isn't offered, so Active() is empty while Data().Active is
    // not.
    Data().Active->RewardInstance = std::make_shared<Rewards::UnknownReward>();
    EXPECT_EQ(Active(), "") << "A newer version has started a pack that this one can't grant";
    // Waits for the 48 hours of that pack and the 72 hours of rest, so that the refusal below
    // can't come from the cooldown.
    Later(std::chrono::hours(48 + 72));
    change(R"({"offerGens": {"gems1": {"reward": {"$type": "CrcRewPres", "Crc": "coins", "Amt": 0}}}})");
    EXPECT_FALSE(Packs().TryStartOffer()) << "Players would pay for nothing";
}

TEST_F(SpecialPackTest, StartsTheCooldownIfAPackExpiredWhileTheGameWasClosed) {
    Packs().TryStartOffer();
    // Moves the clock without a frame, so the running game can't notice the expiry at hour 24 and
    // the next start has to.
    wallClock += std::chrono::hours(30);
    Restart();
    Frame(2);
    EXPECT_TRUE(Packs().IsResting());
    Timer::TimerHandler pause(SpecialPacksManager::CooldownTimerID);
    pause.Enable();
    // Counted from the start of the pack, 72 - 30 = 42 hours of rest are left, and counted from
    // its expiry, 72 - 6 = 66. Both pass, while a missing or nearly finished rest doesn't.
    EXPECT_GT(pause.GetRemainingTimeSpan(), std::chrono::hours(41));
}

TEST_F(SpecialPackTest, DeliversAPaidPackAfterItHasExpired) {
    Packs().TryStartOffer();
    store->SetTrouble(Purchasing::StoreTrouble::Refuse);
    Buy("gems1");
    EXPECT_FALSE(Core::AGame::Service<Purchasing::DevicePurchases>()->Shown("gems1"))
        << "A later order from outside the game would contain an outdated reward";
    // From here the order is paid, but the store keeps silent until the game has restarted.
    store->SetTrouble(Purchasing::StoreTrouble::DeliverAfterRestart);
    Buy("gems1");
    Later(std::chrono::hours(30));
    EXPECT_EQ(Active(), "gems1") << "The time of the pack is paused during the payment";
    // Long enough for the game to stop waiting for the store. The pack goes on with the time it
    // had left, so it is still active.
    Frame(30);
    Frames();
    EXPECT_EQ(Active(), "gems1") << "The time continues if the store doesn't answer";
    Restart();
    // The store isn't open yet, so the pack expires while its paid order is outstanding. Open then
    // delivers the order, and the coins and the count must arrive although the pack is no longer
    // active.
    Later(std::chrono::hours(30));
    EXPECT_EQ(Active(), "");
    Open();
    EXPECT_EQ(Balance(coins), 10);
    EXPECT_EQ(Data().BoughtCounts["gems1"], 1);
}

// The approval of a purchase took four days. The next pack must still be available for a whole day.
TEST_F(SpecialPackTest, NextPackLastsItsFullTimeAfterALongPurchase) {
    struct Shop : Engine::Tracked {
        // Tries to start a pack whenever the manager reports a change. Nothing else in this test
        // asks for the second pack, so gems2 below comes from here.
        void Look() { Packs().TryStartOffer(); }
    } shop;
    Packs().TryStartOffer();
    // Pauses the day of gems1, which the four days of approval would otherwise use up.
    Packs().OnPurchaseBegun("gems1");
    Later(std::chrono::days(4));
    Packs().Changed.AddListener({&shop, &Shop::Look});
    // Grant begins the rest of three days, so an attempt of the listener at this moment must not
    // start the next pack.
    EXPECT_TRUE(Packs().Grant("gems1", 1));
    EXPECT_EQ(Active(), "");
    Later(std::chrono::days(3));
    EXPECT_EQ(Active(), "gems2");
    Later(std::chrono::hours(25));
    EXPECT_EQ(Active(), "");
}

TEST_F(SpecialPackTest, SubscriptionActivatesThePremiumMembership) {
    // This reference is good until Restart, which creates a new manager. The later checks fetch
    // the service again.
    auto& circle = *Core::AGame::Service<Entities::Vip::VipManager>();
    Buy("grand");
    EXPECT_TRUE(circle.IsPremiumActive());
    Later(std::chrono::days(31));
    Frames();  // until the store has answered
    EXPECT_TRUE(circle.IsPremiumActive()) << "The store has renewed the subscription while the game was open";
    // This is day 59 of 60 paid days. Without Open the store can't report another renewal, so the
    // membership is over on day 61.
    Later(std::chrono::days(28));
    Restart();
    EXPECT_TRUE(Core::AGame::Service<Entities::Vip::VipManager>()->IsPremiumActive());
    Later(std::chrono::days(2));
    EXPECT_FALSE(Core::AGame::Service<Entities::Vip::VipManager>()->IsPremiumActive());
}

// A refund also costs the welcome reward of the next subscription, because the player has kept the last one.
TEST_F(SpecialPackTest, RefundedSubscriptionEndsAtOnce) {
    // Without a refund the order disappears after the paid 30 days, which is a normal end. With a
    // refund it disappears while the month still runs, and that is how the two are told apart.
    for (bool isRefunded : {false, true}) {
        Buy("grand");
        EXPECT_THAT(Engine::ReadFile(Engine::Paths::PersistentData() / "preferences.json").value_or(""), testing::HasSubstr("SubscribedUntil grand"))
            << "After a crash, nothing would show that this device has reported the subscription";
        Restart();
        if (!isRefunded) Later(std::chrono::days(31));
        Purchasing::LocalStoreBook book = store->Book();
        // Removed between Restart and Open, so the first answer of the store already lacks the
        // order.
        book.Remove(book.Orders().front().TransactionID);
        Open();
        EXPECT_FALSE(Core::AGame::Service<Entities::Vip::VipManager>()->IsPremiumActive());
        EXPECT_EQ(Membership().HasKeptWelcome, isRefunded);
    }
}

// The player's tablet has another account in the same store.
TEST_F(SpecialPackTest, SubscriptionIsNotInterruptedByADeviceThatDoesNotHaveIt) {
    Buy("grand");
    // Without preferences the game doesn't know that this device has reported the subscription, so
    // a store that doesn't list it proves nothing. With them, the same missing order ends the
    // membership in RefundedSubscriptionEndsAtOnce.
    Engine::Preferences::DeleteAll();
    Restart();
    store->Book().Remove(store->Book().Orders().front().TransactionID);
    Open();
    EXPECT_FALSE(manager->IsSubscriptionActive("grand"));
    EXPECT_TRUE(Core::AGame::Service<Entities::Vip::VipManager>()->IsPremiumActive());
    EXPECT_TRUE(Membership().ExpectsRenewal) << "The next month would count as a new subscription";
}

// The player subscribes, and then continues the save of a phone whose store account has no subscription.
TEST_F(SpecialPackTest, SubscriptionReachesTheSavesOfOtherPhones) {
    // An account without earlier grants, which keeps the rewards of the last grant whose ID begins
    // with "circle:".
    struct Account : Engine::Tracked, Rewards::IGrantLedger {
        bool Has(const std::string&) const override { return false; }
        void Write(const std::string& id, const Rewards::RewardList& brought) override {
            if (id.starts_with("circle:")) granted = brought;
        }
        bool IsAllKnown() const override { return true; }
        Engine::Task<bool> Synchronize() override { co_return true; }
        void ReportAgain() override {}
        Rewards::RewardList granted;
    } account;
    Core::AGame::RegisterService<Rewards::IGrantLedger>(&account);
    auto& save = *Engine::Assets::Load<Entities::Vip::VipDataVariable>("data/vip");
    // Taken before the purchase, so this save knows nothing of the membership.
    std::string saveOfOtherPhone = *save.TrySerializeData();
    Buy("grand");
    save.TryLoadDataFromExternalString(saveOfOtherPhone, Saving::DirtyFlag::OnEndOfFrame);
    auto& circle = *Core::AGame::Service<Entities::Vip::VipManager>();
    EXPECT_FALSE(circle.IsPremiumActive());
    ASSERT_EQ(account.granted.size(), 1u);
    // Lives until the end of the test, so the claim below happens while a restoring is under way.
    Rewards::Grant::Restoring fromAccount;
    EXPECT_TRUE(Claimer().TryClaim(account.granted.front()));
    EXPECT_TRUE(circle.IsPremiumActive());
    // The clock hasn't moved since the purchase, so the full 30 days are left.
    EXPECT_EQ(circle.RemainingTime(Entities::Vip::VipType::Premium), std::chrono::days(30));
    // The account is a local object and must not stay registered after the test.
    Core::AGame::UnregisterService<Rewards::IGrantLedger>(&account);
}

// The player has changed to a phone with another store, and subscribes again after half a year.
TEST_F(SpecialPackTest, SubscriptionInAnotherStoreDoesNotContinueTheLastOne) {
    Buy("grand");
    // The save stays, while the device loses what it remembered of the old purchase: preferences,
    // purchase files and order.
    Engine::Preferences::DeleteAll();
    for (const char* file : {"device", "old"}) std::filesystem::remove(Saving::AJsonDocDataStorage::GetFilePath("purchases", file));
    store->Book().Remove(store->Book().Orders().front().TransactionID);
    wallClock += std::chrono::days(180);
    Restart();
    Open();
    Buy("grand");
    // The first day of the new subscription. Continuing the old one would count days 0 to 180,
    // which is 181.
    EXPECT_EQ(Core::AGame::Service<Entities::Vip::VipManager>()->GetDaysUnclaimed(Entities::Vip::VipType::Premium), 1);
}

// The store has renewed the subscription while the game was closed, and the player touches "Subscribe" before the store has reported that.
TEST_F(SpecialPackTest, RenewalStaysARenewalIfThePlayerTriesToSubscribe) {
    Buy("grand");
    wallClock += std::chrono::days(40);
    Restart();
    // Starts purchasing by hand instead of with Open, and stops as soon as the product can be
    // bought. The short frames keep the store from listing the subscription before that, which the
    // assertion below confirms.
    Core::AGame::SetIsLoaded(true);
    manager->InitializePurchasing();
    while (!manager->GetProduct("grand")) Frame(0.01);
    ASSERT_FALSE(manager->FindSubscription("grand"));
    Buy("grand");
    // Days 0 to 40, both included. A new subscription would begin again with 1.
    EXPECT_EQ(Core::AGame::Service<Entities::Vip::VipManager>()->GetDaysUnclaimed(Entities::Vip::VipType::Premium), 41);
}

// On a phone with another store account, the player touches "Subscribe" after the paid period, and then remembers the running subscription.
TEST_F(SpecialPackTest, RenewalStaysARenewalIfThePlayerTriesToSubscribeOnAnotherPhone) {
    // Removes what a device remembers and leaves the save, which the player takes along.
    auto changePhone = [] {
        Engine::Preferences::DeleteAll();
        for (const char* file : {"device", "old"}) std::filesystem::remove(Saving::AJsonDocDataStorage::GetFilePath("purchases", file));
    };
    Buy("grand");
    // A copy, because the order goes back into the book when the player returns to the first
    // account.
    Purchasing::LocalOrder order = store->Book().Orders().front();
    store->Book().Remove(order.TransactionID);
    changePhone();
    wallClock += std::chrono::days(40);
    Restart();
    Open();
    // The attempt fails, and neither it nor the empty book may turn the later renewal into a new
    // subscription.
    store->SetTrouble(Purchasing::StoreTrouble::Refuse);
    Buy("grand");
    changePhone();
    store->Book().Add(order);
    Restart();
    Open();
    EXPECT_EQ(Core::AGame::Service<Entities::Vip::VipManager>()->GetDaysUnclaimed(Entities::Vip::VipType::Premium), 41);
}

// The player subscribes again on the store's page after half a year, and opens the game five days later.
TEST_F(SpecialPackTest, GrantsTheDaysSinceTheStoreHasBegunANewSubscription) {
    Buy("grand");
    store->Book().Remove(store->Book().Orders().front().TransactionID);
    wallClock += std::chrono::days(180);
    DateTime now = DateTime::UtcNow(), start = now - std::chrono::days(5);
    // The order starts on day 175 and the game first sees it on day 180. Days 175 to 180 count,
    // which makes 6, and neither 1 nor 181.
    store->Book().Add(
        {.ProductId = "grand", .State = Purchasing::OrderState::Confirmed, .StartsAt = start, .ExpiresAt = start + std::chrono::days(30)});
    Restart();
    Open();
    EXPECT_EQ(Core::AGame::Service<Entities::Vip::VipManager>()->GetDaysUnclaimed(Entities::Vip::VipType::Premium), 6);
}

// The player subscribes, and then continues a save in which an earlier membership has ended.
TEST_F(SpecialPackTest, SubscriptionDoesNotRenewAMembershipOfAnotherSave) {
    auto save = [] { return Engine::Assets::Load<Entities::Vip::VipDataVariable>("data/vip"); };
    // An earlier membership that didn't come from the store, saved before the clock moves on by
    // 180 days.
    Core::AGame::Service<Entities::Vip::VipManager>()->TryHandleVipPurchase(Entities::Vip::VipType::Premium);
    std::string otherSave = *save()->TrySerializeData();
    Later(std::chrono::days(180));
    Buy("grand");
    save()->TryLoadDataFromExternalString(otherSave, Saving::DirtyFlag::OnEndOfFrame);
    // Lets the loaded save be written before the restart reads it again.
    Frame();
    Restart();
    Open();
    // The device remembers a subscription that the loaded save doesn't contain. Taken for a
    // renewal, it would add the days since the old membership.
    EXPECT_EQ(Core::AGame::Service<Entities::Vip::VipManager>()->GetDaysUnclaimed(Entities::Vip::VipType::Premium), 1);
}

// The phone's clock begins in an earlier year, and the store answers before the server.
TEST_F(SpecialPackTest, EndedSubscriptionIsNotARefundBecauseOfAWrongClock) {
    // Makes SetServerTime callable, so that the test decides when the server answers.
    struct Server : EngineGameServices::ParseBackend {
        using ABackend::SetServerTime;
    };
    Buy("grand");
    store->EndSubscription(manager->GetProduct("grand"));
    Frames();
    // The true time is day 40, ten days after the paid month. By the clock that is set back below,
    // the month hasn't ended, so the missing order looks like a refund.
    DateTime now = DateTime::UtcNow() + std::chrono::days(40);
    wallClock -= std::chrono::days(2000);
    store->Book().Remove(store->Book().Orders().front().TransactionID);
    Restart();
    auto& server = Engine::StageObject::Create("Server").AddComponent<Server>();
    // Registered before Open, so that the game can wait for the server's time when the store
    // answers first.
    Core::AGame::RegisterService<EngineGameServices::ABackend>(&server);
    Open();
    server.SetServerTime(now);
    Frames();
    // Days 0 to 30 of the paid month make 31. The ten days after it don't count.
    EXPECT_EQ(Core::AGame::Service<Entities::Vip::VipManager>()->GetDaysUnclaimed(Entities::Vip::VipType::Premium), 31);
    EXPECT_FALSE(Membership().HasKeptWelcome);
    EXPECT_FALSE(Membership().ExpectsRenewal);
}

// The player subscribes, ends that, subscribes again after half a year, and then continues the save of another phone.
TEST_F(SpecialPackTest, OtherPhonesDoNotPayForDaysBetweenTwoSubscriptions) {
    struct Account : Engine::Tracked, Rewards::IGrantLedger {
        bool Has(const std::string&) const override { return false; }
        void Write(const std::string& id, const Rewards::RewardList& brought) override {
            // Kept by ID, so a repeated report replaces its entry, and two entries mean two
            // subscriptions.
            if (id.starts_with("circle:")) granted[id] = brought;
        }
        bool IsAllKnown() const override { return true; }
        Engine::Task<bool> Synchronize() override { co_return true; }
        void ReportAgain() override {}
        std::map<std::string, Rewards::RewardList> granted;
    } account;
    Core::AGame::RegisterService<Rewards::IGrantLedger>(&account);
    auto save = [] { return Engine::Assets::Load<Entities::Vip::VipDataVariable>("data/vip"); };
    std::string saveOfOtherPhone = *save()->TrySerializeData();
    Buy("grand");
    store->EndSubscription(manager->GetProduct("grand"));
    Frames();
    Later(std::chrono::days(180));
    // Lets the game learn that the first subscription is over before the second one is bought.
    manager->RetryPendingPurchases();
    Frames();
    Buy("grand");
    ASSERT_EQ(account.granted.size(), 2u);
    save()->TryLoadDataFromExternalString(saveOfOtherPhone, Saving::DirtyFlag::OnEndOfFrame);
    Rewards::Grant::Restoring fromAccount;
    for (const auto& [id, rewards] : account.granted) EXPECT_TRUE(Claimer().TryClaim(rewards.front()));
    // Today, for the new subscription. Joining the two would also count the 180 days between them.
    EXPECT_EQ(Core::AGame::Service<Entities::Vip::VipManager>()->GetDaysUnclaimed(Entities::Vip::VipType::Premium), 1);
    Core::AGame::UnregisterService<Rewards::IGrantLedger>(&account);
}

// The account of a player may contain grants of an older version of the game, which didn't store since when the player has paid.
TEST_F(SpecialPackTest, ReadsSubscriptionsThatAnOlderVersionHasGranted) {
    Buy("grand");
    Later(std::chrono::days(60));
    std::string save = *Engine::Assets::Load<Entities::Vip::VipDataVariable>("data/vip")->TrySerializeData();
    for (bool isRenewal : {true, false}) {
        // Both rounds start from the same save, or the second would build on the grant of the
        // first.
        Engine::Assets::Load<Entities::Vip::VipDataVariable>("data/vip")->TryLoadDataFromExternalString(save, Saving::DirtyFlag::OnEndOfFrame);
        // Has an end and the renewal flag, but no start of the payment. A renewal continues the
        // membership, so days 0 to 60 make 61, and a new subscription counts today alone.
        std::string grant = fmt::format(R"({{"$type": "VipRewInst", "clmd": false, "vip": 2, "dur": 0, "until": "{}", "renewal": {}}})",
                                        (DateTime::UtcNow() + std::chrono::days(1)).ToText(), isRenewal);
        EXPECT_TRUE(Claimer().TryClaim(Saving::SaveSerializer::Global().Read<Rewards::Reward>(grant)));
        EXPECT_EQ(Core::AGame::Service<Entities::Vip::VipManager>()->GetDaysUnclaimed(Entities::Vip::VipType::Premium), isRenewal ? 61 : 1);
    }
}

// The player's other phone may have an older version, which would otherwise skip the days between the last known end and the renewal.
TEST_F(SpecialPackTest, TellsOlderVersionsWhetherASubscriptionIsRenewed) {
    for (int months : {1, 2}) {
        auto membership = std::make_shared<Entities::Vip::VipRewardInstance>();
        membership->PaidSince = DateTime::UtcNow();
        // The test sets no flag, so "renewal" has to follow from the two dates: 30 days are a
        // first month, and 60 days include a renewal.
        membership->SubscribedUntil = *membership->PaidSince + std::chrono::days(30 * months);
        // Written and read as the base type Reward, so the text has to carry the actual type for
        // As to find it again.
        std::string text = Saving::SaveSerializer::Global().Write<Rewards::Reward>(membership);
        EXPECT_THAT(text, testing::HasSubstr(fmt::format(R"("renewal":{})", months > 1)));
        auto copy = Saving::SaveSerializer::Global().Read<Rewards::Reward>(text);
        EXPECT_EQ(Engine::As<Entities::Vip::VipRewardInstance>(copy.get())->PaidSince, membership->PaidSince);
    }
}

TEST_F(SpecialPackTest, SubscriberStaysAMemberWhileOnlyAWrongClockSaysOtherwise) {
    auto isMember = [] { return Core::AGame::Service<Entities::Vip::VipManager>()->IsPremiumActive(); };
    Purchasing::StoreOrder order{.Cart = {{manager->GetProduct("grand")}}, .TransactionID = "one"};
    DateTime end = DateTime::UtcNow() + std::chrono::days(30);
    // The store uses the clock of the device, and the circle that of the server.
    order.PurchasedProductInfo = {{.ProductId = "grand", .IsSubscribed = true, .IsExpired = true, .ExpireDate = end}};
    // The store calls the subscription expired, yet its end is 30 days away, and the date decides.
    store->OrderReported.Dispatch(order);
    EXPECT_TRUE(isMember());
    // Both use the clock of the device.
    order.PurchasedProductInfo.front().IsExpired = false;
    order.PurchasedProductInfo.front().ExpireDate = end + std::chrono::days(10);
    Later(std::chrono::days(60));
    store->OrderReported.Dispatch(order);
    // The paid time now ends on day 40. The order was reported on day 60 of a clock that ran
    // ahead, and 25 days back is day 35, within the paid time.
    Later(-std::chrono::days(25));
    EXPECT_TRUE(isMember());
}

TEST_F(SpecialPackTest, SubscriptionRemovesAdsUntilItEnds) {
    Write("data/quiet", R"({"$type": "PersistentBoolVariable", "saveID": "quiet", "dataContainerDefinition": "data/progress"})");
    Write("templates/ads", R"({"components": [{"$type": "AdsManager", "hasRemoveAdsVariable": "data/quiet"}]})");
    auto hasRemoveAds = [] {
        // The ads manager isn't in the templates of the fixture, so the first call of a session
        // has to create and load it.
        if (auto* ads = Core::AGame::Service<Adverts::IAds>()) return ads->HasRemoveAds();
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/ads"));
        object.GetComponent<Loader::ILoadable>()->Load({});
        return object.GetComponent<Adverts::IAds>()->HasRemoveAds();
    };
    Buy("grand");
    EXPECT_TRUE(hasRemoveAds());
    Restart();
    EXPECT_TRUE(hasRemoveAds()) << "The save is enough, because the stores of the player's other devices don't list the subscription";
    Open();
    // Stops the renewal but not the paid 30 days, so ads are still removed on day 29 and are back
    // on day 31.
    store->EndSubscription(manager->GetProduct("grand"));
    Later(std::chrono::days(29));
    EXPECT_TRUE(hasRemoveAds()) << "The month is paid";
    Later(std::chrono::days(2));
    EXPECT_FALSE(hasRemoveAds());
}

// The player travels to a country in which another store sells, and back.
TEST_F(SpecialPackTest, PlayerStaysAMemberWhileAnotherStoreSells) {
    Write("templates/purchasing", R"({"name": "Purchasing", "components": [{"$type": "LocalStore", "catalog": "data/store"},
        {"$type": "LocalWebShop", "catalog": "data/store"}, "D2CStoreProvider",
        {"$type": "IAPManager", "initializeOnAwake": false, "purchasingHistorySaveVariable": "data/bought", "priceConversions": "data/rates",
         "webShop": {"complianceFallback": "Approve"}}]})");
    auto isMember = [] { return Core::AGame::Service<Entities::Vip::VipManager>()->IsPremiumActive(); };
    // Set before Restart, so that the session that sells the subscription starts with this store.
    Purchasing::StoreDevice::Current().WantedStore = "PaymentProvider";
    Restart();
    Open();
    Buy("grand");
    EXPECT_TRUE(isMember());
    Purchasing::StoreDevice::Current() = {};
    // Steps of 31 days go past the end of a paid month, so the membership has to be renewed
    // through a store that isn't the active one.
    for (int month = 0; month < 3; ++month) {
        Later(std::chrono::days(31));
        Restart();
        Open();
        EXPECT_EQ(manager->ActiveStoreName(), Purchasing::LocalStore::Name);
        EXPECT_TRUE(isMember()) << month;
        EXPECT_EQ(Membership().Store, "PaymentProvider") << "Other phones must not tell the player to end it in the phone's own store";
    }
    EXPECT_EQ(manager->FindSubscription("grand")->Store().StoreName(), "PaymentProvider") << "The player can end it in the game";
}

TEST_F(SpecialPackTest, DoesNotSellAMembershipWhileASubscriptionToItHasNoResult) {
    // Not claimed here, but asked whether the membership can still be sold. IsOwned must be true
    // while a purchase has no result, although the membership isn't active yet, or the player
    // could pay twice.
    Entities::Vip::VipRewardInstance membership;
    membership.VipType = Entities::Vip::VipType::Premium;
    EXPECT_FALSE(membership.IsOwned());
    for (auto trouble : {Purchasing::StoreTrouble::Defer, Purchasing::StoreTrouble::DeliverAfterRestart}) {
        store->SetTrouble(trouble);
        Buy("grand");
        Frame(31);  // until the game no longer waits for the store's answer
        Frames();
        EXPECT_TRUE(membership.IsOwned()) << Engine::EnumText(trouble);
        EXPECT_FALSE(Core::AGame::Service<Entities::Vip::VipManager>()->IsPremiumActive());
        // The store forgets the order, so no result will come, and the game has to release the
        // membership by itself.
        store->Book().Remove(store->Book().Orders().front().TransactionID);
        manager->RetryPendingPurchases();
        // Waits in steps of a minute, so that the store gets frames to answer in between.
        for (int minute = 0; minute < 11; ++minute) {
            Frame(60);
            Frames();
        }
        EXPECT_FALSE(membership.IsOwned()) << "The player hasn't paid: " << Engine::EnumText(trouble);
    }
}

TEST(SpecialPackPrices, UseTheFormatOfTheStore) {
    // A discount of 75 percent gives 4.99 / 0.25 = 19.96, which becomes 19.99 to end like the
    // price itself.
    EXPECT_EQ(OriginalPrice(Decimal::Parse("4.99"), 75), Decimal::Parse("19.99"));
    EXPECT_EQ(OriginalPrice(Decimal::Parse("4.99"), 0), Decimal::Parse("4.99"));
    // The result copies the look of the store's price: the side of the symbol, the separator and
    // the number of decimals. A price without decimals turns 19.99 into 20, and an empty one
    // leaves the number with the currency code.
    auto text = [](const char* price) { return PriceTextLike({.LocalizedPriceString = price, .IsoCurrencyCode = "EUR"}, Decimal::Parse("19.99")); };
    EXPECT_EQ(text("€4.99"), "€19.99");
    EXPECT_EQ(text("4,99 €"), "19,99 €");
    EXPECT_EQ(text("¥500"), "¥20");
    EXPECT_EQ(text(""), "19.99 EUR");
}

}  // namespace
}  // namespace Orvo::SpecialOffers
