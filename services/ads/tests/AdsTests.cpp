/*
 * Runs the advert services against simulated networks that are built from JSON templates, and
 * checks rewards, loading, banners and analytics. The fixture writes the default data and opens
 * it; a test that needs other data overwrites it and calls Open again, which restarts the game and
 * replaces the networks. Time passes only through frames, mostly by way of Seconds, so a result
 * that is read without a frame in between must be available immediately. SetTrouble chooses how
 * the networks misbehave, and the fixture's listeners record which videos were completed and seen.
 */
#include <thread>

#include "engine/draw/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/core/game/IOrvoUserIDProvider.h"
#include "framework/economy/tests/EconomyTest.h"
#include "services/ads/BannerUtil.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/buttons/VideoButton.h"
#include "services/ads/networks/ApplovinMaxAdverts.h"
#include "services/ads/networks/SimulatedAdNetwork.h"
#include "services/ads/tests/Videos.h"
#include "services/analytics/tests/ReceivedAnalytics.h"

namespace Orvo::Adverts {
namespace {

// Two networks with simulated errors. The videos of the second network have a higher revenue, which this network reports in millionths of a currency
// unit.
class AdsTest : public Currencies::EconomyTest {
protected:
    // The data must be written before Open, which loads and instantiates it. Each revenue range
    // has equal limits, so the revenue is fixed and tests can expect exact text such as "a 3".
    AdsTest() {
        Write("data/earned", R"({"$type": "PersistentStringListVariable", "saveID": "earned", "dataContainerDefinition": "data/progress"})");
        Write("data/first",
              R"({"$type": "SimulatedAds", "formats": [{"format": "Rewarded", "duration": 1, "simulatedRevenueLimits": {"Min": 1, "Max": 1}},
            {"format": "Interstitial", "duration": 1, "simulatedRevenueLimits": {"Min": 2, "Max": 2}}]})");
        Write("data/second", R"({"$type": "SimulatedAds", "revenueUnit": 1000000, "formats": [
            {"format": "Rewarded", "duration": 1, "simulatedRevenueLimits": {"Min": 3, "Max": 3}}]})");
        Write("templates/ads",
              R"({"name": "Ads", "components": [{"$type": "MultiSourceECPMOptimizedAdsManager", "adverts": ["#Ads/First", "#Ads/Second"],
            "earnedRewards": "data/earned"}], "children": [
            {"name": "First", "components": [{"$type": "ApplovinMaxAdverts", "unitIDs": {"rewardedAds": "v1", "interstitialAds": "i1", "bannerAds": "b1"}},
                {"$type": "SimulatedAdNetwork", "settings": "data/first"}, {"$type": "NetworkAds", "type": "RewardedVideo"},
                {"$type": "NetworkAds", "type": "RewardedInterstitial"}, {"$type": "NetworkAds", "type": "Interstitial"}, "NetworkBannerAds"]},
            {"name": "Second", "components": [{"$type": "GoogleMobileAdverts", "unitIDs": {"rewardedAds": "v2"}},
                {"$type": "SimulatedAdNetwork", "settings": "data/second"}, {"$type": "NetworkAds", "type": "RewardedVideo"}]}]})");
        Open();
    }
    // Rebuilds the game and the adverts from the data as it is now. The trouble applies to the
    // first network alone and is set before loading, so that it affects initialization. The lists
    // of completed and seen videos are not cleared, so they still hold entries from before the
    // restart.
    void Open(AdTrouble atStart = AdTrouble::None) {
        Restart();
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/ads"));
        networks = object.GetComponentsInChildren<SimulatedAdNetwork>();
        networks[0]->SetTrouble(atStart);
        object.GetComponent<Loader::ILoadable>()->Load({});
        // The service can still be unregistered here, for example while a network is absent. The
        // listeners below are then not added, and both lists stay as they are.
        if (!Core::AGame::Service<IAds>()) return;
        Ads().Signals(AdType::RewardedVideo).Completed.AddListener([this](const std::string& location, const AdInfoRef& ad) {
            completed.push_back(fmt::format("{} {}", location, ad->Revenue));
        });
        Ads().Signals(AdType::RewardedVideo).VisibleChange.AddListener([this](const std::string&, const AdInfoRef& ad, bool isVisible) {
            if (isVisible) seen.push_back(ad->Placement);
        });
    }
    static IAds& Ads() { return *Core::AGame::Service<IAds>(); }
    // Runs frames of 0.1 seconds until the time is used up. Rounding can add a frame: 0.3 gives
    // three frames, but 1 gives eleven, because a tiny positive remainder is left after ten
    // subtractions.
    void Seconds(double seconds) {
        for (; seconds > 0; seconds -= 0.1) Frame(0.1);
    }
    void SetTrouble(AdTrouble trouble) {
        for (SimulatedAdNetwork* network : networks) network->SetTrouble(trouble);
    }
    // Twelve seconds cover the video of one second and also the failures and late rewards that the
    // tests simulate. The task must be finished by then, because its result is read without a
    // further check.
    bool Watch(const std::string& location) {
        Engine::Task<bool> video = WatchVideo(location);
        Seconds(12);
        return video.Result();
    }

    // In the order of the children in the template: index 0 is First and index 1 is Second. The
    // pointers are valid until the next Open.
    std::vector<SimulatedAdNetwork*> networks;
    // An entry in completed is the location and the revenue, such as "a 3"; an entry in seen is
    // the placement alone.
    std::vector<std::string> completed, seen;
};

