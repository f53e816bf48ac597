#include "game/meta/tutorials/GameReferences.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/LoadoutTowerDisplay.h"
#include "game/meta/tutorials/SceneSearch.h"

namespace Entities::Tutorials {

using Engine::StageObject;
using Loadout::LoadoutManager;
using Loadout::LoadoutTowerDisplay;
using Orvo::Core::AGame;

StageObject* UpgradeableLoadoutTowerDisplayReference::GetValue() const {
    auto* loadout = AGame::Service<LoadoutManager>();
    auto displays = FindAllInScene<LoadoutTowerDisplay>();
    SortTopLeftFirst(displays);
    for (LoadoutTowerDisplay* display : displays) {
        const auto* tower = display->TowerDefinition();
        if (!loadout || !tower || !tower->IsUnlocked() || tower->IsAtMaxLoadoutLevel() || (_affordable && !loadout->CanUpgrade(*tower))) continue;
        Engine::Button* button = _returnButton ? display->OpenWindowButton() : nullptr;
        return button ? &button->GetObject() : &display->GetObject();
    }
    return nullptr;
}

static StageObject* FindBelow(StageObject& object, std::string_view name) {
    if (object.Name() == name) return &object;
    for (const auto& child : object.Children()) {
        if (StageObject* found = FindBelow(*child, name)) return found;
    }
    return nullptr;
}

StageObject* OpenedWindowChildReference::GetValue() const {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    auto* window = windows && _window ? windows->GetOpenedWindow(*_window) : nullptr;
    if (!window || !window->GetWindowController()) return nullptr;
    StageObject* found = &window->GetWindowController()->GetObject();
    if (_childName.find_first_not_of(" \t") == std::string::npos) return found;
    std::string_view path = _childName;
    for (bool isFirst = true; found && !path.empty(); isFirst = false) {
        std::string_view name = path.substr(0, path.find('/'));
        found = isFirst ? FindBelow(*found, name) : found->FindChild(name);
        path.remove_prefix(std::min(name.size() + 1, path.size()));
    }
    if (!found) Debug::LogWarning(fmt::format("[OpenedWindowChildReference] '{}' not found under window '{}'", _childName, _window->Name()));
    return found;
}

bool TowerUpgradeEligible::GetValue() const {
    auto* loadout = AGame::Service<LoadoutManager>();
    return loadout && std::ranges::any_of(loadout->AllUnlockedTowers(), [&](const auto* tower) { return loadout->CanUpgrade(*tower); });
}

bool IsAnyLoadoutTowerUpdated::GetValue() const {
    auto* loadout = AGame::Service<LoadoutManager>();
    return loadout && std::ranges::any_of(loadout->AllUnlockedTowers(), [](const auto* tower) { return tower->CurrentLoadoutLevel() > 1; });
}

void UpgradeableLoadoutTowerDisplayReference::Describe(Engine::TypeBuilder<UpgradeableLoadoutTowerDisplayReference>& type) {
    type.Field("returnButton", &UpgradeableLoadoutTowerDisplayReference::_returnButton);
    type.Field("affordable", &UpgradeableLoadoutTowerDisplayReference::_affordable);
}
void OpenedWindowChildReference::Describe(Engine::TypeBuilder<OpenedWindowChildReference>& type) {
    type.Field("window", &OpenedWindowChildReference::_window);
    type.Field("childName", &OpenedWindowChildReference::_childName);
}
void TowerUpgradeEligible::Describe(Engine::TypeBuilder<TowerUpgradeEligible>& type) { type.SaveName("TowerUpgradeEligible").Base<ABoolCondition>(); }
void IsAnyLoadoutTowerUpdated::Describe(Engine::TypeBuilder<IsAnyLoadoutTowerUpdated>& type) { type.SaveName("IsAnyLoadoutTowerUpdated").Base<ABoolCondition>(); }

static const Engine::Described<UpgradeableLoadoutTowerDisplayReference> towerDisplay;
static const Engine::Described<OpenedWindowChildReference> windowChild;
static const Engine::Described<TowerUpgradeEligible> towerUpgrade;
static const Engine::Described<IsAnyLoadoutTowerUpdated> towerUpdated;

}  // namespace Entities::Tutorials
