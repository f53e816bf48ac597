#pragma once

#include "engine/json/Json.h"

namespace Orvo::Utils {

namespace JsonComparer {

// Compares two JSON values. The order of members doesn't matter, and fractions may differ by less than 0.0001. An integer never equals
// a float: 1 isn't 1.0.
bool DeepEquals(const Engine::Json& first, const Engine::Json& second);

}  // namespace JsonComparer

}  // namespace Orvo::Utils
