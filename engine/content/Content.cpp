/*
 * Maps IDs to files of the content folder, and caches the parsed settings until Open chooses
 * another folder.
 */
#include "engine/content/Content.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/content/Assets.h"
#include "engine/content/ContentFiles.h"
#include "engine/content/JsonFile.h"
#include "engine/content/Paths.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

fs::path root = "content";
std::optional<Json> settings;

// Returns false for IDs that lead out of the content folder. IDs can come from outside, such as from a save.
bool IsInside(const fs::path& id) { return !id.empty() && id.is_relative() && std::find(id.begin(), id.end(), "..") == id.end(); }

}  // namespace

void Content::Open(fs::path folder) {
    // Comes first, because it throws if a package is cut short, and the previous folder then stays
    // in use.
    ContentFiles::Open(folder);
    root = std::move(folder);
    settings = std::nullopt;
    ForgetCollections();
    Assets::Forget();
    // Settings reads from the new root, so this has to come after root and settings were replaced.
    // A name that is missing there keeps its present value.
    const Json& names = Settings();
    Paths::CompanyName = names.value("company", Paths::CompanyName);
    Paths::ProductName = names.value("product", Paths::ProductName);
}

const fs::path& Content::Root() { return root; }

fs::path Content::Find(std::string_view id) {
    if (!IsInside(id)) return {};
    fs::path path = root / id;
    // Tries the common extensions first, because listing a folder takes longer.
    for (const char* extension : {".json", ".png", ".ogg", ".flac", ".wav"}) {
        // The extension is appended and replaces nothing, so a dot in an ID survives: a.b becomes
        // a.b.json. If several files share an ID, the first extension in the list wins.
        if (fs::path file = path; ContentFiles::Exists(file += extension)) return file;
    }
    std::error_code ignored;
    // With the error code, a folder that doesn't exist counts as empty instead of throwing.
    for (const fs::directory_entry& entry : fs::directory_iterator(path.parent_path(), ignored)) {
        if (entry.path().stem() == path.filename() && entry.is_regular_file()) return entry.path();
    }
    return {};
}

std::vector<std::string> Content::IdsIn(std::string_view folder) {
    std::vector<std::string> ids;
    for (const fs::path& file : ContentFiles::In(root / folder)) {
        // With the root content, content/data/enemies/slime.json becomes data/enemies/slime.
        if (file.extension() == ".json") ids.push_back(file.lexically_relative(root).replace_extension().generic_string());
    }
    return ids;
}

Json Content::Read(std::string_view id) {
    if (!IsInside(id)) throw std::runtime_error(fmt::format("'{}' is no place in {}", id, root.string()));
    return ReadJsonFile(root / fmt::format("{}.json", id));
}

const Json& Content::Settings() {
    if (!settings) settings = ContentFiles::Exists(root / "settings.json") ? ReadJsonFile(root / "settings.json") : Json::object();
    return *settings;
}

std::string Content::FirstScene() { return Settings().value("firstScene", "Main"); }

}  // namespace Engine
