/*
 * Locks a choice until the player watches a video ad or pays. Initialize sets up the widgets and
 * listens to both buttons, whose success leads to Open. The field _isLocked decides whether Open
 * still has an effect, so the callback runs at most once per Initialize.
 */
#include "game/level/view/skills/ChoiceLock.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "game/common/Vibrator.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/fight/run/SkillChoice.h"
#include "services/ads/buttons/VideoButton.h"

namespace Entities::Level {

void ChoiceLock::Initialize(bool isLocked, const SkillConfig& config, Engine::Action<> onUnlocked) {
    _onUnlocked = std::move(onUnlocked);
    isLocked = isLocked && _videoButton;  // a window without this button can't be unlocked
    _isLocked = isLocked;
    const auto& price = config.EliteSkillChoiceUnlockForCurrencyCost;
    // The price shows up only if the choice is locked and the config has a price switched on. A
    // lock without a price can still be opened by the ad.
    SetToggle(_hasPrice, isLocked && price.IsToggled, true);
    if (_payButton && price.IsToggled) _payButton->SetPurchaseCost(price.Value());
    if (_videoButton) _videoButton->LocationID = config.EliteSkillChoiceUnlockForAdPlacement;
    SetToggle(_overlay, isLocked, true);
    SetToggle(_countdownToggle, isLocked, true);
    if (_videoButton) {
        _subscriptions.Listen(_videoButton->SignalVideoStarted, {this, [this] { SetWatching(true); }});
        _subscriptions.Listen(_videoButton->SignalVideoClosed, {this, &ChoiceLock::OnVideoClosed});
    }
    if (_payButton) _subscriptions.Listen(_payButton->SignalOnPurchaseSuccess, {this, &ChoiceLock::OnPaid});
    if (isLocked) Global::Vibrator::VibratePeek();
}

void ChoiceLock::SetInteractable(bool interactable) {
    if (_payButton && _payButton->PurchaseButton()) _payButton->PurchaseButton()->SetInteractable(interactable);
}

// Disables the button to pay during the video ad, so that the player doesn't pay for what the ad unlocks.
void ChoiceLock::SetWatching(bool isWatching) {
    SetInteractable(!isWatching);
    // Hides the countdown during the ad. It comes back afterwards if the choice is still locked.
    SetToggle(_countdownToggle, _isLocked && !isWatching, true);
}

void ChoiceLock::OnVideoClosed(bool watched) {
    // Goes before Open, because it makes the countdown visible again while the lock is closed, and
    // Open then hides it. An ad that wasn't watched to success leaves the lock closed and lets the
    // player pay again.
    SetWatching(false);
    if (watched) Open();
}

void ChoiceLock::OnPaid() {
    // Must be tested before Open clears the flag. A payment that arrives when the choice is
    // already open isn't announced.
    if (_isLocked)
        Orvo::Core::Announce("The player paid for a chest", EventCardsPaid{.Placement = "skill_choice", .Cost = _payButton->PurchaseCost()});
    Open();
}

void ChoiceLock::Open() {
    // Tests and clears the flag in one step, before the callback. If both an ad and a payment
    // succeed, the second call returns here and _onUnlocked doesn't run again.
    if (!std::exchange(_isLocked, false)) return;
    SetToggle(_countdownToggle, false, true);
    SetToggle(_overlay, false);
    _onUnlocked();
}

void ChoiceLock::Describe(Engine::TypeBuilder<ChoiceLock>& type) {
    using Self = ChoiceLock;
    type.Fields<&Self::_overlay, &Self::_countdownToggle, &Self::_hasPrice, &Self::_payButton, &Self::_videoButton, &Self::_duration>();
}

}  // namespace Entities::Level
