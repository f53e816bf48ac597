/*
 * Measures, cuts, compares and hashes UTF-8 text. Length and First share one rule for counting
 * units, and Truncate and EnsureConstantLength build on both, so their limits agree. Contains
 * compares bytes for Ordinal and otherwise converts to UTF-16, for case folding or a
 * language-aware ICU search.
 */
#include "framework/core/text/StringExtensions.h"

#include <algorithm>

#include <unicode/coll.h>
#include <unicode/stsearch.h>
#include <unicode/uchar.h>
#include <unicode/utf8.h>

namespace Orvo::Core {

namespace {

// Returns the number of UTF-16 code units of the character that starts with this byte, or 0 for a continuation byte.
int UnitsBegunBy(char byte) {
    auto value = static_cast<unsigned char>(byte);
    // Characters from 0xF0 on take four bytes in UTF-8 and a surrogate pair in UTF-16, hence 2.
    return U8_IS_TRAIL(value) ? 0 : value >= 0xF0 ? 2 : 1;
}

icu::UnicodeString FromUtf8(std::string_view text) { return icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())}); }

bool ContainsInCulture(const icu::UnicodeString& source, const icu::UnicodeString& toCheck, const icu::Locale& culture, bool ignoreCase) {
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(culture, status));
    if (U_FAILURE(status)) throw std::runtime_error(u_errorName(status));
    // Secondary strength still distinguishes accents but not case, and tertiary distinguishes
    // both. It is set before the search is created from the collator.
    collator->setStrength(ignoreCase ? icu::Collator::SECONDARY : icu::Collator::TERTIARY);
    // The pattern comes first, then the text. The search doesn't own the collator, which must
    // therefore outlive it.
    icu::StringSearch search(toCheck, source, static_cast<icu::RuleBasedCollator*>(collator.get()), nullptr, status);
    return search.first(status) != USEARCH_DONE && U_SUCCESS(status);
}

}  // namespace

int StringExtensions::Length(std::string_view text) {
    int units = 0;
    for (char byte : text) units += UnitsBegunBy(byte);
    return units;
}

std::string_view StringExtensions::First(std::string_view text, int length) {
    // Also reached from EnsureConstantLength if the truncation indicator is longer than the
    // column.
    if (length < 0) throw std::out_of_range("A text can't have a negative length");
    // With length 2, "a" leaves 1, and a following four-byte character would leave -1, so only "a"
    // is returned. Continuation bytes cost 0 and stay with their first byte.
    std::size_t end = 0;
    while (end < text.size() && (length -= UnitsBegunBy(text[end])) >= 0) ++end;
    return text.substr(0, end);
}

bool StringExtensions::EqualsIgnoreCase(std::string_view first, std::string_view second) {
    // Other bytes stay unchanged, so the result doesn't depend on the language, and "É" differs
    // from "é".
    auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; };
    return std::ranges::equal(first, second, {}, lower, lower);
}

bool StringExtensions::Contains(std::string_view source, std::string_view toCheck, StringComparison comparison) {
    // An empty part is found in every text. It must be handled here because an ICU search doesn't
    // accept an empty pattern.
    if (toCheck.empty()) return true;
    if (comparison == StringComparison::Ordinal) return source.find(toCheck) != std::string_view::npos;

    icu::UnicodeString text = FromUtf8(source), part = FromUtf8(toCheck);
    switch (comparison) {
        // Full case folding can change the length: "ß" becomes "ss", so "STRASSE" contains
        // "straße".
        case StringComparison::OrdinalIgnoreCase: return text.foldCase().indexOf(part.foldCase()) >= 0;
        case StringComparison::CurrentCulture: return ContainsInCulture(text, part, icu::Locale::getDefault(), false);
        case StringComparison::CurrentCultureIgnoreCase: return ContainsInCulture(text, part, icu::Locale::getDefault(), true);
        case StringComparison::InvariantCulture: return ContainsInCulture(text, part, icu::Locale::getRoot(), false);
        // This is InvariantCultureIgnoreCase, since Ordinal has already returned.
        default: return ContainsInCulture(text, part, icu::Locale::getRoot(), true);
    }
}

std::string StringExtensions::Nicify(std::string_view original) {
    auto isUpper = [](char c) { return c >= 'A' && c <= 'Z'; };
    auto endsWord = [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9'); };

    std::string label;
    for (std::size_t i = 0; i < original.size(); ++i) {
        // Only a small letter or digit before a capital starts a new word, so "myHTTPServer"
        // becomes "my HTTPServer". After '_' no second space is added.
        if (i > 0 && isUpper(original[i]) && endsWord(original[i - 1])) label += ' ';
        label += original[i] == '_' ? ' ' : original[i];
    }
    return label;
}

std::string StringExtensions::Truncate(std::string_view value, int maxLength, bool addDotsToEnd) {
    // The check for an empty value comes first, so that it is returned even for a negative
    // maxLength.
    if (value.empty() || Length(value) <= maxLength) return std::string(value);
    std::string start(First(value, maxLength));
    return addDotsToEnd ? start + "..." : start;
}

std::string StringExtensions::EnsureConstantLength(std::string_view text, int constantLength, char paddingCharacter,
                                                   std::string_view truncationIndicator) {
    std::string result(text);
    if (Length(text) > constantLength) {
        // Leaves room for the indicator: "abcdef" with length 4 becomes "abc~".
        result = First(text, constantLength - Length(truncationIndicator));
        result += truncationIndicator;
    }
    // Also fills the unit that is missing when First stops before a surrogate pair. The count
    // can't be negative here, as First throws for a negative length.
    result.append(constantLength - Length(result), paddingCharacter);
    return result;
}

bool StringExtensions::IsNullEmptyOrWhitespace(std::string_view text) {
    for (std::size_t at = 0; at < text.size();) {
        UChar32 character;
        // Moves the position past a whole character, so spaces outside ASCII are recognized too.
        // Malformed bytes give a negative value, which isn't whitespace.
        U8_NEXT(text.data(), at, text.size(), character);
        if (!u_isUWhiteSpace(character)) return false;
    }
    return true;
}

std::uint32_t StringExtensions::StableHash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    // This is 32-bit FNV-1a, with overflow wrapping around. The cast gives bytes above 127 the
    // same value whether char is signed or not.
    for (char letter : text) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
    return hash;
}

}  // namespace Orvo::Core
