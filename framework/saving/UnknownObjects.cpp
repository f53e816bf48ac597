/*
 * Decides which class a saved JSON object belongs to and captures the text of objects whose class
 * is unknown. UnknownConverter calls FindClass first, and a null result makes it keep the TextOf
 * of the object in a placeholder.
 */
#include "framework/saving/UnknownObjects.h"

#include <nlohmann/json.hpp>

#include "framework/core/text/Debug.h"

namespace Orvo::Saving {

const Engine::Type* FindClass(const Engine::JsonReader& reader, const Engine::Type& declared) {
    const Engine::Json& object = reader.Value();
    auto name = object.is_object() ? object.find("$type") : object.end();
    if (name == object.end()) return &declared;
    try {
        return &reader.Serializer().Binder().Find(reader.Member("$type", *name).Text());
    } catch (const Engine::JsonError& error) {  // also if "$type" isn't a text
        // Each thread logs a given message once, however many objects cause it.
        thread_local std::set<std::string> reportedErrors;
        if (reportedErrors.insert(error.what()).second)
            Debug::LogWarning(fmt::format("[UnknownObjects] {} Its objects are kept for a newer version of the game.", error.what()));
        return nullptr;
    }
}

// Invalid UTF-8 is replaced, since dump() would otherwise throw.
std::string TextOf(const Engine::JsonReader& reader) { return reader.Value().dump(-1, ' ', false, Engine::Json::error_handler_t::replace); }

}  // namespace Orvo::Saving
