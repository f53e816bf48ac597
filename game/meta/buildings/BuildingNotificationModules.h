#pragma once

#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/meta/Fwd.h"
#include "game/meta/buildings/ABuildingModule.h"

// Connects the notifications of buildings with the badges of the rest of the game.
namespace Entities::Buildings {

// Returns true if a module of the building has a notification. Ignores modules with the display mode ignoredMode. Until the building is
// constructed, only its ConstructionModule counts.
bool HasNotification(const BuildingDefinition& building, std::optional<NotificationDisplayMode> ignoredMode = {});

// Shows a badge while any module of the building has a notification.
class BuildingNotificationHolderModule : public ABuildingModule {
public:
    static void Describe(Engine::TypeBuilder<BuildingNotificationHolderModule>& type);
    std::string UniqueID() const override { return "BuildingNotificationHolderModule"; }
    void Initialize(BuildingDefinition& building) override;
    void OnBuildingInitialized() override { UpdateHolder(); }

private:
    void UpdateHolder();
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
};

// Has a notification while one of _notificationHolders shows a badge.
class NotificationHolderProviderModule : public ABuildingModule, public INotificationProviderModule {
public:
    static void Describe(Engine::TypeBuilder<NotificationHolderProviderModule>& type);
    std::string UniqueID() const override { return "NotificationHolderProviderModule"; }
    void Initialize(BuildingDefinition& building) override;
    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return _notificationDisplayMode; }
    bool IsNotificationEnabled() const override { return _isNotificationEnabled; }

private:
    void UpdateNotification();
    Buildings::NotificationDisplayMode _notificationDisplayMode = NotificationDisplayMode::OnlyBuilding;
    std::vector<Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder>> _notificationHolders;
    bool _isNotificationEnabled = false;
};

// Has a notification while the bestiary has an unclaimed reward. Before the building is constructed, the module has neither notifications nor rewards.
class BestiaryModule : public ABuildingModule, public INotificationProviderModule {
public:
    std::string UniqueID() const override { return "BestiaryModule"; }
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;
    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::All; }
    bool IsNotificationEnabled() const override;
    // Claims all rewards of the bestiary without showing them. Returns false if there are none.
    bool ClaimAllRewardsSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed);

private:
    void OnBestiary(Bestiary::BestiaryManager& bestiary);
    Engine::Ref<Bestiary::BestiaryManager> _bestiary;
};

}  // namespace Entities::Buildings
