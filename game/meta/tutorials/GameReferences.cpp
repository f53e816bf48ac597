/*
 * Lets tutorials look at the game: references find the object on the screen that a step points at,
 * and conditions answer whether the player has reached some state. Both read the scene and the
 * managers again on each call and store no result, so the answer follows the game from call to
 * call. A reference returns null if it finds nothing. A condition is false if the service or scene
 * object that it asks is missing, except WindowsOpenedCondition, which is then true. Loadout cards
 * go through FindVisibleCards, so that a reference and a condition about them agree on what the
 * player sees.
 */
#include "game/meta/tutorials/GameReferences.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/tutorials/TutorialReferences.h"
#include "framework/ui/view/ViewIdentifier.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/view/ui/TowerUpgradeTrackWindow.h"
#include "game/meta/equipment/GemInventory.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/LoadoutTowerDisplay.h"
#include "game/meta/tutorials/SceneSearch.h"
#include "game/meta/world/StageSelectorScrollView.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::Tutorials {

using Engine::StageObject;
using Equipment::SocketedEquipmentManager;
using Loadout::LoadoutManager;
using Loadout::LoadoutTowerDisplay;
using Orvo::Core::AGame;
using Orvo::View::WindowManager;

// Returns the cards of towers on the current screen. Other screens may be loaded, too, but are transparent.
static std::vector<LoadoutTowerDisplay*> FindVisibleCards() {
    auto displays = FindAllInScene<LoadoutTowerDisplay>();
    // Without this, a tutorial could point at a card on a screen that the player can't see. Only
    // an alpha of 0 removes a card, so a screen that is still fading in counts already.
    std::erase_if(displays, [](const LoadoutTowerDisplay* display) { return Engine::CanvasGroup::On(display->GetObject()).alpha <= 0; });
    return displays;
}

// Finds the first card of a tower that can still be upgraded.
class UpgradeableLoadoutTowerDisplayReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<UpgradeableLoadoutTowerDisplayReference>& type) {
        type.Fields<&UpgradeableLoadoutTowerDisplayReference::_returnButton, &UpgradeableLoadoutTowerDisplayReference::_affordable>();
    }
    // Goes through the visible cards from the top left and returns the first that fits. If no card
    // fits or the LoadoutManager is missing, the result is null, without a warning.
    Engine::StageObject* GetValue() const override {
        auto* loadout = AGame::Service<LoadoutManager>();
        auto displays = FindVisibleCards();
        SortTopLeftFirst(displays);
        for (LoadoutTowerDisplay* display : displays) {
            const auto* tower = display->TowerDefinition();
            // The tests on the tower ask whether it has a level left to gain. The price matters
            // only with _affordable, so by default a card is found even if the player lacks cards
            // or money for it.
            if (!loadout || !tower || !tower->IsUnlocked() || tower->IsAtMaxLoadoutLevel() || (_affordable && !loadout->CanUpgrade(*tower))) continue;
            // A card without a button is returned itself, so _returnButton is a preference and not
            // a condition.
            Engine::Button* button = _returnButton ? display->OpenWindowButton() : nullptr;
            return button ? &button->GetObject() : &display->GetObject();
        }
        return nullptr;
    }

private:
    bool _returnButton = false;
    bool _affordable = false;  // if true, ignores towers whose upgrade the player can't pay for
};

// Finds the first filled cell of the gem inventory. Only cells below an inventory list count, so a
// gem that is shown elsewhere, for example in an item, isn't taken.
StageObject* InventoryGemCellReference::GetValue() const {
    std::vector<Equipment::GemDisplay*> cells;
    for (auto* inventory : FindAllInScene<Equipment::GemsInventoryScrollerDisplay>()) {
        // The member Gem serves as the test: a null gem counts as false, which leaves out empty
        // cells.
        std::ranges::copy_if(inventory->GetObject().GetComponentsInChildren<Equipment::GemDisplay>(), std::back_inserter(cells),
                             &Equipment::GemDisplay::Gem);
    }
    // Sorts after the cells of all inventories are joined, so the first one on the screen wins,
    // whichever list it is in.
    SortTopLeftFirst(cells);
    if (!cells.empty()) return &cells.front()->GetObject();
    Debug::LogWarning("[InventoryGemCellReference] No filled gem cell in the inventory", this);
    return nullptr;
}

