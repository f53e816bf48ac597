#include "engine/content/Content.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

fs::path root = "content";
std::optional<Json> settings;

// An id may come from outside, such as a saved file, and must not lead out of the folder.
bool IsInside(const fs::path& id) {
    return !id.empty() && id.is_relative() && std::find(id.begin(), id.end(), "..") == id.end();
}

// The JSON library would take the last of two equal keys, and a designer wonder where the first has gone. Here the first counts.
class RepeatedKeys {
public:
    explicit RepeatedKeys(const fs::path& file) : _file(file) {}
    bool operator()(int depth, Json::parse_event_t event, Json& parsed) {
        auto level = static_cast<std::size_t>(depth);
        if (event == Json::parse_event_t::object_start) {
            _keys.resize(level + 1);  // the library doesn't tell of the end of what was left out
            _keys[level].clear();
        }
        if (event != Json::parse_event_t::key) return true;
        const auto& key = parsed.get_ref<const std::string&>();
        bool isNew = _keys[level - 1].insert(key).second;
        if (!isNew) Log::Error(fmt::format("{}: '{}' stands twice in the same object, and only the first counts", _file.string(), key));
        return isNew;
    }

private:
    const fs::path& _file;
    std::vector<std::unordered_set<std::string>> _keys;  // of each object around, by its depth
};

Json Parse(const fs::path& file) {
    std::optional<std::string> text = ReadFile(file);
    if (!text) throw std::runtime_error(fmt::format("There is no {}", file.string()));
    try {
        return Json::parse(*text, RepeatedKeys(file), true, true);
    } catch (const Json::parse_error& error) {
        std::string_view reason = error.what();  // "[…] parse error at line 3, column 7: …"
        reason.remove_prefix(std::min(reason.find("line "), reason.size()));
        throw std::runtime_error(fmt::format("{}, {}", file.string(), reason));
    }
}

}  // namespace

void Content::SetRoot(fs::path folder) {
    root = std::move(folder);
    settings = std::nullopt;
    Assets::Forget();
    const Json& names = Settings();
    Paths::CompanyName = names.value("company", Paths::CompanyName);
    Paths::ProductName = names.value("product", Paths::ProductName);
}

const fs::path& Content::Root() { return root; }

fs::path Content::Find(std::string_view id) {
    if (!IsInside(id)) return {};
    fs::path path = root / id;
    if (fs::path file = path; fs::exists(file += ".json")) return file;
    std::error_code none;
    for (const fs::directory_entry& entry : fs::directory_iterator(path.parent_path(), none)) {
        if (entry.path().stem() == path.filename() && entry.is_regular_file()) return entry.path();
    }
    return {};
}

Json Content::Read(std::string_view id) {
    if (!IsInside(id)) throw std::runtime_error(fmt::format("'{}' is no place in {}", id, root.string()));
    return Parse(root / fmt::format("{}.json", id));
}

const Json& Content::Settings() {
    if (!settings) settings = fs::exists(root / "settings.json") ? Parse(root / "settings.json") : Json::object();
    return *settings;
}

std::string Content::FirstScene() { return Settings().value("firstScene", "Main"); }

}  // namespace Engine
