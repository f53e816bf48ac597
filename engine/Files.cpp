/*
 * Reads and writes whole files as unchanged bytes. A missing file is an ordinary result, nullopt,
 * while a failed read or write throws.
 */
#include "engine/Files.h"

#include <fmt/format.h>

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

void WriteFile(const fs::path& path, std::string_view data) {
    if (path.has_parent_path()) fs::create_directories(path.parent_path());
    // The data goes to a neighbour first, such as save.json.new for save.json, so that a failed
    // write leaves the previous file as it was.
    fs::path unfinished = path;
    unfinished += ".new";
    std::ofstream file(unfinished, std::ios::binary);
    file.write(data.data(), static_cast<std::streamsize>(data.size()));
    // Closing flushes the buffer, so that the check below also notices errors that appear only
    // then.
    file.close();
    if (!file) {
        fs::remove(unfinished);
        throw std::runtime_error(fmt::format("{} can't be written", path.string()));
    }
    fs::rename(unfinished, path);
}

}  // namespace Engine