// Finds an object in an open window, either by name or by a path. The first name of a path can be at any depth.
class OpenedWindowChildReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<OpenedWindowChildReference>& type) {
        type.Field<&OpenedWindowChildReference::_window>().Needed();
        type.Field<&OpenedWindowChildReference::_childName>();
    }
    Engine::StageObject* GetValue() const override {
        auto* windows = AGame::Service<WindowManager>();
        auto* window = windows && _window ? windows->GetOpenedWindow(*_window) : nullptr;
        // An open window can be without a controller, and then there is no object to search in.
        if (!window || !window->GetWindowController()) return nullptr;
        StageObject* target = &window->GetWindowController()->GetObject();
        // A name that is empty or has only spaces and tabs stands for the window itself.
        if (_childName.find_first_not_of(" \t") == std::string::npos) return target;
        std::string_view path = _childName;
        // For "Panel/Buttons/Close", Panel is searched at any depth below the window, then Buttons
        // directly under Panel and Close directly under Buttons. The loop ends at the first name
        // that isn't found, with target null.
        for (bool isFirst = true; target && !path.empty(); isFirst = false) {
            // The last name has no slash after it. find then returns npos, and substr takes the
            // whole rest.
            std::string_view name = path.substr(0, path.find('/'));
            target = isFirst ? Orvo::Tutorials::FindBelow(*target, name) : target->FindChild(name);
            // Removes the name and its slash. The last name has no slash, so for "Close" the limit
            // is min(6, 5) = 5; removing more characters than the view has would be undefined
            // behaviour.
            path.remove_prefix(std::min(name.size() + 1, path.size()));
        }
        if (!target) Debug::LogWarning(fmt::format("[OpenedWindowChildReference] '{}' not found under window '{}'", _childName, _window->Name()));
        return target;
    }

private:
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    std::string _childName;  // the name or path of the object; if empty, the window itself is found
};

// Finds the cell of the next level in the window with all levels of a tower.
class NextTowerUpgradeTrackCellReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<NextTowerUpgradeTrackCellReference>& type) {
        type.Field<&NextTowerUpgradeTrackCellReference::_trackWindow>().Needed();
        type.Field<&NextTowerUpgradeTrackCellReference::_returnButton>();
    }
    Engine::StageObject* GetValue() const override {
        auto* windows = AGame::Service<WindowManager>();
        auto* window = windows && _trackWindow ? windows->GetOpenedWindow(*_trackWindow) : nullptr;
        if (!window || !window->GetWindowController()) return nullptr;
        // Takes the first track below the window, so the window set in _trackWindow is expected to
        // contain the list of levels.
        auto* track = window->GetWindowController()->GetObject().GetComponentInChildren<Level::TowerUpgradeTrackScrollerController>();
        auto* cell = track ? track->TryGetNextLevelCellView() : nullptr;
        // Reached if the window has no track or the track gives no cell for a next level. The
        // warning names the tower if there is one and otherwise shows an empty name.
        if (!cell) {
            Debug::LogWarning(fmt::format("[NextTowerUpgradeTrackCellReference] No next level cell for '{}'",
                                          track && track->Tower() ? track->Tower()->Name() : ""),
                              this);
            return nullptr;
        }
        // Falls back to the whole cell if it has no button, like the reference for loadout cards.
        auto* button = _returnButton ? cell->GetObject().GetComponentInChildren<Engine::Button>() : nullptr;
        return button ? &button->GetObject() : &cell->GetObject();
    }

private:
    Engine::Ref<Orvo::View::WindowDefinition> _trackWindow;
    bool _returnButton = false;
};

// Finds a tower on the grid of the battle.
class TowerTutorialReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<TowerTutorialReference>& type) {
        type.Fields<&TowerTutorialReference::_towerDefinition, &TowerTutorialReference::_equipped>();
    }
    Engine::StageObject* GetValue() const override {
        auto* grid = Level::CurrentLevel::Get<Level::GridController>();
        if (!grid || !_equipped) return nullptr;
        // Returns the first tower with the definition, so if several of a kind stand on the grid,
        // the order of CurrentTowers decides. Entries can be null and are skipped.
        for (const auto& tower : grid->CurrentTowers()) {
            if (tower && _towerDefinition == tower->Definition()) return &tower->GetObject();
        }
        return nullptr;
    }

private:
    Engine::Ref<Level::ATowerDefinition> _towerDefinition;
    bool _equipped = true;
};

// Met if the stage selector shows the stage with the index _targetStageIndex.
class IsStageIndexSelectedCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsStageIndexSelectedCondition>& type) {
        type.Base<ABoolCondition>().Field("targetStageIndex", &IsStageIndexSelectedCondition::_targetStageIndex);
    }

protected:
    bool GetValue() const override {
        auto* stages = FindInScene<WorldProgress::StageSelectorScrollView>();
        // Compares with the cell that the list is at, not with the current stage of WorldManager.
        // While no stage selector is in the scene, the condition is false.
        return stages && stages->CurrentCellIndex() == _targetStageIndex;
    }

