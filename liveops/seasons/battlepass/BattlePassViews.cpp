/*
 * Shows a battle pass and turns clicks into claims. ABattlePassView follows the active pass with
 * one module ID, and Refresh reads the state again whenever that pass reports a change. The
 * panel's Refresh only notes in _rows what is out of date, and OnFrame then lets the scroller
 * rebuild or refresh the rows. A row shows either a tier with its rewards or the whole bonus bank.
 * Clicks call the pass directly and leave the display to the next Refresh.
 */
#include "liveops/seasons/battlepass/BattlePassViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "liveops/seasons/battlepass/MultiBattlePassSeasonModule.h"
#include "liveops/seasons/modules/SeasonLookModules.h"

namespace Orvo::Seasonality {

using Orvo::View::SafeRatio;
using Orvo::View::SetNumber;
using Orvo::View::SetText;
using Orvo::View::SetToggle;

void ABattlePassView::OnShow() {
    AViewBehaviour::OnShow();
    // Listens before the ID is set, so that a change reported by SetID already reaches Refresh.
    ListenWhileShown(_pass.Changed, {this, &ABattlePassView::Refresh});
    _pass.SetID(_moduleID.Get());
}

void ABattlePassView::SetModule(SeasonModuleID* id) {
    if (_moduleID == id) return;
    _moduleID = id;
    // While the view is hidden, the ID is only stored, and the next OnShow passes it on.
    if (IsVisible()) _pass.SetID(id);
}

// Returns 1 at the highest tier, which has no next one. The result is negative while the first
// points are still missing: if 50 are needed first and tier 0 takes 100, a player with 20 points
// gets -0.3.
static float ProgressInTier(const BattlePassSeasonModule& pass) {
    return pass.IsAtHighestTier() ? 1 : SafeRatio(static_cast<float>(pass.ProgressPoints()), static_cast<float>(pass.RequiredPoints()));
}

void BattlePassDisplay::Refresh() {
    auto* pass = Pass();
    if (_seasonState) _seasonState->ApplyState(pass ? pass->ParentSeason()->CurrentState() : SeasonState::Undefined);
    if (!pass) return;
    if (auto* look = pass->ParentSeason()->TryGetModule<VisualPresetSeasonModule>()) _visual.ApplyPresets(&look->Presets());
    _visual.ApplyPresets(pass->VisualBundle());
    View::SetToggle(_isMultiPassToggle, pass->ParentSeason()->TryGetModule<MultiBattlePassSeasonModule>());
    SetNumber(_currentTierText, pass->CurrentTier() + 1);
    // Progress is negative until the first points are earned, so -30 of 100 is shown as "0 / 100".
    SetText(_rewardProgressText, pass->IsAtHighestTier() ? "" : fmt::format("{} / {}", std::max(pass->ProgressPoints(), 0), pass->RequiredPoints()));
    if (_rewardProgressSlider) _rewardProgressSlider->SetNormalizedValue(ProgressInTier(*pass));
    if (_seasonTimer) _seasonTimer->SetTimerID(pass->ParentSeason()->TimerID());
    if (_progressState) _progressState->ApplyState(StateOf(*pass));
    auto* track = pass->GetHighestUnlockedTrack();
    if (_highestPassUnlockedState && track) _highestPassUnlockedState->ApplyState(std::to_string(track->Index()));
}

// The first condition that holds wins, so the order is the priority. Unclaimed rewards come before
// Completed, so that a finished pass still asks the player to claim them.
BattlePassDisplayState BattlePassDisplay::StateOf(const BattlePassSeasonModule& pass) const {
    using enum BattlePassDisplayState;
    if (!pass.IsBattlePassUnlocked()) return Locked;
    if (!pass.HasSeen()) return NewSeason;
    auto* passes = pass.ParentSeason()->TryGetModule<MultiBattlePassSeasonModule>();
    if (!_ignoreClaimState && (pass.HasUnclaimedRewards() || (passes && passes->HasUnclaimedRewards()))) return ClaimReward;
    if (pass.IsAtHighestTier()) return Completed;
    return pass.HasAllTrackTiers() ? InBonusBank : InProgress;
}

void BattlePassRewardDisplay::OnCreate() {
    if (_claimButton) _claimButton->Clicked.AddListener({this, &BattlePassRewardDisplay::OnClicked});
}

// Keeps the pass, tier and mode for OnClicked, so a click claims what was shown last. With
// UpToTier, a click on tier 4 also claims what is open in tiers 0 to 3 of this track.
void BattlePassRewardDisplay::Show(BattlePassSeasonModule& pass, int tier, BattlePassClaimMode claimMode) {
    _pass = &pass;
    _tier = tier;
    _claimMode = claimMode;
    ShowReward(_rewardDisplay, pass.GetTierReward(tier, _track.Get()));
    BattlePassTierState state = pass.GetRewardState(tier, _track.Get());
    if (_rewardState) _rewardState->ApplyState(state);
    if (_claimButton) _claimButton->SetInteractable(state == BattlePassTierState::Unclaimed);
}

void BattlePassRewardDisplay::OnClicked() {
    if (_pass) _pass->TryClaimReward(_claimMode, _tier, _track.Get(), &GetTransform());
}

static void ShowRoad(const Engine::Ref<Engine::Slider>& progressBar, bool isThere, float part) {
    if (!progressBar) return;
    progressBar->GetObject().SetActive(isThere);
    // Callers rely on this clamp, because they pass values below 0 and above 1.
    progressBar->SetNormalizedValue(std::clamp(part, 0.0f, 1.0f));
}

void BattlePassTierDisplay::Show(BattlePassSeasonModule& pass, int tier, BattlePassClaimMode claimMode) {
    int current = pass.CurrentTier();
    SetNumber(_tierText, tier + 1);
    SetNumber(_totalPointsText, pass.Template().GetCumulativeRequiredPoints(tier));
    SetToggle(_isLastToggle, tier + 1 == pass.Template().TotalTrackTiers());
    if (_currentTierState) {
        _currentTierState->ApplyState(tier == current       ? TierState::Current
                                      : tier == current + 1 ? TierState::Next
                                      : tier < current      ? TierState::Unlocked
                                                            : TierState::Locked);
    }
    // The bar between two tiers has two halves, one in the display of each tier.
    float distance = 2 * ProgressInTier(pass);
    // At tier 3 with 70% of the points, distance is 1.4. Tier 3 then fills its half completely,
    // and tier 4 fills its half to 0.4. With 30%, tier 3 shows 0.6 and tier 4 nothing.
    ShowRoad(_roadHere, tier > 0, tier <= current ? 1 : tier == current + 1 ? distance - 1 : 0);
    ShowRoad(_roadAhead, tier + 1 < pass.Template().TotalTrackTiers(), tier < current ? 1 : tier == current ? distance : 0);
    for (const auto& reward : _rewardDisplays) {
        if (reward) reward->Show(pass, tier, claimMode);
    }
}

void BattlePassBonusBankDisplay::OnCreate() {
    if (_claimButton) _claimButton->Clicked.AddListener({this, &BattlePassBonusBankDisplay::OnClicked});
}

void BattlePassBonusBankDisplay::Show(BattlePassSeasonModule& pass) {
    using enum BonusBankState;
    _pass = &pass;
    if (_mainState) {
        bool isOpen = pass.HasAllTrackTiers();
        // ReadyToClaim comes before Completed, so that the bank can still be claimed at the
        // highest tier. Empty means that nothing is claimable now, but a bonus tier is still
        // ahead.
        _mainState->ApplyState(!isOpen ? Disabled : pass.IsBonusBankClaimable() ? ReadyToClaim : pass.IsAtHighestTier() ? Completed : Empty);
    }
    if (_claimButton) _claimButton->SetInteractable(pass.IsBonusBankClaimable());
    ShowDescription(pass);
    // Claimed rewards aren't shown, because some may have been those of a lower track.
    ShowReward(_rewardDisplay, pass.IsBonusBankClaimable() ? pass.GetBonusBankReward()
                               : pass.IsAtHighestTier()    ? nullptr
                                                           : pass.GetBonusTierReward());
}

// Shows the reward of one bonus tier as if track were the highest unlocked one, and hides the
// display when the bank has nothing more to give. It doesn't set _pass, so clicks claim nothing
// unless Show was called before.
void BattlePassBonusBankDisplay::ShowOffer(const BattlePassSeasonModule& pass, BattlePassTrackDefinition* track) {
    bool hasBonusTier = pass.Template().BonusBankTierCount() > 0 && (pass.IsBonusBankClaimable() || !pass.IsAtHighestTier());
    GetObject().SetActive(hasBonusTier);
    ShowDescription(pass);
    ShowReward(_rewardDisplay, hasBonusTier ? pass.GetBonusTierReward(track) : nullptr);
}

void BattlePassBonusBankDisplay::ShowDescription(const BattlePassSeasonModule& pass) {
    if (!_description) return;
    // Players see tiers counted from 1, so each total is also the number of the last tier. With 30
    // track tiers and 10 bonus tiers, the text gets 30 and 40.
    _description->SetParameterValue("MAXTIER", pass.Template().TotalTrackTiers());
    _description->SetParameterValue("LASTTIER", pass.Template().TotalTiers());
    _description->SetParameterValue("APVALUE", pass.Template().BonusBankRequiredTierPoints());
}

void BattlePassBonusBankDisplay::OnClicked() {
    if (_pass) _pass->TryClaimBonusBankReward(&GetTransform());
}

// The row after the last track tier is the bonus bank. Both parts are switched each time, so the
// same row object can show a tier first and the bank later.
void BattlePassRow::Show(BattlePassSeasonModule& pass, int index, BattlePassClaimMode claimMode) {
    bool isTier = index < pass.Template().TotalTrackTiers();
    if (_tier) _tier->GetObject().SetActive(isTier);
    if (_bonusBank) _bonusBank->GetObject().SetActive(!isTier);
    if (_tier && isTier) _tier->Show(pass, index, claimMode);
    if (_bonusBank && !isTier) _bonusBank->Show(pass);
}

void BattlePassPanelController::OnCreate() {
    ABattlePassView::OnCreate();
    if (_claimAllButton) _claimAllButton->Clicked.AddListener({this, &BattlePassPanelController::OnClaimAllClicked});
    if (_scrollToPreviewTierButton) _scrollToPreviewTierButton->Clicked.AddListener({this, &BattlePassPanelController::OnPreviewClicked});
}

void BattlePassPanelController::OnShow() {
    // Set before the base class can trigger Refresh, which keeps this value. So each opening sets
    // up the list again and scrolls to the current tier.
    _rows = Rows::OfOtherPass;
    ABattlePassView::OnShow();
    auto* pass = Pass();
    // Must follow the base OnShow, which sets the ID by which the pass is found.
    if (pass && ClaimMode() == BattlePassClaimMode::UponOpen) pass->TryClaimReward(BattlePassClaimMode::UponOpen);
}

void BattlePassPanelController::Refresh() {
    auto* pass = Pass();
    bool isOther = _shownPass.Get() != pass;
    _shownPass = pass;
    // OfOtherPass must stay until OnFrame handles it. Otherwise a second change in the same frame
    // would turn it into Changed, and the list would not scroll to the current tier.
    if (_rows != Rows::OfOtherPass) _rows = isOther ? Rows::OfOtherPass : Rows::Changed;
    int unclaimedCount = pass ? pass->GetNumberOfUnclaimedRewards() : 0;
    // With a threshold of 0, the button also shows when there is nothing to claim, and a click
    // then does nothing.
    if (_claimAllButton) _claimAllButton->GetObject().SetActive(pass && unclaimedCount >= _claimAllRewardsShowThreshold);
    SetToggle(_hasRewardsToClaimToggle, unclaimedCount > 0);
    // Makes ShowNextPreviewTier show the same tier again, because its reward or state may have
    // changed.
    _previewTier = -1;
    if (pass) pass->MarkAsSeen();
}

// Updates the list once per frame, because rows contain views, which can't be added while other views are being shown.
void BattlePassPanelController::OnFrame() {
    if (!_scroller) return;
    // Resets _rows before the rows are shown, so that a change during the update is kept for the
    // next frame.
    Rows rows = std::exchange(_rows, Rows::UpToDate);
    if (rows == Rows::OfOtherPass) {
        _scroller->SetSource(this);
        ScrollToCurrentTier();
    } else if (rows == Rows::Changed) {
        _scroller->RefreshRows();
    }
    // Runs each frame, since scrolling moves the visible range without a Refresh.
    ShowNextPreviewTier();
}

int BattlePassPanelController::RowCount() const {
    auto* pass = Pass();
    // The whole bonus bank takes one row, so 30 track tiers and 10 bonus tiers make 31 rows.
    return pass ? pass->Template().TotalTrackTiers() + (pass->Template().BonusBankTierCount() > 0) : 0;
}

void BattlePassPanelController::ShowRow(int index, Engine::StageObject& object) {
    auto* row = object.GetComponent<BattlePassRow>();
    if (auto* pass = Pass(); pass && row) row->Show(*pass, index, ClaimMode());
}

BattlePassClaimMode BattlePassPanelController::ClaimMode() const {
    auto* pass = Pass();
    return _overrideClaimMode.ToNullable().value_or(pass ? pass->DefaultClaimMode() : BattlePassClaimMode::Single);
}

void BattlePassPanelController::ScrollToCurrentTier() {
    // The current tier can lie within the bonus bank. With 30 track tiers, tier 35 leads to row
    // 30, that of the bank.
    if (auto* pass = Pass()) _scroller->JumpTo(std::min(pass->CurrentTier(), RowCount() - 1), 0, 0.5f);
}

void BattlePassPanelController::ShowNextPreviewTier() {
    auto* pass = Pass();
    if (!_rewardPreviewItem || !_displayNextPreviewTier) return;
    int next = -1;
    float end = _scroller->Offset() + _scroller->ViewSize();
    for (int number : pass ? pass->PreviewTiers() : std::vector<int>()) {
        // Preview tiers count from 1, rows from 0. The first listed tier whose row starts beyond
        // the visible part wins, so the order of the list matters. If rows 0 to 7 are visible, the
        // list {5, 10, 15} gives row 9.
        if (next < 0 && number <= pass->Template().TotalTrackTiers() && _scroller->RowStart(number - 1) >= end) next = number - 1;
    }
    _displayNextPreviewTier->SetState(next >= 0);
    // A tier is only found if there is a pass, so pass isn't null here. Show creates the rewards
    // anew, so it is skipped while the tier stays the same.
    if (next >= 0 && next != _previewTier) _rewardPreviewItem->Show(*pass, next, ClaimMode());
    _previewTier = next;
}

void BattlePassPanelController::OnPreviewClicked() {
    if (_previewTier >= 0) _scroller->JumpTo(_previewTier, _scrollToTierTime, 0.5f);
}

void BattlePassPanelController::OnClaimAllClicked() {
    // This count leaves out the bonus bank, so the button does nothing if only the bank can be
    // claimed.
    if (auto* pass = Pass(); pass && pass->GetNumberOfUnclaimedRewards() > 0)
        pass->TryClaimReward(BattlePassClaimMode::All, -1, nullptr, &_claimAllButton->GetTransform());
}

void ABattlePassView::Describe(Engine::TypeBuilder<ABattlePassView>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ABattlePassView::_moduleID>().Needed();
}
void BattlePassDisplay::Describe(Engine::TypeBuilder<BattlePassDisplay>& type) {
    using Self = BattlePassDisplay;
    type.Base<ABattlePassView>();
    type.Fields<&Self::_visual, &Self::_isMultiPassToggle, &Self::_currentTierText, &Self::_rewardProgressText, &Self::_rewardProgressSlider,
                &Self::_seasonTimer, &Self::_ignoreClaimState, &Self::_highestPassUnlockedState>();
    type.Field<&Self::_progressState>().Shows<BattlePassDisplayState>();
    type.Field<&Self::_seasonState>().Shows<SeasonState>();
}
void BattlePassRewardDisplay::Describe(Engine::TypeBuilder<BattlePassRewardDisplay>& type) {
    type.Field<&BattlePassRewardDisplay::_track>().Needed();
    type.Fields<&BattlePassRewardDisplay::_claimButton, &BattlePassRewardDisplay::_rewardDisplay>();
    type.Field<&BattlePassRewardDisplay::_rewardState>().Shows<BattlePassTierState>();
}
void BattlePassTierDisplay::Describe(Engine::TypeBuilder<BattlePassTierDisplay>& type) {
    using Self = BattlePassTierDisplay;
    type.Fields<&Self::_tierText, &Self::_totalPointsText, &Self::_isLastToggle, &Self::_roadHere, &Self::_roadAhead, &Self::_rewardDisplays>();
    type.Field<&Self::_currentTierState>().Shows<TierState>();
}
void BattlePassBonusBankDisplay::Describe(Engine::TypeBuilder<BattlePassBonusBankDisplay>& type) {
    type.Fields<&BattlePassBonusBankDisplay::_rewardDisplay, &BattlePassBonusBankDisplay::_claimButton>();
    type.Field<&BattlePassBonusBankDisplay::_mainState>().Shows<BonusBankState>();
    // These names must match the ones that ShowDescription fills in.
    type.Field<&BattlePassBonusBankDisplay::_description>().Placeholders({"MAXTIER", "LASTTIER", "APVALUE"});
}
void BattlePassRow::Describe(Engine::TypeBuilder<BattlePassRow>& type) { type.Fields<&BattlePassRow::_tier, &BattlePassRow::_bonusBank>(); }
void BattlePassPanelController::Describe(Engine::TypeBuilder<BattlePassPanelController>& type) {
    using Self = BattlePassPanelController;
    type.Base<ABattlePassView>();
    type.Field<&Self::_overrideClaimMode>();
    type.Field<&Self::_scroller>().Needed();
    type.Field<&Self::_claimAllButton>();
    type.Field("claimAllThreshold", &Self::_claimAllRewardsShowThreshold);
    type.Fields<&Self::_hasRewardsToClaimToggle, &Self::_rewardPreviewItem, &Self::_displayNextPreviewTier, &Self::_scrollToPreviewTierButton>();
    type.Field<&Self::_scrollToTierTime>().AtLeast(0);
}

}  // namespace Orvo::Seasonality
