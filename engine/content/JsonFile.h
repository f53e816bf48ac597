#pragma once

#include <filesystem>

#include "engine/json/Json.h"

namespace Engine {

// What the file holds; its comments are passed over. Throws with the file and the line where it can't be read.
Json ReadJsonFile(const std::filesystem::path& file);
// Files of which others take one entry each are read once, until this.
void ForgetCollections();

}  // namespace Engine
