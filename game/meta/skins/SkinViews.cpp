/*
 * Draws skins, from a single card to whole windows, and turns taps into equipping, selecting or
 * filtering. State flows down: a controller gets the skins of its module from SkinsOf, the
 * selector view gives one to each cell, and a display turns it into SkinDisplayData and sets its
 * widgets. Taps flow up as signals from the cell through the selector view to the controller,
 * which changes the selection and draws again. A skin display listens for changes only while it is
 * visible, so it has to subscribe and refresh whenever it is shown. Buttons and child views may be
 * missing and are tested before use.
 */
#include "game/meta/skins/SkinViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/ScrollRect.h"
#include "framework/core/localization/Locale.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "framework/ui/widgets/scrolling/AutoScroller.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/skins/GachaSkins.h"

namespace Entities::Skins {

// Copies the state at the time of the call, so a later change of the skin needs a new call. A skin
// that isn't a gacha skin gets 0 stars.
SkinDisplayData SkinDisplayData::FromLive(ABaseSkinDefinition& skin) {
    auto* gacha = Engine::As<AGachaSkinDefinition>(&skin);
    return {&skin, gacha ? gacha->StarLevel() : 0, skin.IsEquipped(), skin.IsUnlocked(), skin.IsNew(), skin.CanEquip(), true};
}

void SkinDisplayController::OnCreate() {
    ParentAtomicDisplay::OnCreate();
    if (_equipButton) _equipButton->Clicked.AddListener({this, &SkinDisplayController::OnEquipClicked});
    Orvo::Localization::Locale::Changed().AddListener({this, &SkinDisplayController::Refresh});  // the format of numbers depends on the language
}

// A skin that was set while the view was hidden has no subscription yet, and changes from that
// time were missed. That is why this both subscribes and redraws. IsVisible must already be true
// here, or Listen returns early.
void SkinDisplayController::OnShow() {
    Listen();
    Refresh();
}

void SkinDisplayController::SetSkin(ABaseSkinDefinition* skin) {
    // Refresh comes back here with the same skin each time the signal is sent. Returning early
    // keeps the subscription, instead of ending and renewing it while its own signal is being
    // dispatched.
    if (_skin == skin) return;
    _skin = skin;
    Listen();
}

// Listens to the signal of the module if there is one, because it is also sent when another skin is equipped or universal currency changes.
void SkinDisplayController::Listen() {
    // Ends the old subscription before the checks, so that it is also gone if the new skin is null
    // or the view is hidden.
    _skinSubscriptions.End();
    if (!_skin || !IsVisible()) return;
    auto& changed = _skin->OwnerModule() ? _skin->OwnerModule()->SkinChangedSignal : _skin->OnSkinChanged;
    _skinSubscriptions.Listen(changed, {this, &SkinDisplayController::Refresh});
}

void SkinDisplayController::DisplaySkin(ABaseSkinDefinition* skin) {
    // While data of another player are shown, _skin is null. A Refresh, for example after a change
    // of language, then ends here and doesn't replace those data.
    if (skin) DisplayData(SkinDisplayData::FromLive(*skin));
}

void SkinDisplayController::DisplayData(const SkinDisplayData& data) {
    // Comes before the check of the definition, so that data that aren't live also end the
    // subscription to the previous skin and leave the equip button without a target.
    SetSkin(data.IsLive ? data.Definition.Get() : nullptr);
    if (!data.Definition) return;
    _visuals.ApplyPresets(data.Definition->GetVisuals());
    Orvo::View::SetToggle(_isEquippedToggle, data.IsEquipped);
    Orvo::View::SetToggle(_isUnlockedToggle, data.IsUnlocked);
    Orvo::View::SetToggle(_hasSelectionNotificationToggle, data.IsNew);
    // On only if an unlocked skin can't be equipped for another reason than being equipped
    // already. Unlocked, not equipped and CanEquip false turns it on; the same skin once equipped
    // turns it off. It stays off for another player's skin.
    Orvo::View::SetToggle(_isBlockedToggle, data.IsLive && data.IsUnlocked && !data.IsEquipped && !data.CanEquip);
    if (_equipButton) _equipButton->SetInteractable(data.IsLive && data.CanEquip);
    DisplayObject(data);
}

void SkinDisplayController::OnEquipClicked() {
    // Uses the skin that is shown at the time of the click, and checks again that it is unlocked.
    // For another player's skin _skin is null, so nothing happens.
    if (_skin && _skin->IsUnlocked()) _skin->Equip();
}

void SkinSelectorEntryView::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_selectionButton) _selectionButton->Clicked.AddListener({this, &SkinSelectorEntryView::OnClicked});
}

