#pragma once

namespace Orvo::DataStructures {

enum class AmountType { Absolute = 0, Relative = 1 };

// An absolute number or a fraction of something. Type selects which of the two values is used.
struct Amount {
    static void Describe(auto& type) { type.template BothCapitalized<&Amount::Type, &Amount::AbsoluteValue, &Amount::RelativeValue>(); }

    Amount() = default;
    Amount(AmountType type, float value) : Type(type) { SetValue(value); }

    float Value() const { return Type == AmountType::Relative ? RelativeValue : AbsoluteValue; }
    void SetValue(float value) { (Type == AmountType::Relative ? RelativeValue : AbsoluteValue) = value; }

    AmountType Type = AmountType::Absolute;
    float AbsoluteValue = 0, RelativeValue = 0;
};

}  // namespace Orvo::DataStructures