TEST_F(AdsTest, GrantsOneRewardPerCompletedVideo) {
    EXPECT_TRUE(Watch("a"));
    EXPECT_THAT(completed, testing::ElementsAre("a 3")) << "The video with the highest revenue in dollars is shown";
    // Of these three troubles, only the video that closes early is displayed. That is why "b" is
    // expected once in the list of seen videos, although it is requested three times.
    for (AdTrouble trouble : {AdTrouble::ClosesEarly, AdTrouble::DisplayFails, AdTrouble::NeverDisplays}) {
        SetTrouble(trouble);
        EXPECT_FALSE(Watch("b"));
        EXPECT_FALSE(Ads().IsVisible(AdType::RewardedVideo));
    }
    EXPECT_THAT(seen, testing::ElementsAre("a", "b")) << "Failed videos don't count as seen";
    SetTrouble(AdTrouble::PaysTwice);
    EXPECT_TRUE(Watch("c"));
    // The entries are "a" and "c". The second payment for "c" must neither be announced nor be
    // left behind as a reward for a later request.
    EXPECT_EQ(completed.size(), 2u);
    EXPECT_FALSE(Ads().TakeReward("c"));
}

TEST_F(AdsTest, GrantsALateRewardNextTimeEvenAfterARestart) {
    SetTrouble(AdTrouble::PaysLate);
    // The video ends unpaid for the caller, but the reward arrives within the same twelve seconds
    // and is announced, as the next line checks.
    EXPECT_FALSE(Watch("late"));
    EXPECT_THAT(completed, testing::ElementsAre("late 3"));
    Open();
    // No frame runs after the request, so the result can only come from the reward that was saved
    // before the restart. Taking it uses it up, so the second request has to wait for a video.
    EXPECT_TRUE(WatchVideo("late").Result());
    EXPECT_FALSE(WatchVideo("late").IsDone()) << "The next reward needs another video";
}

TEST_F(AdsTest, LoadsAdvertsAsTheSwitchesOfTheirKindAllow) {
    const Engine::Json usual = Engine::Content::Read("templates/ads");
    struct {
        // In the second case nothing is loaded at the start, and the failed request itself causes
        // the loading. In the third case that switch is off too, so there is still no video after
        // 20 seconds.
        bool autoLoad, tryLoad, isLoadedAtStart, isLoadedAfterRequest;
    } cases[] = {{true, true, true, true}, {false, true, false, true}, {false, false, false, false}};
    for (const auto& [autoLoad, tryLoad, isLoadedAtStart, isLoadedAfterRequest] : cases) {
        // Each case starts from a fresh copy of the original template, so the switches of one case
        // don't carry over to the next.
        Engine::Json changed = usual;
        for (auto& network : changed["children"]) {
            for (auto& part : network["components"]) {
                // A component can also be written as a plain string, such as "NetworkBannerAds",
                // which has no fields to look up.
                if (part.is_object() && part["$type"] == "NetworkAds") part.update({{"autoLoad", autoLoad}, {"tryLoadOnFailedShowRequest", tryLoad}});
            }
        }
        Write("templates/ads", changed.dump());
        Open();
        EXPECT_EQ(Ads().IsRewardedVideoReady(), isLoadedAtStart) << autoLoad << tryLoad;
        Ads().ShowRewardedVideoIfReady("a");
        Seconds(20);
        EXPECT_EQ(Ads().IsRewardedVideoReady(), isLoadedAfterRequest) << autoLoad << tryLoad;
    }
}

