#pragma once

#include <string>
#include <string_view>

namespace Orvo::Utils {

namespace RomanNumberConverter {

std::string ToRoman(int number);  // returns "" for numbers below 1
int FromRoman(std::string_view text);

}  // namespace RomanNumberConverter

}  // namespace Orvo::Utils
