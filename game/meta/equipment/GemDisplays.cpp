/*
 * Draws gems in single sockets and in scrolling rows. FillData stores the gems and reloads the
 * recycling list, which gets the length from RowCount and the content of a row from ShowRow.
 * ShowRow gives each cell its gem through SetGem and then calls the virtual ShowCell, so a derived
 * list can add its own state. Taps travel the other way, from the button through the Clicked
 * signal of the cell to SignalGemClicked.
 */
#include "game/meta/equipment/GemDisplays.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/widgets/scrolling/RowReveal.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;

void GemDisplay::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, [this] { Clicked.Dispatch(*this); }});
    if (_unequipButton) _unequipButton->Clicked.AddListener({this, [this] { UnequipClicked.Dispatch(*this); }});
}

void GemDisplay::SetGem(GemInstance* gem) {
    _gem = gem;
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    // A gem without a positive instance ID counts as not owned. The states below that depend on
    // equipment sets stay off for it, and also if the manager is missing.
    bool isOwned = gem && equipment && gem->InstanceID() > 0;
    Orvo::View::SetToggle(_toggleEmpty, !gem, true);
    if (_button) _button->SetInteractable(gem);  // an empty socket can't be tapped
    Orvo::View::SetToggle(_toggleIsNew, gem && gem->IsNew(), true);
    Orvo::View::SetToggle(_toggleLockedForMerge, gem && gem->IsLockedForMerge(), true);
    if (_toggleIsRecommendedForEquip) _toggleIsRecommendedForEquip->SetState(isOwned && equipment->IsRecommendedForEquip(*gem), true);
    if (_toggleEquippedInAnotherSet) {
        bool isElsewhere = isOwned && equipment->IsInAnySet(*gem) && equipment->DetermineGemEquipState(*gem) != GemEquipState::Equipped;
        _toggleEquippedInAnotherSet->SetState(isElsewhere, true);
    }
    if (_unequipButton) _unequipButton->SetInteractable(isOwned && equipment->DetermineGemEquipState(*gem) == GemEquipState::Equipped);
    // For an empty socket only the toggles and buttons change. The visuals and modifiers of the
    // previous gem stay as they were.
    if (!gem) return;
    _visual.ApplyPresets(gem->GetVisuals());
    _modifierDisplays.DisplayModifiers(gem->BonusDefinition()->RarityModifierTemplates(), gem->Rarity()->RarityNumber());
}

void GemScrollerDisplay::FillData(const Gems& gems) {
    _gems.assign(gems.begin(), gems.end());
    Orvo::View::SetToggle(_toggleEmpty, _gems.empty());
    _scroller->Reload();
}

// Plays the reveal animation of the rows again, because their content has changed.
void GemScrollerDisplay::ResetRevealStates() {
    if (auto* reveal = _scroller->GetComponent<Orvo::CustomUI::RevealingScrollerDisplayController>()) reveal->ResetRevealStates();
}

void GemScrollerDisplay::SetSelectedGem(GemInstance* gem) {
    _selectedGem = gem;
    _scroller->RefreshRows();
}

int GemScrollerDisplay::RowCount() const {
    auto* row = _scroller->Template() ? _scroller->Template()->GetComponent<GemRowDisplay>() : nullptr;
    int gems = static_cast<int>(_gems.size()), perRow = row ? std::max(static_cast<int>(row->Displays.size()), 1) : 1;
    // With 3 cells per row and no minimum, 6 gems take (6 + 2) / 3 = 2 rows. With a minimum of 2
    // rows, they take max(6 / 3 + 1, 2) = 3, and the last row is empty. Without gems there are no
    // rows, whatever the minimum is.
    bool hasEmptyPlaces = gems > 0 && _minDisplayedRows > 0;
    return hasEmptyPlaces ? std::max(gems / perRow + 1, _minDisplayedRows) : (gems + perRow - 1) / perRow;
}

void GemScrollerDisplay::ShowRow(int index, Engine::StageObject& object) {
    auto* row = object.GetComponent<GemRowDisplay>();
    if (!row) return;
    // With 3 cells per row, row 2 starts at gem 6. Cells past the last gem get null and show an
    // empty socket.
    std::size_t gemIndex = row->Displays.size() * static_cast<std::size_t>(index);
    for (const auto& cell : row->Displays) {
        cell->SetGem(gemIndex < _gems.size() ? _gems[gemIndex].Get() : nullptr);
        cell->Clicked.AddListener({this, &GemScrollerDisplay::OnCellClicked});
        ShowCell(*cell);
        ++gemIndex;
    }
}

void GemScrollerDisplay::OnCellClicked(GemDisplay& cell) {
    if (cell.Gem()) SignalGemClicked.Dispatch(cell);
}

void GemDisplay::Describe(Engine::TypeBuilder<GemDisplay>& type) {
    using Self = GemDisplay;
    type.Fields<&Self::_visual, &Self::_toggleEmpty, &Self::_toggleSelected, &Self::_toggleInteractable, &Self::_togglePicked, &Self::_toggleIsNew,
                &Self::_toggleIsRecommendedForEquip, &Self::_toggleEquippedInAnotherSet, &Self::_toggleLockedForMerge, &Self::_modifierDisplays,
                &Self::_button, &Self::_unequipButton>();
}
void GemScrollerDisplay::Describe(Engine::TypeBuilder<GemScrollerDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&GemScrollerDisplay::_scroller>().Needed();
    type.Fields<&GemScrollerDisplay::_toggleEmpty, &GemScrollerDisplay::_minDisplayedRows>();
}

}  // namespace Entities::Equipment
