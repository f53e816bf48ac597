#include "game/meta/buildings/BuildingNotificationModules.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/bestiary/BestiaryManager.h"
#include "game/meta/buildings/ConstructionModule.h"

namespace Entities::Buildings {

using Holder = BuildingNotificationHolderModule;
using Provider = NotificationHolderProviderModule;

bool HasNews(const BuildingDefinition& building, std::optional<NotificationDisplayMode> elsewhere) {
    auto* construction = building.TryGetBuildingModule<ConstructionModule>();
    bool stands = !construction || construction->CurrentState() == ConstructionState::Constructed;
    return std::ranges::any_of(building.GetModulesOfType<INotificationProviderModule>(), [&](const INotificationProviderModule* provider) {
        return (stands || provider == construction) && provider->NotificationDisplayMode() != elsewhere && provider->IsNotificationEnabled();
    });
}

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
    _notificationHolder->SetOwnNotificationEnabled(HasNews(*OwnerBuilding()));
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

void BestiaryModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    Orvo::Core::AGame::WhenServiceWeak<Bestiary::BestiaryManager>().Then({this, &BestiaryModule::OnBestiary});
}
void BestiaryModule::Terminate() {
    Orvo::Core::AGame::WhenServiceWeak<Bestiary::BestiaryManager>().RemoveListener({this, &BestiaryModule::OnBestiary});
    if (_bestiary) _bestiary->RewardStateChanged.RemoveListener({this, &BestiaryModule::OnRewardStateChanged});
    _bestiary = nullptr;
    ABuildingModule::Terminate();
}
void BestiaryModule::OnBestiary(Bestiary::BestiaryManager& bestiary) {
    _bestiary = &bestiary;
    bestiary.RewardStateChanged.AddListener({this, &BestiaryModule::OnRewardStateChanged});
    NotificationStateChanged.Dispatch();
}
void BestiaryModule::OnRewardStateChanged() { NotificationStateChanged.Dispatch(); }
bool BestiaryModule::IsNotificationEnabled() const { return _bestiary && _bestiary->HasUnclaimedReward(); }
bool BestiaryModule::ClaimAllRewardsSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed) {
    return _bestiary && _bestiary->TryClaimAllSilent(result, claimed);
}

void Holder::Describe(Engine::TypeBuilder<Holder>& type) {
    type.Base<ABuildingModule>();
    type.Field<&Holder::_notificationHolder>();
}
void Provider::Describe(Engine::TypeBuilder<Provider>& type) {
    type.Base<ABuildingModule>();
    type.Fields<&Provider::_notificationDisplayMode, &Provider::_notificationHolders>();
}
static const Engine::Described<Holder> holder;
static const Engine::Described<Provider> provider;
static const Engine::Described<BestiaryModule> bestiary;

}  // namespace Entities::Buildings
