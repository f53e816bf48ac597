/*
 * Answers yes-or-no questions about the map and about single buildings, so that data can make
 * other content depend on them. Each answer is read at the moment of the call, from the map
 * manager or from the building's ConstructionModule, and is not stored here. The two requirements
 * also subscribe to the signal that tells when their answer may have changed. An empty building
 * reference or a building without a ConstructionModule gives false.
 */
#include "game/meta/buildings/BuildingRequirements.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/features/ConditionDescriptions.h"
#include "game/meta/buildings/ABuildingModule.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/MapBuildingManager.h"

namespace Entities::Buildings {

using Orvo::Core::AGame;

bool MapUnlockedRequirement::GetValue() const {
    auto* map = AGame::Service<MapBuildingManager>();
    return map && map->IsUnlocked();
}
void MapUnlockedRequirement::RegisterListeners() {
    // Goes through WhenService, because the manager may not be registered yet; until then
    // GetValue() is false.
    WhenService<MapBuildingManager>([this](MapBuildingManager& map) { ListenTo(map.OnMapBuildingUnlockedSignal); });
}

// Null both for an empty reference and for a building without the module, so callers need one
// check.
static ConstructionModule* ConstructionOf(const Engine::Ref<BuildingDefinition>& building) {
    return building ? building->TryGetBuildingModule<ConstructionModule>() : nullptr;
}

// Met if the building can be constructed, is under construction or is constructed.
class BuildingUnlockedRequirement : public Unlockables::ABuildingRequirement {
public:
    static void Describe(Engine::TypeBuilder<BuildingUnlockedRequirement>& type) {
        type.SaveName("BuildingUnlockedRequirement").Base<ABuildingRequirement>();
        type.Field("building", &BuildingUnlockedRequirement::_buildingDefinition).FormerName("buildingDefinition").Needed();
        type.Saved<&BuildingUnlockedRequirement::_buildingDefinition>();
    }
    const Orvo::Conditions::ICondition* ConstructionRequirement() const override {
        auto* construction = ConstructionOf(_buildingDefinition);
        return construction ? construction->UnlockRequirement() : nullptr;
    }
    void RegisterListeners() override {
        WhenService<MapBuildingManager>([this](MapBuildingManager&) {
            if (auto* construction = ConstructionOf(_buildingDefinition)) ListenTo(construction->OnUnlocked);
        });
    }

protected:
    bool GetValue() const override {
        auto* construction = ConstructionOf(_buildingDefinition);
        // ReadyForConstruction is already enough here, while BuildingBegunCondition needs the step
        // after it.
        return AGame::IsServiceRegistered<MapBuildingManager>() && construction && construction->CurrentState() != ConstructionState::Locked;
    }

private:
    Engine::Ref<BuildingDefinition> _buildingDefinition;  // the building that must be unlocked
};

// Met if the building is under construction or is constructed.
class BuildingBegunCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<BuildingBegunCondition>& type) {
        type.Base<ABoolCondition>().Field("building", &BuildingBegunCondition::_building).Needed();
    }

protected:
    bool GetValue() const override {
        auto* construction = ConstructionOf(_building);
        // Relies on the numeric order of the states: 1 (ReadyForConstruction) fails, 2 and 3 pass.
        // A module without data reports Locked, which is 0, and fails too.
        return construction && construction->CurrentState() >= ConstructionState::UnderConstruction;
    }

private:
    Engine::Ref<BuildingDefinition> _building;
};

void MapUnlockedRequirement::Describe(Engine::TypeBuilder<MapUnlockedRequirement>& type) {
    type.SaveName("MapUnlockedRequirement").Base<ABoolRequirement>();
}

}  // namespace Entities::Buildings
