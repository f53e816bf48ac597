#pragma once

#include <string>
#include <string_view>

namespace Orvo::Utils {

class RomanNumberConverter {
public:
    static std::string ToRoman(int number);  // empty below 1
    static int FromRoman(std::string_view text);
};

}  // namespace Orvo::Utils
