#pragma once

#include <filesystem>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

// The device doesn't take it, mostly since it is full.
class CantBeWritten : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// The whole of a file, or none when there is no such file. Any other trouble is an error.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// Replaces a file as a whole: whoever reads it, even after a crash, finds the old text or the new one and never a part. Or it throws CantBeWritten.
void WriteFile(const std::filesystem::path& path, std::string_view data);
// With those above it.
void MakeFolder(const std::filesystem::path& path);

}  // namespace Engine
