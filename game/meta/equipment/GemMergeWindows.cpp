/*
 * Gives the player two ways to merge gems: a window that merges all possible groups at once, and a
 * view in which chosen gems are merged with a chance of failure. Both leave the rules, the chances
 * and the merging itself to GemMergeManager and only keep what is shown and chosen. In the view, a
 * tap changes the scroller's selection or _pickedGems, and RefreshDisplays then derives the whole
 * display from those two. ResetData clears both and rebuilds the list when the view is shown, when
 * the item filter changes and after a merge.
 */
#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/common/Messages.h"
#include "game/meta/equipment/GemInventory.h"
#include "game/meta/equipment/GemMergeManager.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;

// The result isn't checked, so a GemMergeManager must be registered before one of these views is
// shown.
static GemMergeManager& Merging() { return *AGame::Service<GemMergeManager>(); }

// Shows all gems that can be merged, and a button that merges them.
class GemMergeWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<GemMergeWindowController>& type) {
        type.Base<BaseWindowController>();
        // OnShow uses this display without a check, while OnCreate copes with a missing button.
        type.Field<&GemMergeWindowController::_gemsDisplay>().Needed();
        type.Field<&GemMergeWindowController::_mergeButton>();
    }

protected:
    void OnCreate() override {
        if (_mergeButton) _mergeButton->Clicked.AddListener({this, &GemMergeWindowController::OnMergeClicked});
        WindowController::OnCreate();
    }
    void OnShow() override {
        // The same window object can be shown again, so the flag must be cleared here or the
        // button would stay dead after the first merge.
        _isDone = false;
        GemMergeManager::Gems gems;
        // Shows whole groups, including gems that will be left over, because MergeAll draws those
        // only when it runs. Groups of 7 and 5 gems show 12, of which 10 are used.
        for (const auto& group : Merging().FindMergeableGems()) gems.insert(gems.end(), group.begin(), group.end());
        SocketedEquipmentManager::Sort(gems);
        _gemsDisplay->FillData(gems);
    }

private:
    // Merges all gems and closes the window. Ignores further taps, because the button may stay active for a moment: if another window is just opening,
    // such as that of the reward, this one closes after it.
    void OnMergeClicked() {
        // Sets the flag and tests its old value in one step: the first tap gets false and goes on,
        // later ones get true. It is set before MergeAll, so a tap that arrives during the merge
        // is ignored too.
        if (std::exchange(_isDone, true)) return;
        Merging().MergeAll();
        CloseWindow();
    }

    Engine::Ref<Engine::Button> _mergeButton;
    Engine::Ref<GemScrollerDisplay> _gemsDisplay;
    bool _isDone = false;  // true after the merge, until the window is opened again
};

// Shows which gems can be merged with the chosen ones.
class GemManualMergeScrollerDisplay : public GemScrollerDisplay {
public:
    // Stores a copy and redraws nothing, so the controller has to pass the list again after each
    // change. A cell uses it the next time ShowCell runs.
    void SetPicked(const std::vector<Engine::Ref<GemInstance>>& picked) { _pickedGems = picked; }

protected:
    void ShowCell(GemDisplay& cell) override {
        GemScrollerDisplay::ShowCell(cell);
        const GemInstance* gem = cell.Gem();
        const GemInstance* first = _pickedGems.empty() ? nullptr : _pickedGems.front().Get();
        // An empty cell is neither picked nor interactable, and the null test also protects the
        // dereference below.
        cell.SetPicked(gem && Engine::Holds(_pickedGems, gem));
        // Comparing with the first chosen gem is enough, because OnAddToMergeClicked has held the
        // others to the same test.
        cell.SetInteractable(gem && !Engine::Holds(_pickedGems, gem) && Merging().GetCannotMergeReason(*gem, first) == CannotMergeReason::Undefined);
    }

private:
    std::vector<Engine::Ref<GemInstance>> _pickedGems;
};

