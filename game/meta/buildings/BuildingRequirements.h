#pragma once

#include "framework/stats/features/ConditionDescriptions.h"
#include "game/meta/buildings/ABuildingModule.h"

// What designers ask of the base, to open something or to show it. Before there is a base, nothing of it is met.
namespace Entities::Buildings {

class MapBuildingManager;

class MapUnlockedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<MapUnlockedRequirement>& type);
    void RegisterListeners() override;
    void UnregisterListeners() override;

protected:
    bool GetValue() const override;

private:
    void Follow(MapBuildingManager& map);
};

// Whether a building may be built, or stands already.
class BuildingUnlockedRequirement : public Unlockables::ABuildingRequirement {
public:
    static void Describe(Engine::TypeBuilder<BuildingUnlockedRequirement>& type);
    void RegisterListeners() override;
    void UnregisterListeners() override;
    const Orvo::Conditions::ICondition* ConstructionRequirement() const override;

protected:
    bool GetValue() const override;

private:
    void Follow(MapBuildingManager& map);

    Engine::Ref<BuildingDefinition> _buildingDefinition;
};

}  // namespace Entities::Buildings
