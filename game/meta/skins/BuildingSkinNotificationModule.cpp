/*
 * Computes whether a building has to show a notification for its skins, and switches a toggle
 * accordingly. The module waits for the SkinManager, finds the skin module of its building and
 * recomputes the state after each of that module's two signals. NotificationStateChanged is sent
 * only when the result differs from the stored one, and the display then reads the state again.
 */
#include "game/meta/skins/BuildingSkinNotificationModule.h"

#include "engine/types/Type.h"
#include "game/meta/buildings/BuildingDisplays.h"

namespace Entities::Buildings {

using Skins::SkinManager;
using Module = BuildingSkinNotificationModule;

void Module::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    _isNotificationEnabled = false;
    _subscriptions.WhenService<SkinManager>({this, &Module::OnSkinManager});
}

void Module::OnSkinManager(SkinManager& skins) {
    // Stays null for a building without skins. Then nothing is subscribed, and the notification
    // stays off.
    _skinModule = OwnerBuilding() ? skins.TryGetModuleWithBuilding(*OwnerBuilding()) : nullptr;
    if (!_skinModule) return;
    _subscriptions.Listen(_skinModule->SkinChangedSignal, {this, &Module::UpdateNotifications});
    _subscriptions.Listen(_skinModule->OnNotificationChanged, {this, &Module::UpdateNotifications});
    UpdateNotifications();
}

// Needs _skinModule. OnSkinManager subscribes and calls this only after its null check.
void Module::UpdateNotifications() {
    bool isAnyNew = std::ranges::any_of(_skinModule->AvailableSkins(),
                                        [this](const auto& skin) { return _skinModule->ShouldDisplayEquipNotification(skin.Get()); });
    bool isEnabled = isAnyNew || _skinModule->IsNotificationActive();
    // Stores the new state before the signal, because listeners read it through
    // IsNotificationEnabled(). If two skins are new and one is seen, the state stays true and
    // nothing is sent.
    if (std::exchange(_isNotificationEnabled, isEnabled) != isEnabled) NotificationStateChanged.Dispatch();
}

class BuildingSkinNotificationDisplay : public ABaseBuildingModuleDisplay<BuildingSkinNotificationModule> {
public:
    static void Describe(Engine::TypeBuilder<BuildingSkinNotificationDisplay>& type) {
        DescribeModuleDisplay(type);
        type.Field<&BuildingSkinNotificationDisplay::_notificationToggle>().Needed();
    }

protected:
    void DisplayModule(BuildingSkinNotificationModule& module) override {
        _subscriptions.Listen(module.NotificationStateChanged, {this, &BuildingSkinNotificationDisplay::Refresh});
        // The signal reports only changes, so the current state has to be shown once here.
        Refresh();
    }

private:
    void Refresh() { Orvo::View::SetToggle(_notificationToggle, Module()->IsNotificationEnabled()); }

    ToggleRef _notificationToggle;
};

static const Engine::Described<Module> described;

}  // namespace Entities::Buildings
