#pragma once

#include <fmt/format.h>

#include <concepts>
#include <string>
#include <string_view>

#include "framework/core/text/StringHelper.h"

namespace Orvo::Utils {

// Formats numbers with the separators of the player's language. The examples are in English.
class FormatHelper {
public:
    // Formats 1234567 as "1,234,567", and 1234.5 with two decimals as "1,234.50".
    template <class Value>
    static std::string FormatLargeNumber(const Value& value, int forcedMinDecimalDigits = 0, bool useThousandsSeparatorComma = true) {
        return FormatNumber(value, forcedMinDecimalDigits, useThousandsSeparatorComma ? std::string_view(StringHelper::GetThousandsSeparator()) : "");
    }

    // Formats a number, or a string that contains one. forcedMinDecimalDigits adds zeros but never removes digits. Without it and a
    // separator, very large and small numbers are written with an exponent: "1E+20".
    template <class Value>
    static std::string FormatNumber(const Value& value, int forcedMinDecimalDigits = 0, std::string_view thousandsSeparator = "") {
        bool withExponent = forcedMinDecimalDigits < 1 && thousandsSeparator.empty();
        return Group(ToText(value, withExponent), forcedMinDecimalDigits, thousandsSeparator);
    }

    // Returns both numbers as one text, such as "850/1,200".
    static std::string FormatProgress(std::int64_t reached, std::int64_t goal) { return FormatLargeNumber(reached) + "/" + FormatLargeNumber(goal); }

    // Formats 12.5 as "12.5%".
    template <class Value>
    static std::string FormatPercent(const Value& percent) {
        return FormatNumber(percent) + PercentSign();
    }

private:
    static std::string PercentSign();
    static std::string ToText(std::integral auto value, bool) { return fmt::to_string(value); }
    static std::string ToText(float value, bool withExponent) { return ToText(value, 7, withExponent); }
    static std::string ToText(double value, bool withExponent) { return ToText(value, 15, withExponent); }
    static std::string ToText(std::string_view text, bool) { return std::string(text); }
    static std::string ToText(double value, int significantDigits, bool withExponent);
    static std::string Group(std::string text, int forcedMinDecimalDigits, std::string_view thousandsSeparator);
};

}  // namespace Orvo::Utils
