#pragma once

#include <string_view>

namespace Orvo::Utils {

class HashHelper {
public:
    // Returns the same hash on every device and in every version, so that it can be saved or sent.
    static int GetDeterministicHashCode(std::string_view text);
};

}  // namespace Orvo::Utils
