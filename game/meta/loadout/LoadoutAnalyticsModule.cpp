/*
 * Logs one economy-spend entry for each tower upgrade that LoadoutManager::UpgradeTower announces,
 * built entirely from the values in the event.
 */
#include "game/meta/loadout/LoadoutManager.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Loadout {

using namespace Orvo::Analytics;

// Logs what players spend on tower upgrades.
class LoadoutAnalyticsModule : public AAnalyticsModule {
    void RegisterListeners() override {
        On<EventLoadoutTowerUpgraded>([this](const EventLoadoutTowerUpgraded& event) {
            // Level is the level reached, so an upgrade from 4 to 5 logs 5.
            LogEconomySpend(Analytics(), "tower_upgrade")
                .SinkId(event.Tower)
                .Param("level", event.Level)
                .Param("materials", fmt::format("{}:{}", event.Tower->AnalyticsID(), event.MaterialCost))
                .ParamAmounts(event.CurrencyCost);
        });
    }
};
static const Engine::Described<LoadoutAnalyticsModule> described;

}  // namespace Entities::Loadout
