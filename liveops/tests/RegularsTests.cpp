/*
 * Tests memberships, the daily rewards of a week, patrol earnings and promo codes against JSON
 * assets that the fixture writes itself. RegularsTest writes the assets, and its Restart builds
 * the services from a template and loads them, so a test can change an asset, restart, and go on
 * with the saved progress. Tests move the time by changing wallClock and running frames.
 * RegularsOnlineTest adds a server that knows the right time beside a device clock that may be
 * wrong, and CodesTest adds a server that answers promo codes. The reward amounts differ so much
 * that a coin balance shows which rewards were granted.
 */
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/dailypass/DailyRewardsManager.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/patrol/PatrolEarningsManager.h"
#include "liveops/promocodes/PromoCodeManager.h"
#include "liveops/tests/Letters.h"
#include "liveops/vip/VipManager.h"
#include "liveops/vip/VipProfileSection.h"
#include "services/cloud/backend/ParseBackend.h"

namespace Entities {
namespace {

using Orvo::Core::AGame;
using std::chrono::days, std::chrono::hours;

// A shop that sells memberships and passes for gems. The time is noon on 1 May.
class RegularsTest : public Orvo::Currencies::EconomyTest {
protected:
    // The assets must be written before the call of Restart at the end, which instantiates
    // templates/regulars. Restart and Connect are virtual, but while this constructor runs, the
    // versions of RegularsTest are called. A derived fixture that overrides one of them must
    // therefore do its own part in its own constructor.
    RegularsTest() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "OfferDefinitionsTranslator", "asset": "data/offers"}]})");
        Write("data/offers", R"({"$type": "OfferDefinitionsTranslator", "definitions": ["data/pass"]})");
        Write("data/pass", R"({"$type": "OfferDefinitionProvider", "uniqueID": "pass", "pricing": {"type": "Free"}, "reward": )" + Coins(1) + "}");
        // Each of these assets holds the saved state of a service. The id is both the file name
        // and the saveID, so the ids must differ, because they share the container data/progress.
        // The first element is spelled out as a pair so that the type of the braced list can be
        // deduced.
        for (auto [id, type] : {std::pair("bought", "PurchasedOfferCounterVariable"),
                                {"periodic", "PurchasedOfferCounterVariable"},
                                {"videos", "PurchasedOfferCounterVariable"},
                                {"vip", "VipDataVariable"},
                                {"week", "DailyRewardsDataVariable"},
                                {"codes", "PromoCodesDataVariable"},
                                {"patrol", "PersistentDateTimeVariable"}}) {
            Write(fmt::format("data/{}", id),
                  fmt::format(R"({{"$type": "{}", "saveID": "{}", "dataContainerDefinition": "data/progress"}})", type, id));
        }
        // A bundle has a single record, which gives coins.
        auto bundle = [this](const std::string& id, int amount) {
            Write("data/" + id,
                  fmt::format(R"({{"$type": "BundleDefinition", "uniqueID": "{}", "records": [{{"preset": {}}}]}})", id, Coins(amount)));
        };
        // One daily reward is 10 coins, so 31 of them are 310 and can't be mistaken for the 1000
        // of a purchase or the 100'000 of a month.
        bundle("daily", 10);
        bundle("welcome", 1000);
        bundle("monthly", 100'000);
        Write("data/friend", R"({"$type": "VipTierPreset", "vipType": "Basic", "dailyReward": "data/daily", "purchaseReward": "data/welcome",
            "monthlyReward": "data/monthly", "energyCurrency": "data/energy", "additionalMaxEnergy": 5})");
        // This tier names no rewards, so buying Premium leaves the coin balance alone. It shows in
        // the energy maximum and the patrol multiplier instead.
        Write("data/sworn", R"({"$type": "VipTierPreset", "vipType": "Premium", "energyCurrency": "data/energy", "additionalMaxEnergy": 10,
            "quickPatrolRewardMultiplier": 2})");
        // The usual patrol costs 1 gem and the long one 5, and each can be bought once.
        for (auto [id, price] : {std::pair("usual", 1), {"long", 5}}) {
            Write(fmt::format("data/{}", id),
                  fmt::format(R"({{"$type": "OfferDefinitionProvider", "uniqueID": "{}", "oneTimePurchase": true, "reward": {},
                "pricing": {{"type": "VirtualCurrency", "prices": [{{"currency": "data/gems", "amount": {}}}]}}}})",
                              id, Coins(1), price));
        }
        // The seven days are joined into the inside of a JSON array, with a comma before each day
        // but the first. A day is worth 1 coin, and 10 more with the pass.
        std::string week;
        for (int day = 0; day < DailyPass::DaysInWeek; ++day) {
            week += fmt::format(R"({}{{"basic": {{"preset": {}}}, "premium": {{"preset": {}}}}})", day ? ", " : "", Coins(1), Coins(10));
        }
        Write("data/circle", R"({"$type": "VipConfig", "tiers": ["data/friend", "data/sworn"]})");
        Write("data/reminder", R"({"$type": "GlobalNotificationHolder"})");
        Write("data/chest", R"({"$type": "GlobalNotificationHolder"})");
        WritePatrol("");
        Write("templates/regulars", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
            {"$type": "OfferManager", "purchasedOffers": "data/bought", "periodicOffers": "data/periodic", "watchedVideos": "data/videos"},
            {"$type": "VipManager", "data": "data/vip", "config": "data/circle", "reminderNotification": "data/reminder",
                "monthlyClaimNotification": "data/chest"},
            {"$type": "DailyRewardsManager", "data": "data/week", "days": [)" +
                                        week + R"(], "missedDayPrice": {"currency": "data/gems", "amount": 3}, "premiumOffer": "data/pass"},
            {"$type": "PatrolEarningsManager", "begun": "data/patrol", "config": "data/patrols"}, {"$type": "PromoCodeManager", "data": "data/codes"}]})");
        Restart();
    }
    // The text in `more` goes right before the closing brace, so it must be empty or begin with a
    // comma. An interval of one hour and a count of 4 mean that a patrol is full after four hours.
    // A changed config is followed by a Restart in the tests.
    void WritePatrol(const std::string& more) {
        Write("data/patrols", R"({"$type": "PatrolEarningsConfig", "enabled": true, "interval": "01:00:00", "intervalCount": 4,
            "offer": "data/usual", "vipOffers": ["data/long"])" +
                                  more + "}");
    }
    // Returns a JSON object, not a quoted string, so that it can be put into other assets as it
    // is. The doubled braces are how fmt writes a single brace.
    static std::string Coins(int amount) {
        return fmt::format(R"({{"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": {}}})", amount);
    }
    virtual void Connect() {}  // before the services start
    // Plays the end of the game and a new start. Connect has to run before the services are
    // loaded, because a derived fixture uses it to give them a server whose time they may need
    // while loading. The services are new objects afterwards, so references taken before a restart
    // must not be used any more.
    void Restart() override {
        EconomyTest::Restart();
        Connect();
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/regulars"));
        // TryClaimRewards wants a component as its first argument, and the membership manager
        // serves as one.
        buyer = services.GetComponent<Vip::VipManager>();
        for (auto* service : services.GetComponents<Orvo::Loader::ILoadable>()) service->Load({});
    }
    // Moves the device's clock and runs two frames, so that timers can react before the test
    // checks anything. A negative time sets the clock back. Tests that change wallClock directly
    // do so to check the state before a frame has run, or to let time pass while the game is
    // closed.
    void Later(Orvo::TimeSpan time) {
        wallClock += time;
        Frame();
        Frame();
    }
    // Looks the service up at each call, because Restart replaces it.
    static Vip::VipManager& Circle() { return *AGame::Service<Vip::VipManager>(); }
    static DailyPass::DailyRewardsManager& Week() { return *AGame::Service<DailyPass::DailyRewardsManager>(); }
    // A claim that is still running after one frame, or has failed, counts as refused. Result is
    // read only after the status shows success.
    bool ClaimOfWeek(int day) {
        Engine::Task<bool> claim = Week().TryClaimRewards(*buyer, day, nullptr);
        Frame();
        return claim.Status() == Engine::TaskStatus::Succeeded && claim.Result();
    }
    // The maximum is 30 without a membership. Basic adds 5 and Premium adds 10.
    int EnergyMax() const { return Engine::As<Orvo::Currencies::CurrencyDefinitionRegenInt>(energy)->RegenMax(); }
    Engine::Component* buyer = nullptr;
};

