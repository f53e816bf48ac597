#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Orvo::Saving {

// Reads and writes save files without a storage object.
namespace DataStorageUtils {

// Returns the path of a file in the folder of saves, or in a subfolder.
std::filesystem::path GetFilePath(std::string_view fileName, const std::filesystem::path& folder = {});
// Returns the names of all files in the folder. Returns nullopt if the folder doesn't exist.
std::optional<std::vector<std::string>> GetAvailableFiles(const std::filesystem::path& folder);

// Writes the data to a file. Encrypts it if key isn't empty.
void SaveData(const std::filesystem::path& path, std::string_view data, const std::string& key = "");
// Reads a file, and decrypts it if key isn't empty. Returns nullopt if the file doesn't exist or can't be decrypted.
std::optional<std::string> ReadData(const std::filesystem::path& path, const std::string& key = "");

// Old saves were encrypted with a password that contained the device's ID. Encrypts such a save with newKey, and copies the old file to the
// folder "_BKP_OLD_". Returns false if the file doesn't exist, can't be read, or was migrated before. With forceOverride, migrates it again.
bool TryToMigrateFromDeviceID(std::string_view uniqueSaveID, std::string_view deviceID, std::string_view oldKey, const std::string& newKey,
                              bool forceOverride, std::string_view extension = "dat");
// Alternates the characters of both strings and appends the rest of the longer one.
std::string AddStrings(std::string_view s1, std::string_view s2);

}  // namespace DataStorageUtils

}  // namespace Orvo::Saving