private:
    int _targetStageIndex = 0;
};

// Met if the player has completed a stage in hard mode.
class HasWonOnHardCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        auto* world = AGame::Service<WorldProgress::WorldManager>();
        // Stage indices start at 0, so a win on the first stage is enough. A negative index means
        // that no stage has been completed in hard mode.
        return world && world->GetHighestCompletedStageIndex(Level::StageDiffMode::Hard) >= 0;
    }
};

// Met while the view that _viewID stands for is visible. Without a _viewID it is never met.
class ViewVisibilityCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<ViewVisibilityCondition>& type) {
        type.Base<ABoolCondition>().Field("viewID", &ViewVisibilityCondition::_viewID).Needed();
    }

protected:
    bool GetValue() const override { return _viewID && _viewID->IsVisible(); }

private:
    Engine::Ref<Orvo::View::ViewIdentifier> _viewID;
};

// Tells whether the topmost window is the one of the definition. A definition that isn't set is
// never on top, and neither is anything while no window is open. WindowOpenCondition and
// WindowsOpenedCondition share this test.
static bool IsOnTop(const WindowManager& windows, const Engine::Ref<Orvo::View::WindowDefinition>& definition) {
    auto* top = windows.GetTopWindow();
    return top && definition && definition == top->GetWindowDefinition();
}

// Met while _window is open. A window that lies under another one counts as well, unless _onTop is
// set.
class WindowOpenCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<WindowOpenCondition>& type) {
        type.SaveName("WindowOpenCondition").Base<ABoolCondition>().Field("window", &WindowOpenCondition::_window).Needed();
        type.Both("OnTop", &WindowOpenCondition::_onTop);
    }

protected:
    bool GetValue() const override {
        auto* windows = AGame::Service<WindowManager>();
        return windows && _window && (_onTop ? IsOnTop(*windows, _window) : windows->IsWindowOpened(*_window));
    }

private:
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    bool _onTop = false;
};

bool IsScreenActiveCondition::GetValue() const {
    auto* screens = AGame::Service<Orvo::View::ScreenManager>();
    auto* active = screens ? screens->ActiveScreen() : nullptr;
    // The definition is cast to the interface so that the two pointers are compared as the same
    // type. Without a set definition the condition is false, even if a screen is active.
    return active && _screenDefinition && active->ScreenDefinition() == static_cast<Orvo::View::IScreenDefinition*>(_screenDefinition.Get());
}

// Met if _window has the required state. Closed requires that no window at all is open.
class WindowsOpenedCondition : public Orvo::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<WindowsOpenedCondition>& type) {
        type.Fields<&WindowsOpenedCondition::_windowRequiredState, &WindowsOpenedCondition::_window>();
    }
    bool Evaluate() const override {
        auto* windows = AGame::Service<WindowManager>();
        // Without a window manager the condition counts as met, whereas WindowOpenCondition isn't
        // met in that case. Keep this in mind before replacing one with the other.
        if (!windows) return true;
        switch (_windowRequiredState) {
            case WindowRequiredState::Opened: return _window && windows->IsWindowOpened(*_window);
            case WindowRequiredState::OpenedOnTop: return IsOnTop(*windows, _window);
            // Ignores _window: any open window, whichever it is, keeps this state from being met.
            case WindowRequiredState::Closed: return !windows->GetTopWindow();
        }
        // Reached only if the stored state is none of the three values above.
        return true;
    }

private:
    WindowRequiredState _windowRequiredState = WindowRequiredState::Closed;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

// Met if the player can pay for an upgrade of a tower now. By default it asks only about visible
// cards, the same ones that UpgradeableLoadoutTowerDisplayReference searches. With _withoutCard it
// asks about all unlocked towers, so it also works where no cards are shown.
bool TowerUpgradeEligible::GetValue() const {
    auto* loadout = AGame::Service<LoadoutManager>();
    if (!loadout) return false;
    if (_withoutCard) return std::ranges::any_of(loadout->AllUnlockedTowers(), [&](const auto* tower) { return loadout->CanUpgrade(*tower); });
    return std::ranges::any_of(FindVisibleCards(), [&](const LoadoutTowerDisplay* display) {
        const auto* tower = display->TowerDefinition();
        // Cards can show locked towers or none at all, so both are tested here. The branch above
        // starts from the unlocked towers and needs neither test.
        return tower && tower->IsUnlocked() && loadout->CanUpgrade(*tower);
    });
}

// Met if the player has raised an unlocked tower above level 1. Towers in _ignoredTowers don't
// count, whatever their level.
class IsAnyLoadoutTowerUpdated : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsAnyLoadoutTowerUpdated>& type) {
        type.SaveName("IsAnyLoadoutTowerUpdated").Base<ABoolCondition>().Field("ignoredTowers", &IsAnyLoadoutTowerUpdated::_ignoredTowers);
    }

