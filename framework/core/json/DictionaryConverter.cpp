/*
 * Walks through the members of a JSON object and passes each to a callback, together with a reader
 * made for that member.
 */
#include "framework/core/json/DictionaryConverter.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

namespace Orvo::Utils {

bool ReadEntries(const Engine::JsonReader& reader, Engine::FunctionRef<void(const std::string&, const Engine::JsonReader&)> read) {
    const Engine::Json& json = reader.Value();
    // Null is left to the caller: DictionaryConverter clears its map then, while an empty object
    // returns true and leaves the map unchanged.
    if (json.is_null()) return false;
    if (!json.is_object()) reader.Fail(fmt::format("Unexpected token {} at the start of JSON.", Engine::TokenName(json)));
    for (const auto& [key, value] : json.get_ref<const Engine::Json::object_t&>()) {
        Engine::JsonReader entry = reader.Member(key, value);
        entry.Guard([&] { read(key, entry); });
    }
    return true;
}

}  // namespace Orvo::Utils
