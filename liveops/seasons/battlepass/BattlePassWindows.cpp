/*
 * Sells battle pass tracks and tiers through views that open windows. A click passes references on
 * in a context; PrepareToOpenWindow looks the pass up again, notes its season and, for a tier
 * sale, its current tier, and then listens for changes. When the pass changes, the noted values
 * decide whether the window still applies or closes. The tier button and the tier window share
 * CanBuyTier and NextTierPrice, so they use the same conditions and price.
 */
#include "liveops/seasons/battlepass/BattlePassWindows.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/seasons/battlepass/MultiBattlePassSeasonModule.h"

namespace Orvo::Seasonality {

using Orvo::View::SetNumber;
using Orvo::View::SetToggle;

void BattlePassTrackController::OnCreate() {
    ABattlePassView::OnCreate();
    if (_openUnlockWindowButton) _openUnlockWindowButton->Clicked.AddListener({this, &BattlePassTrackController::OnClicked});
}

void BattlePassTrackController::OnShow() {
    ABattlePassView::OnShow();
    // Refresh also reads the state of the offer, so the offer is a second source of updates
    // besides the pass.
    auto* offer = Pass() ? Pass()->TrackOfferProvider(_track.Get()) : nullptr;
    if (offer) ListenWhileShown(offer->OnStateChangedSignal, {this, &BattlePassTrackController::Refresh});
}

void BattlePassTrackController::Refresh() {
    auto* pass = Pass();
    auto* offer = pass ? pass->TryGetTrackOffer(_track.Get()) : nullptr;
    SetToggle(_unlockedToggle, pass && pass->IsTrackUnlocked(_track.Get()));
    SetToggle(_offerAvailableToggle, offer && offer->IsAvailable());
    if (_offerDisplay && offer) _offerDisplay->SetInstance(offer);
    if (_track) _visual.ApplyPresets(&_track->Visual());
    if (pass) _visual.ApplyPresets(pass->VisualBundle());
}

void BattlePassTrackController::OnClicked() {
    if (_unlockWindow) _unlockWindow->OpenWindow(BattlePassTrackContext{PassID(), _track});
}

void BattlePassWindow::PrepareToOpenWindow(const BattlePassWindowContext& context) {
    auto record = std::ranges::find(_passTabsRecords, context.BattlePassID, &BattlePassTabRecord::ID);
    // The default context has no ID, and a null ID could match a tab record whose ID is unset, so
    // the context is checked as well as the search result. If either check fails, the tab group
    // gets no initial tab from here.
    if (_tabGroupController && context.BattlePassID && record != _passTabsRecords.end())
        _tabGroupController->SetInitialTab(record->TabController.Get());
}

// Needs a multi-pass module in the season, this pass in its list, and no purchased track in the
// listed passes. With two passes, one track bought in either of them makes this false.
static bool CanBuyAllPasses(const BattlePassSeasonModule& pass) {
    auto* passes = pass.ParentSeason()->TryGetModule<MultiBattlePassSeasonModule>();
    return passes && Engine::Holds(passes->BattlePassModules(), pass.ID()) &&
           std::ranges::none_of(passes->GetBattlePassModules(), &BattlePassSeasonModule::IsAnyTrackPurchased);
}

void BattlePassUnlockWindow::PrepareToOpenWindow(const BattlePassTrackContext& context) {
    auto* pass = ActiveBattlePass::Find(context.BattlePassID.Get());
    if (!pass) throw std::invalid_argument("Invalid BattlePassID.");
    // Must be set before the listener below can run, since OnPassChanged closes the window if the
    // season of the pass differs from _season.
    _season = pass->ParentSeason()->IDText();
    if (auto* offer = pass->TrackOfferProvider(context.TrackDefinition.Get()))
        ListenWhileOpen(offer->OnStateChangedSignal, {this, &BattlePassUnlockWindow::Refresh});
    ListenWhileOpen(_pass.Changed, {this, &BattlePassUnlockWindow::OnPassChanged});
    _pass.SetID(context.BattlePassID.Get());
    Refresh();
}

void BattlePassUnlockWindow::Refresh() {
    auto* pass = _pass.Get();
    auto* track = CurrentContext().TrackDefinition.Get();
    if (!pass) return;
    if (track) _visual.ApplyPresets(&track->Visual());
    _visual.ApplyPresets(pass->VisualBundle());
    SetToggle(_togglePurchaseAll, CanBuyAllPasses(*pass));
    if (_offerDisplay) _offerDisplay->SetInstance(pass->TryGetTrackOffer(track));
    // Tiers count from 0. With 30 track tiers and CurrentTier() at 4, the first display goes up to
    // tier 29 and the second up to tier 4.
    ShowReward(_unlockableRewardDisplay, pass->GetTierRewardsUpToTier(pass->Template().TotalTrackTiers() - 1, track));
    ShowReward(_claimableRewardDisplay, pass->GetTierRewardsUpToTier(pass->CurrentTier(), track));
    if (_bonusBank) _bonusBank->ShowOffer(*pass, track);
    if (_timeLeft) _timeLeft->SetTimerID(pass->ParentSeason()->TimerID());
}

// Returns false for the pass of another season: it has the same ID, but other rewards.
static bool IsForSeason(const std::string& season, const BattlePassSeasonModule* pass) { return pass && pass->ParentSeason()->IDText() == season; }

void BattlePassUnlockWindow::OnPassChanged() {
    auto* pass = _pass.Get();
    // Closes if no pass is active, if another season took over the ID, or if the track is now
    // unlocked, which includes a purchase made here. Otherwise redraws, because the claimable
    // rewards depend on CurrentTier().
    if (!IsForSeason(_season, pass) || pass->IsTrackUnlocked(CurrentContext().TrackDefinition.Get())) return CloseWindow();
    Refresh();
}

void BattlePassSkipTierButton::OnCreate() {
    ABattlePassView::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &BattlePassSkipTierButton::OnClicked});
}