using enum Vip::VipType;

// Thirty days from noon on 1 May end at noon on 31 May and so touch 31 calendar days, which is why
// a membership is worth 31 daily rewards.
TEST_F(RegularsTest, GrantsEachMembershipDayOnce) {
    EXPECT_FALSE(Circle().TryClaimDailyReward(Basic));
    ASSERT_TRUE(Circle().TryHandleVipPurchase(Basic));
    EXPECT_EQ(Balance(coins), 1000);
    EXPECT_EQ(EnergyMax(), 35);
    EXPECT_EQ(Circle().GetQuickPatrolRewardMultiplier(), 1);
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 1);
    EXPECT_FALSE(Circle().HasDayTomorrow(Basic)) << "Today's reward is still unclaimed";
    EXPECT_TRUE(Circle().TryClaimDailyReward(Basic));
    EXPECT_FALSE(Circle().TryClaimDailyReward(Basic));
    EXPECT_TRUE(Circle().HasDayTomorrow(Basic));
    // The claim after the restart covers the three days since the last one: 1000 + 10 + 3 * 10 =
    // 1040.
    Later(days(3));
    Restart();
    EXPECT_TRUE(Circle().TryClaimDailyReward(Basic));
    EXPECT_EQ(Balance(coins), 1040);
    // Setting the clock back must not make claimed days claimable, and neither must the return to
    // the right time.
    wallClock -= days(2);
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 0);
    Later(days(2));
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 0);
    // The membership ended long ago, but its 27 remaining days are still owed: 1040 + 270 = 1310.
    // Days after the end add nothing.
    Later(days(60));
    EXPECT_TRUE(Circle().TryClaimDailyReward(Basic));
    EXPECT_EQ(Balance(coins), 1000 + 31 * 10);
    EXPECT_FALSE(Circle().HasDayTomorrow(Basic));
    Later(-days(60));
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 0) << "All paid days were already claimed";
}

// Without a reminderInterval there is no reminder at all. With one, the reminder is on from the
// start, goes off when the window is opened, and returns when the interval of two days has passed.
// A membership ends it.
TEST_F(RegularsTest, RemindsOfTheCircleOnlyWithAnInterval) {
    auto isReminded = [] {
        return Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/reminder")->OwnNotificationEnabled();
    };
    EXPECT_FALSE(isReminded());
    Write("data/circle", R"({"$type": "VipConfig", "tiers": ["data/friend", "data/sworn"], "reminderInterval": "2.00:00:00"})");
    Restart();
    EXPECT_TRUE(isReminded());
    Circle().RegisterVipWindowOpened();
    EXPECT_FALSE(isReminded());
    Later(days(2) + hours(1));
    EXPECT_TRUE(isReminded());
    Circle().TryHandleVipPurchase(Basic);
    EXPECT_FALSE(isReminded());
}

