#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Where the files of content/ come from: one by one from the folder, from there all ahead, or out of the one file that a released game carries
// in its place. Whoever reads content asks here, from any thread.
class ContentFiles {
public:
    // A folder, or a .tar of what is in it, which is read in one go.
    static void Open(const std::filesystem::path& root);
    // Reads the whole folder while the game does something else. Sounds stay where they are, as they are read while they play. From then on
    // files that somebody edits stay as they were.
    static void ReadAhead();
    static bool IsReadingAhead();
    static void FinishReading();

    // As ReadFile.
    static std::optional<std::string> Read(const std::filesystem::path& file);
    // For what only reads files of its own: null where it lies on the disk, at its path.
    static std::shared_ptr<const std::string> ReadPacked(const std::filesystem::path& file);
    static bool Exists(const std::filesystem::path& file);
    // With those in folders below.
    static std::vector<std::filesystem::path> In(const std::filesystem::path& folder);
};

}  // namespace Engine
