/*
 * Runs the offer wall services against a simulated wall and checks which rewards reach the player.
 * The fixture writes an ads template, restarts the game and loads the template; the events of the
 * wall then go through OnEvent to the manager, which turns wall credits into game currency and
 * sends them as news entries that Letters keeps as text. Tests let time pass by stepping Frame, so
 * timeouts and retries need no real waiting. A test that writes another template must call Open
 * afterwards, which also replaces the wall pointer.
 */
#include <thread>

#include "engine/content/Preferences.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/tests/EconomyTest.h"
#include "services/ads/IAds.h"
#include "services/ads/offerwall/OfferWallManager.h"
#include "services/ads/offerwall/SimulatedOfferWall.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Orvo::Adverts {
namespace {

struct Letters : Engine::Tracked, News::INewsFeed {
    void AddPersistentNewsEntry(News::NewsEntry entry) override {
        // The entry needs a reward component in first place, because neither the front element nor
        // the result of the cast is checked before use.
        auto reward = Engine::As<News::RewardInstanceNewsComponent>(entry.Components.front().get())->Reward();
        std::string amounts;
        // Every amount ends with a space, so a letter with 10 gems is kept as "10 gems ", and the
        // expected strings below need that space too.
        for (const auto& amount : Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(reward))
            amounts += fmt::format("{} {} ", amount.Value(), amount.Definition()->UniqueID());
        Rewards.push_back(amounts);
    }
    std::vector<std::string> Rewards;
};

class OfferWallTest : public Currencies::EconomyTest {
protected:
    OfferWallTest() {
        Write("templates/ads", R"({"name": "Ads", "components": [{"$type": "SingleAdsManager", "adverts": "#Ads/Wall"},
            {"$type": "OfferWallManager", "translationEntries": [{"id": "credits", "currencyDefinition": "data/gems"}, {"id": "tickets", "currencyDefinition": "data/coins"}]}],
            "children": [{"name": "Wall", "components": ["TapjoyAdverts", "TapjoyOfferWallAds", {"$type": "SimulatedOfferWall", "credits": [10, 20]}]}]})");
        // Preferences are cleared here and not in Open, so a test can open the game a second time
        // and still find what the first run stored.
        Engine::Preferences::DeleteAll();
        Open();
    }
    // The registered service is a member of the fixture, so it has to be withdrawn before the
    // member is destroyed.
    ~OfferWallTest() override { Core::AGame::UnregisterService<News::INewsFeed>(&letters); }
    // Starts the game anew with the template as last written. The letters are registered before
    // the ads object loads, so that rewards found while loading have a receiver. The wall from an
    // earlier call must not be used after this, and with several walls the pointer means the first
    // one found.
    void Open() {
        Restart();
        Core::AGame::RegisterService<News::INewsFeed>(&letters);
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/ads"));
        wall = object.GetComponentsInChildren<SimulatedOfferWall>().front();
        object.GetComponent<Loader::ILoadable>()->Load({});
        Frame();
    }
    static OfferWallManager& Manager() { return *Core::AGame::Service<OfferWallManager>(); }

    Letters letters;
    SimulatedOfferWall* wall = nullptr;
};

TEST_F(OfferWallTest, GrantsEachCreditOnce) {
    EXPECT_FALSE(Manager().CheckForRewards().Result());
    wall->CompleteOffer(0);
    ASSERT_TRUE(Core::AGame::Service<IAds>()->ShowOfferWallIfReady("shop")) << "The wall reports the balance when it closes";
    Frame();
    EXPECT_THAT(letters.Rewards, testing::ElementsAre("10 gems "));
    EXPECT_FALSE(Manager().CheckForRewards().Result());
    wall->CompleteOffer(1);
    // The second credit, 20, is paid by the check itself, without opening the wall. The check
    // after the restart must then find nothing new, or the 20 gems would arrive twice.
    EXPECT_TRUE(Manager().CheckForRewards().Result());
    Open();
    EXPECT_FALSE(Manager().CheckForRewards().Result());
    EXPECT_THAT(letters.Rewards, testing::ElementsAre("10 gems ", "20 gems "));
}

TEST_F(OfferWallTest, StopsWaitingIfTheWallDoesNotAnswer) {
    // Taking the handler out leaves the wall with nobody to tell, so the check gets no answer. The
    // handler is kept in order to deliver the answer by hand later.
    auto hear = std::exchange(wall->OnEvent, {});
    Engine::Task<bool> check = Manager().CheckForRewards();
    // Twenty steps of one second must be enough for the check to give up with an exception.
    for (int i = 0; i < 20; ++i) Frame(1);
    EXPECT_THROW(check.Result(), std::runtime_error);
    wall->CompleteOffer(0);
    hear({OfferWallEvent::Kind::Balance, "credits", 10});
    EXPECT_THAT(letters.Rewards, testing::ElementsAre("10 gems ")) << "A late answer must be accepted";
}

