/*
 * Lets the button handle a press or release first, then changes the toggle by the action set for
 * that event and reports the resulting state.
 */
#include "framework/ui/widgets/buttons/ButtonWithToggleBehaviour.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

void ButtonWithToggleBehaviour::OnPointerDown(Engine::PointerEvent& event) {
    Button::OnPointerDown(event);
    Apply(_actionOnPress);
}

void ButtonWithToggleBehaviour::OnPointerUp(Engine::PointerEvent& event) {
    Button::OnPointerUp(event);
    Apply(_actionOnRelease);
}

void ButtonWithToggleBehaviour::Apply(ActionType action) {
    if (!ToggleableBehaviour || action == ActionType::None) return;
    // None has already returned, so the last comparison gives true for True and false for False.
    // Toggle inverts the current state.
    ToggleableBehaviour->SetState(action == ActionType::Toggle ? !ToggleableBehaviour->State() : action == ActionType::True);
    // Sent after each action, even if the toggle already had that state.
    OnToggled.Dispatch(ToggleableBehaviour->State());
}

void ButtonWithToggleBehaviour::Describe(Engine::TypeBuilder<ButtonWithToggleBehaviour>& type) {
    type.Base<Button>();
    type.Field("toggle", &ButtonWithToggleBehaviour::ToggleableBehaviour).FormerName("toggleableBehaviour");
    type.Field("onPress", &ButtonWithToggleBehaviour::_actionOnPress).FormerName("actionOnPress");
    type.Field("onRelease", &ButtonWithToggleBehaviour::_actionOnRelease).FormerName("actionOnRelease");
}

}  // namespace Orvo::CustomUI