// Lets the player choose which gems to merge. More gems raise the chance of success.
class GemManualMergeDisplayController : public Orvo::View::AViewBehaviour, public IFilteredByItem {
public:
    // What can be done with the selected gem. RefreshDisplays chooses exactly one of these.
    enum class SelectedGemState { CannotBeMerged = 0, SelectableForMerge = 1, SelectedForMerge = 2 };
    static void Describe(Engine::TypeBuilder<GemManualMergeDisplayController>& type);
    static void FindMistakes(const GemManualMergeDisplayController& view, Engine::AssetReview& review);
    void SetEquipmentItemTypeFilter(EquipmentItemTypeDefinition* item) override;

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void ResetData();
    void RefreshDisplays();
    GemMergeManager::Gems Picked() const;
    void OnGemClicked(GemDisplay& display);
    void OnAddToMergeClicked();
    void OnRemoveFromMergeClicked();
    void OnCombineClicked();
    void OnConfirmed(Orvo::View::WindowReturnData answer);
    void Merge();

    Engine::Ref<GemManualMergeScrollerDisplay> _scroller;
    Orvo::View::TextRef _currentSuccessChanceText;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _hint;  // its parameter OTHER is the chance that the new gem is for a random item
    Engine::Ref<Engine::Button> _combineButton;
    Engine::Ref<GemDisplay> _selectedGemDisplay;
    Engine::Ref<Engine::Button> _addToMergeButton;
    Engine::Ref<Engine::Button> _removeFromMergeButton;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _selectedGemState;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _cannotMergeReasonState;
    Orvo::View::ToggleRef _isGemSelectedToggle;
    Orvo::View::ToggleRef _isReadyToMergeToggle;
    // The place at index i shows _pickedGems[i].
    std::vector<Engine::Ref<GemDisplay>> _gemsToMergeDisplays;  // show the chosen gems
    // null: merges without asking
    Engine::Ref<Orvo::View::WindowDefinition> _confirmationWindow;
    // Needed whenever _confirmationWindow is set.
    Engine::Ref<Orvo::View::ConfirmationWindowSetup> _confirmationWindowSetup;
    Orvo::Localization::EngineLocalizedString _mergeFailedText;

    // null: shows the gems for all items
    Engine::Ref<EquipmentItemTypeDefinition> _item;
    // The chosen gems in the order of choosing, without duplicates and at most MaxMergeableGems.
    // The first one decides which others may join. An entry can become null when its gem is
    // removed elsewhere, which Picked and Merge deal with.
    std::vector<Engine::Ref<GemInstance>> _pickedGems;
};

using ByHand = GemManualMergeDisplayController;

// GemManualMergeScrollerDisplay and GemManualMergeDisplayController

void ByHand::OnCreate() {
    AViewBehaviour::OnCreate();
    _scroller->SignalGemClicked.AddListener({this, &ByHand::OnGemClicked});
    // The places share the handler of the list, so tapping a chosen gem selects it and
    // OnRemoveFromMergeClicked can then take it out.
    for (const auto& display : _gemsToMergeDisplays) display->Clicked.AddListener({this, &ByHand::OnGemClicked});
    if (_addToMergeButton) _addToMergeButton->Clicked.AddListener({this, &ByHand::OnAddToMergeClicked});
    if (_removeFromMergeButton) _removeFromMergeButton->Clicked.AddListener({this, &ByHand::OnRemoveFromMergeClicked});
    if (_combineButton) _combineButton->Clicked.AddListener({this, &ByHand::OnCombineClicked});
}

void ByHand::OnShow() {
    // Rounds to whole percent: the default chance of 0.1 is passed on as 10.
    if (_hint) _hint->SetParameterValue("OTHER", Orvo::Utils::FormatHelper::FormatPercent(std::lrint(100 * Merging().OtherItemChance())));
    ResetData();
}

// A new filter also drops the gems chosen so far, even those that would match it.
void ByHand::SetEquipmentItemTypeFilter(EquipmentItemTypeDefinition* item) {
    _item = item;
    ResetData();
}