// One view displays four profiles in turn, so each must fully replace the look of the one before.
// Blue stands for a timed membership, green for a permanent one, and white for the style used when
// there is no look.
TEST_F(RegularsTest, ShowsTheNameOfAnotherMemberInTheLookOfTheTier) {
    auto colour = [](const char* value) {
        return fmt::format(R"({{"presets": [{{"$type": "ColorVisualPreset", "elements": [{{"id": "data/colour", "value": "{}"}}]}}]}})", value);
    };
    Write("data/colour", R"({"$type": "ColorVisualID", "uniqueID": "colour"})");
    for (auto [id, value] : {std::pair("timed", "#0000ff"), {"permanent", "#00ff00"}}) {
        Write(fmt::format("data/{}", id), fmt::format(R"({{"$type": "VisualPresetDefinition", "uniqueID": "{}", "bundle": {}}})", id, colour(value)));
    }
    // Only the Basic tier gets looks here. Premium stays without any, so its profile must fall
    // back to white, just like a player without a membership.
    Write("data/friend", R"({"$type": "VipTierPreset", "vipType": "Basic", "timedLook": "data/timed", "lifetimeLook": "data/permanent"})");
    Write("templates/name", R"({"name": "Name", "components": ["RectTransform", "Text", {"$type": "VipSectionView", "style": {
        "visuals": {"switchers": [{"$type": "ColorVisualSwitcher", "elements": [{"target": "#Name:Text", "id": "data/colour"}]}]}, "none": )" +
                                colour("#ffffff") + "}}]}");
    Restart();
    auto& name = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/name"));
    for (auto [type, isPermanent, expected] : {std::tuple(Basic, false, Engine::Color{0, 0, 1, 1}),
                                               {Basic, true, {0, 1, 0, 1}},
                                               {None, false, {1, 1, 1, 1}},
                                               {Premium, false, {1, 1, 1, 1}}}) {
        // The profile is built by hand, under the key that the view reads, and not taken from the
        // player's own membership. That is how the data of another player arrives.
        auto membership = std::make_shared<PublicProfile::VipProfileData>();
        membership->Type = type;
        membership->IsPermanent = isPermanent;
        PublicProfile::PublicProfileFetchResult profile;
        profile.SetData(PublicProfile::VipProfileProvider::KEY, membership);
        name.GetComponent<PublicProfile::VipSectionView>()->Display(profile);
        EXPECT_EQ(name.GetComponent<Engine::Text>()->GetColor(), expected) << Engine::EnumText(type) << isPermanent;
    }
}

// The unclaimed days of an old membership are granted before a new one begins.
TEST_F(RegularsTest, GrantsUnclaimedDaysWhenAMembershipIsBoughtAgain) {
    Circle().TryHandleVipPurchase(Basic);
    Circle().TryHandleVipPurchase(Premium);
    // Both memberships count at the same time: 30 + 5 + 10 = 45.
    EXPECT_EQ(EnergyMax(), 45);
    EXPECT_EQ(Circle().GetQuickPatrolRewardMultiplier(), 2);
    Later(days(40));
    EXPECT_EQ(EnergyMax(), 30);
    EXPECT_FALSE(Circle().IsBasicActive());
    // An ended membership with unclaimed days has a state of its own, so that the player can still
    // collect them.
    EXPECT_EQ(Circle().GetMembershipState(Basic), Vip::VipMembershipState::ClaimAvailable);
    Circle().TryHandleVipPurchase(Basic);
    // Nothing was claimed by hand, so the second purchase pays all 31 days of the first and then
    // its own welcome reward. Only today's reward of the new membership is left to claim.
    EXPECT_EQ(Balance(coins), 2 * 1000 + 31 * 10);
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 1);
}

// The store renews the subscription while the player is away, and reports that later.
TEST_F(RegularsTest, GrantsNoSecondWelcomeRewardForARenewal) {
    // No beginning is passed, so the manager itself must decide whether this is a renewal or a new
    // subscription.
    auto renew = [] { Circle().Subscribe(Basic, Orvo::Timer::TimerUtils::UtcNow() + days(1)); };
    renew();
    EXPECT_TRUE(Circle().TryClaimDailyReward(Basic));
    EXPECT_EQ(Balance(coins), 1010);
    Later(days(3));
    Restart();
    EXPECT_FALSE(Circle().IsBasicActive());
    renew();
    EXPECT_EQ(Balance(coins), 1010);
    // The first day was claimed on 1 May, and it is 4 May now. The days on which the game took the
    // subscription for ended count as well, so 2, 3 and 4 May are unclaimed.
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 3);
}

// The player has paid for the first 30 days, and has claimed the first daily reward. The game learns later what the store lists then.
TEST_F(RegularsTest, GrantsTheDaysAndTheWelcomeRewardOfANewSubscriptionOrTheDaysOfARenewal) {
    // All numbers are days after the start of the first subscription. `paidSince` is empty if the
    // store doesn't tell when the current subscription began, and `end` is the end that it lists
    // now. `isNew` says whether a welcome reward is expected, and `unclaimed` is the number of
    // days to claim afterwards.
    struct Case {
        const char* name;
        int today;
        std::optional<int> paidSince;
        int end;
        bool isEndReported, isNew;
        int unclaimed;
    };
    // For a renewal the days count on from the first claim: on day 40, days 1 to 40 are unclaimed.
    // For a new subscription they count from its own beginning: paid on day 180 and learned on day
    // 185 gives six days, 180 to 185. A beginning that lies in the future, like day 190 on day
    // 180, leaves just today.
    for (const Case& testCase : {Case{"The store has renewed it while the player was away", 40, 0, 60, false, false, 40},
                                 {"The store doesn't report the beginning", 40, {}, 60, false, false, 40},
                                 {"The store hasn't listed it while it repeated a failed payment", 40, 0, 60, true, false, 40},
                                 {"The player subscribes again after half a year", 180, 180, 210, false, true, 1},
                                 {"A parent approves that, and the game learns it five days later", 185, 180, 210, false, true, 6},
                                 {"The store has reported the end, but doesn't report the new beginning", 180, {}, 210, true, true, 1},
                                 {"The device's clock was ahead when the player subscribed again", 180, 190, 220, false, true, 1}}) {
        SCOPED_TRACE(testCase.name);
        auto& save = *Engine::Assets::Load<Vip::VipDataVariable>("data/vip");
        // The cases share one save and one clock that runs on, so the membership is emptied here
        // and the balance is compared with `before` further down.
        save.GetValue()->Set(Basic, {});
        Orvo::DateTime start = Orvo::Timer::TimerUtils::UtcNow();
        Circle().Subscribe(Basic, start + days(30), start);
        Circle().TryClaimDailyReward(Basic);
        Later(days(testCase.today));
        // The reported end is the one that was paid for. In the third case it must not turn the
        // later renewal into a new subscription, because the store still gives day 0 as the
        // beginning.
        if (testCase.isEndReported) Circle().EndSubscription(Basic, start + days(30), start + days(30));
        int before = Balance(coins);
        Circle().Subscribe(Basic, start + days(testCase.end), testCase.paidSince ? std::optional(start + days(*testCase.paidSince)) : std::nullopt);
        // One of the 31 days was claimed at the start, so a new subscription pays the other 30
        // along with the 1000 coins.
        EXPECT_EQ(Balance(coins) - before, testCase.isNew ? 1000 + 30 * 10 : 0) << "A new subscription also claims the days that were left";
        EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), testCase.unclaimed);
    }
    Orvo::DateTime now = Orvo::Timer::TimerUtils::UtcNow();
    // The expected 19 fits a beginning 30 days before the end: that is 18 days ago, and today
    // counts, too.
    Circle().Subscribe(Premium, now + days(12), now - days(700));
    EXPECT_EQ(Circle().GetDaysUnclaimed(Premium), 19) << "A new game would get the daily rewards of years";
}

