#include "game/meta/equipment/GemDisplays.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/skills/ui/SkillDisplay.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Window = EquipmentItemDetailsWindowController;

// A gem

void GemDisplay::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, &GemDisplay::OnClicked});
}

void GemDisplay::SetGem(GemInstance* gem) {
    _gem = gem;
    Level::SetToggle(_toggleEmpty, !gem, true);
    Level::SetToggle(_toggleIsNew, gem && gem->IsNew(), true);
    Level::SetToggle(_toggleLockedForMerge, gem && gem->IsLockedForMerge(), true);
    if (!gem) return;
    _visual.ApplyPresets(gem->GetVisuals());
    const auto& bonuses = gem->BonusDefinition()->RarityModifierTemplates();
    for (std::size_t i = 0; i < _modifierDisplays.size(); ++i) {
        if (!_modifierDisplays[i]) continue;
        bool isShown = i < bonuses.size() && bonuses[i];
        _modifierDisplays[i]->GetObject().SetActive(isShown);
        if (isShown) _modifierDisplays[i]->SetValue(*bonuses[i], gem->Rarity()->RarityNumber());
    }
}

// A row of them

int GemRowDisplay::RowCount(const Gems& gems, const Orvo::CustomUI::RecyclingList& list) {
    auto* row = list.Template() ? list.Template()->GetComponent<GemRowDisplay>() : nullptr;
    int perRow = row ? std::max(static_cast<int>(row->Displays.size()), 1) : 1;
    return (static_cast<int>(gems.size()) + perRow - 1) / perRow;
}

void GemRowDisplay::Show(const Gems& gems, int row) {
    std::size_t next = Displays.size() * static_cast<std::size_t>(row);
    for (const auto& cell : Displays) {
        cell->SetGem(next < gems.size() ? gems[next].Get() : nullptr);
        ++next;
    }
}

// The window

void Window::OnCreate() {
    for (const auto& socket : _sockets) socket->Clicked.AddListener({this, &Window::OnGemClicked});
    if (_equipButton) _equipButton->Clicked.AddListener({this, &Window::OnEquipClicked});
    if (_unequipButton) _unequipButton->Clicked.AddListener({this, &Window::OnUnequipClicked});
    if (_rerollBonusButton) _rerollBonusButton->Clicked.AddListener({this, &Window::OnRerollClicked});
    if (_buttonToggleLockForMerge) _buttonToggleLockForMerge->Clicked.AddListener({this, &Window::OnLockClicked});
    WindowController::OnCreate();
}

void Window::PrepareToOpenWindow(Context& item) {
    _visual.ApplyPresets(&item.Visual());
    _selectedGem = nullptr;
    SetReplaceModeActive(false);
}

void Window::OnShow() {
    WindowController::OnShow();
    AGame::Service<SocketedEquipmentManager>()->EquipmentChangedSignal.AddEOFListener({this, &Window::Refresh});
    _scroller->SetSource(this);
    Refresh();
}
void Window::OnHide() {
    if (auto* equipment = AGame::Service<SocketedEquipmentManager>()) equipment->EquipmentChangedSignal.RemoveEOFListener({this, &Window::Refresh});
    WindowController::OnHide();
}

void Window::Refresh() {
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    if (!equipment || !HasContext()) return;
    auto equipped = equipment->GetEquippedGems(CurrentContext());
    for (std::size_t i = 0; i < _sockets.size(); ++i) {
        _sockets[i]->SetGem(i < equipped.size() ? equipped[i] : nullptr);
        _sockets[i]->SetSelected(_selectedGem && _sockets[i]->Gem() == _selectedGem.Get());
    }
    auto inventory = equipment->GetUnequippedGems(CurrentContext());
    _inventory.assign(inventory.begin(), inventory.end());
    _scroller->Reload();
    _scroller->RefreshRows();
    Level::SetToggle(_isInventoryEmptyToggle, _inventory.empty());
    Level::SetToggle(_isAnyGemSelectedToggle, static_cast<bool>(_selectedGem));
    if (!_selectedGem) return;
    if (_selectedGemDetailsDisplay) _selectedGemDetailsDisplay->SetGem(_selectedGem.Get());
    Level::SetToggle(_selectedGemRerollAvailableToggle, equipment->CanReroll(*_selectedGem));
    if (_selectedGemEquipState) _selectedGemEquipState->ApplyState(equipment->DetermineGemEquipState(*_selectedGem));
}

void Window::ShowRow(int index, Engine::StageObject& row) {
    auto* cells = row.GetComponent<GemRowDisplay>();
    if (!cells) return;
    cells->Show(_inventory, index);
    for (const auto& cell : cells->Displays) {
        cell->Clicked.RemoveListener({this, &Window::OnGemClicked});
        cell->Clicked.AddListener({this, &Window::OnGemClicked});
        cell->SetSelected(cell->Gem() && cell->Gem() == _selectedGem.Get());
    }
}

// What the player does

void Window::Select(GemInstance* gem) {
    _selectedGem = gem;
    if (gem) gem->SetNew(false);
    Refresh();
}

void Window::SetReplaceModeActive(bool isActive) {
    _isReplacing = isActive;
    Level::SetToggle(_gemReplaceModeToggle, isActive);
}

void Window::OnGemClicked(GemDisplay& display) {
    GemInstance* gem = display.Gem();
    if (!gem) return;
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    bool isInSocket = equipment->DetermineGemEquipState(*gem) == GemEquipState::Equipped;
    if (_isReplacing && isInSocket && _selectedGem && equipment->TryEquipGem(*_selectedGem, gem)) gem = _selectedGem.Get();
    SetReplaceModeActive(false);
    Select(gem);
}