// Null becomes default data with an empty Definition. DisplayData then turns on _isEmpty, leaves
// the inner display as it was, and OnClicked sends nothing for this cell.
void SkinSelectorEntryView::DisplaySkin(ABaseSkinDefinition* skin) { DisplayData(skin ? SkinDisplayData::FromLive(*skin) : SkinDisplayData()); }

void SkinSelectorEntryView::DisplayData(const SkinDisplayData& data) {
    _skin = data.Definition;
    Orvo::View::SetToggle(_isEmpty, !_skin);
    if (_skin && _entryDisplay) _entryDisplay->DisplayData(data);
}

void SkinSelectorEntryView::OnClicked() {
    if (_skin) SkinSelectedSignal.Dispatch(_skin.Get());
}

void SkinSelectorView::OnCreate() {
    // The arrows change nothing in this view. They send a direction, and the listener has to
    // choose the skin and call DisplaySkins again.
    if (_prevButton) _prevButton->Clicked.AddListener({this, [this] { SkinNavigateSignal.Dispatch(-1); }});
    if (_nextButton) _nextButton->Clicked.AddListener({this, [this] { SkinNavigateSignal.Dispatch(1); }});
}

// Scrolls the list to this entry, unless the whole entry is visible.
static void Reveal(const SkinSelectorEntryView& entry) {
    auto* list = entry.GetObject().GetComponentInParent<UI::AutoScroller>(true);
    if (!list) return;
    // Cells may have been activated just before this call. Their rectangles are only right once
    // the layout of the parent has been calculated.
    Engine::Layout::RebuildNow(*entry.GetObject().Parent());
    auto& rect = Engine::RectTransform::Of(entry.GetObject());
    Engine::Rect cardArea = Engine::ScreenRect(rect), visible = cardArea.Common(Engine::ScreenRect(list->AttachedScroller().Viewport()));
    // Compares only widths, so it is meant for lists that scroll sideways. One unit of tolerance
    // absorbs rounding: of a cell 200 wide, 150 visible scrolls the list because 150 < 199, but
    // 199.5 visible doesn't.
    if (visible.size.x < cardArea.size.x - 1) list->ScrollTo(&rect);
}

void SkinSelectorView::DisplaySkins(const Skins& skins, const ABaseSkinDefinition* selected) {
    // Has to run before the loop, which needs one cell for each skin.
    _entries.UpdateActiveStates(static_cast<int>(skins.size()));
    for (int i = 0; i < std::ssize(skins); ++i) {
        _entries[i].DisplaySkin(skins[i]);
        // Without the first test, an empty cell would count as selected when nothing is selected,
        // because both pointers are null.
        _entries[i].SetSelected(selected && skins[i] == selected);
        _entries[i].SkinSelectedSignal.AddListener({this, &SkinSelectorView::OnSkinSelected});
    }
    // A skin and its cell have the same index, so the position in skins also finds the cell. If
    // the selected skin isn't in the list, the list isn't scrolled.
    auto found = std::ranges::find(skins, selected);
    if (found != skins.end()) Reveal(_entries[static_cast<int>(found - skins.begin())]);
}

void SkinSelectorView::SetNavigationState(bool canPrev, bool canNext) {
    if (_prevButton) _prevButton->SetInteractable(canPrev);
    if (_nextButton) _nextButton->SetInteractable(canNext);
}

void ASkinModuleController::OnShow() {
    // Without a module there is nothing to listen to, and Refresh isn't called from here.
    if (!_module) return;
    ListenWhileShown(_module->SkinChangedSignal, {this, &ASkinModuleController::Refresh});
    Refresh();
}

// Shows the equipped skin of the module.
class CurrentSelectedSkinController : public ASkinModuleController {
public:
    static void Describe(Engine::TypeBuilder<CurrentSelectedSkinController>& type) {
        type.Base<ASkinModuleController>();
        type.Field<&CurrentSelectedSkinController::_currentSkinDisplay>().Needed();
    }

protected:
    void Refresh() override {
        // If no skin is equipped, DisplaySkin gets null and the previous skin stays visible.
        if (_currentSkinDisplay) _currentSkinDisplay->DisplaySkin(Module()->EquippedSkin());
    }

private:
    Engine::Ref<SkinDisplayController> _currentSkinDisplay;
};

