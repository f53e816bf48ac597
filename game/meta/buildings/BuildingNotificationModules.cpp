/*
 * Collects the notifications of a building's modules and passes them on to badges, and also lets
 * badges and the bestiary act as sources of notifications. Sources announce changes through
 * NotificationStateChanged, and the holder module answers by asking HasNotification again.
 * Subscriptions are made in Initialize, after the base class has run. Whether the building is
 * constructed decides which sources count.
 */
#include "game/meta/buildings/BuildingNotificationModules.h"

#include "engine/types/Type.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/bestiary/BestiaryManager.h"
#include "game/meta/buildings/ConstructionModule.h"

namespace Entities::Buildings {

using Holder = BuildingNotificationHolderModule;
using Provider = NotificationHolderProviderModule;

// A building without a ConstructionModule needs no construction, so it counts as constructed.
static bool IsConstructed(const BuildingDefinition& building) {
    auto* construction = building.TryGetBuildingModule<ConstructionModule>();
    return !construction || construction->CurrentState() == ConstructionState::Constructed;
}

bool HasNotification(const BuildingDefinition& building, std::optional<NotificationDisplayMode> ignoredMode) {
    auto* construction = building.TryGetBuildingModule<ConstructionModule>();
    bool isBuilt = IsConstructed(building);
    return std::ranges::any_of(building.GetModulesOfType<INotificationProviderModule>(), [&](const INotificationProviderModule* provider) {
        // An empty ignoredMode differs from every display mode, so by default no module is
        // filtered out.
        return (isBuilt || provider == construction) && provider->NotificationDisplayMode() != ignoredMode && provider->IsNotificationEnabled();
    });
}

void Holder::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    for (auto* provider : building.GetModulesOfType<INotificationProviderModule>())
        _subscriptions.Listen(provider->NotificationStateChanged, {this, &Holder::UpdateHolder});
}
void Holder::UpdateHolder() {
    if (!_notificationHolder || !OwnerBuilding()) return;
    _notificationHolder->SetOwnNotificationEnabled(HasNotification(*OwnerBuilding()));
}

void Provider::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    for (const auto& holder : _notificationHolders) {
        if (holder) _subscriptions.Listen(holder->StateUpdatedSignal(), {this, &Provider::UpdateNotification});
    }
    // Badges may already be on before the first signal arrives, so the state is computed once
    // here.
    UpdateNotification();
}
void Provider::UpdateNotification() {
    bool isAnyOn = std::ranges::any_of(_notificationHolders, [](const auto& holder) { return holder && holder->TotalNotificationsCount() > 0; });
    // The new value is stored before the signal goes out, so listeners that ask for it get the
    // current state. From false to true it's dispatched, from true to true it isn't, which also
    // stops needless rounds between badges and providers.
    if (std::exchange(_isNotificationEnabled, isAnyOn) != isAnyOn) NotificationStateChanged.Dispatch();
}

void BestiaryModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    // The manager may become available later than the building. Until OnBestiary runs, _bestiary
    // is empty and the module has no notification.
    _subscriptions.WhenService<Bestiary::BestiaryManager>({this, &BestiaryModule::OnBestiary});
}
void BestiaryModule::Terminate() {
    _bestiary = nullptr;
    ABuildingModule::Terminate();
}
void BestiaryModule::OnBestiary(Bestiary::BestiaryManager& bestiary) {
    _bestiary = &bestiary;
    // Passes the manager's signal straight on as the module's own, so listeners needn't know the
    // bestiary.
    _subscriptions.Listen(bestiary.RewardStateChanged, {&NotificationStateChanged, &Orvo::Utils::SafeSignal<>::Dispatch});
    // Listeners may have asked before the manager was there and got false, so they're told to ask
    // again.
    NotificationStateChanged.Dispatch();
}
bool BestiaryModule::IsNotificationEnabled() const {
    return OwnerBuilding() && IsConstructed(*OwnerBuilding()) && _bestiary && _bestiary->HasUnclaimedReward();
}
bool BestiaryModule::ClaimAllRewardsSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed) {
    // The first condition also makes sure that _bestiary is set, so the order matters: the pointer
    // is used only if it holds.
    return IsNotificationEnabled() && _bestiary->TryClaimAllSilent(result, claimed);
}

void Holder::Describe(Engine::TypeBuilder<Holder>& type) {
    type.Base<ABuildingModule>();
    type.Field<&Holder::_notificationHolder>();
}
void Provider::Describe(Engine::TypeBuilder<Provider>& type) {
    type.Base<ABuildingModule>();
    type.Fields<&Provider::_notificationDisplayMode, &Provider::_notificationHolders>();
}
static const Engine::Described<BestiaryModule> described;

}  // namespace Entities::Buildings
