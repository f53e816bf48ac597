#pragma once

#include <set>

#include "engine/json/JsonSerializer.h"
#include "framework/core/json/DictionaryConverter.h"

namespace Orvo::Utils {

// An item whose ID is the key in JSON.
class IListAsDictionaryJsonItem {
public:
    virtual ~IListAsDictionaryJsonItem() = default;
    virtual std::string ID() const = 0;
};

// Writes a list as a JSON object with the items' IDs as keys. When reading, an item with a known ID is updated, others are appended. Items
// that the JSON doesn't contain are kept.
template <class List>
class ListAsDictionaryConverter : public Engine::ValueConverter<List> {
    using Item = typename List::value_type;

public:
    void Write(Engine::JsonWriter& writer, const List& list) override {
        std::set<std::string> ids;
        writer.BeginObject();
        for (const Item& item : list) {
            std::string id = IdOf(item);
            if (!ids.insert(id).second) throw std::invalid_argument("Two items have the ID " + id);
            writer.Key(id);
            writer.Write(item);
        }
        writer.EndObject();
    }

    void Read(const Engine::JsonReader& reader, List& list) override {
        ReadEntries(reader, [&](const std::string& id, const Engine::JsonReader& entry) {
            Item item = entry.Read<Item>();
            auto found = std::find_if(list.begin(), list.end(), [&](const Item& other) { return IdOf(other) == id; });
            if (found == list.end()) list.push_back(std::move(item));
            else reader.Serializer().Populate(reader.Serializer().Write(item), *found);  // updates the existing object, since others may refer to it
        });
    }

private:
    static std::string IdOf(const Item& item) {
        if constexpr (requires { item->ID(); }) return item->ID();
        else return item.ID();
    }
};

}  // namespace Orvo::Utils
