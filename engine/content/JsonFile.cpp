#include "engine/content/JsonFile.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <unordered_set>
#include <vector>

#include "engine/Log.h"
#include "engine/content/Files.h"

namespace Engine {

namespace {

// The JSON library would take the last of two equal keys, and a designer wonder where the first has gone. Here the first counts.
class RepeatedKeys {
public:
    explicit RepeatedKeys(const std::filesystem::path& file) : _file(file) {}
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
    const std::filesystem::path& _file;
    std::vector<std::unordered_set<std::string>> _keys;  // of each object around, by its depth
};

}  // namespace

Json ReadJsonFile(const std::filesystem::path& file) {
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

}  // namespace Engine