TEST_F(OfferWallTest, OpensAgainIfTheWallNeverReportsThatItClosed) {
    auto* ads = Core::AGame::Service<IAds>();
    auto showForMinutes = [&](int minutes) {
        wall->OnEvent({OfferWallEvent::Kind::Shown, "Offerwall"});
        for (int i = 0; i < minutes; ++i) Frame(60);
    };
    // A visit of three minutes must still count as open, as the check after the second one shows.
    // The third call sends Shown again without a Dismissed before it and ends six minutes after
    // the second visit began. By then the wall must open again, so a repeated Shown must not start
    // the time anew.
    showForMinutes(3);
    wall->OnEvent({OfferWallEvent::Kind::Dismissed, "Offerwall"});
    showForMinutes(3);
    EXPECT_TRUE(ads->IsVisible(AdType::OfferWall)) << "The time begins again with each visit";
    showForMinutes(3);
    EXPECT_TRUE(ads->ShowOfferWallIfReady("shop"));
}

TEST_F(OfferWallTest, RetriesTheConnectionToAnUnreachableWall) {
    Write("templates/ads", R"({"name": "Ads", "components": [{"$type": "SingleAdsManager", "adverts": "#Ads"}, "OfferWallManager", "TapjoyAdverts",
        "TapjoyOfferWallAds", {"$type": "SimulatedOfferWall", "failedConnects": 2}]})");
    Open();
    auto* ads = Core::AGame::Service<IAds>();
    EXPECT_FALSE(ads->IsOfferWallReady());
    // The wall refuses the first two connects, so readiness after 121 seconds means that at least
    // two retries took place.
    for (int i = 0; i < 121; ++i) Frame(1);
    EXPECT_TRUE(ads->IsOfferWallReady());
}

TEST_F(OfferWallTest, RequestsTheBalancesOfAllWalls) {
    std::string walls;
    // Doubled braces are literal braces for fmt, and the leading comma is left out for the first
    // wall to keep the JSON list valid.
    for (const char* name : {"First", "Second"})
        walls += fmt::format(
            R"({}{{"name": "{}", "components": ["TapjoyAdverts", "TapjoyOfferWallAds", {{"$type": "SimulatedOfferWall", "credits": [10]}}]}})",
            walls.empty() ? "" : ", ", name);
    Write("templates/ads", R"({"name": "Ads", "components": [{"$type": "MultiSourceAdsManager", "adverts": ["#Ads/First", "#Ads/Second"]},
        "OfferWallManager"], "children": [)" +
                               walls + "]}");
    Open();
    EXPECT_EQ(Core::AGame::Service<IAds>()->GetOfferWallCurrencyUpdates().Result().size(), 2u);
}

TEST_F(OfferWallTest, OpensTheWallOfTheChosenNetwork) {
    std::string walls;
    for (const char* name : {"First", "Chosen"})
        walls += fmt::format(R"({}{{"name": "{}", "components": ["TapjoyAdverts", "TapjoyOfferWallAds", "SimulatedOfferWall"]}})",
                             walls.empty() ? "" : ", ", name);
    Write("templates/ads", R"({"name": "Ads", "components": [{"$type": "PriorityAdsManager", "firstPriority": ["#Ads/First"],
        "advertsWithOfferWall": "#Ads/Chosen"}, "OfferWallManager"], "children": [)" +
                               walls + "]}");
    Open();
    std::string opened;
    // The wall pointer holds just one of the two walls, so the search starts at their common
    // parent. Each handler adds the name of its wall, so the result "Chosen" also shows that the
    // first wall stayed closed.
    for (auto* each : wall->GetObject().GetTransform().Parent()->GetObject().GetComponentsInChildren<SimulatedOfferWall>()) {
        each->OnEvent = [&opened, each](const OfferWallEvent& event) {
            if (event.What == OfferWallEvent::Kind::Shown) opened += each->GetObject().Name();
        };
    }
    EXPECT_TRUE(Core::AGame::Service<IAds>()->ShowOfferWallIfReady("shop"));
    EXPECT_EQ(opened, "Chosen");
}

TEST_F(OfferWallTest, HandlesWallEventsFromAnotherThread) {
    // The join ensures that the event has been sent before the first check. No letter may exist at
    // that point, because the reward is to be granted in the next frame and not on the foreign
    // thread.
    std::thread([&] { wall->OnEvent({OfferWallEvent::Kind::Balance, "credits", 10}); }).join();
    EXPECT_THAT(letters.Rewards, testing::IsEmpty());
    Frame();
    EXPECT_THAT(letters.Rewards, testing::ElementsAre("10 gems "));
}

TEST_F(OfferWallTest, GrantsOnlyBalanceIncreases) {
    // The repeated credits entry pays 5 gems once, the tickets entry has an increase of 0 and pays
    // nothing, and shells have no translation entry.
    Manager().Pay({"wall", {{"credits", 5, 50}, {"credits", 5, 50}, {"tickets", 0, 7}, {"shells", 9, 9}}});
    // The credits fall from 50 to 40 without a payment, while 3 new tickets become 3 coins. The
    // negative entry in the next call takes nothing away.
    Manager().Pay({"wall", {{"credits", 0, 40}, {"tickets", 3, 10}}});
    Manager().Pay({"wall", {{"credits", -9, -9}, {"tickets", 0, 10}}});
    EXPECT_THAT(letters.Rewards, testing::ElementsAre("5 gems ", "3 coins "));
}

}  // namespace
}  // namespace Orvo::Adverts
