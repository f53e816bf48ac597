/*
 * Builds a small game from JSON sheets, in which a test can sell offers and control the clock and
 * the video ads. The constructor writes the basic sheets, a test adds its own with WriteOffer or
 * Write, and Restart then loads them and creates the services that sell and count offers. After
 * that, a test moves time with Later, ends ads with EndVideo and reads prices and balances. New
 * offers have to be written before the Restart that is to sell them. The sheets refer to each
 * other by path, so a renamed sheet must be renamed wherever it is used.
 */
#pragma once

#include "framework/economy/tests/EconomyTest.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/offers/OfferManager.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/tests/Videos.h"

namespace Orvo::UniversalOffers {

// Creates data sheets of offers. The time is noon on Wednesday, 1 May.
class OfferTest : public Currencies::EconomyTest {
protected:
    explicit OfferTest(std::filesystem::path saves = {}) : EconomyTest(std::move(saves)) {
        Write("GlobalData",
              R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "OfferDefinitionsTranslator", "asset": "data/offers"}]})");
        // Each counter has a saveID of its own, because they share the container data/progress.
        for (std::string name : {"bought", "periodic", "videos"}) {
            Write("data/" + name,
                  fmt::format(R"({{"$type": "PurchasedOfferCounterVariable", "saveID": "{}", "dataContainerDefinition": "data/progress"}})", name));
        }
        Write("data/resets", R"({"$type": "OfferPurchaseResetVariable", "saveID": "resets", "dataContainerDefinition": "data/progress"})");
        Write("data/deals", R"({"$type": "DailyShopVariable", "saveID": "deals", "dataContainerDefinition": "data/progress"})");
        Write("data/trigger", R"({"$type": "SaleTriggerDefinition", "uniqueID": "fair"})");
        Write("data/earned", R"({"$type": "PersistentStringListVariable", "saveID": "earned", "dataContainerDefinition": "data/progress"})");
        Write("templates/videos", R"({"components": [{"$type": "Videos", "earnedRewards": "data/earned"}]})");
        Write("data/news", R"({"$type": "GlobalNotificationHolder"})");
        WriteOffer("purse", Price("gems", 10), R"(, "reward": )" + Gives("coins", 100));
        Write("templates/offers", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
            {"$type": "OfferManager", "purchasedOffers": "data/bought", "periodicOffers": "data/periodic", "watchedVideos": "data/videos",
             "purchaseResets": "data/resets"}, "OffersAnalyticsModule"]})");
    }

    static std::string Price(const std::string& currency, int amount) {
        return fmt::format(R"("pricing": {{"type": "VirtualCurrency", "prices": [{{"currency": "data/{}", "amount": {}}}]}})", currency, amount);
    }
    static std::string Gives(const std::string& currency, int amount) {
        return fmt::format(R"({{"$type": "CurrencyRewardPreset", "currency": "data/{}", "amount": {}}})", currency, amount);
    }
    // Takes JSON fragments, which are joined as they are: pricing holds the first property, and
    // more starts with a comma if pricing isn't empty. Price("gems", 10) and a reward give
    // "pricing": {...}, "reward": {...}.
    void WriteOffer(const std::string& name, const std::string& pricing, const std::string& more,
                    const std::string& type = "OfferDefinitionProvider") {
        Write("data/" + name, fmt::format(R"({{"$type": "{}", "uniqueID": "{}", {}{}}})", type, name, pricing, more));
        // The list is one sheet, so it is written again with the paths collected so far. Writing
        // an offer a second time replaces its sheet.
        _offers.push_back("\"data/" + name + "\"");
        Write("data/offers", fmt::format(R"({{"$type": "OfferDefinitionsTranslator", "definitions": [{}]}})", fmt::join(_offers, ", ")));
    }
    // Writes a scale on which a night pays 100 coins, and each later night 10 more.
    void WritePayScale() {
        // Replaces the sheet of the constructor, so it repeats the three entries there and adds
        // the scale.
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "OfferDefinitionsTranslator", "asset": "data/offers"}, {"type": "PayScale", "asset": "data/scale"}]})");
        Write("data/scale", R"({"$type": "PayScale", "wonNight": ["data/pay"]})");
        // Night 1 pays 100, and night 101 pays 100 + 100 * 10 = 1100.
        Write(
            "data/pay",
            R"({"$type": "IncrementalLevelPricingDefinition", "price": {"currency": "data/coins", "levelData": [{"level": 0, "increment": 100}, {"level": 1, "increment": 10}]}})");
    }
    void Restart() override {
        EconomyTest::Restart();
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/offers"));
        for (Loader::ILoadable* service : services.GetComponents<Loader::ILoadable>()) service->Load({});
        // Each Restart creates a new object, so a setting such as pays has to be made again
        // afterwards.
        videos = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/videos")).GetComponent<Adverts::Videos>();
        videos->endsByItself = false;
        Core::AGame::RegisterService<Adverts::IAds>(videos);
    }
    void Later(TimeSpan time) {
        wallClock += std::chrono::duration_cast<Engine::Time::WallTime::duration>(time);
        // The timers update once per second, so the jump is followed by frames of one second in
        // which they can notice it.
        for (int i = 0; i < 3; ++i) Frame(1);
    }

    static ABaseOfferDefinitionProvider& Provider(const std::string& name) {
        return *Engine::Assets::Load<ABaseOfferDefinitionProvider>("data/" + name);
    }
    // The provider must have a current offer, since the pointer is dereferenced here. Ask again
    // after a purchase or a change of a sale, because another variant may be current then.
    static IBaseOffer& Offer(const std::string& name) { return *Provider(name).GetCurrentBaseOffer(); }
    static int PriceOf(const std::string& name) { return Offer(name).Prices().front().Value(); }
    std::vector<int> Purse() { return {Balance(coins), Balance(gems)}; }

    // Ends the running video ad.
    void EndVideo(bool isWatched) {
        videos->End(isWatched);
        for (int i = 0; i < 3; ++i) Frame(0.3);
    }

    Adverts::Videos* videos = nullptr;  // each ad runs until the test ends it

private:
    std::vector<std::string> _offers;
};

}  // namespace Orvo::UniversalOffers
