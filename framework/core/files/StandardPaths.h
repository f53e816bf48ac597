#pragma once

#include <filesystem>

namespace Orvo::Utils {

// The folders for saves, settings and logs. Each function creates its folder, and throws Engine::CantBeWritten if that fails.
class StandardPaths {
public:
    // If true, the folders are placed inside a parent folder that is named after the company.
    static inline bool IncludeCompanyName = false;

    static std::filesystem::path SaveDataDirectory();
    static std::filesystem::path ConfigDirectory();
    // Returns the system's folder for logs if it is writable, otherwise one in the user's home folder.
    static std::filesystem::path LogDirectory();
};

}  // namespace Orvo::Utils
