/*
 * Connects UI components to variables through change events. Each component shows the current
 * value when it is enabled, follows the event while enabled and removes its handler when disabled.
 */
#include "framework/ui/variables/VariableViews.h"
#include "framework/saving/variables/VariableText.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::DataStructures {

void BoolVariableToggleButton::OnEnable() {
    // Set directly, because the event only reports later changes.
    _toggle->SetState(_boolVariable->GetValue());
    _boolVariable->OnChangedEvent.Add({this, &BoolVariableToggleButton::HandleOnValueChanged});
    if (_button) ListenWhileEnabled(_button->Clicked, {this, &BoolVariableToggleButton::OnButtonClicked});
}
void BoolVariableToggleButton::OnDisable() {
    // The variable may already be gone when the component is disabled.
    if (_boolVariable) _boolVariable->OnChangedEvent.Remove({this, &BoolVariableToggleButton::HandleOnValueChanged});
}
void BoolVariableToggleButton::HandleOnValueChanged(AVariable<bool>& variable) { _toggle->SetState(variable.GetValue()); }
// Doesn't touch the toggle. The change event updates it, so a click and a change by other code
// take the same path.
void BoolVariableToggleButton::OnButtonClicked() { _boolVariable->SetValue(!_boolVariable->GetValue()); }

void VariableDisplay::OnEnable() {
    AViewBehaviour::OnEnable();
    _propertyToDisplay->OnBaseChangedEvent.Add({this, &VariableDisplay::UpdateValue});
    // Shows the value once by hand, as a change made while the component was disabled was not
    // received.
    UpdateValue(*_propertyToDisplay);
}
void VariableDisplay::OnDisable() {
    AViewBehaviour::OnDisable();
    if (_propertyToDisplay) _propertyToDisplay->OnBaseChangedEvent.Remove({this, &VariableDisplay::UpdateValue});
}
void VariableDisplay::UpdateValue(AVariable<>& variable) {
    variable.GetObjectValue();  // loads a saved variable, because it has no text before that
    SetText(variable.ToString(_formatString));
}
void VariableDisplay::SetText(std::string_view text) {
    // With the additions on, the prefix "Level ", the text "5" and the suffix "!" give "Level 5!".
    // With them off, both are ignored.
    _textField->SetText(_useTextAdditions ? fmt::format("{}{}{}", _prefix, text, _suffix) : std::string(text));
}

void BoolVariableToggleButton::Describe(Engine::TypeBuilder<BoolVariableToggleButton>& type) {
    type.Field<&BoolVariableToggleButton::_boolVariable>().Needed();
    type.Field<&BoolVariableToggleButton::_button>();
    type.Field<&BoolVariableToggleButton::_toggle>().Needed();
}
void VariableDisplay::Describe(Engine::TypeBuilder<VariableDisplay>& type) {
    using Self = VariableDisplay;
    type.Field<&Self::_textField>().Needed();
    type.Field<&Self::_propertyToDisplay>().Needed("Nothing is shown. Set a variable, such as data/variables/appOpenCount.");
    type.Fields<&Self::_useTextAdditions, &Self::_prefix, &Self::_suffix, &Self::_formatString>();
    type.Check([](const Self& display) { return VariableText::FindMistakeIn(display._formatString); });
}
// These three have no other code here, as their Describe comes from the class templates in the
// header.
static const Engine::Described<SetBoolVariableValueOnClick, SetIntVariableValueOnClick, ViewBehaviourBoolVariableSetter> described;

}  // namespace Orvo::DataStructures
