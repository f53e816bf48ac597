#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

namespace Orvo::Utils {

// Whole text files in UTF-8. Trouble with the file is an error.
class FileHelper {
public:
    // None when there is no such file.
    static std::optional<std::string> LoadData(const std::filesystem::path& path);
    // Makes the folder too. Whoever reads the file finds the old text or the new one, never a part.
    static void SaveData(const std::filesystem::path& path, std::string_view data);

    static bool ArePathsEqual(const std::filesystem::path& path1, const std::filesystem::path& path2);
    // What keeps us from having the file to ourselves; no error when nothing does.
    static std::error_code IsFileLocked(const std::filesystem::path& filepath);
};

}  // namespace Orvo::Utils
