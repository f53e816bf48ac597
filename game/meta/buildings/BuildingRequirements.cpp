#include "game/meta/buildings/BuildingRequirements.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/MapBuildingManager.h"

namespace Entities::Buildings {

using Orvo::Core::AGame;

bool MapUnlockedRequirement::GetValue() const {
    auto* map = AGame::Service<MapBuildingManager>();
    return map && map->IsUnlocked();
}
void MapUnlockedRequirement::RegisterListeners() {
    WhenService<MapBuildingManager>([this](MapBuildingManager& map) { ListenTo(map.OnMapBuildingUnlockedSignal); });
}

static ConstructionModule* ConstructionOf(const Engine::Ref<BuildingDefinition>& building) {
    return building ? building->TryGetBuildingModule<ConstructionModule>() : nullptr;
}

bool BuildingUnlockedRequirement::GetValue() const {
    auto* construction = ConstructionOf(_buildingDefinition);
    return AGame::IsServiceRegistered<MapBuildingManager>() && construction && construction->CurrentState() != ConstructionState::Locked;
}
void BuildingUnlockedRequirement::RegisterListeners() {
    WhenService<MapBuildingManager>([this](MapBuildingManager&) {
        if (auto* construction = ConstructionOf(_buildingDefinition)) ListenTo(construction->OnUnlocked);
    });
}
const Orvo::Conditions::ICondition* BuildingUnlockedRequirement::ConstructionRequirement() const {
    auto* construction = ConstructionOf(_buildingDefinition);
    return construction ? construction->UnlockRequirement() : nullptr;
}

bool BuildingBegunCondition::GetValue() const {
    auto* construction = ConstructionOf(_building);
    return construction && construction->CurrentState() >= ConstructionState::UnderConstruction;
}

void MapUnlockedRequirement::Describe(Engine::TypeBuilder<MapUnlockedRequirement>& type) {
    type.SaveName("MapUnlockedRequirement").Base<ABoolRequirement>();
}
void BuildingUnlockedRequirement::Describe(Engine::TypeBuilder<BuildingUnlockedRequirement>& type) {
    type.SaveName("BuildingUnlockedRequirement").Base<ABuildingRequirement>();
    type.Field("building", &BuildingUnlockedRequirement::_buildingDefinition).FormerName("buildingDefinition").Needed();
    type.Saved<&BuildingUnlockedRequirement::_buildingDefinition>();
}
void BuildingBegunCondition::Describe(Engine::TypeBuilder<BuildingBegunCondition>& type) {
    type.Base<ABoolCondition>().Field("building", &BuildingBegunCondition::_building).Needed();
}

}  // namespace Entities::Buildings
