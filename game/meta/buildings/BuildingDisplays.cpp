/*
 * Connects buildings with the scene objects and windows that present them. BuildingAssigner and
 * BuildingWindowController give a building to a BuildingController, which applies its visuals and
 * hands it to its parent display. Displays based on ABaseBuildingDisplay remember the building
 * they receive and then call DisplayBuilding. Both ways end the subscriptions to the previous
 * building first, so that only the current one causes updates. Apart from this,
 * TotalLevelObjectToggle follows the levels of all buildings and shows objects by their sum.
 */
#include "game/meta/buildings/BuildingDisplays.h"

#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/buildings/BuildingNotificationModules.h"
#include "game/meta/buildings/MapBuildingManager.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Buildings {

using Orvo::Core::AGame;

// Null is handled here, because DisplayTargetType takes a reference. The old building is dropped,
// so Building() returns null and a button or refresh that checks it does nothing. DisplayBuilding
// isn't called, so a subclass isn't told of the change.
void ABaseBuildingDisplay::DisplayObject(const Orvo::Core::Param& target) {
    if (target) return AChildAtomicDisplay::DisplayObject(target);
    _subscriptions.End();
    _building = nullptr;
    Debug::LogWarning("BuildingDefinition is null.", this);
}

// The order matters: DisplayBuilding may add subscriptions, which a later End would remove, and it
// may call Building(), which must already return the new building.
void ABaseBuildingDisplay::DisplayTargetType(BuildingDefinition& building) {
    _subscriptions.End();
    _building = &building;
    DisplayBuilding(building);
}

// Shows one building, in the base or in its window.
class BuildingController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BuildingController>& type) {
        type.Field<&BuildingController::_parentDisplay>();
        type.Field("visual", &BuildingController::_visualSwitcher).FormerName("visualSwitcher");
    }
    // May be called again with the same or another building. The later call replaces the earlier
    // one.
    void AssignBuilding(BuildingDefinition& building) {
        _subscriptions.End();
        _buildingDefinition = &building;
        // Updates the visuals at each new level, because they may depend on it.
        if (auto* upgrading = building.TryGetBuildingModule<UpgradingModule>())
            _subscriptions.Listen(upgrading->LevelChanged, {this, &BuildingController::ShowVisuals});
        ShowVisuals();
        if (_parentDisplay) _parentDisplay->DisplayObject(&building);
    }
    BuildingDefinition* Building() const { return _buildingDefinition.Get(); }

private:
    // Uses the building without a null check, so AssignBuilding sets it before it subscribes or
    // calls this.
    void ShowVisuals() { _visualSwitcher.ApplyPresets(_buildingDefinition->VisualPresets()); }

    Engine::Ref<Orvo::CustomUI::ParentAtomicDisplay> _parentDisplay;
    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcher;
    Engine::Ref<BuildingDefinition> _buildingDefinition;
    Engine::Subscriptions _subscriptions;
};

// Returns an empty list if there is no translator. Callers check each entry for null.
static std::vector<Engine::Ref<BuildingDefinition>> AllBuildings() {
    auto* translator = BuildingTranslator::Instance();
    return translator ? translator->GetDefinitions() : std::vector<Engine::Ref<BuildingDefinition>>();
}

// Assigns a building to each controller in the scene whose object is named like the building's ID.
static void AssignByName(const Engine::Scene& scene) {
    // Compares each controller with all buildings. A controller without a match keeps what it had.
    for (const auto& root : scene.Roots()) {
        for (BuildingController* controller : root->GetComponentsInChildren<BuildingController>(true)) {
            for (const auto& building : AllBuildings()) {
                // Upper and lower case don't matter: an object named "Forge" fits a building with
                // the ID "forge".
                bool hasSameName = building && Orvo::Core::StringExtensions::EqualsIgnoreCase(building->UniqueID(), controller->GetObject().Name());
                if (hasSameName) controller->AssignBuilding(*building);
            }
        }
    }
}

// Assigns buildings to the controllers in the scene.
class BuildingAssigner : public Orvo::View::AViewBehaviour {
public:
    struct BuildingAssignment {
        static void Describe(Engine::TypeBuilder<BuildingAssignment>& type) {
            type.Field<&BuildingAssignment::Building>().FormerName("buildingDefinition").Needed();
            type.Field<&BuildingAssignment::Controller>().FormerName("buildingController").Needed();
        }
        Engine::Ref<BuildingDefinition> Building;
        Engine::Ref<BuildingController> Controller;
    };
    static void Describe(Engine::TypeBuilder<BuildingAssigner>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&BuildingAssigner::_controllers>();
    }

protected:
    // Explicit assignments come after those by name, so they win if a controller gets both.
    // Everything is assigned again each time this is shown.
    void OnShow() override {
        if (const Engine::Scene* scene = GetObject().GetScene()) AssignByName(*scene);
        for (const BuildingAssignment& assignment : _controllers) {
            // Entries that lack a controller or a building are skipped.
            if (assignment.Controller && assignment.Building) assignment.Controller->AssignBuilding(*assignment.Building);
        }
    }

private:
    std::vector<BuildingAssignment> _controllers;
};

