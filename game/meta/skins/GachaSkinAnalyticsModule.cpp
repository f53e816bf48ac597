/*
 * Turns the unlock and upgrade events of skins into economy spend events. Both go through
 * LogSpend, which names the sink after the skin's module, and Currencies, which packs the spent
 * amounts into one parameter.
 */
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "game/meta/skins/GachaSkins.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Skins {

using namespace Orvo::Analytics;

// Logs shards and universal currency that players spend on skins.
class GachaSkinAnalyticsModule : public AAnalyticsModule {
    void RegisterListeners() override {
        On<EventGachaSkinUnlocked>([this](const EventGachaSkinUnlocked& event) {
            // The unlock event carries only shards, so the universal amount is 0 and is left out
            // of the text.
            LogSpend(*event.Skin, "_unlock").Param("currencies", Currencies(*event.Skin, event.GachaCurrencySpent, 0));
        });
        On<EventGachaSkinUpgraded>([this](const EventGachaSkinUpgraded& event) {
            LogSpend(*event.Skin, "_upgrade")
                .LevelFrom(event.FromStarLevel)
                .LevelTo(event.ToStarLevel)
                .Param("currencies", Currencies(*event.Skin, event.GachaCurrencySpent, event.UniversalCurrencySpent));
        });
    }
    EconomySpendBuilder LogSpend(const AGachaSkinDefinition& skin, const char* suffix) {
        std::string sink = skin.OwnerModule() ? skin.OwnerModule()->SinkAnalyticsID() : "";
        // Without a module, or with an empty ID, the name falls back to "skin", which gives
        // "skin_unlock" or "skin_upgrade".
        return LogEconomySpend(Analytics(), (sink.empty() ? "skin" : sink) + suffix).SinkId(&skin).SinkDetail(skin.Rarity());
    }
    // Lists spent amounts as ID:amount, separated by a comma. For 30 shards of a skin with the ID
    // "a" and 20 of a universal currency "b", the result is "a:30,b:20". Amounts of 0 are omitted,
    // so with 0 shards it is "b:20" without a leading comma.
    static std::string Currencies(const AGachaSkinDefinition& skin, int gachaSpent, int universalSpent) {
        std::string text = gachaSpent > 0 ? fmt::format("{}:{}", skin.AnalyticsID(), gachaSpent) : "";
        auto* universal = skin.UniversalCurrencyAmount().Definition();
        if (universalSpent > 0 && universal) text += fmt::format("{}{}:{}", text.empty() ? "" : ",", universal->AnalyticsID(), universalSpent);
        return text;
    }
};
static const Engine::Described<GachaSkinAnalyticsModule> described;

}  // namespace Entities::Skins