TEST_F(AdsTest, DeviceWithFewerNetworksUsesItsOwnAdUnits) {
    Engine::Json ads = Engine::Content::Read("templates/ads");
    ads["children"][0]["components"][0]["selectiveUnitIDs"] = {{"rewardedAds", "few"}};
    Write("templates/ads", ads.dump());
    for (bool isReduced : {true, false}) {
        // Must be set before Open, which creates the network and loads its ad units. The setting
        // is static and outlives the restart, so the loop ends with false to leave the usual units
        // in place for other tests.
        ApplovinMaxAdverts::SetHasReducedNetworks(isReduced);
        Open();
        EXPECT_EQ(networks[0]->IsReady("few"), isReduced);
        EXPECT_EQ(networks[0]->IsReady("v1"), !isReduced);
    }
}

TEST_F(AdsTest, IgnoresARequestWhileAVideoIsRunning) {
    Engine::Task<bool> video = WatchVideo("first");
    // Three frames are enough to start the video, and too few to finish its one second. Both
    // further requests must be refused at once, without disturbing the first.
    Seconds(0.3);
    EXPECT_FALSE(WatchVideo("second").Result());
    EXPECT_FALSE(Ads().ShowRewardedVideoIfReady("third"));
    Seconds(3);
    EXPECT_TRUE(video.Result());
}

struct Asker : Engine::Component {
    // The result is written after the wait, so the component has to exist until the video ends in
    // order to be paid.
    Engine::Task<> Ask() { isPaid = co_await WatchVideo("left"); }
    bool isPaid = false;
};

TEST_F(AdsTest, KeepsTheRewardIfTheRequestingObjectIsDestroyed) {
    auto& gone = Engine::StageObject::Create("Gone").AddComponent<Asker>();
    gone.Ask();
    Seconds(0.3);
    // The object disappears while the video is running, so nobody can receive the reward when it
    // is earned. It has to be kept under the location "left".
    Engine::DestroyNow(&gone.GetObject());
    Seconds(12);
    auto& back = Engine::StageObject::Create("Back").AddComponent<Asker>();
    back.Ask();
    // No frame has run since the second request, so it was paid from the kept reward. The next
    // line checks that this reward can't be taken twice.
    EXPECT_TRUE(back.isPaid);
    EXPECT_FALSE(Ads().TakeReward("left"));
}

TEST_F(AdsTest, ButtonGrantsTheRewardEvenIfAListenerThrows) {
    auto& button = Engine::StageObject::Create("Button").AddComponent<VideoButton>();
    bool isPaid = false;
    // The exception is thrown at the start of the video, before the reward is due. It must stop
    // neither the video nor the later signals.
    button.SignalVideoStarted.AddListener([] { throw std::runtime_error("A broken listener"); });
    button.SignalVideoWatched.AddListener([&] { isPaid = true; });
    button.ShowAd();
    Seconds(12);
    EXPECT_TRUE(isPaid);
}

TEST_F(AdsTest, ButtonGrantsTheRewardEvenIfItsNewStateDestroysIt) {
    auto& button = Engine::StageObject::Create("Button").AddComponent<VideoButton>();
    bool isPaid = false;
    button.SignalVideoWatched.AddListener([&] { isPaid = true; });
    button.ShowAd();
    // Added after ShowAd, so that the button isn't destroyed by a state change during the request
    // itself. From here on the button may be gone at any frame, so the test checks a local
    // variable instead of the button.
    button.SignalStateUpdated.AddListener([&] { Engine::DestroyNow(&button.GetObject()); });
    Seconds(12);
    EXPECT_TRUE(isPaid);
}

