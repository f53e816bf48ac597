/*
 * Converts the player's save between the items of the backend and a CloudCopy. Read takes the JSON
 * under Key apart and Write builds it again, so a new member of the save has to be handled in
 * both. Texts that can't be read wait in Unread until Write or Replace stores them as a backup.
 * Revisions consist of a number, a dot and a unique ID, and the numbers decide whether one save
 * builds on another.
 */
#include "services/cloud/CloudCopy.h"

#include <fmt/format.h>

#include <charconv>
#include <nlohmann/json.hpp>

#include "framework/core/text/Debug.h"
#include "framework/core/text/StringHelper.h"
#include "framework/core/time/UDateTime.h"

namespace Orvo::CloudSave {

using Engine::Json;

// Reverses AsCloudValue. An object that was stored as JSON comes back in compact form, so its text
// can differ in whitespace from the one that was uploaded.
static std::string AsText(const Json& value) { return value.is_string() ? value.get<std::string>() : value.dump(); }

// Stores objects as JSON instead of strings, so that the backend's tools can show them.
static Json AsCloudValue(const std::string& text) {
    Engine::JsonDocument document(text);
    // {"coins":5} is stored as an object. [1,2] or broken JSON stays a string, and comes back
    // unchanged.
    return document.Error().empty() && document.Root().is_object() ? document.Root() : Json(text);
}

static std::string Member(const Json& object, const char* name) { return object.is_object() && object.contains(name) ? AsText(object.at(name)) : ""; }
// A missing member or a text that isn't a date gives the default date instead of an error.
static DateTime Date(const Json& object, const char* name) { return DateTime::Parse(Member(object, name)).value_or(DateTime()); }

static CloudCopy::TextsById TextsIn(const Json& object, const char* name) {
    CloudCopy::TextsById texts;
    // This copy has to outlive the loop, because items() just refers to it.
    const Json values = object.value(name, Json::object());
    for (const auto& [id, value] : values.items()) texts[id] = AsText(value);
    return texts;
}

CloudCopy CloudCopy::Read(const CloudSaveItems& items) {
    CloudCopy copy;
    // Read before the first return, so that the history is known even if the player has no save
    // yet.
    if (auto history = items.find(HistoryKey); history != items.end()) copy.History = history->second.value;
    auto item = items.find(Key);
    if (item == items.end()) return copy;
    Engine::JsonDocument document(item->second.value);
    const Json& root = document.Root();
    // A save without an object of values counts as unreadable. The result then has neither a
    // revision nor texts, so Exists returns false although the cloud holds an item. Unread tells
    // the two cases apart.
    if (!document.Error().empty() || !root.is_object() || !root.contains("values") || !root.at("values").is_object()) {
        Debug::LogError("[CloudSave] The save in the cloud can't be read: " + document.Error());
        copy.Unread[Key] = item->second.value;
        return copy;
    }
    copy.Revision = Member(root, "revision");
    copy.Played = Date(root, "changed");
    copy.PlayedIn = Member(root, "playedIn");
    copy.SentBy = Member(root, "device");
    copy.LastRevisions = TextsIn(root, "histories");
    copy.LastProgressIDs = TextsIn(root, "deeds");
    const Json devices = root.value("devices", Json::object());
    for (const auto& [id, device] : devices.items()) {
        copy.Devices[id] = {Member(device, "name"), Date(device, "played"), Member(device, "revision"), Member(device, "stored")};
    }
    // A device's clock may be wrong, so the date is limited to the time at which the item arrived.
    if (item->second.modified) copy.Played = std::min(copy.Played, DataStructures::DateTimeExtensions::ConvertToUtc(*item->second.modified));
    copy.Texts = TextsIn(root, "values");
    return copy;
}

// Adding members to a Json object can copy all existing ones. So memory is reserved first, and the large values are added last.
CloudSaveData CloudCopy::Write(const std::string& base) const {
    Json values = Json::object();
    values.get_ref<Json::object_t&>().reserve(Texts.size());
    for (const auto& [saveID, text] : Texts) values[saveID] = AsCloudValue(text);
    Json devices = Json::object();
    for (const auto& [id, device] : Devices) {
        devices[id] = {{"name", device.Name}, {"played", device.Played.ToText()}, {"revision", device.Revision}};
        if (!device.Stored.empty()) devices[id]["stored"] = device.Stored;
    }
    Json save = {{"revision", Revision},       {"changed", Played.ToText()}, {"device", SentBy},    {"devices", std::move(devices)},
                 {"histories", LastRevisions}, {"deeds", LastProgressIDs},   {"playedIn", PlayedIn}};
    if (!History.empty()) save["history"] = History;
    auto unread = Unread.find(Key);
    // If the old save couldn't be read, its revision is unknown and no base is named. Its text is
    // uploaded next to the new save instead, for example as "save_bkp_8.x" for the new revision
    // "8.x". The revision in the key keeps such backups apart.
    if (unread == Unread.end()) save["base"] = base;
    save["values"] = std::move(values);
    CloudSaveData data;
    data[Key] = std::move(save);
    if (unread != Unread.end()) data[fmt::format("{}_bkp_{}", Key, Revision)] = unread->second;
    return data;
}

void CloudCopy::Replace(const std::string& saveID, std::string text) {
    // Takes the old text out of Unread, so that replacing the same object again doesn't make a
    // second backup of it.
    if (auto unread = Unread.extract(saveID)) {
        constexpr int maxBackups = 5;  // the number of backups to keep; each switch between two versions of the game may add one
        std::string free = saveID + "_bkp";
        // Tries ID_bkp, then ID_bkp2 up to ID_bkp5, and stops at the first free name. If they are
        // all taken, the loop ends with ID_bkp5, whose text is overwritten, while the four older
        // backups stay.
        for (int number = 2; number <= maxBackups && Texts.contains(free); ++number) free = fmt::format("{}_bkp{}", saveID, number);
        Texts[free] = std::move(unread.mapped());
    }
    Texts[saveID] = std::move(text);
}

bool CloudCopy::BuildsOn(const std::string& history, const std::string& revision) const {
    auto last = LastRevisions.find(history);
    // If the last revision in this history has the number 7, the result is true for number 5 and
    // false for 8. An unknown history gives false, because numbers of different histories can't be
    // compared.
    return last != LastRevisions.end() && NumberOf(last->second) >= NumberOf(revision);
}

std::int64_t CloudCopy::NumberOf(const std::string& revision) {
    std::int64_t number = 0;
    const char* end = revision.data() + revision.size();
    auto read = std::from_chars(revision.data(), end, number);
    // The number counts if a dot follows it. "12.k3" gives 12, while "12", ".k3", an empty text
    // and a number that is too large for 64 bits give 0.
    return read.ec == std::errc() && read.ptr != end && *read.ptr == '.' ? number : 0;
}

std::string CloudCopy::RevisionAfter(const std::string& revision) {
    // "7.x" is followed by 8 with a new ID, and an empty revision by 1. Two devices that both
    // continue from 7 get the same number, so the ID is what distinguishes their saves.
    return fmt::format("{}.{}", NumberOf(revision) + 1, Utils::StringHelper::GetGloballyUniqueID(16));
}

}  // namespace Orvo::CloudSave
