/*
 * Derives the state of a row of packs from the uses of an offer, and shows it in a window and in a
 * smaller view. Progress isn't stored here: ClaimedCount reads it from the offer, and the current
 * index and the tier states follow from it. The requirement starts the pause timer after a
 * purchase and reports when the pause may have changed. The window and the view draw once when
 * they appear, then again with each state change of the offer.
 */
#include "liveops/shop/ProgressiveCardPacks.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "liveops/offers/OfferManager.h"

namespace Entities::Shop {

using Orvo::Core::AGame;
using Orvo::Timer::ITimerManager;
using Orvo::UniversalOffers::OfferManager;
using State = ProgressiveCardPackTierState;

int ProgressiveCardPacksDefinition::ClaimedCount() const {
    auto uses = _offer ? _offer->TotalUses() : Orvo::UniversalOffers::OfferUses();
    // With a limit of 5 and 3 remaining, 2 packs are claimed. The clamp keeps the count within the
    // row if the offer's limit differs from the number of tiers: 6 uses with 5 tiers give 5.
    return std::clamp(uses.Limit - uses.Remaining, 0, TierCount());
}

State ProgressiveCardPacksDefinition::GetTierState(int index) const {
    if (index < ClaimedCount()) return State::Claimed;
    // With 2 of 5 packs claimed, 0 and 1 are Claimed, 2 is Claimable, and 3 and 4 are Locked. A
    // running pause isn't considered here, so the next pack stays Claimable during it.
    return index == CurrentTierIndex() && !IsOnCooldown() ? State::Claimable : State::Locked;
}

// Before the first claim of a period, there is no pause. Its timer may still run if the period began while the game was closed.
bool ProgressiveCardPacksDefinition::IsClaimCooldownRunning() const {
    auto* timers = AGame::Service<ITimerManager>();
    // In the mode BetweenRefreshes, this is false even if a timer with this ID still runs.
    return _cooldownMode == ProgressiveCardPacksCooldownMode::BetweenClaims && ClaimedCount() > 0 && timers &&
           timers->IsTimerRunning(ClaimCooldownTimerID());
}

void ProgressiveCardPacksDefinition::StartClaimCooldown() const {
    auto* timers = AGame::Service<ITimerManager>();
    if (timers && _cooldownMode == ProgressiveCardPacksCooldownMode::BetweenClaims)
        timers->CreateTimer(ClaimCooldownTimerID(), Orvo::TimeSpan(_claimCooldown));
}

// The result tells OnTimer whether there was a pause to end, so that a new period without one
// causes no extra notification.
bool ProgressiveCardPacksDefinition::ClearClaimCooldown() const {
    auto* timers = AGame::Service<ITimerManager>();
    return timers && timers->RemoveTimer(ClaimCooldownTimerID());
}

std::string ProgressiveCardPacksDefinition::ActiveCooldownTimerID() const {
    // Once all packs are claimed, the end of a pause brings no new pack. The timer of the offer's
    // period therefore takes precedence, even if the pause timer still runs.
    if (!IsOnCooldown() && IsClaimCooldownRunning()) return ClaimCooldownTimerID();
    return _offer ? _offer->ExpirationTimerID() : "";
}

void ProgressiveClaimCooldownRequirement::RegisterListeners() {
    WhenService<OfferManager>(
        [this](OfferManager& offers) { _sources.Listen(offers.OfferPurchased, {this, &ProgressiveClaimCooldownRequirement::OnOfferPurchased}); });
    WhenService<ITimerManager>(
        [this](ITimerManager& timers) { _sources.Listen(timers.OnRefreshSignal, {this, &ProgressiveClaimCooldownRequirement::OnTimer}); });
}

void ProgressiveClaimCooldownRequirement::OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase) {
    // The signal comes for purchases of other offers, too. Only those that belong to this
    // definition's offer go on.
    if (!_definition || !_definition->Offer() || !_definition->Offer()->TryGetOffer(purchase.OfferID)) return;
    // No pause follows the last pack, because the row then waits for the next period. This needs
    // the purchase to be included in TotalUses by the time the signal arrives.
    if (!_definition->IsOnCooldown()) _definition->StartClaimCooldown();
    DispatchStateChanged();
}

// Notifies of the end of the pause. A new period of the offer ends the pause, too.
void ProgressiveClaimCooldownRequirement::OnTimer(Orvo::Timer::TimerRefreshEvent event, Orvo::Timer::ITimerInfo* timer) {
    if (!_definition || !_definition->Offer() || !timer) return;
    bool isPause = timer->ID == _definition->ClaimCooldownTimerID();
    bool isNewPeriod = event == Orvo::Timer::TimerRefreshEvent::Expired && timer->ID == _definition->Offer()->ExpirationTimerID();
    // Any event of the pause timer notifies, not just its expiry. On a new period, the pause timer
    // is removed first, so that listeners already read the value without a pause.
    if (isPause || (isNewPeriod && _definition->ClearClaimCooldown())) DispatchStateChanged();
}

void ProgressiveCardPackTierDisplay::Display(const ProgressiveCardPackTier* tier, State state) {
    if (_icon) _icon->SetSprite(tier ? tier->Icon.Get() : nullptr);
    // Turns the image off if there is no tier or the tier has no icon.
    if (_icon) _icon->SetEnabled(tier && tier->Icon);
    if (_glow) _glow->SetActive(state == State::Claimable);
    if (_state) _state->ApplyState(state);
}

