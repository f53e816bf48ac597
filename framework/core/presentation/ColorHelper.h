#pragma once

#include <string_view>

#include "engine/math/Color.h"

namespace Orvo::Utils {

namespace ColorHelper {

// Parses "RRGGBB" or "RRGGBBAA", with or without "#". Of a string with another length, only the first six digits are used. Throws if there are
// fewer or if they aren't hexadecimal.
Engine::Color ConvertStringToColor(std::string_view hex);

}  // namespace ColorHelper

}  // namespace Orvo::Utils
