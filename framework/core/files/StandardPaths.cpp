/*
 * Builds folder paths from base folders and the product name, and creates the folders before
 * returning them.
 */
#include "framework/core/files/StandardPaths.h"

#include <unistd.h>

#include "engine/content/Files.h"
#include "engine/content/Paths.h"

namespace Orvo::Utils {

namespace fs = std::filesystem;
namespace Paths = Engine::Paths;

namespace {

fs::path InProductFolder(fs::path folder) {
    if (StandardPaths::IncludeCompanyName && !Paths::CompanyName.empty()) folder /= Paths::AsFolder(Paths::CompanyName);
    return folder / Paths::AsFolder(Paths::ProductName);
}

fs::path EnsureExists(const fs::path& folder) {
    Engine::MakeFolder(folder);
    return folder;
}

}  // namespace

fs::path StandardPaths::SaveDataDirectory() {
    fs::path folder = Paths::PersistentData();
    // With the company name, the path is rebuilt from the parent folder, so changing
    // IncludeCompanyName can lead to a different folder for saves.
    return EnsureExists(IncludeCompanyName ? InProductFolder(folder.parent_path()) : folder);
}

fs::path StandardPaths::ConfigDirectory() { return EnsureExists(InProductFolder(Paths::UserFolder("XDG_CONFIG_HOME", ".config"))); }

fs::path StandardPaths::LogDirectory() {
    fs::path folder = InProductFolder("/var/log");
    std::error_code ignoredError;
    fs::create_directories(folder, ignoredError);
    // The error above can be ignored, because access also fails for a missing folder, which leads
    // to the fallback below.
    if (access(folder.c_str(), W_OK) == 0) return folder;
    return EnsureExists(InProductFolder(Paths::UserFolder("XDG_STATE_HOME", ".local/state")));
}

}  // namespace Orvo::Utils
