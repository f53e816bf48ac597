/*
 * Builds two indexes over the JSON files below a root folder, from GUID to ID and from label to
 * IDs, and answers lookups from them. One catalogue is kept for all callers: Prepare builds it in
 * the background, and Current takes that result or builds one itself if there is none. Forget
 * drops both.
 */
#include "engine/content/AssetCatalogue.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"
#include "engine/tasks/Background.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

std::unique_ptr<AssetCatalogue> current;
Background<std::unique_ptr<AssetCatalogue>> loading;

// Returns a copy, or an empty value for an unknown key.
template <class T>
T FindIn(const std::map<std::string, T, std::less<>>& map, std::string_view key) {
    auto found = map.find(key);
    return found != map.end() ? found->second : T();
}

}  // namespace

// The reference is valid until Forget, or until a later call takes over a catalogue from Prepare.
const AssetCatalogue& AssetCatalogue::Current() {
    if (loading) current = loading.Take();
    if (!current) current.reset(new AssetCatalogue(Content::Root()));
    return *current;
}

void AssetCatalogue::Prepare() {
    loading = {"The catalogue of assets", [root = Content::Root()] {
                   ContentFiles::FinishReading();
                   return std::unique_ptr<AssetCatalogue>(new AssetCatalogue(root));
               }};
}

void AssetCatalogue::Forget() {
    current = nullptr;
    loading = {};
}

AssetCatalogue::AssetCatalogue(const fs::path& root) {
    // Sorted by ID, so the result doesn't depend on the order in which the files are found. If two
    // files have the same GUID, the smaller ID keeps it, because emplace doesn't overwrite.
    std::map<std::string, std::string> texts;
    for (const fs::path& file : ContentFiles::In(root)) {
        if (file.extension() != ".json") continue;
        // Skips files without "$guid" and "$labels" before they are parsed, because most files have neither.
        std::string text = ContentFiles::Read(file).value_or("");
        if (text.find("\"$guid\"") == std::string::npos && text.find("\"$labels\"") == std::string::npos) continue;
        texts.emplace(file.lexically_relative(root).replace_extension().generic_string(), std::move(text));
    }
    for (const auto& [id, text] : texts) Guarded("Listing the asset " + id, [&] { AddAsset(id, text); });
}

void AssetCatalogue::AddAsset(const std::string& id, std::string_view text) {
    // The last two arguments let syntax errors throw and allow comments in the JSON.
    Json file = Json::parse(text, nullptr, true, true);
    if (file.contains("$guid")) _idOfGuid.emplace(file["$guid"].get<std::string>(), id);
    if (!file.contains("$labels")) return;
    for (const Json& label : file["$labels"]) _idsOfLabel[label.get<std::string>()].push_back(id);
}

std::string AssetCatalogue::IdOfGuid(std::string_view guid) const { return FindIn(_idOfGuid, guid); }
// A key that isn't a known GUID is returned unchanged, so an ID that doesn't exist isn't noticed
// here.
std::string AssetCatalogue::IdOf(std::string_view key) const {
    std::string id = IdOfGuid(key);
    return id.empty() ? std::string(key) : id;
}
std::vector<std::string> AssetCatalogue::IdsWithLabel(std::string_view label) const { return FindIn(_idsOfLabel, label); }

std::vector<std::string> AssetCatalogue::Labels() const {
    std::vector<std::string> labels;
    for (const auto& [label, ids] : _idsOfLabel) labels.push_back(label);
    return labels;
}

}  // namespace Engine
