/*
 * Tests offers whose purchase starts a track of daily rewards, from buying and claiming to showing
 * the view and opening it automatically. The fixture writes JSON assets, and Restart then creates
 * the track manager anew, so each edit of the track or its offer is followed by a Restart before
 * it is checked. Tests move time through `wallClock` or Later and read the outcome from claims,
 * signals and balances. The offer itself gives 1 coin and the first day 100, so 101 coins mean
 * that each was granted once.
 */
#include "engine/Application.h"
#include "framework/core/events/SignalWithEOF.h"
#include "liveops/offers/OfferDefinitionProvider.h"
#include "liveops/offers/OfferViews.h"
#include "liveops/tests/OfferTest.h"
#include "liveops/trackoffers/TrackOffers.h"

namespace Entities::Economy {
namespace {

using Orvo::UniversalOffers::OfferPurchaseFailureReason;
using Orvo::UniversalOffers::TryPurchaseOffer;
using std::chrono::days, std::chrono::hours;

// Gives the task a place in a template, so that EachTrackMayOpenAutomatically gets it filled from
// JSON, with its window and tracks.
struct AutomaticWindow : Engine::Component {
    static void Describe(Engine::TypeBuilder<AutomaticWindow>& type) { type.Field<&AutomaticWindow::task>(); }
    std::shared_ptr<TryOpenTrackOfferTask> task;
};
const Engine::Described<AutomaticWindow> automaticWindow;

// An offer that grants its rewards over three days.
class TrackOfferTest : public Orvo::UniversalOffers::OfferTest {
protected:
    // The assets must be written before Restart, which creates the manager from them. The 10 gems
    // added last are exactly the price of the offer, so Buy leaves 0 unless a test adds more.
    TrackOfferTest() {
        WriteOffer("starter", Price("gems", 10), R"(, "oneTimePurchase": true, "reward": )" + Gives("coins", 1));
        Write("data/trackSave", R"({"$type": "FirstPurchaseOfferVariable", "saveID": "track", "dataContainerDefinition": "data/progress"})");
        WriteTrack(Gives("water", 5));
        Write("templates/view",
              R"({"name": "View", "components": ["RectTransform", "OfferDisplay", {"$type": "TrackOfferController", "offerDisplay": "#View"}]})");
        Write("templates/tracks", R"({"components": [{"$type": "TrackOfferManager", "tracks": [{"track": "data/track"}]}]})");
        Restart();
        Money().AddCurrency({gems, 10});
    }
    // Days 0 and 2 stay at 100 coins and 7 gems; only the middle day varies, which lets a test
    // break that day alone. Doubled braces are literal ones to fmt, while `{}` takes a reward.
    void WriteTrack(const std::string& secondReward) {
        Write("data/track",
              fmt::format(
                  R"({{"$type": "TrackOfferRewardsDefinition", "purchaseOffer": "data/starter", "data": "data/trackSave", "view": "templates/view",
            "purchaseRewards": [{}, {}, {}]}})",
                  Gives("coins", 100), secondReward, Gives("gems", 7)));
    }
    // Leaves a single day that gives 1 coin instead of 100, so the balance tells whether a claim
    // used the reward from the purchase or this one.
    void ShortenTrack() {
        Write("data/track", fmt::format(R"({{"$type": "TrackOfferRewardsDefinition", "purchaseOffer": "data/starter", "data": "data/trackSave",
            "view": "templates/view", "purchaseRewards": [{}]}})",
                                        Gives("coins", 1)));
    }
    // The constructor's call also lands here, since the object is already a TrackOfferTest by
    // then. After the base has restarted, the manager is created from its template and loaded by
    // hand.
    void Restart() override {
        OfferTest::Restart();
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/tracks"));
        services.GetComponent<TrackOfferManager>()->Load({});
    }
    static Track& TheTrack() { return *Engine::Assets::Load<Track>("data/track"); }
    static TrackOfferManager& Tracks() { return *Orvo::Core::AGame::Service<TrackOfferManager>(); }
    void Buy() { EXPECT_EQ(TryPurchaseOffer(Offer("starter")), OfferPurchaseFailureReason::None); }
};

