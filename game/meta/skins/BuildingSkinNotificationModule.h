/*
 * Declares a building module that caches whether the skins of its building need attention. The
 * cached flag answers queries, and the skin manager and its signals keep it up to date.
 */
#pragma once

#include "game/meta/buildings/ABuildingModule.h"
#include "game/meta/skins/SkinManager.h"

namespace Entities::Buildings {

// Shows the notifications of skins on the building that belongs to them.
class BuildingSkinNotificationModule : public ABuildingModule, public INotificationProviderModule {
public:
    std::string UniqueID() const override { return "BuildingSkinNotificationModule"; }
    void Initialize(BuildingDefinition& building) override;
    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::All; }
    bool IsNotificationEnabled() const override { return _isNotificationEnabled; }

private:
    void OnSkinManager(Skins::SkinManager& skins);
    void UpdateNotifications();
    // Null until the SkinManager is available, and afterwards if the building has no skins.
    Engine::Ref<Skins::ASkinModuleDefinition> _skinModule;
    bool _isNotificationEnabled = false;
};

}  // namespace Entities::Buildings
