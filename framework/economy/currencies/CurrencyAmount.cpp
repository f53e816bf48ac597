/*
 * Keeps the value of an amount within what its currency can hold. Results of arithmetic pass
 * through CopyWithValue to the constructor, which calls Fit; loaded values reach Fit through the
 * hooks in Describe. The other methods can therefore rely on a finite value, which is whole unless
 * the currency counts in fractions.
 */
#include "framework/economy/currencies/CurrencyAmount.h"

#include <cmath>

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"

namespace Orvo::Currencies {

namespace {

double ToWhole(double value) {
    // NaN must be caught first: std::clamp would let it through, and its conversion to int is
    // undefined.
    if (std::isnan(value)) return 0;
    return std::clamp<double>(std::nearbyint(value), std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
}

}  // namespace

CurrencyAmount::CurrencyAmount(ABaseCurrencyDefinition* definition, double value) : _definition(definition), _value(value) { Fit(); }

// A value of a currency with fractions can exceed int, so it is limited here as well: 3e9 becomes
// 2147483647.
int CurrencyAmount::Value() const { return static_cast<int>(ToWhole(_value)); }

bool CurrencyAmount::CountsInFractions() const {
    const ABaseCurrencyDefinition* definition = Definition();
    return definition && definition->CountsInFractions();
}

// An amount without a currency is treated as whole. With fractions, infinity becomes the highest
// finite double.
void CurrencyAmount::Fit() {
    constexpr double highest = std::numeric_limits<double>::max();
    if (!CountsInFractions()) _value = ToWhole(_value);
    else _value = std::isnan(_value) ? 0 : std::clamp(_value, -highest, highest);
}

bool CurrencyAmount::IsLike(const CurrencyAmount& other, const char* action) const {
    if (_definition == other._definition) return true;
    Debug::LogError(fmt::format("Attempted to {} incompatible currency!", action));
    return false;
}

CurrencyAmount CurrencyAmount::Add(const CurrencyAmount& other) const { return IsLike(other, "add") ? CopyWithValue(_value + other._value) : *this; }

CurrencyAmount CurrencyAmount::Subtract(const CurrencyAmount& other) const {
    return IsLike(other, "subtract") ? CopyWithValue(_value - other._value) : *this;
}

CurrencyAmount CurrencyAmount::Multiply(float factor) const {
    // For whole numbers, the float product decides the rounding: 25 times 0.1f is exactly 2.5 as a
    // float and becomes 2, while the double product is slightly higher and would become 3.
    return CopyWithValue(CountsInFractions() ? _value * factor : static_cast<float>(_value) * factor);
}

int CurrencyAmount::CompareTo(const CurrencyAmount& other) const {
    if (CountsInFractions() != other.CountsInFractions()) {
        Debug::LogError("Attempted to compare incompatible currencies!");
        return -1;
    }
    return _value < other._value ? -1 : _value > other._value;
}

std::string CurrencyAmount::GetFormattedValue(bool useThousandsSeparator) const {
    return Utils::FormatHelper::FormatLargeNumber(_value, 0, useThousandsSeparator);
}

std::vector<CurrencyAmount> CurrencyAmount::SumUp(std::span<const CurrencyAmount> amounts) {
    std::vector<CurrencyAmount> sums;
    for (const CurrencyAmount& amount : amounts) {
        auto sum = std::ranges::find(sums, amount._definition, &CurrencyAmount::_definition);
        if (sum == sums.end()) sums.push_back(amount);
        else *sum = sum->Add(amount);
    }
    return sums;
}

void CurrencyAmount::Describe(Engine::TypeBuilder<CurrencyAmount>& type) {
    using Self = CurrencyAmount;
    type.Field("currency", &Self::_definition);
    type.Field("amount", &Self::_value);
    type.Saved("Crc", &Self::_definition);
    type.Saved("Amt", &Self::_value);
    type.AfterLoad(&Self::Fit).AfterRead(&Self::Fit);
    type.Check([](const Self& money) { return money._value != 0 && !money._definition ? "The amount has no currency. Set one." : ""; });
}

}  // namespace Orvo::Currencies
