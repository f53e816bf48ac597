#pragma once

#include "framework/core/collections/PriorityList.h"
#include "framework/core/numbers/Fixed64.h"

namespace Orvo::SimpleModifiers {

enum class ModificationType { None = 0, Addition = 1, Subtraction = 2, Multiplication = 3, Division = 4 };

// An arithmetic operation on a value. In a PriorityList, the lowest priority comes first.
template <class T>
class ISimpleModifier : public DataStructures::AIntPriorityItem {
public:
    int CompareTo(const AIntPriorityItem& other) const override { return -AIntPriorityItem::CompareTo(other); }
    virtual T ApplyModification(T currentValue) const = 0;
};

template <class T>
class SimpleModifier : public ISimpleModifier<T> {
public:
    static void Describe(Engine::TypeBuilder<SimpleModifier>& type);
    SimpleModifier() = default;
    SimpleModifier(ModificationType modification, T value, int priority = 0) : Modification(modification), Value(value), Priority(priority) {}

    int ItemPriority() const override { return Priority; }
    // Returns the result of the operation. Throws if Modification is None.
    T ApplyModification(T currentValue) const override;

    ModificationType Modification = ModificationType::None;
    T Value{};
    int Priority = 0;
};

using FloatSimpleModifier = SimpleModifier<float>;
using Fixed64SimpleModifier = SimpleModifier<DataStructures::Fixed64>;

}  // namespace Orvo::SimpleModifiers
