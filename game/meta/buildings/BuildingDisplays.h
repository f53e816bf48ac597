#pragma once

#include "framework/core/definitions/TypeExtensions.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Engine {
class Button;
}
namespace Orvo::View {
class WindowDefinition;
}

// What shows a building: a controller takes it, and gives it to the small displays below, each of which shows one of its modules.
namespace Entities::Buildings {

using Orvo::View::TextRef;
using Orvo::View::ToggleRef;

class ABaseBuildingDisplay : public Orvo::CustomUI::AChildAtomicDisplay<BuildingDefinition> {
public:
    void DisplayObject(const Orvo::Core::Param& target) override;

protected:
    void DisplayTargetType(BuildingDefinition& building) final;
    void OnDestroy() override;
    BuildingDefinition* Building() const { return _building.Get(); }

    virtual void UnlinkBuilding() {}  // lets go of the building that it showed
    virtual void DisplayBuilding(BuildingDefinition& building) = 0;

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
            return Debug::LogWarning(fmt::format("Building {} does not have module of type {}.", building.Name(),
                                                 Orvo::Core::TypeExtensions::GetFriendlyName(typeid(T))),
                                     this);
        }
        _module = module;
        DisplayModule(*module);
    }

private:
    ToggleRef _isModuleAvailable;
    Engine::Ref<T> _module;
};

// For a module that changes while it is seen.
template <class T>
class ARefreshingModuleDisplay : public ABaseBuildingModuleDisplay<T> {
protected:
    virtual void Refresh() = 0;
    virtual void Follow(T& module, bool follow) { Orvo::View::Listen(module.StateChanged, follow, this, &ARefreshingModuleDisplay::Refresh); }
    void DisplayModule(T& module) override {
        Follow(module, true);
        Refresh();
    }
    void UnlinkBuilding() override {
        if (this->Module()) Follow(*this->Module(), false);
    }
};

// Stands for one building, in the base or in its window.
class BuildingController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BuildingController>& type);
    void AssignBuilding(BuildingDefinition& building);
    BuildingDefinition* Building() const { return _buildingDefinition.Get(); }

private:
    void FollowLevel(bool follow);
    void ShowVisuals();

    Engine::Ref<Orvo::CustomUI::ParentAtomicDisplay> _parentDisplay;
    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcher;
    Engine::Ref<BuildingDefinition> _buildingDefinition;
};

// Says which building stands where.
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

// Whether there is something to do in this building.
class BuildingNotificationDisplay : public ABaseBuildingDisplay {
public:
    static void Describe(Engine::TypeBuilder<BuildingNotificationDisplay>& type);

protected:
    void DisplayBuilding(BuildingDefinition& building) override;
    void UnlinkBuilding() override;

private:
    void Refresh();

    ToggleRef _isNotificationEnabled;
};

// Has more to show with each level.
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
// By the levels of the whole base.
class TotalLevelObjectToggle : public ALevelObjectToggle {
public:
    static void Describe(Engine::TypeBuilder<TotalLevelObjectToggle>& type);

protected:
    void OnShow() override;
};

}  // namespace Entities::Buildings
