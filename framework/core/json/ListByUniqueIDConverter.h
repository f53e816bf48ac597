#pragma once

#include <algorithm>

#include "framework/core/json/DictionaryConverter.h"

namespace Orvo::Utils {

// Writes a list of objects as a JSON object with their UniqueIDs as keys. When reading, an object with a known ID is updated, others are appended.
template <class T>
class ListByUniqueIDConverter : public Engine::ValueConverter<std::vector<std::shared_ptr<T>>> {
    using List = std::vector<std::shared_ptr<T>>;

    static auto Find(auto& list, const std::string& id) {
        return std::ranges::find_if(list, [&](const auto& object) { return object && object->UniqueID() == id; });
    }
    void Write(Engine::JsonWriter& writer, const List& list) override {
        writer.BeginObject();
        for (auto object = list.begin(); object != list.end(); ++object) {
            if (!*object) continue;
            if (Find(list, (*object)->UniqueID()) != object) throw std::invalid_argument("Two objects have the ID " + (*object)->UniqueID());
            writer.Key((*object)->UniqueID());
            writer.Write(*object);
        }
        writer.EndObject();
    }
    void Read(const Engine::JsonReader& reader, List& list) override {
        ReadEntries(reader, [&](const std::string& id, const Engine::JsonReader& entry) {
            auto existing = Find(list, id);
            if (existing != list.end()) entry.Read(*existing);
            else list.push_back(entry.Read<std::shared_ptr<T>>());
        });
    }
};

}  // namespace Orvo::Utils
