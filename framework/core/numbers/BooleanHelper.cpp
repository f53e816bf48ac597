/*
 * Turns text into a boolean by comparing it, regardless of ASCII case, with two fixed word lists;
 * the throwing ToBoolean builds on the optional result of TryParseBoolean.
 */
#include "framework/core/numbers/BooleanHelper.h"

#include <fmt/format.h>

#include <algorithm>
#include <span>
#include <stdexcept>

namespace Orvo::Utils {

namespace {

constexpr std::string_view Yes[] = {"1", "true", "t", "yes", "y", "on"};
constexpr std::string_view No[] = {"0", "false", "f", "no", "n", "off", ""};

bool IsOneOf(std::string_view text, std::span<const std::string_view> words) {
    auto toLower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; };
    // Only the text is lowered, so the words in both lists must be lower case. Nothing is trimmed:
    // " yes" matches neither list.
    return std::ranges::any_of(words, [&](std::string_view word) { return std::ranges::equal(text, word, {}, toLower); });
}

}  // namespace

bool BooleanHelper::ToBoolean(std::string_view text) {
    if (auto value = TryParseBoolean(text)) return *value;
    throw std::invalid_argument(fmt::format("ConfigValue '{}' is not a boolean value", text));
}

std::optional<bool> BooleanHelper::TryParseBoolean(std::string_view text) {
    if (IsOneOf(text, Yes)) return true;
    if (IsOneOf(text, No)) return false;
    return std::nullopt;
}

}  // namespace Orvo::Utils
