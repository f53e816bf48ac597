#pragma once

#include "engine/content/RecoverableFile.h"

namespace Orvo::Saving {

// Stores the text of a save.
class IPersistenceProvider {
public:
    virtual ~IPersistenceProvider() = default;

    // Returns the stored text. Returns nullopt if nothing was saved yet.
    virtual std::optional<std::string> Load() = 0;
    // Returns the save before the one that Load has returned, even if SaveData was called several times since. Returns null if there is
    // none. Thread-safe.
    virtual std::optional<std::string> LoadPrevious() { return std::nullopt; }
    // Stores the text permanently before it returns. If it throws, the last save is unchanged.
    virtual void SaveData(const std::string& text) = 0;
    // Keeps a copy of the stored text. Called if this text can't be read. If there is already a copy, it isn't overwritten.
    virtual void BackupData() = 0;
    virtual void DeleteData() = 0;
    // Deletes the previous save, so that it isn't restored if the next save is damaged.
    virtual void DeletePrevious() {}
    virtual std::string FilePath() const = 0;
};

// Stores a save in a file.
class FileSystemPersistenceProvider : public IPersistenceProvider {
public:
    explicit FileSystemPersistenceProvider(std::filesystem::path file) : _file(std::move(file)) {}

    std::optional<std::string> Load() override;
    std::optional<std::string> LoadPrevious() override;
    void SaveData(const std::string& text) override { _file.Write(text); }
    void BackupData() override;
    void DeleteData() override { _file.Delete(); }
    void DeletePrevious() override { _file.DeletePrevious(); }
    std::string FilePath() const override { return _file.Path().string(); }

private:
    Engine::RecoverableFile _file;
};

}  // namespace Orvo::Saving
