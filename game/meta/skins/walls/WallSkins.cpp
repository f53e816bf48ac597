/*
 * Connects the wall skins to the building that they belong to. Load subscribes to the building's
 * level and talents, whose changes then count as changes of the skins, and finally starts the
 * conversion of older saves. A module without a building skips the subscriptions.
 */
#include "game/meta/skins/walls/WallSkins.h"

#include "engine/types/Type.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Skins {

using Buildings::UpgradingModule;

int WallSkinModule::BuildingLevel() const { return UpgradingModule::LevelOf(_associatedBuilding.Get()); }

Buildings::TalentModule* WallSkinModule::TalentModule() const {
    return _associatedBuilding ? _associatedBuilding->TryGetBuildingModule<Buildings::TalentModule>() : nullptr;
}

void WallSkinModule::Load(SkinSystemSaveData& data) {
    ASkinModule::Load(data);
    auto* upgrading = _associatedBuilding ? _associatedBuilding->TryGetBuildingModule<UpgradingModule>() : nullptr;
    if (upgrading) _subscriptions.Listen(upgrading->LevelChanged, {this, &WallSkinModule::OnSkinsChanged});
    // Forwards the talents' signal straight to SkinChangedSignal, without going through
    // OnSkinsChanged as a new level does.
    if (auto* talents = TalentModule()) _subscriptions.Listen(talents->StateChanged, {&SkinChangedSignal, &Orvo::Utils::SafeSignal<>::Dispatch});
    // Must be set before the conversion is planned, because ConvertOldWalls does nothing while
    // _skins is null.
    _skins = &data;
    ConvertWhenReady();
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

}  // namespace Entities::Skins