TEST_F(TrackOfferTest, GrantsEachDayOnceAndNotEarly) {
    for (int day : {-1, 0, 1, 3}) EXPECT_FALSE(Tracks().ClaimDay(day, TheTrack())) << "The track isn't bought";
    // Moves the purchase late into the day, so that the two hours added below pass midnight and
    // open day 1 long before 24 hours are over.
    wallClock += hours(11);
    Buy();
    // Day 0 is left out because it is open now. Days 1 and 2 exist but are too early; -1, 3 and
    // 1000 lie outside the three days.
    for (int day : {-1, 1, 2, 3, 1000}) EXPECT_FALSE(Tracks().ClaimDay(day, TheTrack())) << day;
    EXPECT_TRUE(Tracks().ClaimFirstAvailable(TheTrack()));
    EXPECT_FALSE(Tracks().CanClaim(TheTrack()));
    EXPECT_EQ(Balance(coins), 101);
    Frame();
    Restart();
    EXPECT_FALSE(Tracks().ClaimDay(0, TheTrack()));
    int news = 0;
    // Added after Restart, because the signal belongs to the manager created there.
    Tracks().StateChangedSignal.AddListener([&](Track&) { ++news; });
    Later(hours(2));
    EXPECT_EQ(news, 1) << "The next day starts at midnight";
    EXPECT_TRUE(Tracks().CanClaim(TheTrack()));
    Later(days(5));
    EXPECT_TRUE(Tracks().ClaimDay(2, TheTrack())) << "Days can be claimed in any order";
    // Only day 1 is left, so the search must also find a day that lies before the last one
    // claimed.
    EXPECT_TRUE(Tracks().ClaimFirstAvailable(TheTrack()));
    EXPECT_TRUE(TheTrack().HasAllClaimed());
    EXPECT_EQ(Balance(gems), 7);
}

TEST_F(TrackOfferTest, GrantsTheRewardsThatWereShownWhenItWasBought) {
    Buy();
    Frame();
    ShortenTrack();
    Restart();
    Later(days(5));
    // The asset now lists one day, yet all three from the purchase are granted: 1 + 100 coins and
    // 7 gems.
    for (int day = 0; day < 3; ++day) EXPECT_TRUE(Tracks().ClaimDay(day, TheTrack())) << day;
    EXPECT_EQ(Balance(coins), 101);
    EXPECT_EQ(Balance(gems), 7);
}

TEST_F(TrackOfferTest, AMisspeltDayBlocksNoOtherAndComesAfterTheCorrection) {
    WriteTrack(R"({"$type": "UnknownRewardPreset"})");
    Restart();
    // These add to the 10 gems from the constructor: 20 - 10 for the offer + 7 from day 2 makes
    // the 17 expected below.
    Money().AddCurrency({gems, 10});
    Buy();
    Frame();
    ShortenTrack();
    Restart();
    Later(days(5));
    // Claims days 0 and 2, then must stop: the unreadable day may neither end the loop early nor
    // be offered again and again.
    while (Tracks().ClaimFirstAvailable(TheTrack())) {
    }
    EXPECT_EQ(Balance(coins), 101);
    EXPECT_EQ(Balance(gems), 17);
    EXPECT_FALSE(Tracks().CanClaim(TheTrack()));
    // Nothing can be claimed, yet the track isn't finished, because the middle day is still owed.
    EXPECT_FALSE(TheTrack().HasAllClaimed());
    Frame();
    WriteTrack(Gives("water", 5));
    Restart();
    EXPECT_TRUE(Tracks().ClaimFirstAvailable(TheTrack()));
    EXPECT_FALSE(Tracks().ClaimFirstAvailable(TheTrack()));
    EXPECT_EQ(Balance(water), 5);
}

TEST_F(TrackOfferTest, StartsATrackBoughtWithoutAManagerAtTheNextLaunch) {
    // Without a manager, nothing can start the track when the offer is bought.
    Tracks().GetObject().SetActive(false);
    Engine::DestroyNow(&Tracks().GetObject());
    Buy();
    Frame();
    wallClock += days(10);
    Restart();
    // The ten days before this launch don't count: the track starts at the Restart, so day 0 is
    // open and day 1 isn't.
    EXPECT_TRUE(Tracks().ClaimDay(0, TheTrack()));
    EXPECT_FALSE(Tracks().ClaimDay(1, TheTrack()));
    wallClock -= days(3650);  // simulates a clock that was ten years ahead and is corrected
    Restart();
    // The saved start now lies years ahead of the clock. Day 1 must neither open at once nor wait
    // for those years to pass; one day on the corrected clock is enough.
    EXPECT_FALSE(Tracks().ClaimDay(1, TheTrack()));
    wallClock += days(1);
    EXPECT_TRUE(Tracks().ClaimDay(1, TheTrack()));
}

TEST_F(TrackOfferTest, IsOnlyAvailableWhileItsOfferIs) {
    Write("data/starter", fmt::format(R"({{"$type": "OfferDefinitionProvider", "uniqueID": "starter", {}, "reward": {},
        "requirement": {{"$type": "OfferPurchasedRequirement", "offer": "data/purse"}}}})",
                                      Price("gems", 10), Gives("coins", 1)));
    Restart();
    Money().AddCurrency({gems, 10});
    EXPECT_FALSE(TheTrack().HasSomethingToGive());
    int news = 0;
    // Adds 1 only if the track is already available when the signal arrives, so a signal sent
    // before the change can't satisfy the test.
    Tracks().StateChangedSignal.AddListener([&](Track&) { news += TheTrack().HasSomethingToGive(); });
    EXPECT_EQ(TryPurchaseOffer(Offer("purse")), OfferPurchaseFailureReason::None);
    Frame();
    EXPECT_GT(news, 0);
}