// Leaves out empty references, so callers can use the entries without testing them. A null module
// gives an empty list.
static SkinSelectorView::Skins SkinsOf(const ASkinModuleDefinition* module) {
    SkinSelectorView::Skins skins;
    for (const auto& skin : module ? module->AvailableSkins() : ASkinModuleDefinition::Skins()) {
        if (skin) skins.push_back(skin.Get());
    }
    return skins;
}

// Returns the next skin in the direction, or null if there is no other. If skin isn't in the list, starts at the first one.
static ABaseSkinDefinition* FindNeighbour(const SkinSelectorView::Skins& skins, const ABaseSkinDefinition* skin, int direction, bool wrap) {
    // With no skins, count would be 0, which is not allowed as a divisor below, and the clamp
    // would get an upper limit under its lower one.
    if (skins.empty()) return nullptr;
    auto found = std::ranges::find(skins, skin);
    int count = static_cast<int>(skins.size()), index = found == skins.end() ? 0 : static_cast<int>(found - skins.begin());
    // Adds count because % keeps the sign in C++. With 5 skins, going back from index 0 gives (0 -
    // 1 + 5) % 5 = 4 with wrap, while without wrap -1 is clamped to 0.
    int next = wrap ? (index + direction + count) % count : std::clamp(index + direction, 0, count - 1);
    // The same index means there is nowhere to go: the end of the list without wrap, or a single
    // skin with wrap, where (0 + 1 + 1) % 1 is 0.
    return next == index ? nullptr : skins[next];
}

// Creates the entries early, because views must exist before their parent is shown.
void SkinPreviewSelectorController::OnCreate() {
    if (_skinSelectorView) _skinSelectorView->DisplaySkins(SkinsOf(Module()));
    ASkinModuleController::OnCreate();
}

void SkinPreviewSelectorController::OnShow() {
    if (_skinSelectorView) {
        ListenWhileShown(_skinSelectorView->SkinSelectedSignal, {this, &SkinPreviewSelectorController::SelectSkin});
        ListenWhileShown(_skinSelectorView->SkinNavigateSignal, {this, &SkinPreviewSelectorController::OnNavigate});
    }
    // A request counts for one showing only. SelectSkin while hidden sets the flag, the next
    // OnShow clears it and keeps that skin, and the OnShow after that looks for a badge again.
    if (!std::exchange(_isRequested, false) && Module()) SelectMarkedSkin();
    ASkinModuleController::OnShow();
}

void SkinPreviewSelectorController::SelectMarkedSkin() {
    auto isMarked = [](const ABaseSkinDefinition* skin) {
        auto* gacha = Engine::As<const AGachaSkinDefinition>(skin);
        return gacha && gacha->IsMarked();
    };
    auto skins = SkinsOf(Module());
    skins.insert(skins.begin(), {_selected.Get(), Module()->EquippedSkin()});  // the player's own choices have priority
    // Takes the first match, so the order of the list is the priority. If the selected skin has no
    // badge but the equipped one has, the equipped one wins over marked skins in the rest of the
    // list. Without a match the selection stays as it is.
    auto marked = std::ranges::find_if(skins, isMarked);
    if (marked != skins.end()) SelectSkin(*marked);
}

void SkinPreviewSelectorController::Refresh() {
    // Fills in only an empty selection. When the player equips another skin later, the preview
    // stays on the selected one.
    if (!_selected) _selected = Module()->EquippedSkin();
    if (_selectedSkinDisplay) _selectedSkinDisplay->DisplaySkin(_selected.Get());
    if (!_skinSelectorView) return;
    auto skins = SkinsOf(Module());
    _skinSelectorView->DisplaySkins(skins, _selected.Get());
    auto found = std::ranges::find(skins, _selected.Get());
    bool isListed = found != skins.end();
    // Tests isListed first, because found + 1 isn't valid at the end of the list. With 3 skins and
    // the first one selected, only the next arrow is active; for a skin outside the list both are
    // off.
    _skinSelectorView->SetNavigationState(isListed && found != skins.begin(), isListed && found + 1 != skins.end());
}

void SkinPreviewSelectorController::SelectSkin(ABaseSkinDefinition* skin) {
    _selected = skin;
    if (skin) skin->SetNew(false);
    // A visible view redraws at once, and there Refresh replaces null with the equipped skin. A
    // hidden view only remembers the request; null is no request, so the next OnShow may still
    // pick a skin with a badge.
    if (IsVisible()) Refresh();
    else _isRequested = skin != nullptr;
    // Sent last, after a visible view has been redrawn. Listeners get the argument itself, so null
    // arrives as null and not as the equipped skin.
    SkinSelectedSignal.Dispatch(skin);
}

