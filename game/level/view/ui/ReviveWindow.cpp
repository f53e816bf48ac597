/*
 * Runs the window that offers a revive, from its countdown to the player's answer.
 * PrepareToOpenWindow resets the state, OnWindowOpened starts the countdown, and OnFrame lowers it
 * until it expires, which only switches a toggle. Declining closes the window with a negative
 * result. Starting the video pauses the countdown, and closing the video either resumes it or
 * closes the window with a positive result.
 */
#include "game/level/view/ui/ReviveWindow.h"

#include "engine/Time.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "game/common/Vibrator.h"
#include "game/level/view/feedback/HitFlashes.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "services/ads/IAds.h"
#include "services/ads/buttons/VideoButton.h"

namespace Entities::Level {

void ReviveWindowController::OnCreate() {
    WindowController::OnCreate();
    // Closes immediately, because the field below must not be visible again before the result of the night.
    if (_declineButton) _declineButton->Clicked.AddListener({this, [this] { CloseWindowImmediately(ReviveWindowResult{false}); }});
    // Without a video button there are no video signals to listen to, so only declining stays
    // connected.
    if (!_reviveVideoButton) return;
    _reviveVideoButton->SignalVideoStarted.AddListener({this, [this] { _isCountdownRunning = false; }});
    _reviveVideoButton->SignalVideoClosed.AddListener({this, &ReviveWindowController::OnVideoClosed});
}

// Adds one second to the countdown, so that the first number is also shown for a whole second.
void ReviveWindowController::PrepareToOpenWindow(Context& config) {
    // With 10 seconds the timer starts at 11: the number 10 lasts until the timer falls below 10,
    // and 0 is shown during the last second.
    _countdownTimer = static_cast<float>(_countdownSeconds) + 1;
    _isCountdownRunning = false;
    if (_countdownFill) _countdownFill->SetFillAmount(1);
    SetText(_countdownNumber, "");
    SetToggle(_countdownExpiredToggle, false, true);
    // OnVideoClosed keeps the reward under this same placement.
    if (_reviveVideoButton) _reviveVideoButton->LocationID = config.ReviveAdPlacement;
}

void ReviveWindowController::OnWindowOpened() {
    ShowNumber(_countdownSeconds);
    _isCountdownRunning = true;
}

void ReviveWindowController::OnFrame() {
    // Time stands still during a video and while the window has no focus.
    if (!_isCountdownRunning || !HasFocus()) return;
    float previousCountdown = _countdownTimer;
    // Unscaled time keeps the countdown independent of the game's time scale. The limit at 0 keeps
    // the rounded value from dropping to -1, which would show the number 0 twice.
    _countdownTimer = std::max(previousCountdown - static_cast<float>(Engine::Time::UnscaledDelta()), 0.0f);
    if (_countdownFill) _countdownFill->SetFillAmount(SafeRatio(_countdownTimer, static_cast<float>(_countdownSeconds)));
    // A new number appears only when a whole second is crossed: from 10.01 to 9.99 the rounded
    // value changes from 10 to 9, so 9 is shown.
    if (std::floor(previousCountdown) != std::floor(_countdownTimer)) ShowNumber(static_cast<int>(_countdownTimer));
    if (_countdownTimer > 0) return;
    _isCountdownRunning = false;
    SetToggle(_countdownExpiredToggle, true);
}

void ReviveWindowController::ShowNumber(int number) {
    SetNumber(_countdownNumber, number);
    if (_countdownTickTween) _countdownTickTween->Play();
    if (_screenFlash) _screenFlash->PlayDamageFlashAnimation();
    Global::Vibrator::Vibrate(Global::VibrationEffect::Tick);
}

void ReviveWindowController::OnVideoClosed(bool watched) {
    if (!watched) {
        // If the countdown had already expired, it stays stopped. Otherwise OnFrame would run its
        // last step again.
        _isCountdownRunning = _countdownTimer > 0;
        return;
    }
    // Keeps the reward until the hero is revived, because the game may be killed while this window closes.
    if (auto* ads = Orvo::Core::AGame::Service<Orvo::Adverts::IAds>()) ads->KeepReward(_reviveVideoButton->LocationID);
    CloseWindow(ReviveWindowResult{true});
}

void ReviveConfig::Describe(Engine::TypeBuilder<ReviveConfig>& type) {
    type.Both("MaxRevivesCount", &ReviveConfig::MaxRevivesCount);
    type.Both("ReviveHealthFraction", &ReviveConfig::ReviveHealthFraction).Between(0.01, 1);  // with 0, the hero would stay dead
    type.Both("ReviveAdPlacement", &ReviveConfig::ReviveAdPlacement).field.Names("ad placement");
}

void ReviveWindowController::Describe(Engine::TypeBuilder<ReviveWindowController>& type) {
    using Self = ReviveWindowController;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_declineButton, &Self::_reviveVideoButton, &Self::_countdownNumber, &Self::_countdownFill, &Self::_countdownTickTween,
                &Self::_countdownExpiredToggle, &Self::_countdownSeconds, &Self::_screenFlash>();
}

}  // namespace Entities::Level
