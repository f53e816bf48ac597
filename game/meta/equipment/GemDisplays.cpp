#include "game/meta/equipment/GemDisplays.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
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

// The window

void Window::OnCreate() {
    for (const auto& socket : _sockets) socket->Clicked.AddListener({this, &Window::OnGemClicked});
    if (_equipButton) _equipButton->Clicked.AddListener({this, &Window::OnEquipClicked});
    if (_unequipButton) _unequipButton->Clicked.AddListener({this, &Window::OnUnequipClicked});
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
    auto inventory = equipment->GetUnequippedGems(&CurrentContext());
    _inventory.assign(inventory.begin(), inventory.end());
    _scroller->Reload();
    _scroller->RefreshRows();
    Level::SetToggle(_isInventoryEmptyToggle, _inventory.empty());
    Level::SetToggle(_isAnyGemSelectedToggle, static_cast<bool>(_selectedGem));
    if (!_selectedGem) return;
    if (_selectedGemDetailsDisplay) _selectedGemDetailsDisplay->SetGem(_selectedGem.Get());
    if (_selectedGemEquipState) _selectedGemEquipState->ApplyState(equipment->DetermineGemEquipState(*_selectedGem));
}

int Window::CellsPerRow() const {
    auto* row = _scroller->Template() ? _scroller->Template()->GetComponent<GemRowDisplay>() : nullptr;
    return row ? std::max(static_cast<int>(row->Displays.size()), 1) : 1;
}

int Window::RowCount() const { return (static_cast<int>(_inventory.size()) + CellsPerRow() - 1) / CellsPerRow(); }

void Window::ShowRow(int index, Engine::StageObject& row) {
    auto* cells = row.GetComponent<GemRowDisplay>();
    if (!cells) return;
    std::size_t next = static_cast<std::size_t>(index) * CellsPerRow();
    for (const auto& cell : cells->Displays) {
        GemInstance* gem = next < _inventory.size() ? _inventory[next].Get() : nullptr;
        ++next;
        cell->Clicked.RemoveListener({this, &Window::OnGemClicked});
        cell->Clicked.AddListener({this, &Window::OnGemClicked});
        cell->SetGem(gem);
        cell->SetSelected(gem && gem == _selectedGem.Get());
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

#define GEM(name) type.Field(#name, &GemDisplay::_##name);
void GemDisplay::Describe(Engine::TypeBuilder<GemDisplay>& type) {
    GEM(visual) GEM(toggleEmpty) GEM(toggleSelected) GEM(toggleIsNew) GEM(modifierDisplays) GEM(button)
}
#undef GEM
#define WINDOW(name) type.Field(#name, &Window::_##name);
void Window::Describe(Engine::TypeBuilder<Window>& type) {
    type.Base<BaseWindowController>();
    WINDOW(visual) WINDOW(sockets) WINDOW(scroller) WINDOW(isInventoryEmptyToggle) WINDOW(isAnyGemSelectedToggle) WINDOW(gemReplaceModeToggle)
    WINDOW(selectedGemDetailsDisplay) WINDOW(selectedGemEquipState) WINDOW(equipButton) WINDOW(unequipButton)
}
#undef WINDOW
static const Engine::Described<GemDisplay> gem;
static const Engine::Described<GemRowDisplay> row;
static const Engine::Described<Window> window;

}  // namespace Entities::Equipment
