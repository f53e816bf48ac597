#pragma once

#include <string>
#include <string_view>

namespace Orvo::Utils {

class RomanNumberConverter {
public:
    static std::string ToRoman(int number);  // returns "" for numbers below 1
    static int FromRoman(std::string_view text);
};

}  // namespace Orvo::Utils
