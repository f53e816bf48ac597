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

// Small work on texts. They are UTF-8, but a length counts what it would in UTF-16, as every stored length and table does.
class StringExtensions {
public:
    static int Length(std::string_view text);
    // As many whole characters from its start as fit in the length.
    static std::string_view First(std::string_view text, int length);

    // For keys that designers write: only plain letters are compared without regard to case.
    static bool EqualsIgnoreCase(std::string_view first, std::string_view second);
    static bool Contains(std::string_view source, std::string_view toCheck, StringComparison comparison);
    // "maxHealthPoints_base2D" reads "max Health Points base2 D".
    static std::string Nicify(std::string_view original);
    // The three dots come on top of the length.
    static std::string Truncate(std::string_view value, int maxLength, bool addDotsToEnd = false);
    // For columns in logs and tables: a longer text ends in the indicator.
    static std::string EnsureConstantLength(std::string_view text, int constantLength, char paddingCharacter = ' ',
                                            std::string_view truncationIndicator = "~");
    static bool IsNullEmptyOrWhitespace(std::string_view text);
    // The same on every device and in every version, unlike std::hash.
    static std::uint32_t StableHash(std::string_view text);
};

}  // namespace Orvo::Core
