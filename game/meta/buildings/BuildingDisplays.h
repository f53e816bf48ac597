#pragma once

#include "framework/core/definitions/TypeExtensions.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "framework/ui/window/WindowController.h"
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
        this->_subscriptions.Listen(module.StateChanged, {this, &ARefreshingModuleDisplay::Refresh});
        Refresh();
    }
};

// Shows one building, in the base or in its window.
class BuildingController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BuildingController>& type);
    void AssignBuilding(BuildingDefinition& building);
    BuildingDefinition* Building() const { return _buildingDefinition.Get(); }

private:
    void ShowVisuals() { _visualSwitcher.ApplyPresets(_buildingDefinition->VisualPresets()); }

    Engine::Ref<Orvo::CustomUI::ParentAtomicDisplay> _parentDisplay;
    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcher;
    Engine::Ref<BuildingDefinition> _buildingDefinition;
    Engine::Subscriptions _subscriptions;
};

// Assigns buildings to the controllers in the scene.
class BuildingAssigner : public Orvo::View::AViewBehaviour {
public:
    struct BuildingAssignment {
        static void Describe(Engine::TypeBuilder<BuildingAssignment>& type);
        Engine::Ref<BuildingDefinition> Building;
        Engine::Ref<BuildingController> Controller;
    };
    static void Describe(Engine::TypeBuilder<BuildingAssigner>& type);

protected:
    void OnShow() override;

private:
    std::vector<BuildingAssignment> _controllers;
};

class BuildingWindowController : public Orvo::View::WindowController<BuildingDefinition> {
public:
    static void Describe(Engine::TypeBuilder<BuildingWindowController>& type);

protected:
    void PrepareToOpenWindow(Context& building) override;

private:
    Engine::Ref<BuildingController> _buildingController;
};

class BuildingOpenWindowButton : public ABaseBuildingDisplay {
public:
    static void Describe(Engine::TypeBuilder<BuildingOpenWindowButton>& type);

protected:
    void OnCreate() override;
    void DisplayBuilding(BuildingDefinition&) override {}

private:
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

// Shows whether the player can do something in this building.
class BuildingNotificationDisplay : public ABaseBuildingDisplay {
public:
    static void Describe(Engine::TypeBuilder<BuildingNotificationDisplay>& type);

protected:
    void DisplayBuilding(BuildingDefinition& building) override;

private:
    void Refresh();

    ToggleRef _isNotificationEnabled;
};

// Shows the objects of every entry whose Level has been reached.
class ALevelObjectToggle : public Orvo::View::AViewBehaviour {
public:
    struct LevelObjects {
        static void Describe(Engine::TypeBuilder<LevelObjects>& type);
        int Level = 0;
        std::vector<Engine::Ref<Engine::StageObject>> ActiveObjects;
        ToggleRef ToggleableBehaviour;
    };
    void SetLevel(int level);

protected:
    static void DescribeLevelObjects(auto& type) {
        type.template Base<AViewBehaviour>();
        type.template Field<&ALevelObjectToggle::_levelObjects>();
    }

private:
    std::vector<LevelObjects> _levelObjects;
};
// Shows objects that depend on the total level of all buildings.
class TotalLevelObjectToggle : public ALevelObjectToggle {
public:
    static void Describe(Engine::TypeBuilder<TotalLevelObjectToggle>& type);

protected:
    void OnShow() override;

private:
    void Refresh();
};

}  // namespace Entities::Buildings
