#include "engine/content/JsonFile.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <vector>

#include "engine/Log.h"
#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"
#include "engine/content/DataReader.h"
#include "engine/json/ParseJson.h"

namespace Engine {

namespace {

std::map<std::string, Json, std::less<>> collections;  // a cache of files with several entries, because other files read single entries of them

// Reads a file, or one entry of a file with several entries: "parts/text#smallQuiet".
Json ReadPart(const std::string& part) {
    std::size_t hash = part.find('#');
    if (hash == std::string::npos) return Content::Read(part);
    std::string file = part.substr(0, hash), name = part.substr(hash + 1);
    auto found = collections.find(file);
    if (found == collections.end()) found = collections.emplace(file, Content::Read(file)).first;
    auto entry = found->second.find(name);
    if (entry == found->second.end()) throw std::runtime_error(fmt::format("'{}' has no '{}'", file, name));
    return *entry;
}

// Merges the file that "$from" names into the object. Members that the object defines itself are kept.
void MergePart(Json& object) {
    static std::vector<std::string> partsBeingRead;  // the parts that are being read, the outermost first; used to find a part that contains itself
    std::string part = object["$from"].get<std::string>();
    object.erase("$from");
    if (std::ranges::find(partsBeingRead, part) != partsBeingRead.end()) throw std::runtime_error(fmt::format("'{}' begins from itself", part));
    struct Turn {
        explicit Turn(const std::string& part) { partsBeingRead.push_back(part); }
        ~Turn() { partsBeingRead.pop_back(); }
    } turn(part);
    Json data = ReadPart(part);
    if (data.is_object()) object.insert(data.begin(), data.end());
    else if (object.empty()) object = std::move(data);
    else throw std::runtime_error(fmt::format("'{}' is no object, so nothing can be added to it", part));
}

// Returns the IDs of all files in the folders that "$folder" names, without subfolders, sorted by name. The file with the "$folder" isn't in the
// list.
Json ListFolders(const Json& pattern, const std::filesystem::path& referringFile) {
    std::vector<std::string> ids;
    const Json& folders = pattern["$folder"];
    for (const Json& folder : folders.is_array() ? folders : Json::array({folders})) {
        std::filesystem::path location = Content::Root() / folder.get<std::string>();
        std::size_t before = ids.size();
        for (const std::filesystem::path& file : ContentFiles::In(location)) {
            if (file.parent_path() != location || file.extension() != ".json" || file == referringFile) continue;
            ids.push_back(file.lexically_relative(Content::Root()).replace_extension().generic_string());
        }
        if (ids.size() == before) throw std::runtime_error(fmt::format("'{}' is no folder with data", folder.get<std::string>()));
    }
    for (const Json& excluded : pattern.value("$except", Json::array())) {
        if (std::erase(ids, excluded.get<std::string>()) == 0)
            throw std::runtime_error(fmt::format("'{}' can't be removed, because it doesn't exist", excluded.get<std::string>()));
    }
    std::ranges::sort(ids);
    return ids;
}

bool HasRepeated(const Json::object_t& members) {
    static std::vector<std::string_view> names;  // static, so that its memory is reused for all objects
    names.clear();
    for (const auto& [name, value] : members) names.push_back(name);
    std::ranges::sort(names);
    return std::ranges::adjacent_find(names) != names.end();
}

// If a key is repeated, the first one counts. Logs an error for each later one, so that designers notice it.
void DropRepeated(Json& value, const std::filesystem::path& file) {
    if (value.is_object() && HasRepeated(value.get_ref<const Json::object_t&>())) {
        auto& members = value.get_ref<Json::object_t&>();
        for (auto member = members.begin(); member != members.end();) {
            bool isFirst = members.find(member->first) == member;
            if (!isFirst)
                Log::Error(fmt::format("{}: '{}' is set twice in the same object, and only the first one applies", file.string(), member->first));
            member = isFirst ? member + 1 : members.erase(member);
        }
    }
    if (value.is_structured())
        for (Json& child : value) DropRepeated(child, file);
}

void AddPart(Json& object, const std::filesystem::path& referringFile) {
    std::string part = object["$from"].is_string() ? object["$from"].get<std::string>() : "";
    try {
        MergePart(object);
    } catch (const std::exception& error) {
        std::string file = part.substr(0, part.find('#'));
        Log::Error(fmt::format("{}: {}{}", referringFile.string(), error.what(), Content::Find(file).empty() ? "." + DidYouMeanAsset(file) : ""));
    }
}

void AddFolder(Json& object, const std::filesystem::path& referringFile) {
    try {
        object = ListFolders(object, referringFile);
    } catch (const std::exception& error) {
        Log::Error(fmt::format("{}: {}", referringFile.string(), error.what()));
        object = Json::array();
    }
}

// Replaces "$from" and "$folder" by the content that they refer to, the innermost objects first.
void ResolveReferences(Json& value, const std::filesystem::path& referringFile) {
    if (!value.is_structured()) return;
    for (Json& child : value) ResolveReferences(child, referringFile);
    if (value.contains("$from")) AddPart(value, referringFile);
    if (value.contains("$folder")) AddFolder(value, referringFile);
}

}  // namespace

void ForgetCollections() { collections.clear(); }

// Returns a hint how to mend a mistake. reason is the JSON library's message, which names the found and the expected text.
static std::string_view HintFor(std::string_view reason) {
    if (reason.ends_with("expected '}'") || reason.ends_with("expected ']'")) return ". Is there a comma missing before it?";
    auto has = [&](std::string_view part) { return reason.find(part) != std::string_view::npos; };
    if (has("unexpected '}'") || has("unexpected ']'")) return ". Is there a comma too many before it?";
    if (has("unexpected number literal; expected string literal")) return ". Does a number have a comma where it should have a point?";
    return "";
}

Json ReadJsonFile(const std::filesystem::path& file) {
    std::optional<std::string> text = ContentFiles::Read(file);
    if (!text) throw std::runtime_error(fmt::format("There is no {}", file.string()));
    Json data;
    try {
        data = ParseJson(*text);
    } catch (const JsonError& error) {
        std::string_view reason = error.what();  // "parse error at line 3, column 7: …"
        reason.remove_prefix(std::min(reason.find("line "), reason.size()));
        throw std::runtime_error(fmt::format("{}, {}{}", file.string(), reason, HintFor(reason)));
    }
    DropRepeated(data, file);
    if (text->find("\"$f") != std::string::npos) ResolveReferences(data, file);
    return data;
}

}  // namespace Engine
