#pragma once

#include "framework/saving/variables/AVariable.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::DataStructures {

// Sets the parameters of the localized text on its object to the values of variables, and updates them while the view is shown.
class VariableDisplayLocalizationParamsManager : public View::AViewBehaviour {
public:
    struct ParamValue {
        static void Describe(Engine::TypeBuilder<ParamValue>& type);
        std::string FormattedValue() const { return Variable->ToString(FormatString); }

        std::string Name;
        Engine::Ref<AVariable<>> Variable;
        std::string FormatString;  // "0.00" for two decimal places, "0" for whole numbers
    };
    static void Describe(Engine::TypeBuilder<VariableDisplayLocalizationParamsManager>& type);

    std::optional<std::string> GetParameterValue(std::string_view name) const;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void OnVariableChanged(AVariable<>&) { Apply(); }
    void Apply() const;

    std::vector<ParamValue> _paramValues;
};

}  // namespace Orvo::DataStructures