void Window::OnEquipClicked() {
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    if (!_selectedGem || equipment->TryEquipGem(*_selectedGem)) return;
    SetReplaceModeActive(equipment->DetermineGemEquipState(*_selectedGem) == GemEquipState::Equippable);
}

void Window::OnUnequipClicked() {
    if (_selectedGem) AGame::Service<SocketedEquipmentManager>()->UnequipGem(*_selectedGem);
}

void Window::OnLockClicked() {
    if (!_selectedGem) return;
    _selectedGem->SetLockedForMerge(!_selectedGem->IsLockedForMerge());
    AGame::Service<SocketedEquipmentManager>()->EquipmentChangedSignal.Dispatch();
}

void Window::OnRerollClicked() {
    if (_selectedGem && _rerollBonusWindow) _rerollBonusWindow->OpenWindow(_selectedGem);
}

// Another bonus

void GemBonusRerollWindowController::OnCreate() {
    if (_rerollButton) _rerollButton->Clicked.AddListener({this, &GemBonusRerollWindowController::OnRerollClicked});
    WindowController::OnCreate();
}

void GemBonusRerollWindowController::PrepareToOpenWindow(Context&) { Refresh(); }

void GemBonusRerollWindowController::Refresh() {
    const auto& price = AGame::Service<SocketedEquipmentManager>()->RerollCost();
    if (_rerollCostDisplay) _rerollCostDisplay->SetAmount(price);
    if (_gemDisplay) _gemDisplay->SetGem(&CurrentContext());
    Level::SetToggle(_isInteractableToggle, AGame::Service<Orvo::Currencies::ICurrencyManager>()->HasEnoughCurrency(price));
}

void GemBonusRerollWindowController::OnRerollClicked() {
    if (!HasContext() || !AGame::Service<SocketedEquipmentManager>()->TryRerollGem(CurrentContext())) return;
    if (_rerollButtonAnimation) _rerollButtonAnimation->Play();
    Refresh();
}

// Sets

void EquipmentSetDisplay::OnCreate() {
    if (_buttonActivateEquipmentSet) _buttonActivateEquipmentSet->Clicked.AddListener({this, &EquipmentSetDisplay::OnClicked});
    AViewBehaviour::OnCreate();
}
void EquipmentSetDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* sets = AGame::Service<EquipmentSetsManager>()) sets->ActiveEquipmentSetChangedSignal.AddListener({this, &EquipmentSetDisplay::RefreshDisplay});
    RefreshDisplay();
}
void EquipmentSetDisplay::OnHide() {
    if (auto* sets = AGame::Service<EquipmentSetsManager>()) sets->ActiveEquipmentSetChangedSignal.RemoveListener({this, &EquipmentSetDisplay::RefreshDisplay});
    AViewBehaviour::OnHide();
}

void EquipmentSetDisplay::RefreshDisplay() {
    auto* sets = AGame::Service<EquipmentSetsManager>();
    Level::SetToggle(_equipmentSetActiveToggle, sets && &sets->ActiveEquipmentSet() == _equipmentSet.Get());
    Level::SetToggle(_equipmentSetLockedToggle, IsLocked());
}
void EquipmentSetDisplay::OnClicked() {
    auto* sets = AGame::Service<EquipmentSetsManager>();
    if (sets && !IsLocked()) sets->SetActiveEquipmentSet(_equipmentSet.Get());
}

#define GEM(name) type.Field(#name, &GemDisplay::_##name);
void GemDisplay::Describe(Engine::TypeBuilder<GemDisplay>& type) {
    GEM(visual) GEM(toggleEmpty) GEM(toggleSelected) GEM(toggleIsNew) GEM(toggleLockedForMerge) GEM(modifierDisplays) GEM(button)
}
#undef GEM
#define WINDOW(name) type.Field(#name, &Window::_##name);
void Window::Describe(Engine::TypeBuilder<Window>& type) {
    type.Base<BaseWindowController>();
    WINDOW(visual) WINDOW(sockets) WINDOW(scroller) WINDOW(isInventoryEmptyToggle) WINDOW(isAnyGemSelectedToggle) WINDOW(gemReplaceModeToggle)
    WINDOW(selectedGemDetailsDisplay) WINDOW(selectedGemEquipState) WINDOW(equipButton) WINDOW(unequipButton) WINDOW(buttonToggleLockForMerge)
    WINDOW(rerollBonusButton) WINDOW(rerollBonusWindow) WINDOW(selectedGemRerollAvailableToggle)
}
#undef WINDOW
#define REROLL(name) type.Field(#name, &GemBonusRerollWindowController::_##name);
void GemBonusRerollWindowController::Describe(Engine::TypeBuilder<GemBonusRerollWindowController>& type) {
    type.Base<BaseWindowController>();
    REROLL(rerollCostDisplay) REROLL(rerollButton) REROLL(rerollButtonAnimation) REROLL(gemDisplay) REROLL(isInteractableToggle)
}
#undef REROLL
#define SET(name) type.Field(#name, &EquipmentSetDisplay::_##name);
void EquipmentSetDisplay::Describe(Engine::TypeBuilder<EquipmentSetDisplay>& type) {
    type.Base<AViewBehaviour>();
    SET(equipmentSet) SET(equipmentSetActiveToggle) SET(equipmentSetLockedToggle) SET(buttonActivateEquipmentSet)
}
#undef SET
static const Engine::Described<GemBonusRerollWindowController> reroll;
static const Engine::Described<EquipmentSetDisplay> set;
static const Engine::Described<GemDisplay> gem;
static const Engine::Described<GemRowDisplay> row;
static const Engine::Described<Window> window;

}  // namespace Entities::Equipment
