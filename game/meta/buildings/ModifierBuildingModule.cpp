#include "game/meta/buildings/ModifierBuildingModule.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Buildings {

using Orvo::Core::AGame;
using Orvo::Modifiers::ModifierManager;

ABuildingModule::ModuleTypes ModifierBuildingModule::GetOptionalDependencies() const { return {typeid(UpgradingModule)}; }

void ModifierBuildingModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    if (auto* upgrading = TryGetModule<UpgradingModule>()) upgrading->LevelChanged.AddListener({this, &ModifierBuildingModule::OnLevelChanged});
    AGame::WhenService<ModifierManager>().Then({this, &ModifierBuildingModule::OnManager});
}

void ModifierBuildingModule::OnManager(ModifierManager& manager) {
    _manager = &manager;
    manager.AddProvider(this);
}

void ModifierBuildingModule::Terminate() {
    if (auto* upgrading = TryGetModule<UpgradingModule>()) upgrading->LevelChanged.RemoveListener({this, &ModifierBuildingModule::OnLevelChanged});
    AGame::WhenService<ModifierManager>().RemoveListener({this, &ModifierBuildingModule::OnManager});
    if (_manager) _manager->RemoveProvider(this);
    _manager = nullptr;
    ABuildingModule::Terminate();
}

int ModifierBuildingModule::CurrentLevel() const {
    auto* upgrading = TryGetModule<UpgradingModule>();
    return upgrading ? upgrading->CurrentLevel() : 1;
}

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
static const Engine::Described<ModifierBuildingModule> module;

}  // namespace Entities::Buildings
