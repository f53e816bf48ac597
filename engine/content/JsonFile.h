#pragma once

#include <filesystem>

#include "engine/json/Json.h"

namespace Engine {

// Reads a file and ignores its comments. If it can't be read, throws an error that names the file and the line.
Json ReadJsonFile(const std::filesystem::path& file);
// Clears the cache of files with several entries, from which other files each read one entry.
void ForgetCollections();

}  // namespace Engine
