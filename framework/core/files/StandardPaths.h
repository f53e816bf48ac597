#pragma once

#include <filesystem>

namespace Orvo::Utils {

// Where the program keeps the player's saves, its settings and its logs. The folder is there when its path is given out; where it can't be, that throws Engine::CantBeWritten.
class StandardPaths {
public:
    // Puts the maker's name between the user's folder and the product's.
    static inline bool IncludeCompanyName = false;

    static std::filesystem::path SaveDataDirectory();
    static std::filesystem::path ConfigDirectory();
    // The system's own place for logs where we may write there.
    static std::filesystem::path LogDirectory();
};

}  // namespace Orvo::Utils