// Combines what the next tier gives on the unlocked tracks; locked tracks add nothing, so the
// result can be empty. Callers must first make sure that there is a next track tier, as CanBuyTier
// does.
static Rewards::Reward NextTierRewards(const BattlePassSeasonModule& pass) {
    auto rewards = std::make_shared<Rewards::MultiRewardInstance>();
    for (const auto& record : pass.Tracks()) {
        if (pass.IsTrackUnlocked(record.TrackDefinition.Get()))
            rewards->AddReward(pass.GetTierReward(pass.CurrentTier() + 1, record.TrackDefinition.Get()));
    }
    return rewards;
}

static Currencies::CurrencyAmount NextTierPrice(const BattlePassSeasonModule& pass) {
    return Rewards::FairPrice(pass.GetCurrentTierSkipCost(), NextTierRewards(pass));
}

// Tiers of the bonus bank can't be bought, only earned.
static bool CanBuyTier(const BattlePassSeasonModule* pass) {
    // The null check comes first and the price last, because the price looks up the rewards of
    // CurrentTier() + 1. With 30 track tiers, tier 28 can still lead to 29, but at 29
    // HasAllTrackTiers() ends the test before tier 30 is looked up. A free tier counts as not for
    // sale.
    return pass && pass->CanSkipTier() && !pass->HasAllTrackTiers() && !NextTierPrice(*pass).IsFree();
}

void BattlePassSkipTierButton::Refresh() {
    bool canBuy = CanBuyTier(Pass());
    if (_button) _button->GetObject().SetActive(canBuy);
    if (_cost && canBuy) _cost->SetAmount(NextTierPrice(*Pass()));
}

void BattlePassSkipTierButton::OnClicked() {
    if (_skipTierWindow) _skipTierWindow->OpenWindow(BattlePassWindowContext{PassID()});
}

