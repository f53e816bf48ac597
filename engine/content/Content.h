#pragma once

#include <filesystem>

#include "engine/json/Json.h"

namespace Engine {

// The folder of designers' data. A file in it is identified by its path below the folder, without extension, such as
// "data/enemies/slime".
namespace Content {

// Uses this folder from now on, and takes the names of the product and the company from its settings. The default is content/ in the working
// directory. Assets of the previous folder can't be found any more.
void Open(std::filesystem::path folder);
const std::filesystem::path& Root();

// Returns the path of the file with this ID and any extension, or an empty path if there is none.
std::filesystem::path Find(std::string_view id);
// Returns the IDs of all .json files in a folder of the content and its subfolders.
std::vector<std::string> IdsIn(std::string_view folder);
Json Read(std::string_view id);

// Returns the content of settings.json: the names of the product and the company, the first scene, and settings of single features.
const Json& Settings();
std::string FirstScene();

}  // namespace Content

}  // namespace Engine
