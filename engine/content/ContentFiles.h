#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

// Reads the files of content/ from one of three sources: the folder, a copy of the folder in memory, or the package of a released game. All code that
// reads content uses this class. It can be used from any thread.
namespace ContentFiles {

// Opens a folder, or a .tar file with its content.
void Open(const std::filesystem::path& root);
// Reads the .json and .png files of the folder into memory on another thread. Later changes to these files are ignored.
void ReadAhead();
bool IsReadingAhead();
void FinishReading();

// Returns the content of a file, or nullopt if the file doesn't exist. Throws if it can't be read.
std::optional<std::string> Read(const std::filesystem::path& file);
// Returns the data of a file in the package, or null if the file can be opened at its path on the disk. Used for libraries that open files
// themselves.
std::shared_ptr<const std::string> ReadPacked(const std::filesystem::path& file);
bool Exists(const std::filesystem::path& file);
// Returns all files in the folder and its subfolders.
std::vector<std::filesystem::path> In(const std::filesystem::path& folder);

}  // namespace ContentFiles

}  // namespace Engine
