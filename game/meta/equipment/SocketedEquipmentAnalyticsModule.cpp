/*
 * Turns equipment events into analytics records. Each listener receives one kind of event and
 * builds one record from its fields. Both kinds of level-up pass through LogLevels, so manual and
 * quick upgrades share one record format and differ in their method name.
 */
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/equipment/GemMergeManager.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Equipment {

using namespace Orvo::Analytics;

// Logs upgrades of the equipment and the use of gems.
class SocketedEquipmentAnalyticsModule : public AAnalyticsModule {
    void RegisterListeners() override {
        On<EventEquipmentLeveledUp>([this](const EventEquipmentLeveledUp& event) { LogLevels(event, "manual").ParamAmounts(event.Prices); });
        // This event carries no prices. The listener for EventQuickUpgradeUsed logs the cost of
        // the whole order once, so it isn't split among the items.
        On<EventEquipmentQuickUpgradeItemLeveledUp>([this](const EventEquipmentQuickUpgradeItemLeveledUp& event) { LogLevels(event, "quick"); });
        On<EventQuickUpgradeUsed>(
            [this](const EventQuickUpgradeUsed& event) { LogEconomySpend(Analytics(), "equipment_quick_upgrade").ParamAmounts(event.Prices); });
        On<EventGemEquipped>([this](const EventGemEquipped& event) {
            LogEngagementAction(Analytics(), "equipment", "gem_equip")
                .TargetId(event.Gem->AnalyticsID())
                .TargetDetail(fmt::format("{}:{}", event.Set->AnalyticsID(), event.Gem->ItemType()->AnalyticsID()));
        });
        On<EventGemsMerged>([this](const EventGemsMerged& event) {
            LogEngagementAction(Analytics(), "equipment", "gem_merge").Value(event.RewardCount).Result(event.BestRarity);
        });
    }
    // Accepts any event with Item, FromLevel and ToLevel. Returns the builder, so that the caller
    // can still add prices, as the manual upgrade does.
    EconomySpendBuilder LogLevels(const auto& event, const char* method) {
        return LogEconomySpend(Analytics(), "equipment_upgrade").SinkId(event.Item).LevelFrom(event.FromLevel).LevelTo(event.ToLevel).Method(method);
    }
};
static const Engine::Described<SocketedEquipmentAnalyticsModule> described;

}  // namespace Entities::Equipment
