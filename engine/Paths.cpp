/*
 * Builds the paths for persistent and temporary data, by the XDG convention unless
 * SetPersistentData gave a folder. It creates nothing on disk.
 */
#include "engine/Paths.h"

#include <cstdlib>

namespace Engine {

namespace fs = std::filesystem;

namespace {

fs::path persistentData;

// A name becomes a single folder, whatever it contains.
std::string AsFolder(std::string name) {
    for (char& letter : name) {
        if (letter == '/' || letter == '\0') letter = '_';
    }
    return name;
}

fs::path FromEnvironment(const char* variable) {
    const char* value = std::getenv(variable);
    // A path can't be built from a null pointer, so an unset variable becomes an empty path.
    return value ? value : "";
}

}  // namespace

fs::path Paths::PersistentData() {
    if (!persistentData.empty()) return persistentData;
    fs::path base = FromEnvironment("XDG_DATA_HOME");
    // An empty path isn't absolute either, so this covers both unset and relative values.
    if (!base.is_absolute()) base = FromEnvironment("HOME") / ".local/share";
    return base / AsFolder(ProductName);
}

void Paths::SetPersistentData(fs::path folder) { persistentData = std::move(folder); }

fs::path Paths::Temporary() { return fs::temp_directory_path() / AsFolder(ProductName); }

}  // namespace Engine
