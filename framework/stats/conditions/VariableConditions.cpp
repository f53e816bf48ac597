#include "engine/types/Type.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/stats/conditions/AComparingCondition.h"

namespace Orvo::Conditions {

// Compares a variable with a value. Doesn't hold if no variable is set.
template <class T>
class AVariableCondition : public AComparingCondition<T> {
public:
    static void Describe(auto& type) {
        type.template Base<AComparingCondition<T>>();
        type.template Fields<&AVariableCondition::_variable, &AVariableCondition::_activationValue>();
    }

protected:
    std::optional<T> TryGetValue() const override { return _variable ? std::optional<T>(_variable->GetValue()) : std::nullopt; }
    T ActivationValue() const override { return _activationValue; }

private:
    Engine::Ref<DataStructures::AVariable<T>> _variable;  // the variable to compare
    T _activationValue{};                                 // the value to compare with
};

class BoolVariableCondition : public AVariableCondition<bool> {};
class IntVariableCondition : public AVariableCondition<int> {};

static const Engine::Described<BoolVariableCondition, IntVariableCondition> described;

}  // namespace Orvo::Conditions