TEST_F(AdsTest, SendsTheConsentOfALaterAnswerToTheNetworks) {
    struct : Engine::Tracked, UserIdentification::IOrvoUserIDProvider {
        std::string GetOrvoUserID() const override { return "Ann"; }
    } player;
    Core::AGame::RegisterService<UserIdentification::IOrvoUserIDProvider>(&player);
    EXPECT_FALSE(networks[0]->HasConsent());
    // The provider is already registered and knows the ID, but without consent the network must
    // not have received it.
    EXPECT_EQ(networks[0]->UserId(), "");
    Analytics::ListenToAnalytics();  // contains a player who has given consent
    EXPECT_TRUE(networks[0]->HasConsent());
    EXPECT_EQ(networks[0]->UserId(), "Ann");
}

TEST_F(AdsTest, ButtonIsNotifiedOfALateReward) {
    auto& button = Engine::StageObject::Create("Button").AddComponent<VideoButton>();
    std::string received;
    button.SignalVideoClosed.AddListener([&](bool isWatched) { received += isWatched ? "paid " : "not yet "; });
    SetTrouble(AdTrouble::PaysLate);
    button.ShowAd();
    Seconds(12);
    // The button first closes unpaid and then reports the late reward with a second signal. The
    // exchange empties the text for the second half of the test.
    EXPECT_EQ(std::exchange(received, ""), "not yet paid ");
    // The button has already delivered the reward, so it must not also be kept for a later
    // request.
    EXPECT_FALSE(Ads().TakeReward(button.LocationID));
    // The network still pays late, but the button now waits longer before it reports the closing.
    // One signal is therefore expected instead of two.
    button.OnCloseDispatchDelay = 6;
    button.ShowAd();
    Seconds(12);
    EXPECT_EQ(received, "paid ") << "The longer delay leaves time for the late reward";
}

TEST_F(AdsTest, MutesTheGameOnlyForTheConfiguredAdTypes) {
    class Silence : public Videos {
    public:
        static void Describe(Engine::TypeBuilder<Silence>& type) { type.Base<Videos>(); }
        void MuteSoundsAndMusic() override { told += "silent "; }
        void UnmuteSoundsAndMusic() override { told += "loud "; }
        using Videos::OnVisibleChange;
        std::string told;
    };
    // Makes the class known by the name that the template below uses as its type.
    static const Engine::Described<Silence> described;
    Write("templates/silence", R"({"components": [{"$type": "Silence", "muteOnInterstitial": false}]})");
    auto& ads = *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/silence")).GetComponent<Silence>();
    // The template switches muting off for interstitials only. The other three expectations
    // therefore describe the default settings: rewarded videos and app-open adverts mute the game,
    // popups don't.
    for (auto [type, told] :
         {std::pair(AdType::RewardedVideo, "silent loud "), {AdType::Interstitial, ""}, {AdType::Popup, ""}, {AdType::AppOpen, "silent loud "}}) {
        // Shows and then hides an advert of each type, so a type that mutes the game gives exactly
        // one "silent " followed by one "loud ".
        for (bool isVisible : {true, false}) ads.OnVisibleChange(type, "", nullptr, isVisible);
        EXPECT_EQ(std::exchange(ads.told, ""), told) << Engine::EnumText(type);
    }
}

TEST_F(AdsTest, ShowsAVideoWheneverOneIsReportedReady) {
    for (int i = 0; i < 40; ++i) {
        // Adverts are withheld in rounds 0, 3, 6 and so on. With 2.5 seconds between the rounds,
        // the requests meet the networks in different phases of loading and failing.
        SetTrouble(i % 3 == 0 ? AdTrouble::NoAdverts : AdTrouble::None);
        // Read directly before the request, with no frame in between, so the two answers must
        // agree whether or not an advert is there.
        bool isReady = Ads().IsRewardedVideoReady();
        EXPECT_EQ(Ads().ShowRewardedVideoIfReady("x"), isReady) << i;
        Seconds(2.5);
    }
}

