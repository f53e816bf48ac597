#pragma once

#include "engine/json/Json.h"

namespace Engine {

// Returns what a text holds, and throws a JsonError unless all of it can be read. Comments are passed over, and members of the
// same name are kept.
Json ParseJson(std::string_view text);

}  // namespace Engine