void SkinPreviewSelectorController::OnNavigate(int direction) {
    // Doesn't wrap, in line with the arrows that Refresh turns off at both ends.
    if (auto* next = FindNeighbour(SkinsOf(Module()), _selected.Get(), direction, false)) SelectSkin(next);
}

class SkinUnlockedCounterDisplay : public ASkinModuleController {
public:
    static void Describe(Engine::TypeBuilder<SkinUnlockedCounterDisplay>& type) {
        type.Base<ASkinModuleController>();
        type.Fields<&SkinUnlockedCounterDisplay::_unlockedCountText, &SkinUnlockedCounterDisplay::_totalCountText>();
    }

protected:
    void Refresh() override {
        // Both numbers come from the same list without empty references. With 5 references, one of
        // them empty and 2 skins unlocked, the texts show 2 and 4.
        auto skins = SkinsOf(Module());
        Orvo::View::SetNumber(_unlockedCountText, static_cast<int>(std::ranges::count_if(skins, &ABaseSkinDefinition::IsUnlocked)));
        Orvo::View::SetNumber(_totalCountText, static_cast<int>(skins.size()));
    }

private:
    Orvo::View::TextRef _unlockedCountText, _totalCountText;
};

// Shows the skin with which it was opened, and lets the player switch to the others of its type.
class SkinWindowController : public Orvo::View::WindowController<ABaseSkinDefinition> {
public:
    static void Describe(Engine::TypeBuilder<SkinWindowController>& type) {
        using Self = SkinWindowController;
        type.Base<BaseWindowController>();
        type.Fields<&Self::_skinDisplay, &Self::_prevButton, &Self::_nextButton, &Self::_unlockedOnly, &Self::_wrap>();
    }
    void ShowSkin(ABaseSkinDefinition& skin) {
        // Must be set before Neighbours is called, which finds the module through _skin.
        _skin = &skin;
        if (_skinDisplay) _skinDisplay->DisplaySkin(&skin);
        auto skins = Neighbours();
        auto found = std::ranges::find(skins, &skin);
        bool isListed = found != skins.end();
        // With _wrap both arrows are active, even if the shown skin isn't in the list. Without it,
        // a locked skin that _unlockedOnly keeps out of the list turns both off.
        for (const auto& [button, canGo] : {std::pair(_prevButton, _wrap || (isListed && found != skins.begin())),
                                            std::pair(_nextButton, _wrap || (isListed && found + 1 != skins.end()))}) {
            if (!button) continue;
            button->GetObject().SetActive(skins.size() > 1);
            button->SetInteractable(canGo);
        }
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        if (_prevButton) _prevButton->Clicked.AddListener({this, [this] { Step(-1); }});
        if (_nextButton) _nextButton->Clicked.AddListener({this, [this] { Step(1); }});
    }
    void PrepareToOpenWindow(ABaseSkinDefinition& skin) override { ShowSkin(skin); }

private:
    SkinSelectorView::Skins Neighbours() const {
        // Built anew for each step, so a skin that was unlocked while the window is open is
        // included. A skin without a module gives an empty list, and ShowSkin then hides both
        // arrows.
        auto skins = SkinsOf(_skin ? _skin->OwnerModule() : nullptr);
        if (_unlockedOnly) std::erase_if(skins, [](const ABaseSkinDefinition* skin) { return !skin->IsUnlocked(); });
        return skins;
    }
    void Step(int direction) {
        if (auto* next = FindNeighbour(Neighbours(), _skin.Get(), direction, _wrap)) ShowSkin(*next);
    }

    Engine::Ref<SkinDisplayController> _skinDisplay;
    Engine::Ref<Engine::Button> _prevButton, _nextButton;
    // If true, the arrows skip locked skins. The skin with which the window was opened is shown
    // even if it is locked.
    bool _unlockedOnly = true;
    bool _wrap = true;  // continues with the first skin after the last one
    Engine::Ref<ABaseSkinDefinition> _skin;
};