TEST_F(AdsTest, ReplacesAMissingVideoWithAnInterstitialImmediately) {
    // The rewarded video of this network needs 8 seconds to load, and that of the second network
    // 50. After 9 seconds only the first can be ready, which explains the expected "a 2".
    Write("data/first", R"({"$type": "SimulatedAds", "formats": [{"format": "Interstitial", "simulatedRevenueLimits": {"Min": 1, "Max": 1}},
        {"format": "Rewarded", "duration": 1, "virtualLoadTime": {"Min": 8, "Max": 8}, "simulatedRevenueLimits": {"Min": 2, "Max": 2}}]})");
    Write("data/second", R"({"$type": "SimulatedAds", "formats": [{"format": "Rewarded", "virtualLoadTime": {"Min": 50, "Max": 50}}]})");
    Open();
    Seconds(9);
    Engine::Task<bool> video = WatchVideo("a");
    Seconds(2);
    EXPECT_TRUE(video.Result());
    EXPECT_THAT(completed, testing::ElementsAre("a 2"));
    // About 2 seconds after the request, a new rewarded video with its 8 seconds of loading can't
    // be ready yet. The interstitial has to fill the gap.
    EXPECT_TRUE(Ads().IsRewardedVideoReady());
}

TEST_F(AdsTest, LoadsVideosWhileTheGameTimeIsStopped) {
    // No new adverts arrive from now on, so the loop below ends when those already loaded are used
    // up.
    SetTrouble(AdTrouble::NoAdverts);
    while (Ads().IsRewardedVideoReady()) Watch("a");
    // Stops the game time, so that any delay measured in it would never end. The 70 seconds of
    // frames leave room for the networks to try again after their failures.
    Engine::Time::SetScale(0);
    SetTrouble(AdTrouble::None);
    Seconds(70);
    EXPECT_TRUE(Ads().IsRewardedVideoReady());
    // The scale is global, so it is restored for the tests that follow. The check above doesn't
    // end the test when it fails, so this line is still reached.
    Engine::Time::SetScale(1);
}

TEST_F(AdsTest, StartsWithoutANetworkThatNeverInitializes) {
    Open(AdTrouble::Absent);
    // The manager is still waiting for the first network. Within 11 seconds it must give up and
    // register without it.
    EXPECT_FALSE(Core::AGame::IsServiceRegistered<IAds>());
    Seconds(11);
    // An assertion instead of an expectation, because Watch would otherwise dereference a missing
    // service.
    ASSERT_TRUE(Core::AGame::IsServiceRegistered<IAds>());
    EXPECT_TRUE(Watch("a")) << "The other network shows the video";
}

TEST_F(AdsTest, LoadsTheFirstAdvertAfterADelay) {
    Write("templates/ads",
          R"({"name": "Ads", "components": [{"$type": "PriorityAdsManager", "firstPriority": ["#Ads/Only"], "advertsWithOfferWall": "#Ads/Only"}],
        "children": [{"name": "Only", "components": [{"$type": "GoogleMobileAdverts", "unitIDs": {"rewardedAds": "v"}},
            {"$type": "SimulatedAdNetwork", "settings": "data/first"}, {"$type": "NetworkAds", "type": "RewardedVideo", "initDelay": 30}]}]})");
    Open();
    // The delay is 30 seconds, so the checks after 20 and 40 seconds lie on either side of it.
    Seconds(20);
    EXPECT_FALSE(Ads().IsRewardedVideoReady());
    Seconds(20);
    EXPECT_TRUE(Ads().IsRewardedVideoReady());
}

TEST_F(AdsTest, AlternatesBetweenNetworksOfMiddlePriority) {
    std::string networksOfAllRanks;
    for (const char* unit : {"best", "left", "right", "last"}) {
        networksOfAllRanks +=
            fmt::format(R"({0}{{"name": "{1}", "components": [{{"$type": "GoogleMobileAdverts", "unitIDs": {{"rewardedAds": "{1}"}}}},
            {{"$type": "SimulatedAdNetwork", "settings": "data/first"}}, {{"$type": "NetworkAds", "type": "RewardedVideo"}}]}})",
                        networksOfAllRanks.empty() ? "" : ", ", unit);
    }
    Write("templates/ads",
          fmt::format(R"({{"name": "Ads", "children": [{}], "components": [{{"$type": "PriorityAdsManager", "firstPriority": ["#Ads/best"],
        "middleRoundRobin": ["#Ads/left", "#Ads/right"], "backFill": ["#Ads/last"], "advertsWithOfferWall": "#Ads/last"}}]}})",
                      networksOfAllRanks));
    // The trouble applies to the first network, "best", so the network with the highest priority
    // has nothing to show and the middle ones take turns.
    Open(AdTrouble::NoAdverts);
    std::vector<std::string> units;
    Ads().Signals(AdType::RewardedVideo).Completed.AddListener([&](const std::string&, const AdInfoRef& ad) {
        units.push_back(ad->AdUnitIdentifier);
    });
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(Watch("a"));
    for (int i : {1, 2}) networks[i]->SetTrouble(AdTrouble::NoAdverts);  // each of the two networks still has a loaded advert
    // The turn continues with "right" and "left", which use up their last loaded adverts. The
    // third video then has to come from "last".
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(Watch("a"));
    EXPECT_THAT(units, testing::ElementsAre("left", "right", "left", "right", "left", "last"));
}

