/*
 * Provides random IDs, padding, ordinal endings, number separators and a natural sort order. The
 * separators come from a cache that is refilled when the selected language changes. The comparator
 * keeps its own collator, which follows the device's language instead.
 */
#include "framework/core/text/StringHelper.h"

#include <fmt/format.h>
#include <unicode/coll.h>
#include <unicode/dcfmtsym.h>
#include <unicode/locid.h>

#include <random>

#include "framework/core/localization/Locale.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Utils {

std::string StringHelper::GetGloballyUniqueID(int length) {
    constexpr std::string_view characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    if (length > 22) throw std::out_of_range(fmt::format("Max Guid length is 22! Entered: {}", length));
    std::random_device random;
    // Both bounds are inclusive, hence the - 1. IDs are unique by chance alone, as nothing is
    // compared with earlier ones.
    std::uniform_int_distribution<std::size_t> place(0, characters.size() - 1);
    std::string id;
    while (std::ssize(id) < length) id += characters[place(random)];
    return id;
}

std::string StringHelper::AddLeadingChars(std::string_view text, char character, int length) {
    // The maximum prevents a negative count, so a text that is long enough stays as it is: "7"
    // with '0' and 3 becomes "007", and "1234" stays.
    std::string result(std::max(0, length - Core::StringExtensions::Length(text)), character);
    return result += text;
}

std::string_view StringHelper::GetOrdinalSuffix(int number) {
    if (number < 1) return "";
    // 11 to 13 are exceptions in every hundred: 111 gets "th", but 121 gets "st".
    bool isTeen = number % 100 >= 11 && number % 100 <= 13;
    if (isTeen) return "th";
    switch (number % 10) {
        case 1: return "st";
        case 2: return "nd";
        case 3: return "rd";
        default: return "th";
    }
}

namespace {

struct NumberSigns {
    std::string language, decimal, thousands;
};

const NumberSigns& Signs() {
    using Symbols = icu::DecimalFormatSymbols;
    // Holds the signs of the last requested language, so ICU is asked only after a change.
    static NumberSigns signs;
    const std::string& language = Localization::Locale::Selected();
    if (signs.language == language) return signs;
    // Stored before the lookup, so a language that fails keeps these defaults and isn't looked up
    // again at each call.
    signs = {language, ".", ","};
    UErrorCode status = U_ZERO_ERROR;
    Symbols symbols(icu::Locale(language.c_str()), status);
    if (U_FAILURE(status)) return signs;
    auto text = [&](Symbols::ENumberFormatSymbol symbol) {
        std::string utf8;
        return symbols.getConstSymbol(symbol).toUTF8String(utf8);
    };
    signs.decimal = text(Symbols::kDecimalSeparatorSymbol);
    signs.thousands = text(Symbols::kGroupingSeparatorSymbol);
    return signs;
}

}  // namespace

// The reference points into the cache, and its content changes with the language. Copy it to keep
// it.
const std::string& StringHelper::GetDecimalSeparator() { return Signs().decimal; }
const std::string& StringHelper::GetThousandsSeparator() { return Signs().thousands; }

StringHelper::AlphanumComparatorFast::AlphanumComparatorFast() {
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(status));
    if (U_SUCCESS(status)) collator->setAttribute(UCOL_NUMERIC_COLLATION, UCOL_ON, status);
    // One check covers both steps, since the status keeps the first failure.
    if (U_FAILURE(status)) throw std::runtime_error(u_errorName(status));
    // Shared, because sort algorithms copy their comparator, and copies can then use the same
    // collator.
    _collator = std::move(collator);
}

int StringHelper::AlphanumComparatorFast::Compare(std::string_view a, std::string_view b) const {
    auto piece = [](std::string_view text) { return icu::StringPiece(text.data(), static_cast<std::int32_t>(text.size())); };
    UErrorCode status = U_ZERO_ERROR;
    // A result other than 0 decides. The lengths count only for texts that the collator considers
    // equal.
    if (int order = _collator->compareUTF8(piece(a), piece(b), status)) return order;
    return Core::StringExtensions::Length(a) - Core::StringExtensions::Length(b);  // for equal numbers, the shorter text comes first: "1" before "01"
}

}  // namespace Orvo::Utils