void ProgressiveCardPacksWindowController::PrepareToOpenWindow() {
    FeatureWindowController::PrepareToOpenWindow();
    if (_definition && _definition->Offer())
        ListenWhileOpen(_definition->Offer()->OnStateChangedSignal, {this, &ProgressiveCardPacksWindowController::Refresh});
    Refresh();
}

void ProgressiveCardPacksWindowController::Refresh() {
    if (!_definition) return;
    // There may be more displays than tiers. With 7 displays and 5 tiers, the last two get a null
    // tier and the state Locked, but aren't hidden here.
    for (int i = 0; i < std::ssize(_tierDisplays); ++i) {
        if (_tierDisplays[i]) _tierDisplays[i]->Display(_definition->TryGetTier(i), _definition->GetTierState(i));
    }
    int current = _definition->CurrentTierIndex();
    const ProgressiveCardPackTier* tier = _definition->TryGetTier(current);
    // Passes Claimable regardless of the real state, so the glow stays on during a pause and after
    // the last claim.
    if (_currentTierDisplay) _currentTierDisplay->Display(tier, State::Claimable);
    // The index starts at 0 and the step at 1: with 2 of 5 packs claimed, the text is "3/5". When
    // all are claimed, the index returns to 0 and the text is "1/5".
    std::string step = std::to_string(current + 1), count = std::to_string(_definition->TierCount());
    Orvo::View::SetText(
        _stepText, _step.IsEmpty() ? step + "/" + count
                                   : Orvo::Localization::EngineLocalizedString(_step).WithLocalizedParameters({{"STEP", step}, {"COUNT", count}}));
    const Orvo::Rewards::ChestDefinition* pack = tier ? tier->Pack.Get() : nullptr;
    if (_packVisual && pack) _packVisual->ApplyPresets(&pack->VisualPreset());
    if (!_contentDisplay) return;
    // Cleans even if there is no pack or generator to show, so that the contents of the previous
    // pack don't remain.
    _contentDisplay->CleanDisplay();
    if (pack && pack->RewardGenerator()) _contentDisplay->DisplayRewardGenerator(*pack->RewardGenerator());
}

void ProgressiveCardPacksView::OnShow() {
    AViewBehaviour::OnShow();
    if (_definition && _definition->Offer()) ListenWhileShown(_definition->Offer()->OnStateChangedSignal, {this, &ProgressiveCardPacksView::Refresh});
    Refresh();
}

void ProgressiveCardPacksView::Refresh() {
    const ProgressiveCardPackTier* tier = _definition ? _definition->TryGetTier(_definition->CurrentTierIndex()) : nullptr;
    // Without an icon, the previous sprite stays, unlike in ProgressiveCardPackTierDisplay, which
    // turns the image off.
    if (_icon && tier && tier->Icon) _icon->SetSprite(tier->Icon.Get());
    if (!_definition) return;
    // Set on each refresh, because the relevant timer switches between the pause and the offer's
    // period.
    if (_timerView) _timerView->SetTimerID(_definition->ActiveCooldownTimerID());
    // Covers both kinds of waiting: for a new period after the last pack, and for the end of a
    // pause between two packs.
    Orvo::View::SetToggle(_isWaitingToggle, _definition->IsOnCooldown() || _definition->IsClaimCooldownRunning());
}

void ProgressiveCardPackTier::Describe(Engine::TypeBuilder<ProgressiveCardPackTier>& type) {
    type.Fields<&ProgressiveCardPackTier::Icon, &ProgressiveCardPackTier::Pack>();
}
void ProgressiveCardPacksDefinition::Describe(Engine::TypeBuilder<ProgressiveCardPacksDefinition>& type) {
    type.Field<&ProgressiveCardPacksDefinition::_offer>().Needed();
    type.Fields<&ProgressiveCardPacksDefinition::_tiers, &ProgressiveCardPacksDefinition::_cooldownMode,
                &ProgressiveCardPacksDefinition::_claimCooldown>();
}
void ProgressiveClaimCooldownRequirement::Describe(Engine::TypeBuilder<ProgressiveClaimCooldownRequirement>& type) {
    type.SaveName("ProgressiveClaimCooldownRequirement").Base<ABoolRequirement>();
    type.Field<&ProgressiveClaimCooldownRequirement::_definition>().Needed();
}
void ProgressiveCardPackTierDisplay::Describe(Engine::TypeBuilder<ProgressiveCardPackTierDisplay>& type) {
    type.Fields<&ProgressiveCardPackTierDisplay::_icon, &ProgressiveCardPackTierDisplay::_glow>();
    type.Field<&ProgressiveCardPackTierDisplay::_state>().Shows<State>();
}
void ProgressiveCardPacksWindowController::Describe(Engine::TypeBuilder<ProgressiveCardPacksWindowController>& type) {
    using Self = ProgressiveCardPacksWindowController;
    type.Base<FeatureWindowController>();
    type.Field<&Self::_definition>().Needed();
    type.Fields<&Self::_tierDisplays, &Self::_currentTierDisplay, &Self::_packVisual, &Self::_contentDisplay, &Self::_stepText, &Self::_step>();
}
void ProgressiveCardPacksView::Describe(Engine::TypeBuilder<ProgressiveCardPacksView>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ProgressiveCardPacksView::_definition>().Needed();
    type.Fields<&ProgressiveCardPacksView::_icon, &ProgressiveCardPacksView::_timerView, &ProgressiveCardPacksView::_isWaitingToggle>();
}

}  // namespace Entities::Shop