// The welcome reward belongs to the same grant as the membership, so that the player's other devices get it, too.
TEST_F(RegularsTest, IncludesTheWelcomeRewardInTheMembershipGrant) {
    // A ledger that keeps what each grant has brought under the grant's id, so that the test can
    // look at it.
    struct Account : Engine::Tracked, Orvo::Rewards::IGrantLedger {
        bool Has(const std::string& id) const override { return granted.contains(id); }
        void Write(const std::string& id, const Orvo::Rewards::RewardList& brought) override { granted[id] = brought; }
        bool IsAllKnown() const override { return true; }
        Engine::Task<bool> Synchronize() override { co_return true; }
        void ReportAgain() override {}
        std::map<std::string, Orvo::Rewards::RewardList> granted;
    } account;
    AGame::RegisterService<Orvo::Rewards::IGrantLedger>(&account);
    auto subscribe = [](const char* id) {
        // The grant is in scope while Subscribe runs and ends with this lambda. The ledger is read
        // after that.
        Orvo::Rewards::Grant grant(id);
        Orvo::DateTime now = Orvo::Timer::TimerUtils::UtcNow();
        Circle().Subscribe(Basic, now + days(1), now);
    };
    subscribe("first");
    EXPECT_EQ(Balance(coins), 1000);
    EXPECT_EQ(account.granted["first"].size(), 1u);
    Later(days(3));
    // The first subscription ended two days ago, and its unclaimed days are paid now, too. They
    // must stay out of this entry, which holds the welcome reward alone.
    subscribe("second");
    EXPECT_EQ(account.granted["second"].size(), 1u) << "Unclaimed days aren't part of the grant";
    Later(days(3));
    double before = Balance(coins);
    // From here to the end of the test a grant is being restored. The membership must still be
    // accepted, but without its welcome reward.
    Orvo::Rewards::Grant::Restoring fromThere;
    EXPECT_TRUE(Circle().TryHandleVipPurchase(Basic));
    // The comparison leaves room for the few daily rewards of the second subscription, which are
    // far below 1000 coins.
    EXPECT_LT(Balance(coins), before + 1000);
    // The ledger is a local variable, so it must be withdrawn before it goes out of scope.
    AGame::UnregisterService<Orvo::Rewards::IGrantLedger>(&account);
}

// The membership arrives by loading a save and not by a purchase, so its end must be watched from
// the loaded data. The check sits one hour before the end and right at it.
TEST_F(RegularsTest, EndsAMembershipFromACloudSaveOnTime) {
    auto& save = *Engine::Assets::Load<Vip::VipDataVariable>("data/vip");
    auto take = [&](const std::string& other) { save.TryLoadDataFromExternalString(other, Orvo::Saving::DirtyFlag::OnEndOfFrame); };
    // Taken before the purchase, so this text describes a player without a membership.
    std::string outsider = *save.TrySerializeData();
    Circle().TryHandleVipPurchase(Basic);
    std::string member = *save.TrySerializeData();
    take(outsider);
    EXPECT_EQ(EnergyMax(), 30);
    take(member);
    Later(days(29) + hours(23));
    EXPECT_EQ(EnergyMax(), 35);
    Later(hours(1));
    EXPECT_EQ(EnergyMax(), 30);
}

TEST_F(RegularsTest, UpdatesThePublicProfileIfAMembershipEndsWhileTheGameIsClosed) {
    Circle().TryHandleVipPurchase(Basic);
    Frame();
    PublicProfile::VipProfileProvider().ClearDirty();  // other players see the membership
    // The clock moves without a frame, so the running game can't notice the end. It has to be
    // found after the restart.
    wallClock += days(31);
    Restart();
    PublicProfile::VipProfileProvider provider;
    provider.Register();
    EXPECT_TRUE(provider.IsDirty());
}

TEST_F(RegularsTest, PermanentMembershipCannotBeBoughtAgain) {
    ASSERT_TRUE(Circle().TryHandleVipPurchase(Basic, Vip::VipDurationMode::Permanent));
    EXPECT_FALSE(Circle().TryHandleVipPurchase(Basic));
    EXPECT_FALSE(Circle().TryClaimMonthlyReward(Basic));
    Later(days(30) - hours(1));
    bool isShown = false;
    // The flag changes only in the listener, so the manager must raise VipChanged on its own when
    // the 30 days are over. Asking MonthlyClaimAvailable directly would not prove that.
    Circle().VipChanged.AddListener([&] { isShown = Circle().MonthlyClaimAvailable(Basic); });
    Later(hours(1));
    EXPECT_TRUE(isShown) << "The reward is available before midnight";
    auto* badge = Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/chest");
    EXPECT_TRUE(badge->OwnNotificationEnabled());
    EXPECT_TRUE(Circle().TryClaimMonthlyReward(Basic));
    EXPECT_FALSE(badge->OwnNotificationEnabled());
    EXPECT_FALSE(Circle().TryClaimMonthlyReward(Basic));
    // The welcome reward and one monthly reward: 1000 + 100'000.
    EXPECT_EQ(Balance(coins), 101'000);
    EXPECT_TRUE(Circle().TryClaimDailyReward(Basic));
    // The last claims now lie ten years ahead. Nothing may be claimed at once, but from the next
    // day on rewards must flow again, and not only after ten years.
    wallClock -= days(3650);
    Restart();
    EXPECT_FALSE(Circle().TryClaimDailyReward(Basic));
    EXPECT_FALSE(Circle().TryClaimMonthlyReward(Basic));
    Later(days(1));
    EXPECT_TRUE(Circle().TryClaimDailyReward(Basic)) << "The clock had been wrong";
}

// The store doesn't list the subscription while the player is signed out.
TEST_F(RegularsTest, GrantsNothingTwiceIfASubscriptionIsInterruptedOrRefunded) {
    Orvo::DateTime end = Orvo::Timer::TimerUtils::UtcNow() + days(30);
    // The end passed here is the one the subscription was made with, while the last argument is
    // the time at which it stopped. The membership must end at once, although the paid time runs
    // for 30 days.
    auto interrupt = [&] {
        Circle().EndSubscription(Basic, end, Orvo::Timer::TimerUtils::UtcNow());
        EXPECT_FALSE(Circle().IsBasicActive());
        EXPECT_FALSE(Circle().IsSubscribed(Basic));
    };
    Circle().Subscribe(Basic, end);
    Circle().TryClaimDailyReward(Basic);
    interrupt();
    // The same subscription is listed again, so neither the welcome reward nor today's reward may
    // return.
    Circle().Subscribe(Basic, end);
    EXPECT_TRUE(Circle().IsBasicActive());
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 0);
    interrupt();
    Later(hours(1));
    Circle().Subscribe(Basic, end + hours(1));  // a new subscription after a refund
    // Three calls of Subscribe have paid one welcome reward and one day: 1000 + 10.
    EXPECT_EQ(Balance(coins), 1010);
    Later(days(1));
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 1);
}

