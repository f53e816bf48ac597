#include "framework/saving/PersistenceProvider.h"

#include <fcntl.h>
#include <unistd.h>

#include "framework/core/files/FileHelper.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Saving {

namespace fs = std::filesystem;

std::optional<std::string> FileSystemPersistenceProvider::Load() {
    {
        std::scoped_lock lock(_mutex);
        _previous.reset();
        _isPreviousKept = false;
    }
    return Utils::FileHelper::LoadData(_file);
}

std::optional<std::string> FileSystemPersistenceProvider::LoadPrevious() {
    std::scoped_lock lock(_mutex);
    return _isPreviousKept ? _previous : Utils::FileHelper::LoadData(Beside(".old"));
}

// Reads the previous save into memory before ".old" is overwritten for the first time.
void FileSystemPersistenceProvider::KeepPrevious() {
    std::scoped_lock lock(_mutex);
    if (std::exchange(_isPreviousKept, true)) return;
    try {
        _previous = Utils::FileHelper::LoadData(Beside(".old"));
    } catch (const std::exception&) {  // saving continues without a previous save
    }
}

// Flushes the folder, because the renaming of a file can be lost in a power failure even if its content was flushed.
static void SyncFolder(const fs::path& folder) {
    int opened = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (opened < 0) return;
    ::fsync(opened);
    ::close(opened);
}

// Uses a hard link, which needs no space on a full disk. Copies the file if the file system doesn't support links, as on memory cards.
static std::error_code Duplicate(const fs::path& file, const fs::path& duplicate) {
    std::error_code error, ignored;
    fs::create_hard_link(file, duplicate, error);
    if (error && !fs::copy_file(file, duplicate, error)) fs::remove(duplicate, ignored);
    return error;
}

void FileSystemPersistenceProvider::SaveData(const std::string& text) {
    fs::create_directories(_file.parent_path());
    KeepPrevious();
    std::error_code unimportant;  // saving continues even if the previous save can't be kept
    if (!_isBroken && fs::exists(_file, unimportant)) {
        fs::path previous = Beside(".old.new");
        fs::remove(previous, unimportant);
        if (!Duplicate(_file, previous)) fs::rename(previous, Beside(".old"), unimportant);
    }
    Utils::FileHelper::SaveData(_file, text);
    SyncFolder(_file.parent_path());
    _isBroken = false;
}

void FileSystemPersistenceProvider::BackupData() {
    _isBroken = true;
    fs::path backup = Beside(".bkp");
    std::error_code error;
    if (fs::exists(backup, error)) return;
    Debug::LogWarning(fmt::format("[FileSystemPersistenceProvider] ({}) Making backup file ({})", FilePath(), backup.string()));
    error = Duplicate(_file, backup);
    if (error) Debug::LogError(fmt::format("[FileSystemPersistenceProvider] ({}) There is no backup: {}", FilePath(), error.message()));
}

void FileSystemPersistenceProvider::DeleteData() {
    DeletePrevious();
    fs::remove(_file);
}

void FileSystemPersistenceProvider::DeletePrevious() {
    {
        std::scoped_lock lock(_mutex);
        _previous.reset();
        _isPreviousKept = true;
    }
    fs::remove(Beside(".old"));
}

}  // namespace Orvo::Saving
