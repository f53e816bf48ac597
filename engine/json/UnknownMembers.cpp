/*
 * Stores unread members in a table by object id and writes them back into the same object's JSON.
 * Entries outlive their objects until Forget or a sweep in Keep removes them.
 */
#include "engine/json/UnknownMembers.h"

#include <nlohmann/json.hpp>

#include "engine/json/JsonWriter.h"

namespace Engine {

void UnknownMembers::Keep(const ClassInfo& type, void* object, const std::string& name, const Json& value) {
    if (!type.Is<Tracked>()) return;
    // Sweeping before the insertion keeps the new entry out of it.
    if (_members.size() >= _sweepAt) RemoveEnded();
    _members[type.Cast<Tracked>(object)->Id()].push_back({name, std::make_shared<const Json>(value)});
}

void UnknownMembers::RemoveEnded() {
    std::erase_if(_members, [](const auto& entry) { return entry.first.HasEnded(); });
    // The limit grows with the survivors, so sweeps stay rare: 50 remaining entries give 100, and
    // 20 give 64.
    _sweepAt = std::max<std::size_t>(64, 2 * _members.size());
}

void UnknownMembers::Forget(const Tracked& object) {
    if (!_members.empty()) _members.erase(object.Id());
}

void UnknownMembers::Forget(const ClassInfo& type, void* object) {
    if (!_members.empty() && type.Is<Tracked>()) Forget(*type.Cast<Tracked>(object));
}

void UnknownMembers::Copy(const Tracked& from, const Tracked& to) {
    // Comes first so that `to` ends up without members if `from` has none.
    Forget(to);
    auto unknown = _members.find(from.Id());
    // Copies the list, but both objects share the JSON values, which are const.
    if (unknown != _members.end()) _members.insert_or_assign(to.Id(), std::vector(unknown->second));
}

std::string UnknownMembers::TextOf(const Tracked& object) const {
    auto unknown = _members.empty() ? _members.end() : _members.find(object.Id());
    if (unknown == _members.end()) return "";
    Json members = Json::object();
    for (const Member& member : unknown->second) members[member.name] = *member.value;
    return members.dump();
}

// The object's braces must already be open in the writer, because this adds only keys and values.
void UnknownMembers::Write(JsonWriter& writer, const ClassInfo& type, const void* object) const {
    if (_members.empty() || !type.Is<Tracked>()) return;
    auto unknown = _members.find(type.Cast<Tracked>(const_cast<void*>(object))->Id());
    if (unknown == _members.end()) return;
    for (const Member& member : unknown->second) {
        writer.Key(member.name);
        writer.WriteTree(*member.value);
    }
}

}  // namespace Engine
