#pragma once

#include <filesystem>

namespace Orvo::Utils {

// The folders for saves, settings and logs. Each function creates its folder, and throws Engine::CantBeWritten if that fails.
namespace StandardPaths {

// If true, the folders are placed inside a parent folder that is named after the company.
inline bool IncludeCompanyName = false;

std::filesystem::path SaveDataDirectory();
std::filesystem::path ConfigDirectory();
// Returns the system's folder for logs if it is writable, otherwise one in the user's home folder.
std::filesystem::path LogDirectory();

}  // namespace StandardPaths

}  // namespace Orvo::Utils