TEST_F(TrackOfferTest, NeverShowsTheViewOfAnotherPack) {
    using namespace Orvo::UniversalOffers;
    Write("templates/window", R"({"name": "Window", "components": ["RectTransform", "OfferViewSlot"]})");
    auto& window = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/window"));
    for (const char* view : {"templates/view", ""}) {
        // Both references go through the same window, so a view left over from the round before
        // would be counted too.
        window.GetComponent<OfferViewSlot>()->Show(OfferViewReference(view), &TheTrack());
        for (int i = 0; i < 3; ++i) Frame();
        EXPECT_EQ(window.GetComponentsInChildren<ASpecialOfferController>(true).size(), *view ? 1u : 0u);
    }
}

TEST_F(TrackOfferTest, NeverDrawsAnEmptyView) {
    using namespace Orvo::UniversalOffers;
    // "Offer" starts inactive and is switched on only through the availability toggle, so a view
    // drawn before its display was refreshed is caught by the check on the first child.
    Write("templates/view", R"({"name": "View", "components": ["RectTransform", {"$type": "OfferDisplay", "availableToggle": "#View/IsAvailable"},
        {"$type": "TrackOfferController", "offerDisplay": "#View"}],
        "children": [{"name": "Offer", "active": false}, {"name": "IsAvailable", "components": [{"$type": "ToggleStageObject", "on": ["#View/Offer"]}]}]})");
    Write("templates/window", R"({"name": "Window", "components": ["RectTransform", "OfferViewSlot"]})");
    auto& window = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/window"));
    int drawn = 0;
    Engine::Subscriptions drawing;
    drawing.Listen(Engine::Application::Drawing(), [&] {
        for (auto* view : window.GetComponentsInChildren<OfferDisplay>()) {
            ++drawn;
            EXPECT_TRUE(view->GetObject().Children().front()->IsActive());
        }
    });
    for (int i = 0; i < 2; ++i) {  // the second time, the view is already loaded
        Orvo::Core::CallOnEndOfFrame(
            Engine::Action<>([&] { window.GetComponent<OfferViewSlot>()->Show(OfferViewReference("templates/view"), &TheTrack()); }));
        for (int frame = 0; frame < 3; ++frame) Frame();
    }
    // One view can be drawn at most three times in a round of three frames, so this also proves
    // that drawing went on beyond a single round.
    EXPECT_GT(drawn, 3);
}

TEST_F(TrackOfferTest, EachTrackMayOpenAutomatically) {
    // Both tracks sell the same offer but have their own save IDs, so each keeps its own
    // FirstPopUpDisplayed flag.
    for (const char* id : {"first", "second"}) {
        Write(fmt::format("data/{}Save", id),
              fmt::format(R"({{"$type": "FirstPurchaseOfferVariable", "saveID": "{}", "dataContainerDefinition": "data/progress"}})", id));
        Write(
            fmt::format("data/{}", id),
            fmt::format(R"({{"$type": "TrackOfferRewardsDefinition", "purchaseOffer": "data/starter", "data": "data/{}Save", "view": "templates/view",
            "purchaseRewards": [{}]}})",
                        id, Gives("coins", 1)));
    }
    Write("data/window", R"({"$type": "WindowDefinition"})");
    Write(
        "templates/window",
        R"({"components": [{"$type": "AutomaticWindow", "task": {"window": "data/window", "showOfferCooldown": "00:00:00", "tracks": ["data/first", "data/second"]}}]})");
    auto task = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/window")).GetComponent<AutomaticWindow>()->task;
    // Returns a reference, so the same lambda can clear the flag and read it.
    auto isSeen = [](const char* id) -> bool& { return Engine::Assets::Load<Track>(id)->Data().FirstPopUpDisplayed; };
    std::set<bool> firstWasOpened;
    for (int i = 0; i < 20; ++i) {
        // A flag left from the run before would hide which track this run opened.
        isSeen("data/first") = isSeen("data/second") = false;
        task->Execute({});
        firstWasOpened.insert(isSeen("data/first"));
    }
    // Two entries mean that the first track was opened in some runs and not in others. If both
    // were equally likely, 20 runs would miss one of them about twice in a million.
    EXPECT_EQ(firstWasOpened.size(), 2u);
}

}  // namespace
}  // namespace Entities::Economy