// The time from a purchase and the time from a subscription are kept apart. They overlap and don't
// add up, so ending the subscription uncovers what is left of the purchase.
TEST_F(RegularsTest, RefundOfASubscriptionKeepsWhatWasBoughtForGems) {
    Circle().TryHandleVipPurchase(Basic);
    Later(days(10));
    Orvo::DateTime now = Orvo::Timer::TimerUtils::UtcNow(), end = now + days(30);
    Circle().Subscribe(Basic, end);
    // 20 days of the purchase are left, and the subscription runs for 30. The longer one counts,
    // not the sum of 50.
    EXPECT_EQ(Circle().RemainingTime(Basic), days(30));
    // This end doesn't match that of the current subscription, so the call must change nothing.
    Circle().EndSubscription(Basic, end - days(5), now);
    EXPECT_EQ(Circle().RemainingTime(Basic), days(30)) << "Another device has reported this end";
    Circle().EndSubscription(Basic, end, now);
    // Of the 30 days bought, 10 have passed.
    EXPECT_EQ(Circle().RemainingTime(Basic), days(20));
}

TEST_F(RegularsTest, ChargesForAMissedDailyReward) {
    auto claim = [this](int day) { return ClaimOfWeek(day); };
    EXPECT_TRUE(claim(0));
    EXPECT_FALSE(claim(0));
    EXPECT_FALSE(claim(1)) << "This day is in the future";
    // Indexes before the first and after the last day are refused and don't fail.
    EXPECT_FALSE(claim(-1) || claim(7));
    Restart();
    EXPECT_FALSE(claim(0)) << "This day was already claimed";
    // It is the third day now. The second was missed, so it costs the 3 gems of missedDayPrice,
    // while the third is free.
    Later(days(2));
    EXPECT_EQ(Week().BasicState(1), DailyPass::DayState::ClaimableForHc);
    Money().AddCurrency({gems, 3});
    EXPECT_TRUE(claim(1));
    EXPECT_TRUE(claim(2));
    EXPECT_EQ(Balance(gems), 0);
    // Three basic rewards of 1 coin each.
    EXPECT_EQ(Balance(coins), 3);
    // The pass also gives the rewards of earlier days.
    TryPurchaseOffer(*Engine::Assets::Load<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>("data/pass")->GetCurrentBaseOffer());
    // The basic reward of this day was claimed before, so the claim brings only the 10 coins of
    // the pass. The other coin in the sum is the reward of the pass itself.
    EXPECT_TRUE(claim(0));
    EXPECT_EQ(Balance(coins), 3 + 1 + 10);
    // Must exist before the week ends, because it collects the messages that are sent then.
    Orvo::News::Letters letters;
    Later(days(5));
    // Days 1 and 2 were claimed before the pass was bought, so 10 coins each are still owed. Days
    // that were never claimed are not sent.
    EXPECT_EQ(letters.text, "20 coins ") << "The pass for the second and the third day";
    Orvo::Timer::TimerHandler end(DailyPass::DailyRewardsManager::ResetTimerID);
    end.Enable();
    // It is noon on the first day of the new week, so half of this day and six whole days remain.
    EXPECT_EQ(end.GetRemainingTimeSpan(), days(6) + hours(12));
    EXPECT_EQ(Week().Today(), 0);
    EXPECT_FALSE(Week().PremiumUnlocked());
    EXPECT_TRUE(claim(0));
    // The claim lies 30 days ahead now. It still blocks today, but not the next day.
    wallClock -= days(30);
    Restart();
    EXPECT_FALSE(claim(0)) << "This day was already claimed";
    Later(days(1));
    EXPECT_TRUE(claim(1)) << "A wrong clock must not block the rewards for a month";
}

// A server whose clock is right, while that of the device is wrong by `error`. The device has asked it before the services start, unless isSilent is set.
class RegularsOnlineTest : public RegularsTest {
protected:
    // The using declaration makes SetServerTime callable from the fixture.
    struct Server : Orvo::EngineGameServices::ParseBackend {
        using ABackend::SetServerTime;
    };
    // The boot clock counts only the time that has really passed, so an error of the wall clock
    // doesn't touch it. Restart is called again because the base constructor could not reach the
    // Connect of this class.
    RegularsOnlineTest() {
        Engine::Time::SetBootClock([this] { return Orvo::TotalOf<std::chrono::seconds>(passed); });
        Restart();
    }
    // The server is registered even if it is silent, so that a test can let it answer later. Each
    // start gets a new server that knows nothing of earlier answers.
    void Connect() override {
        server = &Engine::StageObject::Create("Server").AddComponent<Server>();
        AGame::RegisterService<Orvo::EngineGameServices::ABackend>(server);
        if (!isSilent) Answer();
    }
    // The right time depends on `passed` alone and never on `error`.
    void Answer() { server->SetServerTime(Start + passed); }
    // Replaces the error and doesn't add to it: going from 5 days ahead to 9 days behind moves the
    // clock by -14 days. The frame lets the running game see the jump before it is closed.
    void SetError(Orvo::TimeSpan newError) {
        wallClock += newError - std::exchange(error, newError);
        Frame();
        Restart();
    }
    // Real time passes for the server, the boot clock and the device alike. `passed` must change
    // first, because Later already runs frames.
    void Pass(Orvo::TimeSpan time) {
        passed += time;
        Later(time);
    }

