/*
 * Writes the value of a bonus into text components, either from its template or from the active
 * modifier. The owner of a display calls SetValue again to show another bonus; nothing here
 * follows later changes of the value.
 */
#include "game/level/fight/attributes/ModifierValueDisplays.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

namespace Entities::Level {

void ModifierTemplateValueDisplay::SetValue(const Orvo::Modifiers::ISimpleModifierTemplate& bonus) {
    // The text and the visuals are independent: either reference can be empty, and the other is
    // still updated.
    if (_value) _value->SetText(bonus.GetFormatedValue());
    if (_visualPresetDisplay) _visualPresetDisplay->ApplyPresets(bonus.GetVisuals());
}

void ModifierValueDisplay::SetValue(const Orvo::Modifiers::IModifier& bonus) {
    if (!_modifierValue) return;
    auto* number = Engine::As<Orvo::Modifiers::INumericModifier>(&bonus);
    // Without a formatter the bonus supplies its own text. With one, a bonus that isn't numeric
    // sets an empty text, which also clears the value shown before.
    if (!_formatter) _modifierValue->SetText(bonus.GetStringValue());
    else _modifierValue->SetText(number ? number->GetStringValue(*_formatter) : "");
}

void ModifierTemplateValueDisplay::Describe(Engine::TypeBuilder<ModifierTemplateValueDisplay>& type) {
    type.Fields<&ModifierTemplateValueDisplay::_value, &ModifierTemplateValueDisplay::_visualPresetDisplay>();
}
void ModifierValueDisplay::Describe(Engine::TypeBuilder<ModifierValueDisplay>& type) {
    type.Fields<&ModifierValueDisplay::_modifierValue, &ModifierValueDisplay::_formatter>();
}

}  // namespace Entities::Level
