/*
 * Lists the unequipped gems, filters them by item and clears their new marks once the player has
 * had time to see them. The dropdown passes its choice through IFilteredByItem to the list, which
 * reloads from the SocketedEquipmentManager. The list also reloads when the equipment changes
 * while it is shown. As rows are drawn, ShowCell collects the new gems, and OnFrame or OnHide
 * marks them as seen later. A tap on a gem goes through SignalGemClicked to
 * GemInventoryController, which opens the details window.
 */
#include "game/meta/equipment/GemInventory.h"

#include "engine/Time.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/equipment/EquipmentItemWindow.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Inventory = GemsInventoryScrollerDisplay;
// The base method connects the scroller to its source, so it runs before RefreshData reloads the
// rows. The listener exists only while the view is shown, so the direct call to RefreshData
// catches up on changes made while it was hidden.
void Inventory::OnShow() {
    GemScrollerDisplay::OnShow();
    if (auto* equipment = AGame::Service<SocketedEquipmentManager>())
        equipment->EquipmentChangedSignal.AddEOFListener({this, &Inventory::RefreshData});
    RefreshData();
}
void Inventory::OnHide() {
    if (auto* equipment = AGame::Service<SocketedEquipmentManager>())
        equipment->EquipmentChangedSignal.RemoveEOFListener({this, &Inventory::RefreshData});
    if (AGame::HasInstance()) MarkAsSeen();  // not possible when the game ends, because the saves are closed before the scenes
    GemScrollerDisplay::OnHide();
}

void Inventory::OnFrame() {
    GemScrollerDisplay::OnFrame();
    // The time counts from the last new gem that appeared. If one appears at 10 s and another at
    // 11 s, both are marked when SecondsUntilSeen have passed after 11 s.
    if (_visibleNewGems.empty() || Engine::Time::UnscaledNow() - _visibleSince < Orvo::NotificationIcons::SecondsUntilSeen) return;
    MarkAsSeen();
    // Selects the same gem again just to redraw the rows, so that the new marks disappear.
    SetSelectedGem(SelectedGem());
}

void Inventory::MarkAsSeen() {
    for (const auto& gem : std::exchange(_visibleNewGems, {})) {
        if (gem) gem->SetNew(false);
    }
}

void Inventory::ShowCell(GemDisplay& cell) {
    GemScrollerDisplay::ShowCell(cell);
    // The insertion succeeds only for a gem that isn't in the set yet, so drawing the same cell
    // again doesn't restart the time. Gems that scroll out of view stay in the set until they are
    // marked.
    if (cell.Gem() && cell.Gem()->IsNew() && _visibleNewGems.insert(cell.Gem()).second) _visibleSince = Engine::Time::UnscaledNow();
}

void Inventory::RefreshData() {
    if (auto* equipment = AGame::Service<SocketedEquipmentManager>()) FillData(equipment->GetUnequippedGems(_item.Get()));
}

void Inventory::SetEquipmentItemTypeFilter(EquipmentItemTypeDefinition* item) {
    _item = item;
    // The reset comes before the reload, so that the rows of the newly filtered list play their
    // reveal again.
    ResetRevealStates();
    RefreshData();
}

// An entry of the filter: one item, or all items.
class TypeFilterDropdownEntry : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TypeFilterDropdownEntry>& type) {
        type.Fields<&TypeFilterDropdownEntry::_visual, &TypeFilterDropdownEntry::_toggleSelected, &TypeFilterDropdownEntry::_button>();
    }
    void SetEquipmentType(EquipmentItemTypeDefinition* item, const Orvo::VisualPresets::VisualPresetBundle& visual) {
        _item = item;
        _visual.ApplyPresets(&visual);
    }
    void SetSelected(bool isSelected) { Orvo::View::SetToggle(_toggleSelected, isSelected, true); }
    EquipmentItemTypeDefinition* EquipmentItemType() const { return _item.Get(); }
    Engine::Signal<TypeFilterDropdownEntry&> SignalButtonClicked;

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, [this] { SignalButtonClicked.Dispatch(*this); }});
    }

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::ToggleRef _toggleSelected;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<EquipmentItemTypeDefinition> _item;
};

