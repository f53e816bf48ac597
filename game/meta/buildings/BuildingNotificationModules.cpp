#include "game/meta/buildings/BuildingNotificationModules.h"

#include "engine/types/Type.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

namespace Entities::Buildings {

using Holder = BuildingNotificationHolderModule;
using Provider = NotificationHolderProviderModule;

void Holder::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    for (auto* provider : building.GetModulesOfType<INotificationProviderModule>())
        provider->NotificationStateChanged.AddListener({this, &Holder::UpdateHolder});
    UpdateHolder();
}
void Holder::Terminate() {
    if (OwnerBuilding()) {
        for (auto* provider : OwnerBuilding()->GetModulesOfType<INotificationProviderModule>()) {
            provider->NotificationStateChanged.RemoveListener({this, &Holder::UpdateHolder});
        }
    }
    ABuildingModule::Terminate();
}
void Holder::UpdateHolder() {
    if (!_notificationHolder || !OwnerBuilding()) return;
    _notificationHolder->SetOwnNotificationEnabled(
        std::ranges::any_of(OwnerBuilding()->GetModulesOfType<INotificationProviderModule>(), &INotificationProviderModule::IsNotificationEnabled));
}

void Provider::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    for (const auto& holder : _notificationHolders) {
        if (holder) holder->StateUpdatedSignal().AddListener({this, &Provider::UpdateNotification});
    }
    UpdateNotification();
}
void Provider::Terminate() {
    for (const auto& holder : _notificationHolders) {
        if (holder) holder->StateUpdatedSignal().RemoveListener({this, &Provider::UpdateNotification});
    }
    ABuildingModule::Terminate();
}
void Provider::UpdateNotification() {
    bool isAnyOn = std::ranges::any_of(_notificationHolders, [](const auto& holder) { return holder && holder->TotalNotificationsCount() > 0; });
    if (std::exchange(_isNotificationEnabled, isAnyOn) != isAnyOn) NotificationStateChanged.Dispatch();
}

void Holder::Describe(Engine::TypeBuilder<Holder>& type) {
    type.Base<ABuildingModule>();
    type.Field("notificationHolder", &Holder::_notificationHolder);
}
void Provider::Describe(Engine::TypeBuilder<Provider>& type) {
    type.Base<ABuildingModule>();
    type.Field("notificationDisplayMode", &Provider::_notificationDisplayMode);
    type.Field("notificationHolders", &Provider::_notificationHolders);
}
static const Engine::Described<Holder> holder;
static const Engine::Described<Provider> provider;

}  // namespace Entities::Buildings
