#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Orvo::Core {

enum class StringComparison {
    CurrentCulture,
    CurrentCultureIgnoreCase,
    InvariantCulture,
    InvariantCultureIgnoreCase,
    Ordinal,
    OrdinalIgnoreCase,
};

// Functions for UTF-8 strings. Lengths are counted in UTF-16 code units, because existing saves and tables contain such lengths.
namespace StringExtensions {

int Length(std::string_view text);
// Returns the longest prefix that has at most `length` UTF-16 code units and doesn't end in the middle of a character.
std::string_view First(std::string_view text, int length);

// Compares keys that designers write. Ignores the case of ASCII letters only.
bool EqualsIgnoreCase(std::string_view first, std::string_view second);
bool Contains(std::string_view source, std::string_view toCheck, StringComparison comparison);
// Inserts spaces between words: "maxHealthPoints_base2D" becomes "max Health Points base2 D".
std::string Nicify(std::string_view original);
// Shortens value to maxLength. If addDotsToEnd is true, adds "..." to a shortened text, so that the result can be three characters longer than
// maxLength.
std::string Truncate(std::string_view value, int maxLength, bool addDotsToEnd = false);
// Pads or truncates text for columns in logs and tables. A truncated text ends with truncationIndicator.
std::string EnsureConstantLength(std::string_view text, int constantLength, char paddingCharacter = ' ', std::string_view truncationIndicator = "~");
bool IsNullEmptyOrWhitespace(std::string_view text);
// Returns the same hash on every device and in every version, unlike std::hash.
std::uint32_t StableHash(std::string_view text);

}  // namespace StringExtensions

}  // namespace Orvo::Core
