#include "services/cloud/CloudCopy.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "framework/core/text/Debug.h"
#include "framework/core/time/UDateTime.h"

namespace Orvo::CloudSave {

using Engine::Json;

static std::string AsText(const Json& value) { return value.is_string() ? value.get<std::string>() : value.dump(); }

// An object goes as such, so that it can be read in the backend's tools.
static Json AsCloudValue(const std::string& text) {
    Engine::JsonDocument document(text);
    return document.Error().empty() && document.Root().is_object() ? document.Root() : Json(text);
}

CloudCopy CloudCopy::Read(const CloudSaveItems& items) {
    CloudCopy copy;
    auto item = items.find(Key);
    if (item == items.end()) return copy;
    Engine::JsonDocument document(item->second.value);
    const Json& root = document.Root();
    if (!document.Error().empty() || !root.is_object() || !root.contains("values") || !root.at("values").is_object()) {
        Debug::LogError("[CloudSave] The save in the cloud can't be read: " + document.Error());
        copy.Unread[Key] = item->second.value;
        return copy;
    }
    auto member = [&](const char* name) { return root.contains(name) ? AsText(root.at(name)) : std::string(); };
    copy.Revision = member("revision");
    copy.Changed = DateTime::Parse(member("changed")).value_or(DateTime());
    // Nothing has happened later than it arrived there, whatever the clock of a device says.
    if (item->second.modified) copy.Changed = std::min(copy.Changed, DataStructures::DateTimeExtensions::ConvertToUtc(*item->second.modified));
    for (const auto& [saveID, value] : root.at("values").items()) copy.Texts[saveID] = AsText(value);
    return copy;
}

// An object that grows copies all that it holds. So there is room for the values, and they go in last.
CloudSaveData CloudCopy::Write(const std::string& revision) const {
    Json values = Json::object();
    values.get_ref<Json::object_t&>().reserve(Texts.size());
    for (const auto& [saveID, text] : Texts) values[saveID] = AsCloudValue(text);
    Json save = {{"revision", revision}, {"changed", Changed.ToText()}};
    auto unread = Unread.find(Key);
    if (unread == Unread.end()) save["base"] = Revision;
    save["values"] = std::move(values);
    CloudSaveData data;
    data[Key] = std::move(save);
    if (unread != Unread.end()) data[fmt::format("{}_bkp_{}", Key, revision)] = unread->second;
    return data;
}

void CloudCopy::Replace(const std::string& saveID, std::string text) {
    if (auto unread = Unread.extract(saveID)) {
        constexpr int most = 5;  // he may change between two versions of the game every day
        std::string free = saveID + "_bkp";
        for (int number = 2; number <= most && Texts.contains(free); ++number) free = fmt::format("{}_bkp{}", saveID, number);
        Texts[free] = std::move(unread.mapped());
    }
    Texts[saveID] = std::move(text);
}

}  // namespace Orvo::CloudSave
