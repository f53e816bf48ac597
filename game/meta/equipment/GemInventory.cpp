#include "game/meta/equipment/GemInventory.h"

#include "engine/Time.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/equipment/EquipmentItemWindow.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Inventory = GemsInventoryScrollerDisplay;
using Filter = TypeFilterDropdownController;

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
    if (_newOnes.empty() || Engine::Time::UnscaledNow() - _seenSince < Orvo::NotificationIcons::SecondsOfALook) return;
    MarkAsSeen();
    SetSelectedGem(SelectedGem());
}

void Inventory::MarkAsSeen() {
    for (const auto& gem : std::exchange(_newOnes, {})) {
        if (gem) gem->SetNew(false);
    }
}

void Inventory::ShowCell(GemDisplay& cell) {
    GemScrollerDisplay::ShowCell(cell);
    if (cell.Gem() && cell.Gem()->IsNew() && _newOnes.insert(cell.Gem()).second) _seenSince = Engine::Time::UnscaledNow();
}

void Inventory::RefreshData() {
    if (auto* equipment = AGame::Service<SocketedEquipmentManager>()) FillData(equipment->GetUnequippedGems(_item.Get()));
}

void Inventory::SetEquipmentItemTypeFilter(EquipmentItemTypeDefinition* item) {
    _item = item;
    ResetRevealStates();
    RefreshData();
}

// TypeFilterDropdownController

void TypeFilterDropdownEntry::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, [this] { SignalButtonClicked.Dispatch(*this); }});
}

void TypeFilterDropdownEntry::SetEquipmentType(EquipmentItemTypeDefinition* item, const Orvo::VisualPresets::VisualPresetBundle& visual) {
    _item = item;
    _visual.ApplyPresets(&visual);
}

void Filter::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_dropdownButton) _dropdownButton->Clicked.AddListener({this, &Filter::OnDropdownClicked});
    std::vector<EquipmentItemTypeDefinition*> items = SocketedEquipmentManager::AllEquipmentTypeDefinitions();
    items.insert(items.begin(), nullptr);
    _entries.UpdateActiveStates(static_cast<int>(items.size()));
    for (int i = 0; i < std::ssize(items); ++i) {
        _entries[i].SetEquipmentType(items[i], VisualOf(items[i]));
        _entries[i].SignalButtonClicked.AddListener({this, &Filter::OnEntryClicked});
    }
}

void Filter::OnShow() { Select(_item.Get()); }

void Filter::SetOpened(bool isOpened) {
    _isOpened = isOpened;
    Orvo::View::SetToggle(_toggleDropdownOpened, isOpened);
}

void Filter::Select(EquipmentItemTypeDefinition* item) {
    _item = item;
    SetOpened(false);
    _currentVisual.ApplyPresets(&VisualOf(item));
    for (TypeFilterDropdownEntry& entry : _entries.Items()) entry.SetSelected(entry.EquipmentItemType() == item);
    if (_gemsDisplay) _gemsDisplay->SetEquipmentItemTypeFilter(item);
}

const Orvo::VisualPresets::VisualPresetBundle& Filter::VisualOf(const EquipmentItemTypeDefinition* item) const {
    return item ? item->Visual() : _allTypesVisual;
}

// GemInventoryController

void GemInventoryController::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_gems) _gems->SignalGemClicked.AddListener({this, &GemInventoryController::OnGemClicked});
}

void GemInventoryController::OnGemClicked(GemDisplay& display) {
    if (_detailsWindow) _detailsWindow->OpenWindow(EquipmentItemDetailsWindowContext{display.Gem()->ItemType(), display.Gem()});
}

void TypeFilterDropdownEntry::Describe(Engine::TypeBuilder<TypeFilterDropdownEntry>& type) {
    type.Fields<&TypeFilterDropdownEntry::_visual, &TypeFilterDropdownEntry::_toggleSelected, &TypeFilterDropdownEntry::_button>();
}
void Filter::Describe(Engine::TypeBuilder<Filter>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&Filter::_gemsDisplay>().Needed("GemsScroller is not set. Set the list that is filtered.");
    type.Fields<&Filter::_dropdownButton, &Filter::_toggleDropdownOpened, &Filter::_currentVisual, &Filter::_entries, &Filter::_allTypesVisual>();
}
void GemInventoryController::Describe(Engine::TypeBuilder<GemInventoryController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&GemInventoryController::_gems>().Needed();
    type.Field<&GemInventoryController::_detailsWindow>().Needed(
        "Slot details window definition is not set. Set a window, such as data/windows/equipmentItem.");
}
static const Engine::Described<Inventory> described;

}  // namespace Entities::Equipment
