/*
 * Reads and writes text through the engine's file functions, compares paths and probes file locks,
 * without keeping any state.
 */
#include "framework/core/files/FileHelper.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unicode/unistr.h>
#include <unistd.h>

#include "engine/content/Files.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

namespace fs = std::filesystem;

std::optional<std::string> FileHelper::LoadData(const fs::path& path) { return WithoutByteOrderMark(Engine::ReadFile(path)); }

std::optional<std::string> FileHelper::WithoutByteOrderMark(std::optional<std::string> data) {
    constexpr std::string_view byteOrderMark = "\uFEFF";
    if (data && data->starts_with(byteOrderMark)) data->erase(0, byteOrderMark.size());
    return data;
}

void FileHelper::SaveData(const fs::path& path, std::string_view data) { Engine::WriteFile(path, data); }

// Compares only the text of the paths, ignoring case and resolving dots: /a/b/../C equals /a/c.
// Symbolic links aren't followed.
bool FileHelper::ArePathsEqual(const fs::path& path1, const fs::path& path2) {
    auto full = [](const fs::path& path) { return icu::UnicodeString::fromUTF8(fs::absolute(path).lexically_normal().string()).foldCase(); };
    return full(path1) == full(path2);
}

// Takes the lock briefly to see whether that works. LOCK_NB keeps it from waiting, and closing the
// file releases the lock again, so the answer can be outdated as soon as it is returned.
std::error_code FileHelper::IsFileLocked(const fs::path& filepath) {
    int file = open(filepath.c_str(), O_RDONLY | O_CLOEXEC);
    std::error_code error;
    if (file < 0 || flock(file, LOCK_EX | LOCK_NB) != 0) error.assign(errno, std::generic_category());
    if (file >= 0) close(file);

    if (error == std::errc::permission_denied) Debug::LogError("Unauthorized file access!");
    if (error == std::errc::no_such_file_or_directory) Debug::LogError("File not found! Filepath: " + filepath.string());
    return error;
}

}  // namespace Orvo::Utils
