#pragma once

#include <string_view>

#include "engine/math/Color.h"

namespace Orvo::Utils {

class ColorHelper {
public:
    // Parses "RRGGBB" or "RRGGBBAA", with or without "#". Of a string with another length, only the first six digits are used. Throws if there are
    // fewer or if they aren't hexadecimal.
    static Engine::Color ConvertStringToColor(std::string_view hex);
};

}  // namespace Orvo::Utils
