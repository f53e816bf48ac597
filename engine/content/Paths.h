#pragma once

#include <filesystem>
#include <string>

namespace Engine {

// The folders in which the program keeps its files, and the names of the company and the product.
namespace Paths {

inline std::string CompanyName;
inline std::string ProductName = "Game";

// Returns the folder for the player's data, which is kept when the game is updated. It is named after the product and lies in XDG_DATA_HOME, or
// in ~/.local/share if that isn't set.
const std::filesystem::path& PersistentData();
// Sets another folder, for example for tests. An empty path restores the default.
void SetPersistentData(std::filesystem::path folder);

// Returns the folder that an environment variable names, or a folder below the home folder if the variable isn't set.
std::filesystem::path UserFolder(const char* variable, const std::filesystem::path& defaultInHome);
// Replaces characters of a name so that it can be used as the name of a single folder.
std::string AsFolder(std::string name);

// Returns a folder that the system may clear between two runs of the game.
std::filesystem::path Temporary();

}  // namespace Paths

}  // namespace Engine