TEST_F(AdsTest, HandlesNetworkEventsFromAnotherThread) {
    ASSERT_TRUE(Ads().ShowRewardedVideoIfReady("a"));
    // The second network has the higher revenue, so it is the one that shows the video. Its
    // handler is copied so that the thread can call it directly.
    auto hear = networks[1]->OnEvent;
    std::thread([&] {
        for (int show = 1; show < 100; ++show) hear({.What = AdEvent::Kind::RewardEarned, .Unit = "v2", .Show = show});
    }).join();
    // The thread has ended and has sent 99 rewards, but no frame has run since. An empty list
    // shows that events are passed on in a later frame and not on the thread that reports them.
    EXPECT_TRUE(completed.empty());
    Seconds(3);
    // The invented rewards carry many different show numbers, and the video also ends by itself in
    // these 3 seconds. Still, one show gives one reward.
    EXPECT_EQ(completed.size(), 1u);
}

TEST_F(AdsTest, ShowsOnlyRewardedVideosIfAdsAreRemoved) {
    // Proves that an interstitial was available, so the refusal below is due to the removed ads
    // and not to a missing advert.
    EXPECT_TRUE(Ads().IsReady(AdType::Interstitial));
    Ads().SetHasRemoveAds(true);
    EXPECT_FALSE(Ads().ShowInterstitialIfReady("night"));
    EXPECT_FALSE(Ads().ShowBannerIfReady("", BannerPosition::Bottom, BannerSize::Normal));
    EXPECT_TRUE(Ads().ShowRewardedVideoIfReady("a"));
}

TEST_F(AdsTest, AnnouncesAnInterstitialOnlyWhileOneWouldFollow) {
    Write("data/manners", R"({"$type": "MonetizationConfigData", "interstitials_cooldown_after_rewarded_ad": 60})");
    Write("templates/manners",
          R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, {"$type": "MonetizationManager", "config": "data/manners"}]})");
    for (auto* service : Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/manners")).GetComponents<Loader::ILoadable>())
        service->Load({});
    Write("templates/window",
          R"({"name": "Window", "components": [{"$type": "InterstitialAnnouncement", "placementID": "end", "note": "#Window/Note"}],
        "children": [{"name": "Note", "active": false}]})");
    auto& note = *Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/window")).FindChild("Note");
    // The note is inactive in the template, so it can only be active after this frame if the
    // announcement switched it on.
    Frame();
    EXPECT_TRUE(note.IsActive());
    EXPECT_TRUE(Watch("a"));
    EXPECT_FALSE(note.IsActive());
    // Moves the clock by the whole cooldown of 60 seconds. The two seconds of frames that follow
    // let the timer manager, which updates once a second, notice it.
    wallClock += std::chrono::minutes(1);
    Seconds(2);
    EXPECT_TRUE(note.IsActive()) << "The cooldown ended while the window was open";
}

