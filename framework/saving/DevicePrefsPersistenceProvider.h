#pragma once

#include "framework/saving/PersistenceProvider.h"

namespace Orvo::Saving {

// Stores a save in the device's preferences instead of a file, under a key such as "settings.dat".
class DevicePrefsPersistenceProvider : public IPersistenceProvider {
public:
    explicit DevicePrefsPersistenceProvider(std::string key) : _key(std::move(key)) {}

    std::optional<std::string> Load() override;
    void SaveData(const std::string& text) override;
    void BackupData() override;
    void DeleteData() override;
    std::string FilePath() const override { return _key; }

private:
    std::string _key;
};

}  // namespace Orvo::Saving
