#pragma once

#include <filesystem>

#include "engine/json/Json.h"

namespace Engine {

// What the file holds; its comments are passed over. Throws with the file and the line where it can't be read.
Json ReadJsonFile(const std::filesystem::path& file);

}  // namespace Engine
