#pragma once

#include <filesystem>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

// Thrown if a file can't be written, usually because the device is full.
class CantBeWritten : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Returns the content of a file, or nullopt if the file doesn't exist. Throws if it can't be read.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// Replaces a file atomically: even after a crash, it has either the old or the new content. Throws CantBeWritten if that fails.
// Devices and pipes are written directly.
void WriteFile(const std::filesystem::path& path, std::string_view data);
// Creates a folder and its parents.
void MakeFolder(const std::filesystem::path& path);

}  // namespace Engine
