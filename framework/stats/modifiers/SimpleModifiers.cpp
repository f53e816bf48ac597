/*
 * Applies one arithmetic operation to a number, for float and Fixed64 values, and registers both
 * variants with the engine's types.
 */
#include "framework/stats/modifiers/SimpleModifiers.h"

#include "engine/types/Type.h"

namespace Orvo::SimpleModifiers {

template <class T>
T SimpleModifier<T>::ApplyModification(T currentValue) const {
    switch (Modification) {
        case ModificationType::Addition: return currentValue + Value;
        case ModificationType::Subtraction: return currentValue - Value;
        case ModificationType::Multiplication: return currentValue * Value;
        case ModificationType::Division: return currentValue / Value;
        case ModificationType::None: break;
    }
    // None leaves the switch for this throw, as does a number outside the enum, so a modifier
    // without an operation can't pass as one that changes nothing.
    throw std::out_of_range(fmt::format("A modifier can't apply the modification {}", Engine::EnumText(Modification)));
}

template <class T>
void SimpleModifier<T>::Describe(Engine::TypeBuilder<SimpleModifier>& type) {
    type.template Fields<&SimpleModifier::Modification, &SimpleModifier::Value>();
}

template class SimpleModifier<float>;
template class SimpleModifier<DataStructures::Fixed64>;
static const Engine::Described<FloatSimpleModifier, Fixed64SimpleModifier> described;

}  // namespace Orvo::SimpleModifiers
