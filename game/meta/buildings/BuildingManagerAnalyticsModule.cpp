/*
 * Turns building events into analytics entries. RegisterListeners subscribes one lambda per event
 * type, and each lambda copies the fields of its event into a log builder. Costs of upgrades,
 * speedups and generator skips are logged as spending, claimed generator and offline rewards as
 * free earnings, and expired generator slots as a system event. The lambdas share no state except
 * the analytics object that they reach through the module.
 */
#include "game/meta/buildings/OfflineEarningsModule.h"
#include "game/meta/buildings/SkipGenerationModules.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Buildings {

using namespace Orvo::Analytics;

// Logs what the player spends on buildings and earns from them.
class BuildingManagerAnalyticsModule : public AAnalyticsModule {
    void RegisterListeners() override {
        On<BuildingUpgradeStartedEvent>([this](const BuildingUpgradeStartedEvent& event) {
            LogEconomySpend(Analytics(), "building_upgrade").SinkId(event.Building).LevelTo(event.LevelTo).ParamAmounts(event.SpentCurrencies);
        });
        On<UpgradeFinishNowEvent>([this](const UpgradeFinishNowEvent& event) {
            LogEconomySpend(Analytics(), "building_speedup")
                .SinkId(event.Building)
                .LevelTo(event.Level)
                .Param("seconds_remaining", event.SecondsRemaining)
                .ParamAmounts(event.Cost);
        });
        On<CurrencyGeneratorClaimedEvent>([this](const CurrencyGeneratorClaimedEvent& event) {
            LogEconomyEarn(Analytics(), "generator", ClaimMethod::Free)
                .SourceId(event.Building)
                .Param("slots_claimed", event.SlotsClaimed)
                .Param("curr_in_inventory", event.TotalCurrencyInInventory)
                .ParamReward(event.Reward);
        });
        On<CurrencyGeneratorSkippedEvent>([this](const CurrencyGeneratorSkippedEvent& event) {
            LogEconomySpend(Analytics(), "generator_skip").SinkId(event.Building).ParamAmounts(event.Cost);
        });
        // Expired slots neither cost nor pay anything, so this is no economy entry, and the
        // building goes into an ordinary parameter instead of a sink or source ID.
        On<CurrencyGeneratorExpiredEvent>([this](const CurrencyGeneratorExpiredEvent& event) {
            LogSystemEvent(Analytics(), "generator_expired")
                .Param("building_id", AnalyticsText(event.Building))
                .Param("slots_expired", event.SlotsExpired);
        });
        On<OfflineEarningsClaimedEvent>([this](const OfflineEarningsClaimedEvent& event) {
            LogEconomyEarn(Analytics(), "offline", ClaimMethod::Free)
                .SourceId(event.Building)
                .Param("progress", event.Progress)
                .AsEvent()
                .ParamRewards(event.RewardsClaimed);
        });
    }
};
// Nothing else in this file refers to the class. This static object names it to the engine during
// static initialization, before any listener can be registered.
static const Engine::Described<BuildingManagerAnalyticsModule> described;

}  // namespace Entities::Buildings
