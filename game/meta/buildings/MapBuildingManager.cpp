/*
 * Starts and stops the buildings of the player's base together with their saved data. LoadRoutine
 * initializes them immediately if there is no unlock requirement or it is met, and otherwise waits
 * for OnUnlocked. When the save is replaced, they are terminated and initialized again with the
 * new data. The manager also combines the notifications of their modules into one badge and adds
 * construction and upgrade timers to the reminder.
 */
#include "game/meta/buildings/MapBuildingManager.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/buildings/BuildingNotificationModules.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "services/notifications/LocalNotificationPreset.h"

namespace Entities::Buildings {

Engine::Task<> MapBuildingManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    auto* requirement = _config ? _config->UnlockRequirement() : nullptr;
    _isUnlocked = !requirement || requirement->Evaluate();
    if (_isUnlocked) InitializeBuildings();
    else _unlocking.Begin(requirement, {this, &MapBuildingManager::OnUnlocked});
    _dataVariable->Replaced.AddListener({this, &MapBuildingManager::OnSaveReplaced});
    co_return;
}

void MapBuildingManager::OnUnlocked() {
    _isUnlocked = true;
    InitializeBuildings();
    // Sent last, so that listeners find the base unlocked and its buildings initialized.
    OnMapBuildingUnlockedSignal.Dispatch();
}

void MapBuildingManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    TerminateBuildings();
}

void MapBuildingManager::OnSaveReplaced() {
    // A locked base has no initialized buildings. They get the data that is current when it is
    // unlocked.
    if (!_isUnlocked) return;
    TerminateBuildings();
    InitializeBuildings();
}

void MapBuildingManager::InitializeBuildings() {
    for (const auto& building : _buildingPresets) {
        if (building) InitializeBuilding(*building);
        else Debug::LogError("Found null building definition in MapBuildingManager.", this);
    }
    // The subscriptions only report later changes, so the badge needs its first state from here.
    UpdateNotification();
}

// Initializes a building. If it throws, logs the error and continues without this building, so that the others still work.
void MapBuildingManager::InitializeBuilding(BuildingDefinition& building) {
    try {
        building.Initialize(Data().GetOrCreateData(building));
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("{}Skipping the building {}: {}", Orvo::Core::Log::I(this), building.UniqueID(), error.what()), this);
        // Cleans up modules that were initialized before the error. Returning here also keeps the
        // building out of the subscriptions and the reminder.
        return building.Terminate();
    }
    for (auto* provider : building.GetModulesOfType<INotificationProviderModule>()) {
        _notificationSubscriptions.Listen(provider->NotificationStateChanged, {this, &MapBuildingManager::UpdateNotification});
    }
    AddToReminder(building);
}

void MapBuildingManager::AddToReminder(const BuildingDefinition& building) const {
    auto* reminder = _config ? _config->Reminder() : nullptr;
    if (!reminder) return;
    auto* construction = building.TryGetBuildingModule<ConstructionModule>();
    auto* upgrading = building.TryGetBuildingModule<UpgradingModule>();
    if (construction && !construction->TimerId().empty()) reminder->AddTimerID(construction->TimerId());
    if (upgrading) reminder->AddTimerID(upgrading->UpgradeTimerID());
}

void MapBuildingManager::TerminateBuildings() {
    for (const auto& building : _buildingPresets) {
        if (building) building->Terminate();
    }
    // InitializeBuilding subscribes again after a save is replaced. Without this, the providers
    // would get a second subscription.
    _notificationSubscriptions.End();
}

void MapBuildingManager::UpdateNotification() {
    auto* badge = _config ? _config->NotificationHolder() : nullptr;
    if (!badge) return;
    // Null presets are skipped here too, because InitializeBuildings only logs them and leaves
    // them in the list.
    auto hasNotification = [](const auto& building) { return building && HasNotification(*building, NotificationDisplayMode::OnlyBuilding); };
    badge->SetOwnNotificationEnabled(std::ranges::any_of(_buildingPresets, hasNotification));
}

int MapBuildingManager::GetTotalBuildingLevel() const {
    int total = 0;
    for (const auto& building : _buildingPresets) {
        auto* construction = building ? building->TryGetBuildingModule<ConstructionModule>() : nullptr;
        // Buildings that aren't fully constructed add nothing: two constructed ones at levels 3
        // and 2 and one under construction give 5.
        if (!construction || construction->CurrentState() != ConstructionState::Constructed) continue;
        total += UpgradingModule::LevelOf(building.Get(), 1);
    }
    return total;
}

void MapBuildingConfig::Describe(Engine::TypeBuilder<MapBuildingConfig>& type) {
    type.Both("unlockReq", &MapBuildingConfig::_unlockRequirement);
    type.Field<&MapBuildingConfig::_notificationHolder>();
    type.Field<&MapBuildingConfig::_reminder>();
    // GemsToSkip raises the minutes to this power and rounds down: with 0.5, 100 minutes cost 10.
    // With 0, the price is 1 for any time, and a negative value would make longer waits cheaper.
    type.Field<&MapBuildingConfig::_skipPriceExponent>().AtLeast(0);
}
void MapBuildingManager::Describe(Engine::TypeBuilder<MapBuildingManager>& type) {
    type.Base<ABaseServiceManager>();
    // Needed, because LoadRoutine and Data() use the variable without a null check. The former
    // name lets data stored under it still be found.
    type.Field("data", &MapBuildingManager::_dataVariable).FormerName("dataVariable").Needed();
    type.Field("buildings", &MapBuildingManager::_buildingPresets).FormerName("buildingPresets");
    type.Field<&MapBuildingManager::_config>();
}

}  // namespace Entities::Buildings