// A dropdown list of items that filters gems by the selected one.
class TypeFilterDropdownController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<TypeFilterDropdownController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&TypeFilterDropdownController::_gemsDisplay>().Needed("GemsScroller is not set. Set the list that is filtered.");
        type.Fields<&TypeFilterDropdownController::_dropdownButton, &TypeFilterDropdownController::_toggleDropdownOpened,
                    &TypeFilterDropdownController::_currentVisual, &TypeFilterDropdownController::_entries,
                    &TypeFilterDropdownController::_allTypesVisual>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_dropdownButton) _dropdownButton->Clicked.AddListener({this, &TypeFilterDropdownController::OnDropdownClicked});
        std::vector<EquipmentItemTypeDefinition*> items = SocketedEquipmentManager::AllEquipmentTypeDefinitions();
        // Null stands for all items and comes first. With 4 items there are 5 entries.
        items.insert(items.begin(), nullptr);
        _entries.UpdateActiveStates(static_cast<int>(items.size()));
        for (int i = 0; i < std::ssize(items); ++i) {
            _entries[i].SetEquipmentType(items[i], VisualOf(items[i]));
            _entries[i].SignalButtonClicked.AddListener({this, &TypeFilterDropdownController::OnEntryClicked});
        }
    }
    // Applies the last choice again, or all items the first time, so that the entries, the current
    // visual and the filtered list agree. This also closes the dropdown.
    void OnShow() override { Select(_item.Get()); }

private:
    void OnDropdownClicked() { SetOpened(!_isOpened); }
    void OnEntryClicked(TypeFilterDropdownEntry& entry) { Select(entry.EquipmentItemType()); }
    void SetOpened(bool isOpened) {
        _isOpened = isOpened;
        Orvo::View::SetToggle(_toggleDropdownOpened, isOpened);
    }
    // Both OnShow and a tap on an entry change the filter through this method, which keeps the
    // dropdown and the list in step. Choosing the selected entry again still reloads the list.
    void Select(EquipmentItemTypeDefinition* item) {
        _item = item;
        SetOpened(false);
        _currentVisual.ApplyPresets(&VisualOf(item));
        for (TypeFilterDropdownEntry& entry : _entries.Items()) entry.SetSelected(entry.EquipmentItemType() == item);
        if (_gemsDisplay) _gemsDisplay->SetEquipmentItemTypeFilter(item);
    }
    const Orvo::VisualPresets::VisualPresetBundle& VisualOf(const EquipmentItemTypeDefinition* item) const {
        return item ? item->Visual() : _allTypesVisual;
    }

    // An interface, so that the dropdown can work with any list that can be filtered by item.
    Engine::Ref<IFilteredByItem> _gemsDisplay;
    Engine::Ref<Engine::Button> _dropdownButton;
    Orvo::View::ToggleRef _toggleDropdownOpened;
    Orvo::VisualPresets::VisualSwitcherBundle _currentVisual;
    Orvo::CustomUI::DynamicStageObjectList<TypeFilterDropdownEntry> _entries;
    Orvo::VisualPresets::VisualPresetBundle _allTypesVisual;
    Engine::Ref<EquipmentItemTypeDefinition> _item;  // the selected item; null for all items
    bool _isOpened = false;
};

// Shows the player's gems that aren't equipped in the active set. A tap on one opens the window of its item.
class GemInventoryController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GemInventoryController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&GemInventoryController::_gems>().Needed();
        type.Field<&GemInventoryController::_detailsWindow>().Needed(
            "Slot details window definition is not set. Set a window, such as data/windows/equipmentItem.");
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_gems) _gems->SignalGemClicked.AddListener({this, &GemInventoryController::OnGemClicked});
    }

private:
    void OnGemClicked(GemDisplay& display) {
        // SignalGemClicked isn't sent for empty cells, so the gem isn't null here.
        if (_detailsWindow) _detailsWindow->OpenWindow(EquipmentItemDetailsWindowContext{display.Gem()->ItemType(), display.Gem()});
    }

    Engine::Ref<GemsInventoryScrollerDisplay> _gems;
    Engine::Ref<Orvo::View::WindowDefinition> _detailsWindow;
};

static const Engine::Described<Inventory> described;

}  // namespace Entities::Equipment
