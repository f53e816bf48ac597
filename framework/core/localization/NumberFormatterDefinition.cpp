/*
 * Scales and rounds a number, shortens it if that is configured, and joins it with prefix, sign
 * and unit. The float and double overloads share one template, so each calculates in its own type.
 * Nothing is stored between calls.
 */
#include "framework/core/localization/NumberFormatterDefinition.h"

#include "engine/types/Type.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::Localization {

void NumberFormatterDefinition::Describe(Engine::TypeBuilder<NumberFormatterDefinition>& type) {
    using Self = NumberFormatterDefinition;
    type.Fields<&Self::Prefix, &Self::Suffix, &Self::Unit>();
    type.Field("thousandsSeparator", &Self::UseThousandsSeparator);
    type.Field("roundingMode", &Self::Rounding);
    type.Fields<&Self::MinDecimalDigits, &Self::MaxDecimalDigits, &Self::ForceSign, &Self::MultiplyBy100>();
    type.Field("largeNumberNotation", &Self::UseLargeNumberNotation);
}

template <class T>
std::string NumberFormatterDefinition::Format(T value) const {
    if (MultiplyBy100) value *= 100;
    auto round = [&](T exact) { return Utils::MathHelper::Round(exact, std::max(MinDecimalDigits, MaxDecimalDigits), Rounding); };
    T shown = round(value);

    static constexpr std::string_view units[] = {"", "K", "M", "B", "T"};
    std::size_t unit = 0;
    // The rounded number is tested, so with two decimals 999.999 becomes 1000 and then 1K. The
    // exact value is divided, so that rounding errors don't add up.
    while (UseLargeNumberNotation && std::abs(shown) >= 1000 && unit + 1 < std::size(units)) {
        value /= 1000;
        shown = round(value);
        ++unit;
    }
    std::string number = Utils::FormatHelper::FormatLargeNumber(shown, MinDecimalDigits, UseThousandsSeparator);
    // The sign also follows the rounded number: 0.001 rounded to two decimals gets no "+".
    return fmt::format("{}{}{}{}{}{}", Prefix, ForceSign && shown > 0 ? "+" : "", number, units[unit], Suffix, Unit.GetSafeLocalizedString(""));
}

std::string NumberFormatterDefinition::FormatValue(float value) const { return Format(value); }
std::string NumberFormatterDefinition::FormatValue(double value) const { return Format(value); }

}  // namespace Orvo::Localization
