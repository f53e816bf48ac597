/*
 * Measures how long a pointer stays down on the button and sends the click events once the
 * required time is reached. The pointer handlers start and stop the hold through _isHeld, and
 * OnFrame does the counting. Every change of the time goes through SetHoldTime, which keeps the
 * progress display in step.
 */
#include "framework/ui/widgets/buttons/HoldButton.h"

#include "engine/Time.h"
#include "engine/types/Type.h"
#include "framework/ui/widgets/progress/AProgressDisplay.h"

namespace Orvo::CustomUI {

void HoldButton::OnPointerDown(Engine::PointerEvent& event) {
    Button::OnPointerDown(event);
    _isHeld = IsInteractable();
    if (std::exchange(_hasClicked, false)) SetHoldTime(0);  // otherwise a second finger would click again at once
}

void HoldButton::OnPointerUp(Engine::PointerEvent& event) {
    Button::OnPointerUp(event);
    _isHeld = false;
    // _hasClicked stays set after the release, so that OnPointerClick doesn't also send
    // QuickClicked for this touch.
    if (_hasClicked) SetHoldTime(0);
}

void HoldButton::OnPointerExit(Engine::PointerEvent& event) {
    Button::OnPointerExit(event);
    _isHeld = false;
}

void HoldButton::OnPointerClick(Engine::PointerEvent&) {
    if (_hasClicked || !IsInteractable()) return;
    QuickClicked.Dispatch();
}

void HoldButton::OnDisable() {
    _isHeld = false;
    SetHoldTime(0);
    Button::OnDisable();
}

void HoldButton::OnFrame() {
    auto delta = static_cast<float>(_useUnscaledTime ? Engine::Time::UnscaledDelta() : Engine::Time::Delta());
    _isHeld = _isHeld && IsInteractable();
    // With a coefficient of 2, a progress of 0.8 seconds is gone 0.4 seconds after the release.
    if (!_isHeld && _retainHoldTime && _holdTime > 0) SetHoldTime(_holdTime - delta * _retainHoldTimeCoef);
    if (!_isHeld || _hasClicked) return;
    SetHoldTime(_holdTime + delta);
    if (_holdTime < _requiredHoldTime) return;
    // Stops the counting until the next press, so holding on doesn't click again.
    _hasClicked = true;
    LongClicked.Dispatch();
    Clicked.Dispatch();
}

void HoldButton::SetHoldTime(float seconds) {
    _holdTime = std::max(seconds, 0.0f);
    // A required time of 0 can't be divided by, so it counts as full progress.
    if (_progress) _progress->SetProgress(_requiredHoldTime > 0 ? std::min(_holdTime / _requiredHoldTime, 1.0f) : 1);
}

void HoldButton::Describe(Engine::TypeBuilder<HoldButton>& type) {
    using Self = HoldButton;
    type.Base<Button>();
    type.Field<&Self::_requiredHoldTime>().AtLeast(0);
    type.Field<&Self::_retainHoldTime>();
    type.Field<&Self::_retainHoldTimeCoef>().AtLeast(0);
    type.Fields<&Self::_useUnscaledTime, &Self::_progress>();
    type.Field("onLongClick", &Self::LongClicked);
    type.Field("onQuickClick", &Self::QuickClicked);
}

}  // namespace Orvo::CustomUI
