/*
 * Resolves paths in the save directory, reads and writes files with optional encryption, and
 * encrypts old saves again with a new key. SaveData and ReadData both treat an empty key as plain
 * text, so a file has to be read with the key that it was written with. The migration builds on
 * these two functions and keeps a copy under the old key.
 */
#include "framework/saving/DataStorageUtils.h"

#include <nlohmann/json.hpp>

#include "engine/json/Json.h"
#include "framework/core/files/FileHelper.h"
#include "framework/core/files/StandardPaths.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/Crypt.h"

namespace Orvo::Saving {

namespace fs = std::filesystem;

fs::path DataStorageUtils::GetFilePath(std::string_view fileName, const fs::path& folder) {
    // An absolute folder replaces the save directory here, because that is how the path operator
    // works.
    return Utils::StandardPaths::SaveDataDirectory() / folder / fileName;
}

std::optional<std::vector<std::string>> DataStorageUtils::GetAvailableFiles(const fs::path& folder) {
    if (!fs::exists(folder)) return std::nullopt;
    std::vector<std::string> files;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
        if (entry.is_regular_file()) files.push_back(entry.path().filename());
    }
    return files;
}

void DataStorageUtils::SaveData(const fs::path& path, std::string_view data, const std::string& key) {
    Utils::FileHelper::SaveData(path, key.empty() ? std::string(data) : Crypt(key).Encrypt(data));
}

std::optional<std::string> DataStorageUtils::ReadData(const fs::path& path, const std::string& key) {
    std::optional<std::string> data = Utils::FileHelper::LoadData(path);
    return data && !key.empty() ? Crypt(key).Decrypt(*data) : data;
}

std::string DataStorageUtils::AddStrings(std::string_view s1, std::string_view s2) {
    std::string mixed;
    // For "abc" and "12345" the result is "a1b2c345". The migration builds the old password this
    // way, so another order would make old saves unreadable.
    for (std::size_t i = 0; i < std::max(s1.size(), s2.size()); ++i) {
        if (i < s1.size()) mixed += s1[i];
        if (i < s2.size()) mixed += s2[i];
    }
    return mixed;
}

bool DataStorageUtils::TryToMigrateFromDeviceID(std::string_view uniqueSaveID, std::string_view deviceID, std::string_view oldKey,
                                                const std::string& newKey, bool forceOverride, std::string_view extension) {
    std::string name = fmt::format("{}.{}", uniqueSaveID, extension);
    fs::path file = GetFilePath(name);
    fs::path backup = GetFilePath(name, "_BKP_OLD_");
    auto notify = [&](std::string_view outcome) {
        Debug::LogWarning(fmt::format("[DataStorageUtils] TryToMigrate - File at '{}' {}", file.string(), outcome));
    };
    if (!fs::exists(file)) return notify("does not exist - file will not be migrated"), false;
    std::string deviceKey = AddStrings(deviceID, oldKey);
    std::optional<std::string> data = ReadData(file, deviceKey);
    // True if an earlier migration has written the backup, but the game was killed before it wrote the new file.
    bool isHalfDone = data && fs::exists(backup) && ReadData(backup, deviceKey) == data;
    // An existing backup normally blocks the migration, so that it isn't overwritten. A half-done
    // migration may continue, since its backup holds the same text as the file.
    if (fs::exists(backup) && !forceOverride && !isHalfDone) return notify("exists and forceOverride is false - file will not be migrated"), false;
    // A wrong password can decrypt to random text without an error, in about 1 of 256 cases. So also checks that the text is JSON.
    if (!data || !Engine::JsonDocument(*data).Error().empty()) return notify("cannot be loaded - file will NOT be migrated"), false;
    notify("loaded - file will be migrated");
    // The backup is written first. If the game stops between the two writes, the file still has
    // the old key, and the next call recognizes the half-done migration.
    SaveData(backup, *data, deviceKey);
    SaveData(file, *data, newKey);
    return true;
}

}  // namespace Orvo::Saving