// Gives the building to the window's controller before the window opens, and records the visit to
// the building's feature.
class BuildingWindowController : public Orvo::View::WindowController<BuildingDefinition> {
public:
    static void Describe(Engine::TypeBuilder<BuildingWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&BuildingWindowController::_buildingController>().Needed();
    }

protected:
    void PrepareToOpenWindow(Context& building) override {
        if (_buildingController) _buildingController->AssignBuilding(building);
        auto* features = AGame::Service<Features::FeaturesManager>();
        // A locked building also has a window. It is still new when it is unlocked.
        if (features && building.Feature() && building.Feature()->MayBeUnlocked()) features->RecordFeatureVisit(*building.Feature());
    }

private:
    Engine::Ref<BuildingController> _buildingController;
};

// Opens a window for the building that was last displayed here. It is a display only in order to
// receive that building.
class BuildingOpenWindowButton : public ABaseBuildingDisplay {
public:
    static void Describe(Engine::TypeBuilder<BuildingOpenWindowButton>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&BuildingOpenWindowButton::_button, &BuildingOpenWindowButton::_window>();
    }

protected:
    void OnCreate() override {
        // The base class does its own setup here, so keep this call when you add to the method.
        ABaseBuildingDisplay::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &BuildingOpenWindowButton::OnClicked});
    }
    // Nothing to draw, because OnClicked asks for the building at the moment of the click.
    void DisplayBuilding(BuildingDefinition&) override {}

private:
    // Does nothing as long as no building is assigned or the window is missing.
    void OnClicked() {
        if (Building() && _window) _window->OpenWindow(Building());
    }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

// Shows whether the player can do something in this building.
class BuildingNotificationDisplay : public ABaseBuildingDisplay {
public:
    static void Describe(Engine::TypeBuilder<BuildingNotificationDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&BuildingNotificationDisplay::_isNotificationEnabled>();
    }

protected:
    void DisplayBuilding(BuildingDefinition& building) override {
        // DisplayTargetType has already ended the old subscriptions, so they don't pile up when
        // the building changes.
        for (auto* provider : building.GetModulesOfType<INotificationProviderModule>()) {
            _subscriptions.Listen(provider->NotificationStateChanged, {this, &BuildingNotificationDisplay::Refresh});
        }
        // The signals report only later changes, so the current state must be read once.
        Refresh();
    }

private:
    // The signal doesn't say which module changed or how, so the state of the whole building is
    // determined again.
    void Refresh() {
        if (Building())
            Orvo::View::SetToggle(_isNotificationEnabled, HasNotification(*Building(), NotificationDisplayMode::OnlyGlobalNotificationHolder));
    }

    ToggleRef _isNotificationEnabled;
};

// Shows the objects of every entry whose Level has been reached.
class ALevelObjectToggle : public Orvo::View::AViewBehaviour {
public:
    struct LevelObjects {
        static void Describe(Engine::TypeBuilder<LevelObjects>& type) {
            type.Fields<&LevelObjects::Level, &LevelObjects::ActiveObjects>();
            type.Field("toggle", &LevelObjects::ToggleableBehaviour).FormerName("toggleableBehaviour");
        }
        // The lowest level at which the entry is shown. With the default of 0, it is shown from
        // level 0 on.
        int Level = 0;
        std::vector<Engine::Ref<Engine::StageObject>> ActiveObjects;
        ToggleRef ToggleableBehaviour;
    };
    // With entries for levels 1, 3 and 5, level 3 shows the first two and hides the third. Every
    // entry is set on each call, so a lower level hides objects again. If an object is in several
    // entries, the last one decides: listed under 1 and then 5, it is hidden at level 3.
    void SetLevel(int level) {
        for (const LevelObjects& entry : _levelObjects) {
            bool isReached = level >= entry.Level;
            Orvo::View::SetToggle(entry.ToggleableBehaviour, isReached);
            for (const auto& object : entry.ActiveObjects) {
                if (object) object->SetActive(isReached);
            }
        }
    }

protected:
    // Lets subclasses describe the private list. The parameter is auto because each subclass
    // passes a builder of its own type, and for the same reason the calls need the template
    // keyword.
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
    static void Describe(Engine::TypeBuilder<TotalLevelObjectToggle>& type) { DescribeLevelObjects(type); }

protected:
    // Follows every building that has an UpgradingModule, since each of them can change the total.
    void OnShow() override {
        for (const auto& building : AllBuildings()) {
            auto* upgrading = building ? building->TryGetBuildingModule<UpgradingModule>() : nullptr;
            if (upgrading) ListenWhileShown(upgrading->LevelChanged, {this, &TotalLevelObjectToggle::Refresh});
        }
        // Levels may have changed while this was hidden, so the objects are updated at once.
        Refresh();
    }

private:
    // Asks for the whole total again instead of adding up changes. Without the manager, the
    // objects stay as they are.
    void Refresh() {
        if (auto* map = AGame::Service<MapBuildingManager>()) SetLevel(map->GetTotalBuildingLevel());
    }
};

}  // namespace Entities::Buildings