    const Orvo::DateTime Start{std::chrono::May / 1 / 2024, hours(12), Orvo::DateTimeKind::Utc};
    Orvo::TimeSpan passed{}, error{};
    Server* server = nullptr;
    bool isSilent = false;
};

// Each case buys with one clock error and changes to another on the fourth day. Neither change may
// lengthen or shorten what was paid for, and no day may be lost or paid twice.
TEST_F(RegularsOnlineTest, PaidTimeIsRightWhileTheClockOfTheDeviceIsWrong) {
    struct Case {
        days atPurchase, later;
    };
    for (auto [atPurchase, later] : {Case{days(0), days(0)},
                                     {days(5), days(5)},
                                     {days(-400), days(0)},
                                     {days(3650), days(0)},
                                     {days(0), days(9)},
                                     {days(0), days(-9)},
                                     {days(-20), days(20)}}) {
        for (bool isSubscription : {false, true}) {
            SCOPED_TRACE(fmt::format("{} {} {}", atPurchase.count(), later.count(), isSubscription));
            SetError(atPurchase);
            int before = Balance(coins);
            // The store's dates are right even if the device's clock isn't, so they are computed
            // from the server's time.
            if (isSubscription) Circle().Subscribe(Basic, Start + passed + days(30), Start + passed);
            else Circle().TryHandleVipPurchase(Basic);
            for (int day = 0; day < 40; ++day) {
                if (day == 3) SetError(later);
                if (day == 5) isSilent = true;  // the server doesn't answer for weeks
                // Exactly 30 days after the purchase the membership is over, but the reward of
                // that calendar day can still be claimed. That makes 31 claims, on days 0 to 30.
                EXPECT_EQ(Circle().IsBasicActive(), day < 30) << day;
                Circle().TryClaimDailyReward(Basic);
                Pass(days(1));
            }
            EXPECT_EQ(Balance(coins) - before, 1000 + 31 * 10);
            isSilent = false;
        }
        // The pass holds for the current week only, so the test first moves to the beginning of a
        // week to get all seven days out of it.
        SetError(atPurchase);
        while (Week().Today() != 0) Pass(days(1));
        int before = Balance(coins);
        TryPurchaseOffer(*Engine::Assets::Load<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>("data/pass")->GetCurrentBaseOffer());
        for (int day = 0; day < DailyPass::DaysInWeek; ++day) {
            if (day == 3) SetError(later);
            EXPECT_TRUE(ClaimOfWeek(day)) << day;
            EXPECT_TRUE(Week().PremiumUnlocked()) << day;
            Pass(days(1));
        }
        EXPECT_FALSE(Week().PremiumUnlocked());
        // The pass itself brings 1 coin, and each day 1 + 10: together 78.
        EXPECT_EQ(Balance(coins) - before, 1 + 7 * 11);
    }
}

// The player subscribes, or becomes a permanent member, while the device has no connection to the server and its clock is years ahead.
TEST_F(RegularsOnlineTest, GrantsDailyRewardsSoonAfterAWrongClockIsCorrected) {
    for (bool isPermanent : {false, true}) {
        isSilent = true;
        // The server is silent during this restart, so the game can only believe a clock that is
        // 1000 days ahead.
        SetError(days(1000));
        if (isPermanent) Circle().TryHandleVipPurchase(Basic, Vip::VipDurationMode::Permanent);
        else Circle().Subscribe(Basic, Start + passed + days(1));
        // If this claim is stored with the wrong date, it must not block the rewards until that
        // date is reached.
        Circle().TryClaimDailyReward(Basic);
        Answer();
        Pass(days(2));
        // The permanent member has two new days. The subscription ended in between, and its days
        // appear only when it is listed again below.
        EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), isPermanent ? 2 : 0);
        if (!isPermanent) Circle().Subscribe(Basic, Start + passed + days(30));
        Pass(days(1));
        EXPECT_GT(Circle().GetDaysUnclaimed(Basic), 0);
        // The next round begins with a correct clock.
        SetError(days(0));
    }
}

// The phone's battery was empty, so the clock begins in an earlier year until there is a connection.
TEST_F(RegularsOnlineTest, KeepsWhatWasBoughtIfTheClockIsSetBackBeforeTheServerAnswers) {
    Circle().TryHandleVipPurchase(Basic);
    TryPurchaseOffer(*Engine::Assets::Load<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>("data/pass")->GetCurrentBaseOffer());
    Pass(days(2));
    isSilent = true;
    // The restart finds a clock that is years before the purchase, and no server to correct it.
    // Loading must not throw away the membership or the pass for that reason.
    SetError(-days(2000));
    Answer();
    // Two real days have passed: 30 - 2 = 28 remain, and three calendar days are unclaimed, as
    // nothing has been claimed yet.
    EXPECT_EQ(Circle().RemainingTime(Basic), days(28));
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 3);
    EXPECT_EQ(Week().Today(), 2);
    EXPECT_TRUE(Week().PremiumUnlocked());
}

TEST_F(RegularsOnlineTest, ChecksRewardsAgainIfAnAnswerCorrectsTheTime) {
    Circle().TryHandleVipPurchase(Basic);
    Circle().TryClaimDailyReward(Basic);
    EXPECT_TRUE(ClaimOfWeek(0));
    passed += days(2);  // the device's clock has stopped meanwhile
    isSilent = true;
    Restart();
    // Until the server answers, the game goes by the stopped clock and sees the day of the last
    // claims.
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 0);
    EXPECT_EQ(Week().Today(), 0);
    // Both events raise the same counter. The first answer moves the time by two days and must
    // raise each once. The second one confirms the time and must raise neither.
    int changes = 0;
    Circle().VipChanged.AddListener([&] { ++changes; });
    Week().AvailableRewardsChanged.AddListener([&] { ++changes; });
    Answer();
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(Circle().GetDaysUnclaimed(Basic), 2);
    EXPECT_TRUE(ClaimOfWeek(2));
    Answer();
    EXPECT_EQ(changes, 3) << "Only the claim has changed something";
}

