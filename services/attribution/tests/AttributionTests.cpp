/*
 * Tests the paths from analytics, adverts, purchases and links through SingularManager to the
 * attribution service. The fixture builds a game without consent, with a recording service and
 * with both trackers from a template. A test then gives consent, triggers a source and compares
 * what Received returns. Links are checked at the other end, by the action that a deep link
 * starts.
 */
#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "framework/core/game/DefaultGame.h"
#include "services/ads/tests/Videos.h"
#include "services/analytics/tests/ReceivedAnalytics.h"
#include "services/attribution/SingularManager.h"
#include "services/deeplinks/BaseDeepLinkManager.h"
#include "services/purchasing/LocallyInitiatedPurchases.h"

namespace Orvo::External::Singular {
namespace {

using testing::ElementsAre;

// Writes each event as its name, a space and its JSON. Unlike FileAttributionSdk it stays
// initialized when tracking stops, so after a withdrawal only the consent check in SendEvent holds
// events back.
class ListeningSdk : public AAttributionSdk {
public:
    bool IsInitialized() const override { return isInitialized; }
    void Initialize(const std::string&) override { isInitialized = true; }
    void SetTracking(bool isAllowed) override { isTracking = isAllowed; }
    void SetGlobalProperty(std::string_view, std::string_view) override {}
    void Event(std::string_view name, const Engine::Json& attributes) override { received.push_back(fmt::format("{} {}", name, attributes.dump())); }

    bool isInitialized = false, isTracking = false;
    std::vector<std::string> received;
};

// Leaves its signals public, so that a test can claim or restore a purchase by dispatching them.
class Purchases : public Core::AServiceManager<Purchasing::ILocallyInitiatedPurchases>, public Purchasing::ILocallyInitiatedPurchases {
public:
    using Claimed = Utils::SafeSignal<const Purchasing::StoreProduct&, const Purchasing::StoreOrder&>;
    Engine::Signal<const Purchasing::StoreProduct&, const Purchasing::StoreOrder&>& OnLocallyInitializedPurchaseClaimed() override { return bought; }
    Engine::Signal<const Purchasing::StoreProduct&, const Purchasing::StoreOrder&>& OnRestorePurchaseClaimed() override { return restored; }
    bool IsLocallyInitiatedPurchase(const std::string&) override { return true; }
    Claimed bought, restored;
};

class Attribution : public testing::Test {
protected:
    Attribution() {
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        consent = Analytics::ListenToAnalytics().GetObject().GetComponent<Analytics::GivenConsent>();
        // Withdrawn before the manager loads, so that a test can see that the service isn't
        // initialized without consent. Tests that expect events must give consent first.
        consent->Change(false);
        Engine::StageObject& object = Engine::StageObject::Create("Attribution");
        sdk = &object.AddComponent<ListeningSdk>();
        purchases = &object.AddComponent<Purchases>();
        auto& manager = object.AddComponent<SingularManager>();
        // Must precede Load, because LoadRoutine returns without subscribing if there is no
        // service.
        manager.SetSdk(sdk);
        manager.Load({});
        content.Write("templates/trackers.json", R"({"components": ["SingularPurchaseTracker", "SingularAdTracking"]})");
        Engine::Instantiate(Engine::Assets::GetTemplate("templates/trackers"));
    }
    std::vector<std::string> Received() {
        // Lets a frame pass for events that wait for one. The list is then emptied, so each call
        // returns only what is new.
        application.Frame(0.1);
        return std::exchange(sdk->received, {});
    }