protected:
    bool GetValue() const override {
        auto* loadout = AGame::Service<LoadoutManager>();
        auto isImproved = [this](const auto* tower) { return tower->CurrentLoadoutLevel() > 1 && !Engine::Holds(_ignoredTowers, tower); };
        return loadout && std::ranges::any_of(loadout->AllUnlockedTowers(), isImproved);
    }

private:
    std::vector<Engine::Ref<Level::ATowerDefinition>> _ignoredTowers;
};

// Met if a gem is in the equipment set that the player uses.
class AnyGemEquipedCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<AnyGemEquipedCondition>& type) { type.SaveName("AnyGemEquipedCondition").Base<ABoolCondition>(); }

protected:
    bool GetValue() const override {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        // Uses equipment without a check, which works because any_of runs only after the test for
        // null in the return statement. The other conditions on equipment that pass a lambda to
        // any_of depend on the same order.
        auto hasGem = [&](auto* item) { return !equipment->GetEquippedGems(*item).empty(); };
        return equipment && std::ranges::any_of(SocketedEquipmentManager::AllEquipmentTypeDefinitions(), hasGem);
    }
};

// Met if the player has a gem with the bonus.
class GemBonusOwnedCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<GemBonusOwnedCondition>& type) {
        type.Base<ABoolCondition>();
        type.Field<&GemBonusOwnedCondition::_bonus>().Needed();
    }

protected:
    bool GetValue() const override {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        // Compares the definitions themselves, so the gem has to refer to the very bonus that
        // _bonus names. Entries without a gem are skipped.
        return equipment &&
               std::ranges::any_of(equipment->AllGems(), [this](const auto& gem) { return gem && gem->BonusDefinition() == _bonus.Get(); });
    }

private:
    Engine::Ref<Equipment::GemBonusDefinition> _bonus;
};

// Met if a gem in the inventory would improve an item without replacing a gem with another bonus.
class GemInlaymentAvailable : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<GemInlaymentAvailable>& type) { type.SaveName("GemInlaymentAvailable").Base<ABoolCondition>(); }

protected:
    bool GetValue() const override {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        // Leaves the comparison of gems to HasBetterGem and asks it for each type of item,
        // stopping at the first that could be improved.
        auto hasBetter = [&](auto* item) { return equipment->HasBetterGem(*item); };
        return equipment && std::ranges::any_of(SocketedEquipmentManager::AllEquipmentTypeDefinitions(), hasBetter);
    }
};

// Met if the player can upgrade an item of the hero's equipment.
class EquipmentBlueprintUpgradeAvailableCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<EquipmentBlueprintUpgradeAvailableCondition>& type) {
        // The save name lacks the word Condition at the end of the class name, so it can't be
        // derived from the name of the class.
        type.SaveName("EquipmentBlueprintUpgradeAvailable").Base<ABoolCondition>();
    }

protected:
    bool GetValue() const override {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        // Reads the same count that EnsureUpgradeableEquipmentAction compares with its
        // _upgradeCount, so a single available upgrade meets this condition, whatever number the
        // action aims for.
        return equipment && equipment->AvailableUpgradeCount() > 0;
    }
};

// Met if the player has upgraded an item of the hero's equipment.
class AnyEquipmentUpgradedCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        // Level 1 counts as not upgraded, as for towers in IsAnyLoadoutTowerUpdated, so one item
        // at level 2 is enough.
        auto isUpgraded = [&](auto* item) { return equipment->GetEquipmentByType(*item).Level() > 1; };
        return equipment && std::ranges::any_of(SocketedEquipmentManager::AllEquipmentTypeDefinitions(), isUpgraded);
    }
};

void IsScreenActiveCondition::Describe(Engine::TypeBuilder<IsScreenActiveCondition>& type) {
    type.SaveName("IsScreenActiveCondition").Base<ABoolCondition>();
    type.Both("ScreenDefinition", &IsScreenActiveCondition::_screenDefinition).field.Needed();
}
void TowerUpgradeEligible::Describe(Engine::TypeBuilder<TowerUpgradeEligible>& type) {
    type.SaveName("TowerUpgradeEligible").Base<ABoolCondition>().Field("withoutCard", &TowerUpgradeEligible::_withoutCard);
}

// HasWonOnHardCondition and AnyEquipmentUpgradedCondition have no settings and no Describe
// function, so they are listed here. A new condition of that kind belongs here as well.
static const Engine::Described<InventoryGemCellReference, HasWonOnHardCondition, AnyEquipmentUpgradedCondition> described;

}  // namespace Entities::Tutorials