// Lets the player choose one of the candidates. Returns it as the result of the window, as an ABaseSkinDefinition.
class SkinSelectionWindowController : public Orvo::View::WindowController<SkinSelectionWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<SkinSelectionWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&SkinSelectionWindowController::_skinSelectorView>().Needed();
        type.Field<&SkinSelectionWindowController::_emptyToggle>();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        if (_skinSelectorView) _skinSelectorView->SkinSelectedSignal.AddListener({this, &SkinSelectionWindowController::OnSkinSelected});
    }
    void PrepareToOpenWindow(const SkinSelectionWindowContext& context) override {
        SkinSelectorView::Skins skins;
        for (const auto& skin : context.Candidates) {
            if (skin) skins.push_back(skin.Get());
        }
        Orvo::View::SetToggle(_emptyToggle, skins.empty(), true);
        if (!_skinSelectorView) return;
        // Passes no selected skin, so no cell is highlighted and the list isn't scrolled.
        _skinSelectorView->DisplaySkins(skins);
        _skinSelectorView->SetNavigationState(false, false);
    }

private:
    // A tap on a cell is already the final choice and closes the window at once.
    void OnSkinSelected(ABaseSkinDefinition* skin) { CloseWindow(skin); }
    Engine::Ref<SkinSelectorView> _skinSelectorView;
    Orvo::View::ToggleRef _emptyToggle;
};

void RarityFilterView::OnCreate() {
    for (const RarityFilterButton& filter : _filters) {
        if (!filter.Button) continue;
        // Copies the rarity, because a reference to the element of _filters could become invalid.
        // Holds the view as a Ref, so that a late click can test whether it still exists.
        filter.Button->Clicked.AddListener([self = Engine::Ref(this), rarity = filter.Rarity] {
            if (self) self->Select(rarity.Get());
        });
    }
}

void RarityFilterView::Select(Orvo::Rewards::RarityDefinition* rarity) {
    _activeRarity = rarity;
    // The new rarity and the toggles are set before the signal is sent, so a listener that reads
    // ActiveRarity gets the new value. Choosing the active rarity again sends the signal again.
    UpdateToggles();
    FilterChangedSignal.Dispatch(rarity);
}

// Since listeners aren't told, the caller has to update its own list.
void RarityFilterView::ResetToAll() {
    _activeRarity = nullptr;
    UpdateToggles();
}

void RarityFilterView::UpdateToggles() {
    // An empty Rarity equals an empty _activeRarity, so after Select(nullptr) the button for all
    // rarities is on and the others are off.
    for (const RarityFilterButton& filter : _filters) Orvo::View::SetToggle(filter.SelectedToggle, filter.Rarity == _activeRarity);
}

// Leaves out _skin and _skinSubscriptions, which are set only while the display is in use.
void SkinDisplayController::Describe(Engine::TypeBuilder<SkinDisplayController>& type) {
    using Self = SkinDisplayController;
    type.Base<ParentAtomicDisplay>();
    type.Fields<&Self::_visuals, &Self::_equipButton, &Self::_isEquippedToggle, &Self::_isUnlockedToggle, &Self::_hasSelectionNotificationToggle,
                &Self::_isBlockedToggle>();
}
void SkinSelectorEntryView::Describe(Engine::TypeBuilder<SkinSelectorEntryView>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&SkinSelectorEntryView::_entryDisplay, &SkinSelectorEntryView::_selectedToggle, &SkinSelectorEntryView::_isEmpty,
                &SkinSelectorEntryView::_selectionButton>();
}
void SkinSelectorView::Describe(Engine::TypeBuilder<SkinSelectorView>& type) {
    type.Fields<&SkinSelectorView::_entries, &SkinSelectorView::_prevButton, &SkinSelectorView::_nextButton>();
}
void ASkinModuleController::Describe(Engine::TypeBuilder<ASkinModuleController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ASkinModuleController::_module>().Needed("Module is not assigned. Set a module, such as data/skins/heroes.");
}
void SkinPreviewSelectorController::Describe(Engine::TypeBuilder<SkinPreviewSelectorController>& type) {
    type.Base<ASkinModuleController>();
    type.Fields<&SkinPreviewSelectorController::_skinSelectorView, &SkinPreviewSelectorController::_selectedSkinDisplay>();
}
void RarityFilterView::RarityFilterButton::Describe(Engine::TypeBuilder<RarityFilterButton>& type) {
    type.Field<&RarityFilterButton::Button>().Needed();
    type.Fields<&RarityFilterButton::Rarity, &RarityFilterButton::SelectedToggle>();
}
void RarityFilterView::Describe(Engine::TypeBuilder<RarityFilterView>& type) { type.Field<&RarityFilterView::_filters>(); }

}  // namespace Entities::Skins
