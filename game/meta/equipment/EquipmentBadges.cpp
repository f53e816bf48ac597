#include "engine/types/Type.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

// Shows two badges: the number of items that the player can pay to upgrade, and the number of gems that are better than an equipped one or fit into a
// free socket.
class EquipmentBadges : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EquipmentBadges>& type) {
        type.Field<&EquipmentBadges::_upgradeAvailableNotification>().Needed("UpgradeAvailableNotification is not set.");
        type.Field<&EquipmentBadges::_betterGemNotification>();
    }

protected:
    void OnCreate() override { Orvo::Core::AGame::WhenService<SocketedEquipmentManager>().Then({this, &EquipmentBadges::ListenTo}); }

private:
    void ListenTo(SocketedEquipmentManager& equipment) {
        equipment.EquipmentChangedSignal.AddEOFListener({this, &EquipmentBadges::Refresh});
        Refresh();
    }
    void Refresh() {
        auto* equipment = Orvo::Core::AGame::Service<SocketedEquipmentManager>();
        if (!equipment) return;
        int better = 0;
        for (auto* item : SocketedEquipmentManager::AllEquipmentTypeDefinitions()) better += equipment->CountBetterGems(*item);
        if (_betterGemNotification) _betterGemNotification->SetOwnNotificationsCount(better);
        if (_upgradeAvailableNotification) _upgradeAvailableNotification->SetOwnNotificationsCount(equipment->AvailableUpgradeCount());
    }

    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _upgradeAvailableNotification;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _betterGemNotification;
};

}  // namespace Entities::Equipment
