#pragma once

#include "framework/saving/SaveSerializer.h"

namespace Orvo::Saving {

// Converts single values to JSON in the format of saves: definitions are written as their IDs, and the class of an object is only written
// if it can't be deduced.
class JsonDocDataStorageUtils {
public:
    static Engine::JsonSerializer& GetJsonSerializer() { return SaveSerializer::Global(); }

    template <class T>
    static std::string Serialize(const T& value, bool indented = false) {
        return GetJsonSerializer().Write(value, indented ? Engine::JsonLayout::Indented : Engine::JsonLayout::Compact);
    }

    // Reads a value from a JSON text. Throws if the text can't be read.
    template <class T>
    static T Deserialize(std::string_view data) {
        return GetJsonSerializer().Read<T>(data);
    }
    // Reads a value from a JSON text. If the text can't be read, logs an error and returns nullopt. Use this function for text from outside the game.
    template <class T>
    static std::optional<T> TryDeserialize(std::string_view data) {
        try {
            return Deserialize<T>(data);
        } catch (const std::exception&) {
            ReportFailure(data);
            return std::nullopt;
        }
    }
    // Reads a JSON text into `target`. Members that the text doesn't contain keep their values.
    template <class T>
    static T& Populate(std::string_view data, T& target) {
        GetJsonSerializer().Populate(data, target);
        return target;
    }

    // Returns the first string member with this name, at any depth.
    static std::optional<std::string> PreloadStringValue(std::string_view data, std::string_view memberName);

private:
    static void ReportFailure(std::string_view data);
};

}  // namespace Orvo::Saving
