/*
 * Connects a button to an observed bool in both directions: a click writes the inverted value, and
 * a change of the value switches the toggleable behaviour.
 */
#include "framework/ui/widgets/buttons/ToggleObserverButton.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::CustomUI {

void ToggleObserverButton::OnStart() {
    if (Button) Button->Clicked.AddListener({this, &ToggleObserverButton::OnButtonClicked});
}

void ToggleObserverButton::OnButtonClicked() {
    // Without a readable value there is nothing to invert, so the click does nothing.
    if (std::optional<bool> value = TryGetObservedValue()) TrySetObservedValue(!*value);
}

void ToggleObserverButton::OnValueChanged(bool newValue, bool) {
    if (ToggleableBehaviour) ToggleableBehaviour->SetState(newValue);
}

void ToggleObserverButton::Describe(Engine::TypeBuilder<ToggleObserverButton>& type) {
    type.Field<&ToggleObserverButton::Button>().Needed();
    type.Field("toggle", &ToggleObserverButton::ToggleableBehaviour).FormerName("toggleableBehaviour");
}

}  // namespace Orvo::CustomUI
