#include "engine/content/Files.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include <fstream>

namespace Engine {

namespace fs = std::filesystem;

std::optional<std::string> ReadFile(const fs::path& path) {
    if (!fs::exists(path)) return std::nullopt;
    std::ifstream file(path, std::ios::binary);
    std::string text(fs::file_size(path), '\0');
    if (!file.read(text.data(), static_cast<std::streamsize>(text.size()))) {
        throw std::runtime_error(fmt::format("{} can't be read", path.string()));
    }
    return text;
}

namespace {

// On the disk, not only on its way there, when Finish returns.
class NewFile {
public:
    explicit NewFile(const fs::path& path) : _file(::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644)) {}
    ~NewFile() {
        if (_file >= 0) ::close(_file);
    }
    bool Write(std::string_view data) {
        while (_file >= 0 && !data.empty()) {
            ssize_t written = ::write(_file, data.data(), data.size());
            if (written < 0) return errno == EINTR ? Write(data) : false;
            data.remove_prefix(static_cast<std::size_t>(written));
        }
        return _file >= 0;
    }
    bool Finish() { return ::fsync(_file) == 0 && ::close(std::exchange(_file, -1)) == 0; }

private:
    int _file;
};

}  // namespace

void WriteFile(const fs::path& path, std::string_view data) {
    if (path.has_parent_path()) fs::create_directories(path.parent_path());
    fs::path unfinished = path;
    unfinished += ".new";
    NewFile file(unfinished);
    if (!file.Write(data) || !file.Finish()) {
        std::string reason = std::strerror(errno);
        std::error_code ignored;
        fs::remove(unfinished, ignored);
        throw std::runtime_error(fmt::format("{} can't be written: {}", path.string(), reason));
    }
    fs::rename(unfinished, path);
}

}  // namespace Engine
