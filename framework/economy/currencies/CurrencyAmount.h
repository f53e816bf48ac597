#pragma once

#include <span>
#include <string>

#include "engine/Fwd.h"
#include "engine/objects/Ref.h"

namespace Orvo::Currencies {

class ABaseCurrencyDefinition;

// An amount of one currency. The value is rounded to a whole number unless the currency counts in fractions, and is clamped to the range of its
// type. In content: { "currency": "data/currencies/gems", "amount": 50 }.
class CurrencyAmount {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmount>& type);

    CurrencyAmount() = default;
    CurrencyAmount(ABaseCurrencyDefinition* definition, double value);

    ABaseCurrencyDefinition* Definition() const { return _definition.Get(); }
    int Value() const;  // rounded to the nearest whole number; halves are rounded to the even number (2.5 to 2)
    double ExactValue() const { return _value; }
    bool CountsInFractions() const;

    bool IsDefined() const { return Definition() != nullptr; }
    bool IsFree() const { return _value == 0; }
    bool IsNegative() const { return _value < 0; }

    CurrencyAmount CopyWithValue(double value) const { return {Definition(), value}; }
    // If the other amount has a different currency, logs an error and returns this amount unchanged.
    CurrencyAmount Add(const CurrencyAmount& other) const;
    CurrencyAmount Subtract(const CurrencyAmount& other) const;
    // If the currency has only whole numbers, multiplies in single precision and rounds the result. Halves are rounded to the even number (2.5 to 2).
    CurrencyAmount Multiply(float factor) const;
    CurrencyAmount Multiply(double factor) const { return CopyWithValue(_value * factor); }
    CurrencyAmount Multiply(int factor) const { return CopyWithValue(_value * factor); }

    // Returns -1, 0 or 1. Compares only the values, so that 100 coins equal 100 gems. If only one of the currencies counts in fractions, logs an
    // error and returns -1.
    int CompareTo(const CurrencyAmount& other) const;
    bool operator==(const CurrencyAmount& other) const = default;

    std::string GetFormattedValue(bool useThousandsSeparator = true) const;

    // Returns one sum per currency, in the order of their first appearance.
    static std::vector<CurrencyAmount> SumUp(std::span<const CurrencyAmount> amounts);

private:
    void Fit();
    bool IsLike(const CurrencyAmount& other, const char* action) const;

    Engine::Ref<ABaseCurrencyDefinition> _definition;
    double _value = 0;
};

}  // namespace Orvo::Currencies
