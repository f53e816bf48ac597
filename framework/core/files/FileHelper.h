#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

namespace Orvo::Utils {

// Reads and writes whole text files in UTF-8. Throws if that fails.
namespace FileHelper {

// Returns the text of the file, or nullopt if the file doesn't exist.
std::optional<std::string> LoadData(const std::filesystem::path& path);
// Removes the invisible mark with which some editors begin a text file.
std::optional<std::string> WithoutByteOrderMark(std::optional<std::string> data);
// Writes data to the file. Creates the folder if necessary. The file is replaced atomically, so that other code never reads an incomplete text.
void SaveData(const std::filesystem::path& path, std::string_view data);

bool ArePathsEqual(const std::filesystem::path& path1, const std::filesystem::path& path2);
// Returns the reason why the file can't be locked, or no error if it can.
std::error_code IsFileLocked(const std::filesystem::path& filepath);

}  // namespace FileHelper

}  // namespace Orvo::Utils
