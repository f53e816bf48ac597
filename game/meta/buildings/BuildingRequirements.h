#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/features/ConditionDescriptions.h"
#include "game/meta/buildings/ABuildingModule.h"

// What designers ask of the base, to open something or to show it. Before there is a base, nothing of it is met.
namespace Entities::Buildings {

class MapUnlockedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<MapUnlockedRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;
};

// Whether a building may be built, or stands already.
class BuildingUnlockedRequirement : public Unlockables::ABuildingRequirement {
public:
    static void Describe(Engine::TypeBuilder<BuildingUnlockedRequirement>& type);
    const Orvo::Conditions::ICondition* ConstructionRequirement() const override;
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<BuildingDefinition> _buildingDefinition;
};

// The player has paid for it, whether it stands or is still being built.
class BuildingBegunCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<BuildingBegunCondition>& type);

protected:
    bool GetValue() const override;

private:
    Engine::Ref<BuildingDefinition> _building;
};

}  // namespace Entities::Buildings
