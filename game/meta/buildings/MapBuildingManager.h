#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/stats/unlockables/RequirementWait.h"
#include "framework/ui/Fwd.h"
#include "game/meta/buildings/ABuildingModule.h"
#include "services/Fwd.h"

namespace Entities::Buildings {

class MapBuildingConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<MapBuildingConfig>& type);
    Orvo::Unlockables::IRequirement* UnlockRequirement() const { return _unlockRequirement.get(); }  // null: unlocked from the start
    Orvo::NotificationIcons::GlobalNotificationHolder* NotificationHolder() const { return _notificationHolder.Get(); }
    double GemsToSkip(double minutes) const { return std::floor(std::pow(minutes, _skipPriceExponent)); }
    // Returns the reminder of finished constructions and upgrades, or null.
    Orvo::Notifications::TimerSyncedNotificationPreset* Reminder() const { return _reminder.Get(); }

private:
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
    Engine::Ref<Orvo::Notifications::TimerSyncedNotificationPreset> _reminder;
    float _skipPriceExponent = 1;  // below 1, each further minute costs less
};

// The player's base with all its buildings. They are initialized when the base is unlocked.
class MapBuildingManager : public Orvo::Loader::ALoadableServiceManager<MapBuildingManager, Orvo::Timer::ITimerManager> {
public:
    static void Describe(Engine::TypeBuilder<MapBuildingManager>& type);

    MapBuildingData& Data() const { return *_dataVariable->GetValue(); }
    bool IsUnlocked() const { return _isUnlocked; }
    Orvo::Utils::SafeSignal<> OnMapBuildingUnlockedSignal;  // sent only if the base is unlocked after loading
    // Returns the sum of the levels of all constructed buildings.
    int GetTotalBuildingLevel() const;
    // Returns the price for finishing an upgrade now that takes so many minutes more.
    double GemsToSkip(double minutes) const { return _config ? _config->GemsToSkip(minutes) : minutes; }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void OnDestroy() override;

private:
    void OnUnlocked();
    void OnSaveReplaced();
    void InitializeBuildings();
    void InitializeBuilding(BuildingDefinition& building);
    void AddToReminder(const BuildingDefinition& building) const;
    void TerminateBuildings();
    void UpdateNotification();

    Engine::Ref<MapBuildingVariable> _dataVariable;
    std::vector<Engine::Ref<BuildingDefinition>> _buildingPresets;
    Engine::Ref<MapBuildingConfig> _config;
    bool _isUnlocked = false;
    Orvo::Unlockables::RequirementWait _unlocking;
    Orvo::Core::Subscriptions _notificationSubscriptions;
};

}  // namespace Entities::Buildings
