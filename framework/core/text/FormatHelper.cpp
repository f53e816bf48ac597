/*
 * Turns numbers into text in two steps: ToText chooses the digits, and Group adds zeros, the
 * language's decimal separator and thousands separators.
 */
#include "framework/core/text/FormatHelper.h"

#include <algorithm>

#include "framework/core/localization/Locale.h"

namespace Orvo::Utils {

std::string FormatHelper::ToText(double value, int significantDigits, bool withExponent) {
    // Adding 0.0 turns -0.0 into 0.0, which avoids "-0".
    double withoutMinusZero = value + 0.0;
    std::string text = fmt::format("{:.{}G}", withoutMinusZero, significantDigits);
    std::size_t exponentAt = text.find("E");
    if (withExponent || exponentAt == std::string::npos) return text;

    std::size_t point = std::min(text.find('.'), exponentAt - 1);
    int mantissaDecimals = static_cast<int>(exponentAt - point) - 1, exponent = std::stoi(text.substr(exponentAt + 1));
    // Keeps the digits of the mantissa: "1.5E-07" has one decimal and exponent -7, so 8 decimals
    // give "0.00000015". Large exponents give 0 decimals.
    return fmt::format("{:.{}f}", value, std::max(0, mantissaDecimals - exponent));
}

std::string FormatHelper::Group(std::string text, int forcedMinDecimalDigits, std::string_view thousandsSeparator) {
    std::size_t point = std::min(text.find('.'), text.size());
    if (forcedMinDecimalDigits > 0) {
        if (point == text.size()) text += '.';
        text.resize(std::max(text.size(), point + 1 + forcedMinDecimalDigits), '0');
    }
    if (point < text.size()) text.replace(point, 1, StringHelper::GetDecimalSeparator());
    auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    for (std::size_t at = point; !thousandsSeparator.empty() && at > 3;) {
        at -= 3;
        // Works leftwards, so inserted separators don't shift later positions. The digit test
        // keeps "-123" from becoming "-,123".
        if (isDigit(text[at - 1])) text.insert(at, thousandsSeparator);
    }
    return text;
}

std::string FormatHelper::PercentSign() {
    const std::string* sign = Localization::Locale::Find("Units", "Percent");
    return sign ? *sign : "%";
}

}  // namespace Orvo::Utils
