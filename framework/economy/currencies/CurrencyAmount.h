#pragma once

#include <span>
#include <string>

#include "engine/Fwd.h"
#include "engine/objects/Ref.h"

namespace Orvo::Currencies {

class ABaseCurrencyDefinition;

// An amount of one currency. If the currency has only whole numbers, the value is rounded and limited to the range of int.
// In content: { "currency": "data/currencies/gems", "amount": 50 }.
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
    // Return the sum or the difference of both amounts. If `other` has a different currency, log an error and return this amount unchanged.
    CurrencyAmount Add(const CurrencyAmount& other) const;
    CurrencyAmount Subtract(const CurrencyAmount& other) const;
    // Multiply the value. If the currency has only whole numbers, the result is rounded, and halves are rounded to the even number (2.5 to 2). With a
    // float factor, a whole value is also converted to float before the multiplication.
    CurrencyAmount Multiply(float factor) const;
    CurrencyAmount Multiply(double factor) const { return CopyWithValue(_value * factor); }
    CurrencyAmount Multiply(int factor) const { return CopyWithValue(_value * factor); }

    // Returns -1, 0 or 1. Compares only the values, so that 100 coins equal 100 gems. If only one of the currencies counts in fractions, logs an
    // error and returns -1.
    int CompareTo(const CurrencyAmount& other) const;
    bool operator==(const CurrencyAmount& other) const = default;

    std::string GetFormattedValue(bool useThousandsSeparator = true) const;

    // Adds up the amounts of each currency. Returns one sum per currency, in the order in which the currencies first appear in `amounts`.
    static std::vector<CurrencyAmount> SumUp(std::span<const CurrencyAmount> amounts);

private:
    void Fit();
    bool IsLike(const CurrencyAmount& other, const char* action) const;

    Engine::Ref<ABaseCurrencyDefinition> _definition;
    double _value = 0;
};

}  // namespace Orvo::Currencies
