#pragma once

#include <span>
#include <string>

#include "engine/objects/Ref.h"
#include "engine/types/TypeFwd.h"

namespace Orvo::Currencies {

class ABaseCurrencyDefinition;

// So much of one currency. It holds whole numbers, unless its currency counts in fractions; what grows too large stays at
// the largest number there is. In designers' data: { "currency": "data/currencies/gems", "amount": 50 }.
class CurrencyAmount {
public:
    static void Describe(Engine::TypeBuilder<CurrencyAmount>& type);

    CurrencyAmount() = default;
    CurrencyAmount(ABaseCurrencyDefinition* definition, double value);

    ABaseCurrencyDefinition* Definition() const { return _definition.Get(); }
    int Value() const;  // the nearest whole number, halves to the even one
    double ExactValue() const { return _value; }
    bool CountsInFractions() const;

    bool IsDefined() const { return Definition() != nullptr; }
    bool IsFree() const { return _value == 0; }
    bool IsNegative() const { return _value < 0; }

    CurrencyAmount CopyWithValue(double value) const { return {Definition(), value}; }
    // What counts otherwise, or is of another currency, is an error in the log and changes nothing.
    CurrencyAmount Add(const CurrencyAmount& other) const;
    CurrencyAmount Subtract(const CurrencyAmount& other) const;
    // In single precision for whole numbers, halves to the even one.
    CurrencyAmount Multiply(float factor) const;
    CurrencyAmount Multiply(double factor) const { return CopyWithValue(_value * factor); }
    CurrencyAmount Multiply(int factor) const { return CopyWithValue(_value * factor); }

    // By the values alone: 100 coins are as many as 100 gems. -1, 0 or 1.
    int CompareTo(const CurrencyAmount& other) const;
    bool operator==(const CurrencyAmount& other) const = default;

    std::string GetFormattedValue(bool useThousandsSeparator = true) const;

    // One per currency, in the order in which they come.
    static std::vector<CurrencyAmount> SumUp(std::span<const CurrencyAmount> amounts);

private:
    void Fit();
    bool IsLike(const CurrencyAmount& other, const char* action) const;

    Engine::Ref<ABaseCurrencyDefinition> _definition;
    double _value = 0;
};

}  // namespace Orvo::Currencies
