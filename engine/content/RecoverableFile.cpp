#include "engine/content/RecoverableFile.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include "engine/Log.h"
#include "engine/content/Files.h"

namespace Engine {

namespace fs = std::filesystem;

RecoverableFile::State RecoverableFile::Load(const std::function<void(const std::string&)>& parse) {
    auto tryParse = [&](const std::string& text) { return Guarded("Reading " + _path.string(), [&] { parse(text); }); };
    std::optional<std::string> text = Read();
    if (text && tryParse(*text)) return State::Whole;
    if (text) BackUp();
    std::optional<std::string> previous;
    Guarded("Reading the previous " + _path.string(), [&] { previous = ReadPrevious(); });
    if (!previous || !tryParse(*previous)) return text ? State::Lost : State::Missing;
    Log::Warning(fmt::format("{} is {}, so the previous file is used instead", _path.string(), text ? "damaged" : "missing"));
    return State::Restored;
}

std::optional<std::string> RecoverableFile::Read() {
    {
        std::scoped_lock lock(_mutex);
        _previous.reset();
        _isPreviousKept = false;
    }
    return ReadFile(_path);
}

std::optional<std::string> RecoverableFile::ReadPrevious() {
    std::scoped_lock lock(_mutex);
    return _isPreviousKept ? _previous : ReadFile(Beside(".old"));
}

// Reads the previous text into memory before ".old" is overwritten for the first time.
void RecoverableFile::KeepPrevious() {
    std::scoped_lock lock(_mutex);
    if (std::exchange(_isPreviousKept, true)) return;
    try {
        _previous = ReadFile(Beside(".old"));
    } catch (const std::exception&) {  // writing continues without a previous text
    }
}

// Flushes the folder, because the renaming of a file can be lost in a power failure even if its content was flushed.
static void SyncFolder(const fs::path& folder) {
    int descriptor = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    ::fsync(descriptor);
    ::close(descriptor);
}

// Uses a hard link, which needs no space on a full disk. Copies the file if the file system doesn't support links, as on memory cards.
static std::error_code Duplicate(const fs::path& file, const fs::path& duplicate) {
    std::error_code error, ignored;
    fs::create_hard_link(file, duplicate, error);
    if (error && !fs::copy_file(file, duplicate, error)) fs::remove(duplicate, ignored);
    return error;
}

void RecoverableFile::Write(std::string_view text) {
    KeepPrevious();
    std::error_code ignoredError;  // writing continues even if the previous text can't be kept
    if (!_isDamaged && fs::exists(_path, ignoredError)) {
        fs::path previous = Beside(".old.new");
        fs::remove(previous, ignoredError);
        if (!Duplicate(_path, previous)) fs::rename(previous, Beside(".old"), ignoredError);
    }
    WriteFile(_path, text);
    SyncFolder(_path.parent_path());
    _isDamaged = false;
}

bool RecoverableFile::HasBackup() const {
    std::error_code ignored;
    return fs::exists(BackupPath(), ignored);
}

void RecoverableFile::BackUp() {
    _isDamaged = true;
    if (HasBackup()) return;
    std::error_code error = Duplicate(_path, BackupPath());
    if (error) Log::Error(fmt::format("There is no backup of {}: {}", _path.string(), error.message()));
}

void RecoverableFile::Delete() {
    DeletePrevious();
    fs::remove(_path);
}

void RecoverableFile::DeletePrevious() {
    {
        std::scoped_lock lock(_mutex);
        _previous.reset();
        _isPreviousKept = true;
    }
    fs::remove(Beside(".old"));
}

}  // namespace Engine
