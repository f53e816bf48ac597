#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Orvo::Saving {

// Save files without their storage.
class DataStorageUtils {
public:
    // In the folder of the saves, or in one below it.
    static std::filesystem::path GetFilePath(std::string_view fileName, const std::filesystem::path& folder = {});
    // None when there is no such folder.
    static std::optional<std::vector<std::string>> GetAvailableFiles(const std::filesystem::path& folder);

    // Encrypted when there is a key.
    static void SaveData(const std::filesystem::path& path, std::string_view data, const std::string& key = "");
    // None when there is no such file, or none that the key opens.
    static std::optional<std::string> ReadData(const std::filesystem::path& path, const std::string& key = "");

    // Saves used to be encrypted with a password mixed with the device's own identifier. This writes one anew with the plain
    // password, and keeps the old file in "_BKP_OLD_". False when there was nothing to be done, or it could not be read.
    static bool TryToMigrateFromDeviceID(std::string_view uniqueSaveID, std::string_view deviceID, std::string_view oldKey, const std::string& newKey,
                                         bool forceOverride, std::string_view extension = "dat");
    // Their characters in turn, then the rest of the longer one.
    static std::string AddStrings(std::string_view s1, std::string_view s2);
};

}  // namespace Orvo::Saving
