#include "game/meta/buildings/BuildingDisplays.h"

#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/buildings/BuildingNotificationModules.h"
#include "game/meta/buildings/MapBuildingManager.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Buildings {

using Orvo::Core::AGame;

// Base classes

void ABaseBuildingDisplay::DisplayObject(const Orvo::Core::Param& target) {
    if (target) return AChildAtomicDisplay::DisplayObject(target);
    _subscriptions.End();
    _building = nullptr;
    Debug::LogWarning("BuildingDefinition is null.", this);
}

void ABaseBuildingDisplay::DisplayTargetType(BuildingDefinition& building) {
    _subscriptions.End();
    _building = &building;
    DisplayBuilding(building);
}

// BuildingController and BuildingAssigner

void BuildingController::AssignBuilding(BuildingDefinition& building) {
    _subscriptions.End();
    _buildingDefinition = &building;
    // Updates the visuals at each new level, because they may depend on it.
    if (auto* upgrading = building.TryGetBuildingModule<UpgradingModule>())
        _subscriptions.Listen(upgrading->LevelChanged, {this, &BuildingController::ShowVisuals});
    ShowVisuals();
    if (_parentDisplay) _parentDisplay->DisplayObject(&building);
}

static std::vector<Engine::Ref<BuildingDefinition>> AllBuildings() {
    auto* translator = BuildingTranslator::Instance();
    return translator ? translator->GetDefinitions() : std::vector<Engine::Ref<BuildingDefinition>>();
}

// Assigns a building to each controller in the scene whose object is named like the building's ID.
static void AssignByName(const Engine::Scene& scene) {
    for (const auto& root : scene.Roots()) {
        for (BuildingController* controller : root->GetComponentsInChildren<BuildingController>(true)) {
            for (const auto& building : AllBuildings()) {
                bool isIts = building && Orvo::Core::StringExtensions::EqualsIgnoreCase(building->UniqueID(), controller->GetObject().Name());
                if (isIts) controller->AssignBuilding(*building);
            }
        }
    }
}

void BuildingAssigner::OnShow() {
    if (const Engine::Scene* scene = GetObject().GetScene()) AssignByName(*scene);
    for (const BuildingAssignment& assignment : _controllers) {
        if (assignment.Controller && assignment.Building) assignment.Controller->AssignBuilding(*assignment.Building);
    }
}

void BuildingWindowController::PrepareToOpenWindow(Context& building) {
    if (_buildingController) _buildingController->AssignBuilding(building);
    auto* features = AGame::Service<Features::FeaturesManager>();
    // A locked building also has a window. It is still new when it is unlocked.
    if (features && building.Feature() && building.Feature()->MayBeUnlocked()) features->RecordFeatureVisit(*building.Feature());
}

void BuildingOpenWindowButton::OnCreate() {
    ABaseBuildingDisplay::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &BuildingOpenWindowButton::OnClicked});
}
void BuildingOpenWindowButton::OnClicked() {
    if (Building() && _window) _window->OpenWindow(Building());
}

// Notifications

void BuildingNotificationDisplay::DisplayBuilding(BuildingDefinition& building) {
    for (auto* provider : building.GetModulesOfType<INotificationProviderModule>()) {
        _subscriptions.Listen(provider->NotificationStateChanged, {this, &BuildingNotificationDisplay::Refresh});
    }
    Refresh();
}
void BuildingNotificationDisplay::Refresh() {
    if (Building()) Orvo::View::SetToggle(_isNotificationEnabled, HasNews(*Building(), NotificationDisplayMode::OnlyGlobalNotificationHolder));
}

// Levels

void ALevelObjectToggle::SetLevel(int level) {
    for (const LevelObjects& entry : _levelObjects) {
        bool isReached = level >= entry.Level;
        Orvo::View::SetToggle(entry.ToggleableBehaviour, isReached);
        for (const auto& object : entry.ActiveObjects) {
            if (object) object->SetActive(isReached);
        }
    }
}
void TotalLevelObjectToggle::OnShow() {
    for (const auto& building : AllBuildings()) {
        auto* upgrading = building ? building->TryGetBuildingModule<UpgradingModule>() : nullptr;
        if (upgrading) ListenWhileShown(upgrading->LevelChanged, {this, &TotalLevelObjectToggle::Refresh});
    }
    Refresh();
}
void TotalLevelObjectToggle::Refresh() {
    if (auto* map = AGame::Service<MapBuildingManager>()) SetLevel(map->GetTotalBuildingLevel());
}

void BuildingController::Describe(Engine::TypeBuilder<BuildingController>& type) {
    type.Field<&BuildingController::_parentDisplay>();
    type.Field("visual", &BuildingController::_visualSwitcher).FormerName("visualSwitcher");
}
void BuildingAssigner::BuildingAssignment::Describe(Engine::TypeBuilder<BuildingAssignment>& type) {
    type.Field<&BuildingAssignment::Building>().FormerName("buildingDefinition").Needed();
    type.Field<&BuildingAssignment::Controller>().FormerName("buildingController").Needed();
}
void BuildingAssigner::Describe(Engine::TypeBuilder<BuildingAssigner>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&BuildingAssigner::_controllers>();
}
void BuildingWindowController::Describe(Engine::TypeBuilder<BuildingWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&BuildingWindowController::_buildingController>().Needed();
}
void BuildingOpenWindowButton::Describe(Engine::TypeBuilder<BuildingOpenWindowButton>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&BuildingOpenWindowButton::_button, &BuildingOpenWindowButton::_window>();
}
void BuildingNotificationDisplay::Describe(Engine::TypeBuilder<BuildingNotificationDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&BuildingNotificationDisplay::_isNotificationEnabled>();
}
void ALevelObjectToggle::LevelObjects::Describe(Engine::TypeBuilder<LevelObjects>& type) {
    type.Fields<&LevelObjects::Level, &LevelObjects::ActiveObjects>();
    type.Field("toggle", &LevelObjects::ToggleableBehaviour).FormerName("toggleableBehaviour");
}
void TotalLevelObjectToggle::Describe(Engine::TypeBuilder<TotalLevelObjectToggle>& type) { DescribeLevelObjects(type); }

}  // namespace Entities::Buildings
