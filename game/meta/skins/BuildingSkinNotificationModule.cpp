#include "game/meta/skins/BuildingSkinNotificationModule.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Entities::Buildings {

using Orvo::Core::AGame;
using Skins::SkinManager;
using Module = BuildingSkinNotificationModule;

void Module::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    _isNotificationEnabled = false;
    AGame::WhenService<SkinManager>().Then({this, &Module::OnSkinManager});
}

void Module::OnSkinManager(SkinManager& skins) {
    _skinModule = OwnerBuilding() ? skins.TryGetModuleWithBuilding(*OwnerBuilding()) : nullptr;
    if (!_skinModule) return;
    _skinModule->SkinChangedSignal.AddListener({this, &Module::UpdateNotifications});
    _skinModule->OnNotificationChanged.AddListener({this, &Module::UpdateNotifications});
    UpdateNotifications();
}

void Module::Terminate() {
    AGame::WhenService<SkinManager>().RemoveListener({this, &Module::OnSkinManager});
    if (_skinModule) {
        _skinModule->SkinChangedSignal.RemoveListener({this, &Module::UpdateNotifications});
        _skinModule->OnNotificationChanged.RemoveListener({this, &Module::UpdateNotifications});
    }
    _skinModule = nullptr;
    ABuildingModule::Terminate();
}

void Module::UpdateNotifications() {
    bool isAnyNew = std::ranges::any_of(_skinModule->AvailableSkins(),
                                        [this](const auto& skin) { return _skinModule->ShouldDisplayEquipNotification(skin.Get()); });
    bool isEnabled = isAnyNew || _skinModule->IsNotificationActive();
    if (std::exchange(_isNotificationEnabled, isEnabled) != isEnabled) NotificationStateChanged.Dispatch();
}

void BuildingSkinNotificationDisplay::DisplayModule(BuildingSkinNotificationModule& module) {
    module.NotificationStateChanged.AddListener({this, &BuildingSkinNotificationDisplay::Refresh});
    Refresh();
}
void BuildingSkinNotificationDisplay::UnlinkBuilding() {
    if (Module()) Module()->NotificationStateChanged.RemoveListener({this, &BuildingSkinNotificationDisplay::Refresh});
}
void BuildingSkinNotificationDisplay::Refresh() { Orvo::View::SetToggle(_notificationToggle, Module()->IsNotificationEnabled()); }

void BuildingSkinNotificationDisplay::Describe(Engine::TypeBuilder<BuildingSkinNotificationDisplay>& type) {
    DescribeModuleDisplay(type);
    type.Field<&BuildingSkinNotificationDisplay::_notificationToggle>();
}
static const Engine::Described<Module> module;
static const Engine::Described<BuildingSkinNotificationDisplay> display;

}  // namespace Entities::Buildings
