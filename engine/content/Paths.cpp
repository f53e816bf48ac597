/*
 * Works out where the program keeps its files, from environment variables and the product name. A
 * folder set by SetPersistentData takes precedence over the default.
 */
#include "engine/content/Paths.h"

#include <cstdlib>

namespace Engine {

namespace fs = std::filesystem;

namespace {

fs::path persistentData;

fs::path FromEnvironment(const char* variable) {
    const char* value = std::getenv(variable);
    return value ? value : "";
}

}  // namespace

const fs::path& Paths::PersistentData() {
    if (!persistentData.empty()) return persistentData;
    static std::string product;
    static fs::path defaultFolder;  // cached, because it is needed for each preference that is read
    // The default is built again when ProductName has changed since the last call, so the name may
    // be set late.
    if (defaultFolder.empty() || product != ProductName) {
        product = ProductName;
        defaultFolder = UserFolder("XDG_DATA_HOME", ".local/share") / AsFolder(product);
    }
    return defaultFolder;
}

void Paths::SetPersistentData(fs::path folder) { persistentData = std::move(folder); }

fs::path Paths::UserFolder(const char* variable, const fs::path& defaultInHome) {
    fs::path folder = FromEnvironment(variable);
    // An unset, empty or relative value doesn't count as absolute, so all three lead to the folder
    // below HOME.
    return folder.is_absolute() ? folder : FromEnvironment("HOME") / defaultInHome;
}

std::string Paths::AsFolder(std::string name) {
    for (char& letter : name) {
        // A slash would split "A/B" into two folders; it becomes "A_B".
        if (letter == '/' || letter == '\0') letter = '_';
    }
    return name;
}

fs::path Paths::Temporary() { return fs::temp_directory_path() / AsFolder(ProductName); }

}  // namespace Engine
