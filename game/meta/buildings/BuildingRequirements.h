#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/features/ConditionDescriptions.h"
#include "game/meta/buildings/ABuildingModule.h"

// Requirements about the base, used in data to unlock or to show something. None of them is met until the base is initialized.
namespace Entities::Buildings {

class MapUnlockedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<MapUnlockedRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;
};

// Met if the building can be constructed, is under construction or is constructed.
class BuildingUnlockedRequirement : public Unlockables::ABuildingRequirement {
public:
    static void Describe(Engine::TypeBuilder<BuildingUnlockedRequirement>& type);
    const Orvo::Conditions::ICondition* ConstructionRequirement() const override;
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<BuildingDefinition> _buildingDefinition;  // the building that must be unlocked
};

// Met if the building is under construction or is constructed.
class BuildingBegunCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<BuildingBegunCondition>& type);

protected:
    bool GetValue() const override;

private:
    Engine::Ref<BuildingDefinition> _building;
};

}  // namespace Entities::Buildings