    Engine::ContentFolder content;
    // Declared after content, so it is destroyed before the folder that it reads from.
    Engine::Application application;
    Analytics::GivenConsent* consent;
    ListeningSdk* sdk;
    Purchases* purchases;
};

TEST_F(Attribution, TracksOnlyWithConsent) {
    auto& analytics = *Core::AGame::Service<Analytics::IAnalytics>();
    EXPECT_FALSE(sdk->IsInitialized());
    // Gives, withdraws and gives consent again, so the way back from a withdrawal is tested too.
    for (bool isGiven : {true, false, true}) {
        consent->Change(isGiven);
        EXPECT_EQ(sdk->isTracking, isGiven);
        analytics.LogConversionEvent("won").Param("stars", 3);
        // An ordinary event must not arrive even with consent, because the manager listens only to
        // conversion events.
        analytics.LogEvent("else");
        EXPECT_EQ(Received(), isGiven ? std::vector<std::string>{R"(won {"stars":3,"value":1})"} : std::vector<std::string>{});
    }
}

TEST_F(Attribution, ReportsAdRevenue) {
    consent->Change(true);
    auto& ads = Engine::StageObject::Create("Ads").AddComponent<Adverts::Videos>();
    ads.Load({});
    // The advert with revenue 0 is refused by OnRevenuePaid, so one event is left of two.
    for (double revenue : {0.25, 0.0}) {
        auto ad = std::make_shared<Adverts::AdInfo>();
        ad->Revenue = revenue;
        ads.Signals(Adverts::AdType::RewardedVideo).RevenuePaid.Dispatch("night", ad);
    }
    std::vector<std::string> received = Received();
    ASSERT_EQ(received.size(), 1u);
    // Skips "ad_revenue " with its 10 letters and signs and the space.
    EXPECT_EQ(Engine::Json::parse(received[0].substr(11))["revenue"], 0.25);
}

TEST_F(Attribution, OpensTheDeepLinkOfAnAd) {
    content.Write("templates/links.json",
                  R"({"components": [{"$type": "BaseDeepLinkManager", "adapters": [{"$type": "SingularDeepLinkAdapter"}]}]})");
    std::vector<std::string> places;
    auto follow = [&](DeepLinking::LinkData link) {
        places.push_back(link["to"]);
        return Engine::Task<>();
    };
    // Sent before the adapter exists. The manager keeps this link until the adapter starts and
    // takes it, while the second link below arrives through the signal.
    sdk->LinkResolved.Dispatch({{"act", "go"}, {"to", "shop"}});
    auto& links = *Engine::Instantiate(Engine::Assets::GetTemplate("templates/links")).GetComponent<DeepLinking::BaseDeepLinkManager>();
    // Registered before Load, because loading starts the adapter, which passes on the waiting
    // link.
    links.RegisterDynamicAction("go", {.Execute = follow});
    links.Load({});
    sdk->LinkResolved.Dispatch({{"act", "go"}, {"to", "base"}});
    EXPECT_THAT(places, ElementsAre("shop", "base"));
}

TEST_F(Attribution, ReportsPurchaseRevenue) {
    consent->Change(true);
    Purchasing::StoreProduct gems{.Definition = {.Id = "gems"}, .Metadata = {.LocalizedPrice = DataStructures::Decimal(5), .IsoCurrencyCode = "EUR"}};
    // In this raw string three backslashes stand before the "n". They must vanish together with
    // it, while the escaped tab has to stay.
    Purchasing::StoreOrder order{.TransactionID = "1", .Receipt = R"({"signature":"s","text":"a\\\nb\tc"})"};
    purchases->bought.Dispatch(gems, order);
    // An empty order has no receipt and no transaction ID, so the event must lack the receipt.
    purchases->restored.Dispatch(gems, {});
    std::vector<std::string> received = Received();
    ASSERT_EQ(received.size(), 2u);
    // Skips "__iap__ ", which is 8 characters long.
    Engine::Json bought = Engine::Json::parse(received[0].substr(8)), restored = Engine::Json::parse(received[1].substr(8));
    // The template sets no charges, so the net price that is reported equals the full price of 5.
    EXPECT_EQ(bought["r"], 5.0);
    EXPECT_EQ(bought["pcc"], "EUR");
    EXPECT_EQ(bought["receipt_signature"], "s");
    EXPECT_EQ(bought["receipt"], R"({"signature":"s","text":"ab\tc"})");
    EXPECT_EQ(restored["r"], 0.0);
    EXPECT_FALSE(restored.contains("receipt"));
}

}  // namespace
}  // namespace Orvo::External::Singular
