#pragma once

#include <string_view>

namespace Orvo::Utils {

namespace HashHelper {

// Returns the same hash on every device and in every version, so that it can be saved or sent.
int GetDeterministicHashCode(std::string_view text);

}  // namespace HashHelper

}  // namespace Orvo::Utils
