/*
 * Draws cosmetics and lets the player choose and equip them. One display shows a single cosmetic
 * with its state, and two controllers feed such displays: one with the equipped cosmetic of a
 * module, the other with the whole list and a preview. A tap travels from the display through its
 * signal to the selector, which keeps the selection and redraws. Equipping goes through the
 * module, whose change signal refreshes the controllers that are shown.
 */
#include "game/meta/profile/ProfileCosmeticViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/meta/profile/CosmeticModules.h"
#include "game/meta/profile/ProfileLevelRequirement.h"

namespace Entities::Profile {

void ProfileCosmeticDisplay::OnCreate() {
    // Reads the cosmetic at the time of the click, so a display that is reused for another
    // cosmetic sends the right one.
    if (_selectionButton) _selectionButton->Clicked.AddListener({this, [this] { CosmeticSelectedSignal.Dispatch(_cosmetic.Get()); }});
    if (_equipButton) _equipButton->Clicked.AddListener({this, &ProfileCosmeticDisplay::OnEquipClicked});
}

// Must set the member before anything else, because ShowWhetherEquipped reads it. With null the
// cosmetic is cleared, but the visuals and toggles stay as they were.
void ProfileCosmeticDisplay::SetCosmetic(AProfileCosmeticDefinition* cosmetic, bool isSelected) {
    _cosmetic = cosmetic;
    if (!cosmetic) return;
    _visual.ApplyPresets(&cosmetic->Visuals());
    Orvo::View::SetToggle(_lockedToggle, !cosmetic->IsUnlocked());
    // The ID of the module selects the state, so one display can look different for each type of
    // cosmetic.
    if (_moduleState && cosmetic->OwnerModule()) _moduleState->ApplyState(cosmetic->OwnerModule()->UniqueID());
    ShowWhetherEquipped();
    Orvo::View::SetToggle(_isNewToggle, cosmetic->IsNew());
    Orvo::View::SetToggle(_selectedToggle, isSelected);
    // Null if the cosmetic has no such requirement. The level text is then empty and its toggle
    // off, while a requirement of level 5 shows "5".
    auto* level = Engine::As<ProfileLevelRequirement>(cosmetic->AutoUnlockRequirement());
    Orvo::View::SetText(_unlockLevelText, level ? std::to_string(level->Level()) : "");
    Orvo::View::SetToggle(_hasUnlockLevelToggle, level);
}

// Needs a cosmetic, so callers must check for null first. The button works only for an unlocked
// cosmetic that isn't equipped yet.
void ProfileCosmeticDisplay::ShowWhetherEquipped() {
    Orvo::View::SetToggle(_isEquippedToggle, _cosmetic->IsEquipped());
    if (_equipButton) _equipButton->SetInteractable(_cosmetic->IsUnlocked() && !_cosmetic->IsEquipped());
}

void ProfileCosmeticDisplay::OnEquipClicked() {
    // Updates just the equipped state, and only if the module accepted the cosmetic.
    if (_cosmetic && _cosmetic->OwnerModule() && _cosmetic->OwnerModule()->TryEquip(_cosmetic.Get())) ShowWhetherEquipped();
}

// Shows the equipped cosmetic of one type.
class PlayerCosmeticDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayerCosmeticDisplayController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&PlayerCosmeticDisplayController::_display>().Needed();
        type.Field<&PlayerCosmeticDisplayController::_module>().Needed();
    }

protected:
    void OnShow() override {
        // Listens only while shown, so the refresh after it catches up on changes made while
        // hidden.
        if (_module) ListenWhileShown(_module->CosmeticChangedSignal, {this, &PlayerCosmeticDisplayController::Refresh});
        Refresh();
    }

private:
    void Refresh() {
        // If nothing is equipped, the display receives null and keeps its last look.
        if (_module && _display) _display->SetCosmetic(_module->EquippedCosmetic());
    }
    Engine::Ref<ProfileCosmeticDisplay> _display;
    Engine::Ref<AProfileCosmeticModuleDefinition> _module;
};

// Shows all cosmetics of one type. A tap previews one, and the button equips it.
class CosmeticSelectorController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CosmeticSelectorController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&CosmeticSelectorController::_module>().Needed();
        type.Field<&CosmeticSelectorController::_entries>();
        type.Field("selectedDisplays", &CosmeticSelectorController::_selectedCosmeticDisplays);
        type.Field<&CosmeticSelectorController::_equipButton>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_equipButton) _equipButton->Clicked.AddListener({this, &CosmeticSelectorController::OnEquipClicked});
    }
    void OnShow() override {
        if (!_module) return;
        // Starts with the equipped cosmetic, but keeps an earlier selection when the view is shown
        // again.
        if (!_selected) _selected = _module->EquippedCosmetic();
        ListenWhileShown(_module->CosmeticChangedSignal, {this, &CosmeticSelectorController::Refresh});
        Refresh();
    }

private:
    // Redraws the list, the previews and the button from the module and the selection. Needs the
    // module, which OnShow checks before it attaches this method.
    void Refresh() {
        const auto& cosmetics = _module->AvailableCosmetics();
        // Comes before the loop, which needs an entry for each index: 12 cosmetics use entries 0
        // to 11.
        _entries.UpdateActiveStates(static_cast<int>(cosmetics.size()));
        for (int i = 0; i < std::ssize(cosmetics); ++i) {
            _entries[i].SetCosmetic(cosmetics[i].Get(), cosmetics[i] == _selected);
            _entries[i].CosmeticSelectedSignal.AddListener({this, &CosmeticSelectorController::OnCosmeticSelected});
        }
        // The previews show the selection, which may be a locked cosmetic or one that isn't
        // equipped.
        for (const auto& display : _selectedCosmeticDisplays) {
            if (display) display->SetCosmetic(_selected.Get());
        }
        if (_equipButton) _equipButton->SetInteractable(_selected && _selected->IsUnlocked() && !_selected->IsEquipped());
    }
    void OnCosmeticSelected(AProfileCosmeticDefinition* cosmetic) {
        _selected = cosmetic;
        // Comes before the refresh, so that the redrawn entry uses the updated new state.
        if (cosmetic) cosmetic->SetSeen();
        Refresh();
    }
    void OnEquipClicked() {
        // Doesn't redraw by itself, because Refresh listens to the module's change signal while
        // the view is shown.
        if (_module) _module->TryEquip(_selected.Get());
    }

    Engine::Ref<AProfileCosmeticModuleDefinition> _module;
    Orvo::CustomUI::DynamicStageObjectList<ProfileCosmeticDisplay> _entries;
    std::vector<Engine::Ref<ProfileCosmeticDisplay>> _selectedCosmeticDisplays;
    Engine::Ref<Engine::Button> _equipButton;
    // The previewed cosmetic, kept only in this view. It becomes the equipped one only through
    // TryEquip.
    Engine::Ref<AProfileCosmeticDefinition> _selected;
};

void ProfileCosmeticDisplay::Describe(Engine::TypeBuilder<ProfileCosmeticDisplay>& type) {
    using Self = ProfileCosmeticDisplay;
    // None of these is marked as needed, so a layout can leave out parts such as the equip button,
    // which the code checks before use.
    type.Fields<&Self::_visual, &Self::_lockedToggle, &Self::_isEquippedToggle, &Self::_isNewToggle, &Self::_selectedToggle, &Self::_unlockLevelText,
                &Self::_hasUnlockLevelToggle, &Self::_selectionButton, &Self::_equipButton, &Self::_moduleState>();
}

}  // namespace Entities::Profile
