#include "game/meta/buildings/ModifierBuildingModule.h"

#include "engine/types/Type.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Buildings {

ABuildingModule::ModuleTypes ModifierBuildingModule::GetOptionalDependencies() const { return {typeid(UpgradingModule)}; }

void ModifierBuildingModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    if (auto* upgrading = TryGetModule<UpgradingModule>())
        _subscriptions.Listen(upgrading->LevelChanged, {this, &ModifierBuildingModule::OnLevelChanged});
    Orvo::Modifiers::ModifierManager::AddAccountProvider(*this, _subscriptions);
}

int ModifierBuildingModule::CurrentLevel() const { return UpgradingModule::LevelOf(OwnerBuilding(), 1); }

// Adds the building's ID to the ID of each modifier, because a stat keeps only one modifier for each ID. The level isn't part of the ID, so that the
// modifiers of the next level replace the current ones.
IModifierOwnerModule::Modifiers ModifierBuildingModule::GetModifiersForLevel(int level) {
    Modifiers modifiers;
    for (std::size_t i = 0; i < _modifiers.size(); ++i) {
        if (!_modifiers[i] || !OwnerBuilding()) continue;
        modifiers.push_back(_modifiers[i]->GetModifier(fmt::format("{}_{}_{}", UniqueID(), OwnerBuilding()->UniqueID(), i), level, nullptr, this));
    }
    return modifiers;
}

void ModifierBuildingModule::Describe(Engine::TypeBuilder<ModifierBuildingModule>& type) {
    type.SaveName("ModifierBuildingModule").Base<ABuildingModule>();
    type.Field<&ModifierBuildingModule::_modifiers>();
}

}  // namespace Entities::Buildings