TEST_F(RegularsTest, StartsTheNextDayAtLocalMidnight) {
    EXPECT_EQ(Week().Today(), 0);
    // The zone is five hours behind UTC. After 16 hours it is 23:00 there but already 04:00 on the
    // next day in UTC, so a game that counts UTC days would fail. Two hours later it is 01:00
    // there.
    setenv("TZ", "WEST5", true);  // it is seven in the morning in this time zone
    tzset();
    Restart();
    Later(hours(16));
    EXPECT_EQ(Week().BasicState(1), DailyPass::DayState::Future);
    Later(hours(2));
    EXPECT_EQ(Week().BasicState(1), DailyPass::DayState::Claimable);
    // The variable belongs to the whole process, so later tests would get a shifted midnight if it
    // stayed.
    unsetenv("TZ");
    tzset();
}

TEST_F(RegularsTest, PatrolKeepsItsEarningsUpToTheMaximum) {
    // Fetched at each use, because the restart below replaces the service.
    auto patrol = []() -> Patrol::PatrolEarningsManager& { return *AGame::Service<Patrol::PatrolEarningsManager>(); };
    EXPECT_FALSE(patrol().TryClaimFreeReward());
    Later(hours(2) + std::chrono::minutes(30));
    Restart();
    EXPECT_EQ(patrol().GeneratedIntervals(), 2);
    EXPECT_TRUE(patrol().TryClaimFreeReward());
    EXPECT_FALSE(patrol().TryClaimFreeReward());
    Later(std::chrono::minutes(30));
    // The claim took two whole intervals out of two and a half hours. The half hour that was left
    // and the 30 minutes since then make one more.
    EXPECT_EQ(patrol().GeneratedIntervals(), 1) << "The current interval continues after a claim";
    Later(days(2));
    EXPECT_EQ(patrol().GeneratedIntervals(), 4);
    EXPECT_TRUE(patrol().TryClaimFreeReward());
    // The clock is set back behind the last claim and then moves on in two steps, each with its
    // own frames. The times are converted to one type because the braced list needs that.
    for (Orvo::TimeSpan time : {-Orvo::TimeSpan(days(3)), Orvo::TimeSpan(hours(1)), Orvo::TimeSpan(hours(1))}) Later(time);
    EXPECT_EQ(patrol().GeneratedIntervals(), 1) << "The patrol continues after the clock was corrected";
}

TEST_F(RegularsTest, PatrolShowsItsBadgeWhenItIsUnlocked) {
    Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
    // Edits the template of the fixture instead of repeating it: the patrol gets a badge, and the
    // week is locked until Premium is active.
    Engine::Json services = Engine::Content::Read("templates/regulars");
    for (auto& service : services["components"]) {
        if (service["$type"] == "PatrolEarningsManager") service["notification"] = "data/badge";
        if (service["$type"] == "DailyRewardsManager") service["unlockRequirement"] = {{"$type", "VipPremiumActiveRequirement"}};
    }
    Write("templates/regulars", services.dump());
    // The fixture has already started the services once without this lock. A different saveID
    // keeps the progress of that start out of this test.
    Write("data/week", R"({"$type": "DailyRewardsDataVariable", "saveID": "emptyWeek", "dataContainerDefinition": "data/progress"})");
    WritePatrol(R"(, "requirement": {"$type": "VipPremiumActiveRequirement"})");
    Restart();
    auto isLit = [] { return Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationEnabled(); };
    // Five hours would fill the patrol, but while it is locked the badge must stay dark. The
    // purchase must light it without waiting for a frame.
    Later(hours(5));
    EXPECT_FALSE(isLit());
    Circle().TryHandleVipPurchase(Premium);
    EXPECT_TRUE(isLit());
    EXPECT_EQ(Week().BasicState(0), DailyPass::DayState::Claimable) << "The week begins when it is unlocked";
    EXPECT_TRUE(AGame::Service<Patrol::PatrolEarningsManager>()->TryClaimFreeReward());
    EXPECT_FALSE(isLit());
    Later(hours(5));
    EXPECT_TRUE(isLit());
    // The patrol seems to begin in the future now. SetSeen must not leave the badge lit for
    // earnings that no longer exist.
    Later(-days(3));
    AGame::Service<Patrol::PatrolEarningsManager>()->SetSeen();
    EXPECT_FALSE(isLit()) << "After the clock was corrected, the patrol begins again";
}

