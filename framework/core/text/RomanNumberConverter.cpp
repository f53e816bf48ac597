/*
 * Converts between integers and Roman numerals with one table, which ToRoman walks from large to
 * small and ValueOf searches for single letters.
 */
#include "framework/core/text/RomanNumberConverter.h"

#include <fmt/format.h>

#include <stdexcept>

namespace Orvo::Utils {

namespace {

// Must stay in descending order. The pairs make 900 "CM" and not "DCCCC".
constexpr std::pair<int, std::string_view> Letters[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
                                                        {40, "XL"},  {10, "X"},   {9, "IX"},  {5, "V"},    {4, "IV"},  {1, "I"}};

int ValueOf(char letter) {
    for (auto& [value, letters] : Letters) {
        // Pairs never equal a single letter. Small letters aren't found and throw.
        if (letters == std::string_view(&letter, 1)) return value;
    }
    throw std::out_of_range(fmt::format("'{}' isn't a Roman digit", letter));
}

}  // namespace

std::string RomanNumberConverter::ToRoman(int number) {
    std::string text;
    for (auto& [value, letters] : Letters) {
        // 1994 becomes M, CM, XC, IV. Without a larger letter, 4000 becomes "MMMM".
        for (; number >= value; number -= value) text += letters;
    }
    return text;
}

int RomanNumberConverter::FromRoman(std::string_view text) {
    int total = 0, previous = 0;
    for (char letter : text) {
        int value = ValueOf(letter);
        // The smaller letter before was already added, so it is subtracted twice: "IX" gives 1 +
        // (10 - 2) = 9.
        total += previous < value ? value - 2 * previous : value;
        previous = value;
    }
    return total;
}

}  // namespace Orvo::Utils
