/*
 * Reads and writes whole files with POSIX calls. File owns a descriptor, closes it in its
 * destructor and repeats calls that a signal interrupted. WriteFile writes regular files in a
 * fixed order: fill a temporary file, flush it to the disk, then rename it over the target. If a
 * step fails, the temporary file is removed and the target stays as it was.
 */
#include "engine/content/Files.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>

namespace Engine {

namespace fs = std::filesystem;

namespace {

class File {
public:
    // O_CLOEXEC keeps the descriptor from programs that this one starts. The mode 0644 counts only
    // if O_CREAT makes a new file.
    File(const fs::path& path, int flags) : _file(::open(path.c_str(), flags | O_CLOEXEC, 0644)) {}
    ~File() {
        if (IsOpen()) ::close(_file);
    }
    File(const File&) = delete;

    bool IsOpen() const { return _file >= 0; }
    // Reads until the string is full. Returns false if the file ends earlier.
    bool Read(std::string& text) const {
        for (std::size_t readBytes = 0; readBytes < text.size();) {
            // One call may return fewer bytes than requested, so the loop continues behind those
            // already read. 0 means that the file has ended.
            ssize_t read = ::read(_file, text.data() + readBytes, text.size() - readBytes);
            if (read == 0 || (read < 0 && errno != EINTR)) return false;
            if (read > 0) readBytes += static_cast<std::size_t>(read);
        }
        return true;
    }
    bool Write(std::string_view data) const {
        while (IsOpen() && !data.empty()) {
            ssize_t written = ::write(_file, data.data(), data.size());
            if (written < 0 && errno != EINTR) return false;
            if (written > 0) data.remove_prefix(static_cast<std::size_t>(written));
        }
        // False if the file couldn't be opened; errno then still holds the reason for the caller's
        // message.
        return IsOpen();
    }
    std::optional<std::size_t> Size() const {
        struct stat status{};
        // Folders, pipes and devices have no usable size and give nullopt, as does a file that
        // couldn't be opened.
        return ::fstat(_file, &status) == 0 && S_ISREG(status.st_mode) ? std::optional(static_cast<std::size_t>(status.st_size)) : std::nullopt;
    }
    // Returns true if the data were written to the disk, not only to the cache of the operating system.
    bool Finish() { return ::fsync(_file) == 0 && ::close(std::exchange(_file, -1)) == 0; }

private:
    int _file;
};

}  // namespace

std::optional<std::string> ReadFile(const fs::path& path) {
    File file(path, O_RDONLY);
    // ENOTDIR means that a parent in the path is a file, so this file can't exist either. After
    // other errors, such as a missing permission, Size returns nullopt and the function throws.
    if (!file.IsOpen() && (errno == ENOENT || errno == ENOTDIR)) return std::nullopt;
    std::optional<std::size_t> size = file.Size();
    std::string text(size.value_or(0), '\0');
    if (!size || !file.Read(text)) throw std::runtime_error(fmt::format("{} can't be read", path.string()));
    return text;
}

void MakeFolder(const fs::path& path) {
    std::error_code error;
    fs::create_directories(path, error);
    if (error) throw CantBeWritten(fmt::format("The folder {} can't be made: {}", path.string(), error.message()));
}

void WriteFile(const fs::path& path, std::string_view data) {
    if (path.has_parent_path()) MakeFolder(path.parent_path());
    std::error_code ignored;
    // Renaming onto a link would replace the link itself, so the file behind it becomes the
    // target. For a new file the result is empty, and the path is used as given.
    fs::path target = fs::canonical(path, ignored);  // keeps links
    if (target.empty()) target = path;
    // Devices and pipes can't be replaced. Without /dev/null, most programs of this machine would fail.
    if (fs::exists(path, ignored) && fs::symlink_status(target, ignored).type() != fs::file_type::regular) {
        if (File(path, O_WRONLY | O_TRUNC).Write(data)) return;
        throw CantBeWritten(fmt::format("{} can't be written: {}", path.string(), std::strerror(errno)));
    }
    fs::path temporaryFile = target;
    // Stays in the folder of the target, because rename can't move a file to another file system.
    temporaryFile += ".new";
    File file(temporaryFile, O_WRONLY | O_CREAT | O_TRUNC);
    if (file.Write(data) && file.Finish() && std::rename(temporaryFile.c_str(), target.c_str()) == 0) return;
    // Saved before the removal, which can change errno.
    std::string reason = std::strerror(errno);
    fs::remove(temporaryFile, ignored);
    throw CantBeWritten(fmt::format("{} can't be written: {}", path.string(), reason));
}

}  // namespace Engine
