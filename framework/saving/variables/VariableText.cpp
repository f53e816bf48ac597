/*
 * Checks number patterns for designers and formats numbers with ICU.
 */
#include "framework/saving/variables/VariableText.h"

#include <unicode/decimfmt.h>

namespace Orvo::DataStructures {

std::string VariableText::FindMistakeIn(std::string_view format) {
    const bool hasDigits = format.find_first_of("0#") != std::string_view::npos, hasBraces = format.find_first_of("{}") != std::string_view::npos;
    // Braces are tested first because a text such as "{0}" contains a digit and would otherwise
    // pass.
    if (hasBraces) return "Players would read the braces. Write a pattern such as 0.00 or #,##0.";
    return format.empty() || hasDigits ? "" : "The formatString has no digits. Write a pattern such as 0.00 or #,##0.";
}

std::string VariableText::OfNumber(double value, std::string_view pattern) {
    UErrorCode status = U_ZERO_ERROR;
    // The English symbols keep the separators the same on all devices: 1234.5 with "#,##0.00" is
    // "1,234.50".
    icu::DecimalFormatSymbols symbols(icu::Locale::getEnglish(), status);
    icu::DecimalFormat format(icu::UnicodeString::fromUTF8(pattern), symbols, status);
    // A pattern that ICU rejects still yields a number, with two decimals.
    if (U_FAILURE(status)) return fmt::format("{:.2f}", value);
    icu::UnicodeString shown;
    std::string text;
    return format.format(value, shown).toUTF8String(text);
}

}  // namespace Orvo::DataStructures
