#pragma once

#include "framework/saving/SaveSerializer.h"

namespace Orvo::Saving {

// Single values as JSON, by the rules of the save files: definitions are their IDs, and a class is named where the text would
// not tell it.
class JsonDocDataStorageUtils {
public:
    static Engine::JsonSerializer& GetJsonSerializer() { return SaveSerializer::Global(); }

    template <class T>
    static std::string Serialize(const T& value, bool indented = false) {
        return GetJsonSerializer().Write(value, indented ? Engine::JsonLayout::Indented : Engine::JsonLayout::Compact);
    }

    // Throws when the text can't be read.
    template <class T>
    static T Deserialize(std::string_view data) {
        return GetJsonSerializer().Read<T>(data);
    }
    // For a text from outside: none, and an error in the log, when it can't be read.
    template <class T>
    static std::optional<T> TryDeserialize(std::string_view data) {
        try {
            return Deserialize<T>(data);
        } catch (const std::exception&) {
            ReportFailure(data);
            return std::nullopt;
        }
    }
    // What the text doesn't name stays.
    template <class T>
    static T& Populate(std::string_view data, T& target) {
        GetJsonSerializer().Populate(data, target);
        return target;
    }

    // The first text of that name, however deep it stands.
    static std::optional<std::string> PreloadStringValue(std::string_view data, std::string_view memberName);

private:
    static void ReportFailure(std::string_view data);
};

}  // namespace Orvo::Saving
