#pragma once

#include <filesystem>

#include "engine/json/Json.h"

namespace Engine {

// Reads a file and ignores its comments. If it can't be read, throws an error that names the file and the line.
Json ReadJsonFile(const std::filesystem::path& file);
// Releases the files that are cached because other files each take one entry of them.
void ForgetCollections();

}  // namespace Engine