// Starts over with nothing chosen and nothing selected. The order matters: _pickedGems is emptied
// and passed to the scroller before FillData, so that new cells aren't drawn with the old choice.
void ByHand::ResetData() {
    _pickedGems.clear();
    _scroller->SetSelectedGem(nullptr);
    GemMergeManager::Gems gems;
    for (const auto& gem : AGame::Service<SocketedEquipmentManager>()->AllGems()) {
        // Gems that can't be merged stay in the list; the partition below only moves them back.
        if (gem->IsValid() && (!_item || gem->ItemType() == _item.Get())) gems.push_back(gem.get());
    }
    // Has to come before the partition, which is stable and keeps this order within both parts. If
    // B is locked, the sorted gems A B C D become A C D B.
    SocketedEquipmentManager::Sort(gems);
    // Moves gems that can't be merged to the end.
    std::ranges::stable_partition(
        gems, [](const GemInstance* gem) { return Merging().GetCannotMergeReason(*gem, nullptr) == CannotMergeReason::Undefined; });
    _scroller->SetPicked(_pickedGems);
    _scroller->FillData(gems);
    RefreshDisplays();
}

// Leaves out entries whose gem is gone, so the result can be shorter than _pickedGems. Merge
// relies on that difference.
GemMergeManager::Gems ByHand::Picked() const {
    GemMergeManager::Gems gems;
    for (const auto& gem : _pickedGems) {
        if (gem) gems.push_back(gem.Get());
    }
    return gems;
}

// Brings all displays in line with _pickedGems and the selection. Call it after each change to
// either of them.
void ByHand::RefreshDisplays() {
    GemInstance* selected = _scroller->SelectedGem();
    _scroller->SetPicked(_pickedGems);
    _scroller->SetSelectedGem(selected);
    for (std::size_t i = 0; i < _gemsToMergeDisplays.size(); ++i) {
        // Empties the places that aren't needed: with 3 chosen gems and 5 places, those at index 3
        // and 4 get null.
        _gemsToMergeDisplays[i]->SetGem(i < _pickedGems.size() ? _pickedGems[i].Get() : nullptr);
        // Without the test for null, empty places would count as selected when no gem is, since
        // null equals null.
        _gemsToMergeDisplays[i]->SetSelected(selected && _gemsToMergeDisplays[i]->Gem() == selected);
    }
    int count = static_cast<int>(_pickedGems.size());
    // Halves go to the even number under the default rounding mode: 0.375 is shown as 38, 0.125 as
    // 12.
    Orvo::View::SetText(_currentSuccessChanceText, Orvo::Utils::FormatHelper::FormatPercent(std::lrint(100 * Merging().GetSuccessChance(count))));
    // The same test as in OnCombineClicked, so the view looks ready exactly when that button would
    // do something.
    Orvo::View::SetToggle(_isReadyToMergeToggle, Merging().GetSuccessChance(count) > 0);
    Orvo::View::SetToggle(_isGemSelectedToggle, selected != nullptr);
    // The rest describes the selected gem. Without one it keeps what it showed last, and
    // _isGemSelectedToggle is already off.
    if (!selected) return;
    if (_selectedGemDisplay) _selectedGemDisplay->SetGem(selected);
    CannotMergeReason reason = Merging().GetCannotMergeReason(*selected, _pickedGems.empty() ? nullptr : _pickedGems.front().Get());
    bool isPicked = Engine::Holds(_pickedGems, selected), isRoom = count < Merging().MaxMergeableGems();
    if (_cannotMergeReasonState) _cannotMergeReasonState->ApplyState(reason);
    if (!_selectedGemState) return;
    // Being chosen is tested first, because a chosen gem can have no reason against it either. If
    // 5 gems are the maximum and 5 are chosen, a sixth that matches has the reason Undefined, but
    // there is no room, so it gets CannotBeMerged.
    _selectedGemState->ApplyState(isPicked                                           ? SelectedGemState::SelectedForMerge
                                  : reason == CannotMergeReason::Undefined && isRoom ? SelectedGemState::SelectableForMerge
                                                                                     : SelectedGemState::CannotBeMerged);
}

// Serves the list and the places of chosen gems. Tapping an empty place passes null and so clears
// the selection.
void ByHand::OnGemClicked(GemDisplay& display) {
    _scroller->SetSelectedGem(display.Gem());
    if (display.Gem()) display.Gem()->SetNew(false);
    RefreshDisplays();
}

// Repeats the conditions for SelectableForMerge instead of relying on the button being hidden.
// This is the only place that adds to _pickedGems, so its rules are kept here.
void ByHand::OnAddToMergeClicked() {
    GemInstance* gem = _scroller->SelectedGem();
    if (!gem || Engine::Holds(_pickedGems, gem) || std::ssize(_pickedGems) >= Merging().MaxMergeableGems()) return;
    if (Merging().GetCannotMergeReason(*gem, _pickedGems.empty() ? nullptr : _pickedGems.front().Get()) != CannotMergeReason::Undefined) return;
    _pickedGems.emplace_back(gem);
    RefreshDisplays();
}

