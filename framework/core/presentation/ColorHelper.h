#pragma once

#include <string_view>

#include "engine/math/Color.h"

namespace Orvo::Utils {

class ColorHelper {
public:
    // Parses "RRGGBB" or "RRGGBBAA", with or without "#". Throws for any other string.
    static Engine::Color ConvertStringToColor(std::string_view hex);
};

}  // namespace Orvo::Utils
