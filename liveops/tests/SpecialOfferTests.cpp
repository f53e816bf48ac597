/*
 * Tests how bundles of special offers start, end and follow each other in time. WriteBundle turns
 * lists of JSON rules into assets and restarts the game, after which a test moves the clock, buys
 * offers or opens and closes doors, and reads the result from Active as a string of offer IDs. The
 * doors of DoorRequirement are static and play a condition that can change while an offer is
 * active or while the game loads. Several tests restart in the middle, because offers and timers
 * have to go on from the save.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "liveops/offers/OfferDefinitionProvider.h"
#include "liveops/offers/OfferViews.h"
#include "liveops/specialoffers/SpecialOfferManager.h"
#include "liveops/tests/OfferTest.h"

namespace Entities::Economy {
namespace {

using Orvo::UniversalOffers::OfferPurchaseFailureReason;
using Orvo::UniversalOffers::TryPurchaseOffer;
using std::chrono::days, std::chrono::hours, std::chrono::minutes;

// A requirement that the test opens and closes.
struct DoorRequirement : Orvo::Unlockables::ABoolRequirement {
    static void Describe(Engine::TypeBuilder<DoorRequirement>& type) {
        type.Base<ABoolRequirement>();
        type.Field<&DoorRequirement::door>();
    }
    void RegisterListeners() override { opened.AddListener({this, &DoorRequirement::DispatchStateChanged}); }
    void UnregisterListeners() override { opened.RemoveListener({this, &DoorRequirement::DispatchStateChanged}); }
    bool GetValue() const override { return isOpen[door]; }
    // Announces the change to the requirements that listen. A test that writes isOpen directly
    // changes a door without the game being told.
    static void Set(int door, bool open) {
        isOpen[door] = open;
        opened.Dispatch();
    }
    // An index into isOpen, so 0 to 2. Definitions that leave it out use door 0.
    int door = 0;
    // Shared by all requirements and kept between tests, which is why the fixture opens all doors
    // first.
    static inline std::array<bool, 3> isOpen{};
    static inline Engine::Signal<> opened;
};
const Engine::Described<DoorRequirement> door;

class SpecialOfferTest : public Orvo::UniversalOffers::OfferTest {
protected:
    SpecialOfferTest() {
        DoorRequirement::isOpen.fill(true);
        Write("data/special", R"({"$type": "SpecialOffersVariable", "saveID": "special", "dataContainerDefinition": "data/progress"})");
    }
    // Writes a bundle with the special offers a, b, c and so on, which sell coins.
    void WriteBundle(const std::string& type, const std::string& rules, const std::vector<std::string>& offers) {
        std::vector<std::string> ids;
        for (std::size_t i = 0; i < offers.size(); ++i) {
            std::string name(1, static_cast<char>('a' + i));
            WriteOffer(name, Price("gems", 10), R"(, "reward": )" + Gives("coins", 100));
            // The text of offers[i] goes into the object as it is, so it must be a list of JSON
            // fields and can't be empty, as a comma stands before it.
            Write("data/special_" + name,
                  fmt::format(R"({{"$type": "SpecialOfferDefinition", "main": {{"offer": "data/{}", "shopView": "templates/special"}}, {}}})", name,
                              offers[i]));
            ids.push_back("\"data/special_" + name + "\"");
        }
        Write("data/bundle", fmt::format(R"({{"$type": "{}", "uniqueID": "bundle", {}, "offers": [{}]}})", type, rules, fmt::join(ids, ", ")));
        Write("templates/special", R"({"components": [{"$type": "SpecialOfferManager", "data": "data/special", "specialOffers": ["data/bundle"]}]})");
        Restart();
    }
    void Restart() override {
        OfferTest::Restart();
        if (!Engine::Assets::Exists("templates/special")) return;
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/special"));
        services.GetComponent<SpecialOfferManager>()->Load({});
        // Runs after the manager has loaded but before the game counts as loaded, the time in
        // which a requirement may still give a wrong answer.
        loadOtherServices();
        Orvo::Core::AGame::SetIsLoaded(true);
        // The offers here cost 10 gems at most, so purchases don't fail for lack of money, however
        // often a test restarts.
        Money().SetCurrency({gems, 1000});
    }
    std::function<void()> loadOtherServices = [] {};
    // Joins the IDs in the order of the manager, so "ab" means that a and b are active, and an
    // empty string that none is. The ID stays that of the main offer while a fallback is sold.
    static std::string Active() {
        std::string names;
        for (const auto& offer : Manager().GetActiveOffers()) names += offer->OfferId();
        return names;
    }
    static SpecialOfferManager& Manager() { return *Orvo::Core::AGame::Service<SpecialOfferManager>(); }
    void Buy(const std::string& offer) {
        EXPECT_EQ(TryPurchaseOffer(Offer(offer)), OfferPurchaseFailureReason::None);
        Frame();
    }
};

// In hours from the start, a runs from 0 to 2, b from 3 until it is bought, c from 4 to 6, a from
// 7 to 9 and from 10 to 12, and b again from 13.
TEST_F(SpecialOfferTest, LoopsThroughOffersWithACooldown) {
    WriteBundle("LoopingSpecialOffersBundleDefinition", R"("cooldownBetweenOffers": "01:00:00")",
                {R"("offerDuration": "02:00:00", "offerDisplayCount": -1)",
                 R"("offerDisplayCount": -1, "availabilityRequirement": {"$type": "DoorRequirement"})",
                 R"("offerDuration": "02:00:00", "offerDisplayCount": 1)"});
    EXPECT_EQ(Active(), "a");
    Later(hours(2));
    EXPECT_EQ(Active(), "") << "There is a cooldown between two offers";
    // A restart in the middle of the cooldown must neither skip nor extend it: b still comes at
    // hour 3.
    Restart();
    EXPECT_EQ(Active(), "");
    Later(hours(1));
    EXPECT_EQ(Active(), "b");
    Restart();
    EXPECT_EQ(Active(), "b") << "The offer stays active until it expires";
    Buy("b");
    EXPECT_EQ(Active(), "");
    DoorRequirement::Set(0, false);
    Later(hours(1));
    EXPECT_EQ(Active(), "c");
    // Door 0 blocks b, and c has used its single display, so the loop comes back to a twice.
    for (int round = 0; round < 2; ++round) {
        Later(hours(2));
        Later(hours(1));
        EXPECT_EQ(Active(), "a") << "No other offer is available";
    }
    Later(hours(2));
    DoorRequirement::Set(0, true);
    Later(hours(1));
    EXPECT_EQ(Active(), "b");
    DoorRequirement::Set(0, false);
    Frame();
    EXPECT_EQ(Active(), "") << "The offer ends early if its requirement is no longer met";
}

TEST_F(SpecialOfferTest, KeepsOffersWhoseRequirementNeedsAServiceThatLoadsLater) {
    WriteBundle("LoopingSpecialOffersBundleDefinition", R"("cooldownBetweenOffers": "01:00:00")",
                {R"("offerDuration": "02:00:00", "availabilityRequirement": {"$type": "DoorRequirement"})"});
    EXPECT_EQ(Active(), "a");
    // Set would notify the running manager, which could end the offer before the restart. The door
    // has to be found closed while the game loads.
    DoorRequirement::isOpen[0] = false;
    loadOtherServices = [this] {
        DoorRequirement::Set(1, false);  // another change must not end the offer either
        Frame();
        DoorRequirement::Set(0, true);
    };
    Restart();
    EXPECT_EQ(Active(), "a");
}

TEST_F(SpecialOfferTest, StartsOffersUpToTheConcurrentLimit) {
    WriteBundle("SimpleSpecialOffersBundleDefinition",
                R"("firstTime": {"maxConcurrentOffers": 2, "spawnCooldown": "01:00:00"}, "recurring": {"maxConcurrentOffers": 1})",
                {R"("offerDuration": "1.00:00:00", "offerCooldown": "2.00:00:00", "offerDisplayCount": -1)",
                 R"("offerDuration": "1.00:00:00", "offerCooldown": "2.00:00:00", "offerDisplayCount": 2)", R"("offerDuration": "1.00:00:00")"});
    EXPECT_EQ(Active(), "a");
    Later(hours(1));
    EXPECT_EQ(Active(), "ab");
    Later(hours(1));
    EXPECT_EQ(Active(), "ab") << "At most two new offers are active";
    // The purchase at hour 2 frees a place, and c takes it at once, because the spawn cooldown
    // since b came at hour 1 is over.
    Buy("a");
    EXPECT_EQ(Active(), "bc");
    Restart();
    EXPECT_EQ(Active(), "bc");
    // At hour 50 b and c have expired, and a still rests: its day of display and two days of
    // cooldown are counted from hour 0, although it was bought at hour 2.
    Later(days(2));
    EXPECT_EQ(Active(), "");
    // At hour 74 a and b have both completed their 72 hours, but the recurring limit of 1 admits a
    // alone.
    Later(days(1));
    EXPECT_EQ(Active(), "a") << "It has rested since it came";
    Later(hours(2));
    EXPECT_EQ(Active(), "a") << "Only one recurring offer is active at a time";
    Later(days(1));
    EXPECT_EQ(Active(), "b");
    // b has now been displayed twice, as often as it may, so a is next.
    Later(days(30));
    EXPECT_EQ(Active(), "a");
}

TEST_F(SpecialOfferTest, RespectsAnExistingCooldownTimer) {
    WriteBundle("SimpleSpecialOffersBundleDefinition", R"("recurring": {})",
                {R"("offerDuration": "01:00:00", "offerCooldown": "00:00:00", "offerDisplayCount": -1)"});
    EXPECT_EQ(Active(), "a");
    // Ten hours, although the definition has a cooldown of zero. The offer expires at hour 1 and
    // would come back at once if the timer were ignored.
    Orvo::Core::AGame::Service<Orvo::Timer::ITimerManager>()->CreateTimer("cooldown_a", 10 * 3600);
    Later(hours(1));
    EXPECT_EQ(Active(), "");
    Restart();
    Later(hours(8));
    EXPECT_EQ(Active(), "");
    Later(hours(1));
    EXPECT_EQ(Active(), "a");
}

TEST_F(SpecialOfferTest, ClosesItsWindowOnceIfItIsBoughtOrExpires) {
    WriteBundle("LoopingSpecialOffersBundleDefinition", R"("cooldownBetweenOffers": "01:00:00")",
                {R"("offerDuration": "02:00:00", "offerDisplayCount": -1)"});
    Write("templates/view", R"({"name": "View", "components": ["RectTransform", {"$type": "OfferDisplay", "purchaseButton": "#View/Buy"},
        {"$type": "SimpleSpecialOfferController", "offerDisplay": "#View"}], "children": [{"name": "Buy", "components": ["RectTransform", "Button"]}]})");
    // The purchase ends the offer at hour 1 of its round, the expiry at hour 2. The last hour of a
    // round is the cooldown, after which a is active for the next round.
    for (bool isBought : {true, false}) {
        SCOPED_TRACE(isBought);
        ASSERT_EQ(Active(), "a");
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/view"));
        auto& view = *object.GetComponent<Orvo::UniversalOffers::ASpecialOfferController>();
        int closed = 0;
        // Counts the signals, because a purchase and the end of the offer that follows it could
        // both ask to close the window.
        view.SignalCloseWindow.AddListener([&] { ++closed; });
        view.Initialize(*Manager().GetActiveOffers().front());
        Later(hours(1));
        EXPECT_EQ(closed, 0);
        if (isBought) object.FindChild("Buy")->GetComponent<Engine::Button>()->Click();
        else Later(hours(1));
        Frame();
        EXPECT_EQ(closed, 1);
        // The listener refers to closed, so the view has to go before this round ends.
        Engine::Destroy(&object);
        Later(hours(1));
    }
}

TEST_F(SpecialOfferTest, ShowsTheFallbackOfferIfItsRequirementIsMet) {
    WriteOffer("other", Price("gems", 1), R"(, "reward": )" + Gives("coins", 5));
    WriteBundle("LoopingSpecialOffersBundleDefinition", R"("cooldownBetweenOffers": "01:00:00")",
                {R"("fallback": {"offer": "data/other"}, "fallbackAvailabilityRequirement": {"$type": "DoorRequirement", "door": 1},
                    "startsOnlyAfterPopup": true)"});
    EXPECT_EQ(Manager().GetActiveOffers().front()->ActiveOfferProvider()->UniqueID(), "other");
    EXPECT_TRUE(Manager().GetActiveOffers().front()->ShopView().HasValidKey()) << "The fallback uses the look of the main offer";
    Later(days(100));
    ASSERT_EQ(Active(), "a") << "The time starts after the popup was shown";
    Manager().GetActiveOffers().front()->UnpauseTimer();
    Buy("other");
    EXPECT_EQ(Active(), "");
}

TEST_F(SpecialOfferTest, KeepsTheMainOfferWhileTheFallbackCannotBeSold) {
    // Door 1 allows the fallback, but its own offer can't be bought while door 2 is closed. The
    // manager has to respect both.
    DoorRequirement::isOpen[2] = false;
    WriteOffer("other", Price("gems", 1), R"(, "requirement": {"$type": "DoorRequirement", "door": 2}, "reward": )" + Gives("coins", 5));
    WriteBundle("LoopingSpecialOffersBundleDefinition", R"("cooldownBetweenOffers": "01:00:00")",
                {R"("fallback": {"offer": "data/other"}, "fallbackAvailabilityRequirement": {"$type": "DoorRequirement", "door": 1})"});
    for (bool restarts : {false, true}) {
        if (restarts) Restart();
        Later(minutes(5));
        ASSERT_EQ(Active(), "a");
        EXPECT_EQ(Manager().GetActiveOffers().front()->ActiveOfferProvider()->UniqueID(), "a");
    }
    DoorRequirement::Set(2, true);
    Frame();
    ASSERT_EQ(Active(), "a");
    EXPECT_EQ(Manager().GetActiveOffers().front()->ActiveOfferProvider()->UniqueID(), "other");
}

TEST_F(SpecialOfferTest, ShowsAButtonAsSoonAsTheTimeOfAnOfferRuns) {
    WriteBundle("LoopingSpecialOffersBundleDefinition", R"("cooldownBetweenOffers": "01:00:00")", {R"("startsOnlyAfterPopup": true)"});
    Write("templates/button", R"({"components": ["RectTransform", "SpecialOfferButton"]})");
    // Home is the parent of its own buttons, so its number of children is the number of buttons.
    Write("templates/home",
          R"({"name": "Home", "components": ["RectTransform", "ParentViewBehaviourEnable", {"$type": "SpecialOfferButtonsController",
        "bundlesToDisplay": ["data/bundle"], "buttons": {"template": "templates/button", "parent": "#Home"}}]})");
    auto& home = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/home"));
    Frame();
    EXPECT_TRUE(home.Children().empty()) << "The player hasn't seen the offer";
    struct Popup : TryOpenSpecialOfferTask {
        using TryOpenSpecialOfferTask::Open;
    };
    std::make_shared<Popup>()->Open(Manager().GetActiveOffers().front(), {});
    Frame();
    EXPECT_EQ(home.Children().size(), 1u);
}

TEST_F(SpecialOfferTest, DoesNotAppearAgainRightAfterThePlayerHasClosedIt) {
    // The offer lasts a day, so the hour below ends the waiting time and not the offer.
    WriteBundle("LoopingSpecialOffersBundleDefinition", R"("cooldownBetweenOffers": "01:00:00")", {R"("offerDuration": "1.00:00:00")"});
    struct Popup : TryOpenSpecialOfferTask {
        using TryOpenSpecialOfferTask::IsTooEarlyFor;
    } popup;
    auto offer = Manager().GetActiveOffers().front();
    EXPECT_FALSE(popup.IsTooEarlyFor(*offer));
    Manager().OfferPopupOpened(*offer);
    EXPECT_TRUE(popup.IsTooEarlyFor(*offer));
    Later(hours(1));
    EXPECT_FALSE(popup.IsTooEarlyFor(*offer));
}

}  // namespace
}  // namespace Entities::Economy
