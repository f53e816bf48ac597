/*
 * Keeps the text of a save as one string in the preferences and calls Save after each change.
 */
#include "framework/saving/DevicePrefsPersistenceProvider.h"

#include "engine/content/Preferences.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Saving {

namespace Preferences = Engine::Preferences;

std::optional<std::string> DevicePrefsPersistenceProvider::Load() {
    // A missing key gives nullopt, which differs from a stored empty text.
    return Preferences::Has(_key) ? std::optional(Preferences::GetString(_key)) : std::nullopt;
}

void DevicePrefsPersistenceProvider::SaveData(const std::string& text) {
    Preferences::SetString(_key, text);
    Preferences::Save();
}

void DevicePrefsPersistenceProvider::BackupData() {
    std::string backup = std::filesystem::path(_key).replace_extension(".bkp");
    // The first backup is kept: for the key "settings.dat", later calls find "settings.bkp" and
    // change nothing.
    if (Preferences::Has(backup)) return;
    Debug::LogWarning(fmt::format("[DevicePrefsPersistenceProvider] ({})Making backup file ({})", _key, backup));
    Preferences::SetString(backup, Preferences::GetString(_key));
    Preferences::Save();
}

void DevicePrefsPersistenceProvider::DeleteData() {
    Preferences::Delete(_key);
    Preferences::Save();
}

}  // namespace Orvo::Saving