TEST_F(AdsTest, ReportsShownAndFailedVideosToAnalytics) {
    Write("data/watched", R"({"$type": "PersistentIntVariable", "saveID": "watched", "dataContainerDefinition": "data/progress"})");
    Write("templates/module",
          R"({"components": [{"$type": "AdsAnalyticsModule", "rewardedAdsWatched": "data/watched", "interstitialAdsWatched": "data/watched"}]})");
    Open();
    auto& analytics = Analytics::ListenToAnalytics();
    // Simulates the component that counts the adverts, which is notified before the analytics module.
    Engine::Assets::Load<Saving::PersistentIntVariable>("data/watched")->SetValue(10);
    Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/module"));
    // Returns the first word of each event and empties the list, so each call covers only the
    // events since the previous one. Checks of the full text must therefore come first.
    auto received = [&] {
        std::vector<std::string> names;
        for (const std::string& event : std::exchange(analytics.received, {})) names.push_back(event.substr(0, event.find(' ')));
        return names;
    };
    // Wraps the handler of the network that shows the video. The original is captured before the
    // assignment replaces it, and still receives each event first.
    networks[1]->OnEvent = [this, hear = networks[1]->OnEvent](AdEvent event) {
        hear(event);
        if (event.What != AdEvent::Kind::Displayed) return;
        event.What = AdEvent::Kind::Clicked;  // the player taps the advert immediately
        hear(event);
        // Lets the advert last 5 seconds on the clock, which is the duration expected in three of
        // the events.
        wallClock += std::chrono::seconds(5);
    };
    Watch("a");
    EXPECT_THAT(analytics.received, testing::Contains(testing::HasSubstr(R"("ad_duration":5)")).Times(3));
    EXPECT_THAT(received(), testing::ElementsAre("ad_view", "ad_click", "ad_impression", "ad_interaction", "ad_rew_watched=10", "ad_interaction",
                                                 "user_ads_watched_10"));
    SetTrouble(AdTrouble::DisplayFails);
    // The attempts start at about 0, 12 and 24 seconds. The second falls within 15 seconds of the
    // first report and is left out, so two reports remain.
    for (int i = 0; i < 3; ++i) Watch("b");  // each video takes 12 seconds
    EXPECT_EQ(std::ranges::count(received(), "ad_interaction"), 2) << "Each placement is reported once in 15 seconds";
}

TEST_F(AdsTest, CameraMakesRoomForTheBanner) {
    Write("templates/eyes", R"({"name": "Eyes", "children": [{"name": "Warden", "position": [0, 0, 10]},
        {"name": "Free", "components": ["Camera", "CameraRigBrain", "CameraRigCamera", {"$type": "CameraRigCameraOffsetByBannerHeight", "offsetAtExpectedBannerHeight": [0, -1, 0]}]},
        {"name": "Bound", "components": ["Camera", "CameraRigBrain", {"$type": "CameraRigCamera", "lookAt": "#Eyes/Warden"},
            {"$type": "CameraRigCameraOffsetByBannerHeight", "offsetAtExpectedBannerHeight": [0, -1, 0], "preserveComposition": true}]}]})");
    auto cameras = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/eyes")).GetComponentsInChildren<Engine::Camera>();
    for (bool hasBanner : {false, true, false}) {
        hasBanner ? void(Ads().ShowBannerIfReady("", BannerPosition::Bottom, BannerSize::Normal)) : Ads().HideBanner(BannerPosition::All);
        Seconds(1);
        // The offset lowers the camera by 1, so a point straight ahead of its old position moves
        // above the middle of the picture. Comparing with the flag also checks that the effect is
        // absent without a banner.
        EXPECT_EQ(cameras[0]->WorldToViewport({0, 0, 10}).y > 0.55f, hasBanner);
        // From a height of -1, the line through the target at distance 10 reaches a height of 1 at
        // distance 20. A point at height 0 there appears below the middle, while the target itself
        // stays at 0.5.
        EXPECT_EQ(cameras[1]->WorldToViewport({0, 0, 20}).y < 0.49f, hasBanner) << "The camera looks up at its target";
        EXPECT_NEAR(cameras[1]->WorldToViewport({0, 0, 10}).y, 0.5f, 1e-4f);
    }
}

TEST_F(AdsTest, BannerCanBeShownAgainAfterItWasDestroyed) {
    Write("templates/strip", R"({"name": "Strip"})");
    Write("data/first", R"({"$type": "SimulatedAds", "banner": "templates/strip", "formats": [{"format": "Banner", "duration": 5}]})");
    Open();
    int paid = 0;
    Ads().OnBannerRevenuePaidSignal.AddListener([&](const AdInfoRef& ad) { paid += ad->Placement == "home"; });
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(Ads().ShowBannerIfReady("home", BannerPosition::Bottom, BannerSize::Normal));
        EXPECT_TRUE(Ads().IsBannerReady(BannerPosition::Bottom, BannerSize::Normal));
        Seconds(11);
        // With a duration of 5 seconds, payments fall at about 0, 5 and 10 seconds. The exchange
        // resets the count, so the second round must reach 3 by itself after the banner was
        // destroyed.
        EXPECT_EQ(std::exchange(paid, 0), 3) << "once when the banner is shown, and for two refreshes";
        Ads().DestroyBanner();
        EXPECT_FALSE(Ads().IsBannerSetToVisible());
    }
}

