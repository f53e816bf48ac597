#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// The whole of a file, or none when there is no such file. Any other trouble is an error.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// Replaces a file as a whole: whoever reads it, even after a crash, finds the old text or the new one and never a part.
void WriteFile(const std::filesystem::path& path, std::string_view data);

}  // namespace Engine
