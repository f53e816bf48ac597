/*
 * Writes the formatted values of variables into the localized text on the same object. Showing the
 * view subscribes to the variables and then applies all values once, since they may have changed
 * while nothing was listening. After that, a change of one variable writes all parameters again,
 * until hiding the view unsubscribes.
 */
#include "framework/ui/widgets/text/VariableDisplayLocalizationParamsManager.h"

#include "engine/types/Type.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/saving/variables/VariableText.h"

namespace Orvo::DataStructures {

using Manager = VariableDisplayLocalizationParamsManager;

// Returns nothing for an unknown name and also for an entry without a variable, because
// FormattedValue dereferences the variable. If a name occurs twice, the first entry counts.
std::optional<std::string> Manager::GetParameterValue(std::string_view name) const {
    auto found = std::ranges::find(_paramValues, name, &ParamValue::Name);
    if (found == _paramValues.end() || !found->Variable) return std::nullopt;
    return found->FormattedValue();
}

void Manager::OnShow() {
    AViewBehaviour::OnShow();
    for (const ParamValue& param : _paramValues) {
        // Several entries may share a variable, for example with different formats. One
        // subscription is enough for them, because OnVariableChanged applies all entries.
        if (param.Variable) param.Variable->OnBaseChangedEvent.AddUnique({this, &Manager::OnVariableChanged});
    }
    Apply();
}

void Manager::OnHide() {
    AViewBehaviour::OnHide();
    for (const ParamValue& param : _paramValues) {
        if (param.Variable) param.Variable->OnBaseChangedEvent.Remove(Engine::Action<AVariable<>&>(this, &Manager::OnVariableChanged));
    }
}

void Manager::Apply() const {
    auto* text = GetComponent<Localization::LocalizeStringEvent>();
    if (!text) return;
    for (const ParamValue& param : _paramValues) {
        if (param.Variable) text->SetParameterValue(param.Name, param.FormattedValue());
    }
}

void Manager::ParamValue::Describe(Engine::TypeBuilder<ParamValue>& type) {
    type.Fields<&ParamValue::Variable, &ParamValue::FormatString>();
    type.Field<&ParamValue::Name>().Names("placeholder");
    type.Check([](const ParamValue& param) { return VariableText::FindMistakeIn(param.FormatString); });
}

void Manager::Describe(Engine::TypeBuilder<Manager>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&Manager::_paramValues>();
}

}  // namespace Orvo::DataStructures