// The controller puts the chosen patrol into the OfferController on the same object. A Premium
// member is offered the long patrol first, and the usual one when that is bought.
TEST_F(RegularsTest, OffersTheUsualPatrolAfterTheLongPatrolWasBought) {
    Write(
        "templates/window",
        R"({"name": "Patrol", "components": ["RectTransform", "ParentViewBehaviourEnable", {"$type": "PatrolEarningsController", "offer": "#Patrol"}, "OfferController"]})");
    Circle().TryHandleVipPurchase(Premium);
    // Enough for both: 5 gems for the long patrol and 1 for the usual one.
    Money().AddCurrency({gems, 6});
    auto& shown =
        *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/window")).GetComponent<Orvo::UniversalOffers::OfferController>();
    EXPECT_EQ(shown.OfferDefinition()->UniqueID(), "long");
    TryPurchaseOffer(*shown.OfferDefinition()->GetCurrentBaseOffer());
    // No frame runs after the purchase, so the controller must switch because of the purchase
    // itself.
    EXPECT_EQ(shown.OfferDefinition()->UniqueID(), "usual");
}

// A server whose answers the test defines.
class CodeServer : public Engine::Tracked, public PromoCodes::IPromoCodeServer {
public:
    // The definition is sent along even if the code is already claimed, so the game can still
    // finish a claim whose answer it has lost. The exception stands for a missing connection,
    // which the tests expect to see as NO_ANSWER.
    Engine::Task<ValidateAnswer> ValidatePromoCode(std::string) override {
        if (isAway) throw std::runtime_error("Nobody is there");
        co_return {claimed ? PromoCodes::ResponseCode::ALREADY_CLAIMED : PromoCodes::ResponseCode::SUCCESS, definition};
    }
    // The first request to arrive owns the code. The same request gets SUCCESS again, and a
    // different one gets ALREADY_CLAIMED, so the game must repeat a claim with the same request.
    // The strings are taken by value and so survive the wait for the next frame.
    Engine::Task<int> ClaimPromoCode(std::string, std::string request, std::string) override {
        // Runs the callback between the request and the answer, one frame later.
        if (meanwhile) {
            co_await Engine::NextFrame();
            meanwhile();
        }
        // Checked before the claim is recorded, so a refused code can still be claimed afterwards.
        if (isUsedUp) co_return PromoCodes::ResponseCode::CLAIM_LIMIT_REACHED;
        if (!std::exchange(claimed, true)) claimedBy = request;
        int answer = claimedBy == request ? PromoCodes::ResponseCode::SUCCESS : PromoCodes::ResponseCode::ALREADY_CLAIMED;
        // Thrown after the claim was recorded: the server has accepted it, and only the game
        // doesn't know.
        if (isAnswerLost) throw std::runtime_error("The line is dead");
        co_return answer;
    }
    std::string definition =
        R"({"code": "A", "actions": [{"RewInstance": {"UID": "coins", "V": 7, "$type": "crcIRew"}, "$type": "RIPromoCodeAction"}]})";
    bool claimed = false, isAway = false, isAnswerLost = false, isUsedUp = false;
    std::string claimedBy;
    std::function<void()> meanwhile;
};

class CodesTest : public RegularsTest {
protected:
    // The base constructor has already started the services by now. The server must be registered
    // here because the Restart below isn't used during that first start.
    CodesTest() { AGame::RegisterService<PromoCodes::IPromoCodeServer>(&server); }
    // The server is a member and is destroyed right after this body.
    ~CodesTest() override { AGame::UnregisterService<PromoCodes::IPromoCodeServer>(&server); }
    // The server is registered only after the services are loaded. Tests that expect a claim to be
    // repeated at the start therefore run a frame before they check the balance.
    void Restart() override {
        RegularsTest::Restart();
        AGame::RegisterService<PromoCodes::IPromoCodeServer>(&server);
    }
    // One frame must be enough for the whole exchange, because the result is read right after it.
    // That doesn't hold with `meanwhile`, which takes a frame of its own.
    int Redeem() {
        auto redeeming = AGame::Service<PromoCodes::PromoCodeManager>()->ValidateAndClaimCode("A");
        Frame();
        return redeeming.Result().Code;
    }
    CodeServer server;
};

TEST_F(CodesTest, GrantsTheRewardOfACodeOnce) {
    server.isAway = true;
    EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::NO_ANSWER);
    server.isAway = false;
    EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::SUCCESS);
    EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::ALREADY_CLAIMED);
    EXPECT_EQ(Balance(coins), 7);
}

TEST_F(CodesTest, RejectsACodeWhoseLimitIsReachedBeforeTheClaim) {
    server.isUsedUp = true;
    // The second attempt must get the same answer: a refusal is not remembered as a claim or as a
    // pending request.
    for (int attempt = 0; attempt < 2; ++attempt) EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::CLAIM_LIMIT_REACHED);
    server.isUsedUp = false;
    EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::SUCCESS);
    EXPECT_EQ(Balance(coins), 7);
}

// The actions are checked between validation and claim. Otherwise the server would count the code
// as used, though the game can't grant its reward.
TEST_F(CodesTest, DoesNotClaimACodeWithInvalidActions) {
    for (const char* action :
         {"null", "7", R"({"$type": "OfALaterVersion"})", R"({"$type": "RIPromoCodeAction", "RewInstance": {"$type": "OfALaterVersion"}})"}) {
        server.definition = fmt::format(R"({{"code": "A", "actions": [{}]}})", action);
        EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::NO_ANSWER) << action;
        EXPECT_FALSE(server.claimed) << "The player can redeem the code after an update";
    }
}

// The cloud save replaces the save before the server's answer arrives, and the player has clicked the button twice. The reward must be granted
// exactly once.
TEST_F(CodesTest, GrantsTheRewardOnceIfTheSaveIsReplacedMeanwhile) {
    // Loads the save's own current content, so nothing seems to change, but data that the manager
    // held on to before may no longer belong to the save.
    server.meanwhile = [] {
        auto* codes = Engine::Assets::Load<PromoCodes::PromoCodesDataVariable>("data/codes");
        codes->TryLoadDataFromExternalString(*codes->TrySerializeData(), Orvo::Saving::DirtyFlag::OnEndOfFrame);
    };
    auto& codes = *AGame::Service<PromoCodes::PromoCodeManager>();
    codes.ValidateAndClaimCode("A");
    codes.ValidateAndClaimCode("A");
    // The answer takes an extra frame, and there are two redemptions to finish.
    for (int frame = 0; frame < 4; ++frame) Frame();
    EXPECT_EQ(Balance(coins), 7);
    // The restart shows that no pending claim was left behind that would be granted again.
    server.meanwhile = nullptr;
    Restart();
    Frame();
    EXPECT_EQ(Balance(coins), 7);
}

// The server has accepted the code, but its answer was lost. The game must ask again at the next start, and grant the reward once.
TEST_F(CodesTest, AsksAgainAtTheNextStartIfTheAnswerIsLost) {
    server.isAnswerLost = true;
    EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::NO_ANSWER);
    EXPECT_EQ(Balance(coins), 0);
    Frame();
    server.isAnswerLost = false;
    // The first start repeats the claim and grants the coins. The second must find nothing left to
    // ask.
    for (int start = 0; start < 2; ++start) {
        Restart();
        Frame();
        EXPECT_EQ(Balance(coins), 7);
    }
}

TEST_F(CodesTest, GrantsTheRewardIfTheCodeIsEnteredAgainAfterALostAnswer) {
    server.isAnswerLost = true;
    Redeem();
    // The server already calls the code claimed, but the player must not be told so while the
    // game's own request is open.
    EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::NO_ANSWER);
    server.isAnswerLost = false;
    // This succeeds only if the game sends the request of the first attempt, as the server has
    // tied the code to it.
    EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::SUCCESS);
    EXPECT_EQ(Redeem(), PromoCodes::ResponseCode::ALREADY_CLAIMED);
    EXPECT_EQ(Balance(coins), 7);
}

}  // namespace
}  // namespace Entities