TEST_F(AdsTest, ReportsABannerBeforeItAppearsOrDisappears) {
    std::vector<bool> announced;
    Ads().OnBannerBeforeVisibilityChangedSignal.AddListener([&](bool willBeVisible) {
        announced.push_back(willBeVisible);
        // The signal comes before the change, so the banner must still be in the opposite state
        // while the listener runs.
        EXPECT_NE(Ads().IsBannerSetToVisible(), willBeVisible);
    });
    for (int i = 0; i < 2; ++i) Ads().ShowBannerIfReady("", BannerPosition::Bottom, BannerSize::Normal);
    for (int i = 0; i < 2; ++i) Ads().HideBanner(BannerPosition::All);
    Ads().ShowBannerIfReady("", BannerPosition::Bottom, BannerSize::Normal);
    Ads().DestroyBanner();
    // Six calls give four announcements, because the repeated show and the repeated hide change
    // nothing. Destroying a visible banner counts as hiding it.
    EXPECT_THAT(announced, testing::ElementsAre(true, false, true, false));
}

TEST_F(AdsTest, ShowsTheBannerAtTheRequestedPosition) {
    Write("templates/strip", R"({"name": "Strip", "components": ["Canvas"], "children": [{"name": "Bar", "components": ["Image", "Button"]}]})");
    Write("data/first", R"({"$type": "SimulatedAds", "banner": "templates/strip", "formats": [{"format": "Banner", "duration": 5}]})");
    Open();
    // The top comes twice, so the banner has to move in both directions and can't just keep its
    // first position.
    for (BannerPosition position : {BannerPosition::Top, BannerPosition::Bottom, BannerPosition::Top}) {
        Ads().ShowBannerIfReady("", position, BannerSize::Normal);
        Seconds(1);
        auto* bar = networks[0]->GetObject().GetComponentInChildren<Engine::Button>();
        ASSERT_TRUE(bar) << "The banner is visible";
        EXPECT_EQ(Engine::RectTransform::Of(bar->GetObject()).AnchorMin().y, position == BannerPosition::Top ? 1 : 0);
        Ads().HideBanner(BannerPosition::All);
    }
}

TEST_F(AdsTest, UsesTheBannerHeightReportedByTheNetwork) {
    Write("templates/strip",
          R"({"name": "Strip", "components": ["Canvas"], "children": [{"name": "Bar", "components": ["Image", "Button", "BannerStrip"]}]})");
    Write("data/first",
          R"({"$type": "SimulatedAds", "banner": "templates/strip", "adaptiveBannerHeight": 75, "formats": [{"format": "Banner", "duration": 5}]})");
    Open();
    const float usual = BannerUtil::GetBannerHeight(BannerSize::Normal);
    // Without a banner there is no reported height yet, so the usual one applies.
    EXPECT_EQ(Ads().GetBannerHeight(), usual);
    Ads().ShowBannerIfReady("", BannerPosition::Bottom, BannerSize::Normal);
    Seconds(1);
    // The network reports 75, which is 1.5 times 50. Both the height given to the game and the
    // size of the bar have to follow the report instead of the usual value.
    EXPECT_FLOAT_EQ(Ads().GetBannerHeight(), usual * 1.5f);
    auto* bar = networks[0]->GetObject().GetComponentInChildren<Engine::Button>();
    ASSERT_TRUE(bar);
    EXPECT_FLOAT_EQ(Engine::RectTransform::Of(bar->GetObject()).SizeDelta().y, usual * 1.5f);
    EXPECT_EQ(bar->GetComponent<Engine::Image>()->GetColor(), (Engine::Color{0, 0, 0, 1}));
}

}  // namespace
}  // namespace Orvo::Adverts
