#include "game/meta/skins/walls/WallSkins.h"

#include "engine/types/Type.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Skins {

using Buildings::UpgradingModule;

int WallSkinModule::BuildingLevel() const {
    auto* upgrading = _associatedBuilding ? _associatedBuilding->TryGetBuildingModule<UpgradingModule>() : nullptr;
    return upgrading ? upgrading->CurrentLevel() : 0;
}

Buildings::TalentModule* WallSkinModule::TalentModule() const {
    return _associatedBuilding ? _associatedBuilding->TryGetBuildingModule<Buildings::TalentModule>() : nullptr;
}

void WallSkinModule::Load(SkinSystemSaveData& data) {
    ASkinModule::Load(data);
    FollowBuilding(true);
    _skins = &data;
    WatchForNewPlaces();
}

void WallSkinModule::PlayModeEnded() {
    FollowBuilding(false);
    ASkinModule::PlayModeEnded();
}

void WallSkinModule::FollowBuilding(bool follow) {
    auto listen = [&](auto& signal, auto method) { follow ? signal.AddListener({this, method}) : signal.RemoveListener({this, method}); };
    if (auto* upgrading = _associatedBuilding ? _associatedBuilding->TryGetBuildingModule<UpgradingModule>() : nullptr) {
        listen(upgrading->LevelChanged, &WallSkinModule::OnBuildingLevelChanged);
    }
    if (auto* talents = TalentModule()) listen(talents->StateChanged, &WallSkinModule::OnTalentsChanged);
}

void WallSkinDefinition::Describe(Engine::TypeBuilder<WallSkinDefinition>& type) {
    type.Base<AGachaSkinDefinition>();
    type.Field<&WallSkinDefinition::_activeAbilities>();
}
void WallSkinModule::Describe(Engine::TypeBuilder<WallSkinModule>& type) {
    type.Base<AGachaSkinModule>();
    type.Field("building", &WallSkinModule::_associatedBuilding);
    type.Field<&WallSkinModule::_refunds>();
}
static const Engine::Described<WallSkinDefinition> wall;
static const Engine::Described<WallSkinModule> module;

}  // namespace Entities::Skins
