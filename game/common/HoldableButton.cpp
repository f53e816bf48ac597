/*
 * Turns one long press into a series of clicks. Pressing starts Repeat, whose task is kept in
 * _hold so that releasing, leaving or disabling the button can cancel it. _hasRepeated tells
 * OnPointerClick whether the press already had its effect.
 */
#include "game/common/HoldableButton.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/ui/widgets/buttons/ButtonLook.h"

namespace Entities::Global {

void HoldableButton::OnPointerDown(Engine::PointerEvent& event) {
    Button::OnPointerDown(event);
    _hold.Cancel();
    _hasRepeated = false;
    _hold = Repeat();
}

void HoldableButton::OnPointerUp(Engine::PointerEvent& event) {
    Button::OnPointerUp(event);
    _hold.Cancel();
}

void HoldableButton::OnPointerExit(Engine::PointerEvent& event) {
    Button::OnPointerExit(event);
    _hold.Cancel();
}

void HoldableButton::OnPointerClick(Engine::PointerEvent& event) {
    if (!_hasRepeated) Button::OnPointerClick(event);
}

void HoldableButton::OnDisable() {
    _hold.Cancel();
    Button::OnDisable();
}

Engine::Task<> HoldableButton::Repeat() {
    auto* look = GetComponent<Orvo::CustomUI::ButtonLook>();
    auto isUseful = [this, look] { return IsInteractable() && (!look || look->LooksAvailable()); };
    // With the default values, the waits are 0.5, 0.4, 0.3, 0.2 and then 0.1 seconds each, so the
    // clicks come 0.5, 0.9, 1.2, 1.4 and 1.5 seconds after the press, and so on.
    for (float interval = _maxHoldInterval; isUseful(); interval = std::max(_minHoldInterval, interval - _holdIntervalDecrease)) {
        co_await Engine::Seconds(interval);
        // The button may have become unavailable during the wait. The loop condition then ends the
        // task.
        if (!isUseful()) continue;
        _hasRepeated = true;
        Clicked.Dispatch();
    }
}

void HoldableButton::Describe(Engine::TypeBuilder<HoldableButton>& type) {
    type.Base<Button>();
    type.Fields<&HoldableButton::_maxHoldInterval, &HoldableButton::_minHoldInterval, &HoldableButton::_holdIntervalDecrease>();
}

}  // namespace Entities::Global