// Changes nothing in the choice if the selected gem isn't part of it. If the first gem is removed,
// the next one becomes the one that others are compared with.
void ByHand::OnRemoveFromMergeClicked() {
    std::erase(_pickedGems, _scroller->SelectedGem());
    RefreshDisplays();
}

// Does nothing at a chance of 0, merges at once if success is certain or there is no window to ask
// with, and otherwise asks first. A chance of 0.6 opens the window with 60 percent.
void ByHand::OnCombineClicked() {
    float chance = Merging().GetSuccessChance(static_cast<int>(_pickedGems.size()));
    if (chance <= 0) return;
    if (chance >= 1 || !_confirmationWindow) return Merge();
    // Has to be set before the window opens with this setup.
    _confirmationWindowSetup->MainTextTerm().SetParameterValue("CHANCE", Orvo::Utils::FormatHelper::FormatPercent(std::lrint(100 * chance)));
    _confirmationWindow->OpenWindow(_confirmationWindowSetup, {this, &ByHand::OnConfirmed});
}

void ByHand::OnConfirmed(Orvo::View::WindowReturnData answer) {
    // An answer that holds no bool gives null and counts as a no.
    const bool* isSure = answer.TryCastResult<bool>();
    if (isSure && *isSure) Merge();
}

void ByHand::Merge() {
    // With 5 chosen gems of which one is gone, this has 4, and the test below starts over instead
    // of merging.
    GemMergeManager::Gems gems = Picked();
    // If a save from the cloud has removed chosen gems, the chance is no longer the one that the player has confirmed.
    if (gems.size() < _pickedGems.size()) return ResetData();
    bool isMerged = Merging().TryMergeGems(gems);
    if (!isMerged) Global::MessagesManager::Show(_mergeFailedText, GetObject());
    // Needed after success and failure alike, because in both cases the chosen gems can be gone
    // from the inventory.
    ResetData();
}

void ByHand::Describe(Engine::TypeBuilder<ByHand>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ByHand::_scroller>().Needed();
    type.Fields<&ByHand::_currentSuccessChanceText, &ByHand::_combineButton, &ByHand::_selectedGemDisplay, &ByHand::_addToMergeButton,
                &ByHand::_removeFromMergeButton, &ByHand::_isGemSelectedToggle, &ByHand::_isReadyToMergeToggle, &ByHand::_gemsToMergeDisplays,
                &ByHand::_confirmationWindow, &ByHand::_mergeFailedText>();
    type.Field<&ByHand::_selectedGemState>().Shows<SelectedGemState>();
    type.Field<&ByHand::_cannotMergeReasonState>().Shows<CannotMergeReason>();
    // These names must match the ones that OnCombineClicked and OnShow pass to SetParameterValue.
    type.Field<&ByHand::_confirmationWindowSetup>().Placeholders({"CHANCE"});
    type.Field<&ByHand::_hint>().Placeholders({"OTHER"});
}

// Reports if the view has fewer places than the number of gems that GemMergeManager, which another template defines, can merge at once.
void ByHand::FindMistakes(const ByHand& view, Engine::AssetReview& review) {
    for (const auto& [asset, name] : review.All()) {
        // Assets of other kinds, and objects without a GemMergeManager, are skipped.
        auto* services = Engine::As<Engine::StageObject>(asset);
        auto* merging = services ? services->GetComponent<GemMergeManager>() : nullptr;
        // With 4 places and 5 chances this reports a mistake: RefreshDisplays would have nowhere
        // to show the fifth gem.
        if (merging && std::ssize(view._gemsToMergeDisplays) < merging->MaxMergeableGems())
            review.Report(fmt::format("Missing gem displays! The player can choose {} gems.", merging->MaxMergeableGems()), "gemsToMergeDisplays");
    }
}
static const Engine::Reviewed<ByHand> reviewed(&ByHand::FindMistakes);

static const Engine::Described<GemManualMergeScrollerDisplay> described;
}  // namespace Entities::Equipment