void BattlePassSkipTierWindow::PrepareToOpenWindow(const BattlePassWindowContext& context) {
    auto* pass = ActiveBattlePass::Find(context.BattlePassID.Get());
    if (!pass) throw std::invalid_argument("Invalid BattlePassID.");
    // Repeats the test of the button, because the pass may have changed since the button was last
    // refreshed. This also refuses a tier whose price is free.
    if (!CanBuyTier(pass)) throw std::invalid_argument("Battle Pass is already at max tier.");
    _season = pass->ParentSeason()->IDText();
    _tier = pass->CurrentTier();
    // The next tier is _tier + 1 counted from 0, but the text counts from 1. At tier 4, the tier
    // on sale is 5 and is shown as 6.
    SetNumber(_tierText, _tier + 2);
    if (_purchaseButton) {
        _purchaseButton->SetPurchaseCost(NextTierPrice(*pass));
        _purchaseButton->SignalOnPurchaseSuccess.AddListener({this, &BattlePassSkipTierWindow::OnPaid});
    }
    ShowReward(_tierRewards, NextTierRewards(*pass));
    ListenWhileOpen(_pass.Changed, {this, &BattlePassSkipTierWindow::OnPassChanged});
    _pass.SetID(context.BattlePassID.Get());
}

// Closes the window if the tier has changed, because the shown price was for another tier.
void BattlePassSkipTierWindow::OnPassChanged() {
    // If the window opened at tier 4 and the pass is now at 5, it closes, whether that tier was
    // bought or earned. A change within the same season and tier leaves it open.
    auto* pass = _pass.Get();
    if (!IsForSeason(_season, pass) || pass->CurrentTier() != _tier) CloseWindow();
}

// Grants the tier after the payment has succeeded, so a pass that is gone or refuses the skip is
// an error here, not a normal outcome.
void BattlePassSkipTierWindow::OnPaid() {
    auto* pass = _pass.Get();
    if (!pass || !pass->TrySkipTier()) throw std::logic_error("There is no tier to skip any more");
}

void BattlePassTrackController::Describe(Engine::TypeBuilder<BattlePassTrackController>& type) {
    using Self = BattlePassTrackController;
    type.Base<ABattlePassView>();
    type.Field<&Self::_track>().Needed();
    type.Fields<&Self::_openUnlockWindowButton, &Self::_unlockWindow, &Self::_unlockedToggle, &Self::_offerAvailableToggle, &Self::_offerDisplay,
                &Self::_visual>();
}
void BattlePassWindow::BattlePassTabRecord::Describe(Engine::TypeBuilder<BattlePassTabRecord>& type) {
    type.Field("id", &BattlePassTabRecord::ID);
    type.Field("tab", &BattlePassTabRecord::TabController);
}
void BattlePassWindow::Describe(Engine::TypeBuilder<BattlePassWindow>& type) {
    type.Base<BaseWindowController>();
    type.Field("tabs", &BattlePassWindow::_tabGroupController);
    type.Field("passes", &BattlePassWindow::_passTabsRecords);
}
void BattlePassUnlockWindow::Describe(Engine::TypeBuilder<BattlePassUnlockWindow>& type) {
    using Self = BattlePassUnlockWindow;
    type.Base<BaseWindowController>();
    // _pass and _season aren't listed, because PrepareToOpenWindow sets them on opening.
    type.Fields<&Self::_visual, &Self::_offerDisplay, &Self::_unlockableRewardDisplay, &Self::_claimableRewardDisplay, &Self::_bonusBank,
                &Self::_timeLeft, &Self::_togglePurchaseAll>();
}
void BattlePassSkipTierButton::Describe(Engine::TypeBuilder<BattlePassSkipTierButton>& type) {
    type.Base<ABattlePassView>();
    type.Field<&BattlePassSkipTierButton::_button>().Needed();
    type.Field<&BattlePassSkipTierButton::_cost>();
    type.Field<&BattlePassSkipTierButton::_skipTierWindow>().Needed();
}
void BattlePassSkipTierWindow::Describe(Engine::TypeBuilder<BattlePassSkipTierWindow>& type) {
    type.Base<BaseWindowController>();
    type.Field<&BattlePassSkipTierWindow::_purchaseButton>().Needed();
    type.Fields<&BattlePassSkipTierWindow::_tierRewards, &BattlePassSkipTierWindow::_tierText>();
}

}  // namespace Orvo::Seasonality
