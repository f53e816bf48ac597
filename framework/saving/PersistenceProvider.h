#pragma once

#include <filesystem>
#include <mutex>
#include <optional>
#include <string>

namespace Orvo::Saving {

// Where the text of a save is kept.
class IPersistenceProvider {
public:
    virtual ~IPersistenceProvider() = default;

    // None when nothing was ever saved.
    virtual std::optional<std::string> Load() = 0;
    // Returns the save before the one that Load has returned, if it still exists, however often SaveData was called since. Any thread may ask.
    virtual std::optional<std::string> LoadPrevious() { return std::nullopt; }
    // When this returns, the text is safe; when it throws, the last save still is.
    virtual void SaveData(const std::string& text) = 0;
    // Puts what is stored aside because it can't be read.
    virtual void BackupData() = 0;
    virtual void DeleteData() = 0;
    // For a save that is gone for good, and must not serve again should the next one be damaged.
    virtual void DeletePrevious() {}
    virtual std::string FilePath() const = 0;
};

// Keeps it in a file, with the last but one save beside it, and in ".bkp" a copy of one that could not be read.
class FileSystemPersistenceProvider : public IPersistenceProvider {
public:
    explicit FileSystemPersistenceProvider(std::filesystem::path file) : _file(std::move(file)) {}

    std::optional<std::string> Load() override;
    std::optional<std::string> LoadPrevious() override;
    void SaveData(const std::string& text) override;
    void BackupData() override;
    void DeleteData() override;
    void DeletePrevious() override;
    std::string FilePath() const override { return _file.string(); }

private:
    std::filesystem::path Beside(const char* extension) const { return std::filesystem::path(_file).replace_extension(extension); }

    void KeepPrevious();

    std::filesystem::path _file;
    std::mutex _mutex;  // of the next two
    std::optional<std::string> _previous;
    bool _isPreviousKept = false;  // in memory, since the file has another one by now
    bool _isBroken = false;        // and so no good as the previous save
};

}  // namespace Orvo::Saving
