#pragma once

#include <string_view>

namespace Orvo::Utils {

class HashHelper {
public:
    // The same on every run and device, so that it can be stored or sent.
    static int GetDeterministicHashCode(std::string_view text);
};

}  // namespace Orvo::Utils
