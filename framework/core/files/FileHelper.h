#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

namespace Orvo::Utils {

// Reads and writes whole text files in UTF-8. Throws if that fails.
class FileHelper {
public:
    // Returns the text of the file, or nullopt if the file doesn't exist.
    static std::optional<std::string> LoadData(const std::filesystem::path& path);
    // Writes data to the file. Creates the folder if necessary. The file is replaced atomically, so that other code never reads an incomplete text.
    static void SaveData(const std::filesystem::path& path, std::string_view data);

    static bool ArePathsEqual(const std::filesystem::path& path1, const std::filesystem::path& path2);
    // Returns the reason why the file can't be locked, or no error if it can.
    static std::error_code IsFileLocked(const std::filesystem::path& filepath);
};

}  // namespace Orvo::Utils
