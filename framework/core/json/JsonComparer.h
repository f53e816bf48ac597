#pragma once

#include "engine/json/Json.h"

namespace Orvo::Utils {

class JsonComparer {
public:
    // Members may stand in any order and fractions may differ by a little, but 1 isn't 1.0.
    static bool DeepEquals(const Engine::Json& first, const Engine::Json& second);
};

}  // namespace Orvo::Utils
