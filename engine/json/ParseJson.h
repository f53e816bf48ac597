#pragma once

#include "engine/json/Json.h"

namespace Engine {

// Parses a text, and ignores comments in it. Members with the same name are kept. Throws a JsonError if the text isn't valid.
Json ParseJson(std::string_view text);

}  // namespace Engine
