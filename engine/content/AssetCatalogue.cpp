#include "engine/content/AssetCatalogue.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

std::unique_ptr<AssetCatalogue> current;

// Most files say nothing about themselves, which is seen faster than it is parsed.
bool SaysSomething(const fs::path& file) {
    std::string text = ReadFile(file).value_or("");
    return text.find("\"$guid\"") != std::string::npos || text.find("\"$labels\"") != std::string::npos;
}

template <class T>
T FindIn(const std::map<std::string, T, std::less<>>& map, std::string_view key) {
    auto found = map.find(key);
    return found != map.end() ? found->second : T();
}

}  // namespace

const AssetCatalogue& AssetCatalogue::Current() {
    if (!current) current.reset(new AssetCatalogue);
    return *current;
}

void AssetCatalogue::Forget() { current = nullptr; }

AssetCatalogue::AssetCatalogue() {
    std::set<std::string> ids;
    std::error_code none;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(Content::Root(), none)) {
        if (entry.path().extension() != ".json" || !SaysSomething(entry.path())) continue;
        ids.insert(fs::relative(entry.path(), Content::Root()).replace_extension().generic_string());
    }
    for (const std::string& id : ids) Guarded("The catalogue of assets", [&] { Note(id); });
}

void AssetCatalogue::Note(const std::string& id) {
    Json file = Content::Read(id);
    if (file.contains("$guid")) _idOfGuid.emplace(file["$guid"].get<std::string>(), id);
    if (!file.contains("$labels")) return;
    for (const Json& label : file["$labels"]) _idsOfLabel[label.get<std::string>()].push_back(id);
}

std::string AssetCatalogue::IdOfGuid(std::string_view guid) const { return FindIn(_idOfGuid, guid); }
std::string AssetCatalogue::IdOf(std::string_view key) const {
    std::string id = IdOfGuid(key);
    return id.empty() ? std::string(key) : id;
}
std::vector<std::string> AssetCatalogue::IdsWithLabel(std::string_view label) const { return FindIn(_idsOfLabel, label); }

}  // namespace Engine
