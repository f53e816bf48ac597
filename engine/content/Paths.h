#pragma once

#include <filesystem>
#include <string>

namespace Engine {

// Where the program may keep its files, and the names that it goes by.
class Paths {
public:
    static inline std::string CompanyName;
    static inline std::string ProductName = "Game";

    // The player's own data, which outlives updates: XDG_DATA_HOME, or else ~/.local/share, and the product's name.
    static const std::filesystem::path& PersistentData();
    // In another place from now on, such as a test's own; an empty path takes it back.
    static void SetPersistentData(std::filesystem::path folder);

    // A folder that the user's environment names, or else one under the home folder.
    static std::filesystem::path UserFolder(const char* variable, const std::filesystem::path& underHome);
    // A name becomes a single folder, whatever it contains.
    static std::string AsFolder(std::string name);

    // May be emptied by the system between two runs.
    static std::filesystem::path Temporary();
};

}  // namespace Engine
