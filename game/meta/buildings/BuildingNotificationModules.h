#pragma once

#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

namespace Entities::Bestiary {
class BestiaryManager;
}

// Between the news of a building and the badges of the rest of the game.
namespace Entities::Buildings {

// Whether a building has something for the player to do, but for what is told elsewhere. One that doesn't stand yet can only be built.
bool HasNews(const BuildingDefinition& building, std::optional<NotificationDisplayMode> elsewhere = {});

// Lights a badge while any module of the building has something to do.
class BuildingNotificationHolderModule : public ABuildingModule {
public:
    static void Describe(Engine::TypeBuilder<BuildingNotificationHolderModule>& type);
    std::string UniqueID() const override { return "BuildingNotificationHolderModule"; }
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;

private:
    void UpdateHolder();
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
};

// The building has something to do while one of these badges is lit.
class NotificationHolderProviderModule : public ABuildingModule, public INotificationProviderModule {
public:
    static void Describe(Engine::TypeBuilder<NotificationHolderProviderModule>& type);
    std::string UniqueID() const override { return "NotificationHolderProviderModule"; }
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;
    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return _notificationDisplayMode; }
    bool IsNotificationEnabled() const override { return _isNotificationEnabled; }

private:
    void UpdateNotification();
    Buildings::NotificationDisplayMode _notificationDisplayMode = NotificationDisplayMode::OnlyBuilding;
    std::vector<Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder>> _notificationHolders;
    bool _isNotificationEnabled = false;
};

// The building has something to do while the bestiary has a reward to give.
class BestiaryModule : public ABuildingModule, public INotificationProviderModule {
public:
    std::string UniqueID() const override { return "BestiaryModule"; }
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;
    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::All; }
    bool IsNotificationEnabled() const override;
    // False when there was none.
    bool ClaimAllRewardsSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed);

private:
    void OnBestiary(Bestiary::BestiaryManager& bestiary);
    void OnRewardStateChanged();
    Engine::Ref<Bestiary::BestiaryManager> _bestiary;
};

}  // namespace Entities::Buildings
