/*
 * Shows a building, or one of its modules, in the UI. A displayed building reaches
 * DisplayBuilding, where the module template looks up the module of type T, sets a toggle by
 * whether it exists, stores it and hands it to DisplayModule. The refreshing variant subscribes
 * there to the module's StateChanged signal and then draws once, so a derived class need only
 * implement Refresh.
 */
#pragma once

#include "framework/core/definitions/TypeExtensions.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "game/meta/buildings/ABuildingModule.h"

// Displays of a building. A BuildingController passes its building to the displays below it, each of which shows one module.
namespace Entities::Buildings {

using Orvo::View::TextRef;
using Orvo::View::ToggleRef;

class ABaseBuildingDisplay : public Orvo::CustomUI::AChildAtomicDisplay<BuildingDefinition> {
public:
    void DisplayObject(const Orvo::Core::Param& target) override;

protected:
    void DisplayTargetType(BuildingDefinition& building) final;
    BuildingDefinition* Building() const { return _building.Get(); }
    virtual void DisplayBuilding(BuildingDefinition& building) = 0;

    Engine::Subscriptions _subscriptions;  // subscriptions that end when another building is displayed

private:
    Engine::Ref<BuildingDefinition> _building;
};

template <class T>
class ABaseBuildingModuleDisplay : public ABaseBuildingDisplay {
protected:
    static void DescribeModuleDisplay(auto& type) {
        type.template Base<AViewBehaviour>();
        type.template Field<&ABaseBuildingModuleDisplay::_isModuleAvailable>();
    }
    T* Module() const { return _module.Get(); }
    virtual void DisplayModule(T& module) = 0;

    void DisplayBuilding(BuildingDefinition& building) final {
        T* module = building.TryGetBuildingModule<T>();
        Orvo::View::SetToggle(_isModuleAvailable, module != nullptr);
        if (!module) {
            return Debug::LogWarning(
                fmt::format("Building {} does not have module of type {}.", building.Name(), Orvo::Core::TypeExtensions::GetFriendlyName(typeid(T))),
                this);
        }
        // The module is stored before DisplayModule runs, because derived displays read it back
        // through Module() while they refresh.
        _module = module;
        DisplayModule(*module);
    }

private:
    ToggleRef _isModuleAvailable;
    Engine::Ref<T> _module;
};

// Base of displays that refresh whenever the state of their module changes.
template <class T>
class ARefreshingModuleDisplay : public ABaseBuildingModuleDisplay<T> {
protected:
    virtual void Refresh() = 0;
    void DisplayModule(T& module) override {
        // The explicit this-> is required, because the base class depends on T and plain lookup
        // wouldn't find its members.
        this->_subscriptions.Listen(module.StateChanged, {this, &ARefreshingModuleDisplay::Refresh});
        // The signal reports later changes only, so the first state must be drawn here.
        Refresh();
    }
};

}  // namespace Entities::Buildings
