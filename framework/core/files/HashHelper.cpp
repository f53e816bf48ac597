/*
 * Hashes the UTF-16 units of the text, starting from 17: "a" gives 17 * 31 + 97 = 624, but empty
 * text gives 0.
 */
#include "framework/core/files/HashHelper.h"

#include <unicode/unistr.h>

namespace Orvo::Utils {

int HashHelper::GetDeterministicHashCode(std::string_view text) {
    if (text.empty()) return 0;
    icu::UnicodeString units = icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())});
    int hash = 17;
    for (std::int32_t i = 0; i < units.length(); ++i) hash = hash * 31 + units[i];
    return hash;
}

}  // namespace Orvo::Utils
