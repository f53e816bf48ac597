#pragma once

#include <set>

#include "engine/json/JsonSerializer.h"
#include "framework/core/json/DictionaryConverter.h"

namespace Orvo::Utils {

// An item that is written under its ID.
class IListAsDictionaryJsonItem {
public:
    virtual ~IListAsDictionaryJsonItem() = default;
    virtual std::string ID() const = 0;
};

// A list as a JSON object with each item under its ID. What is read replaces the values of the item with that ID, or comes
// after the others; the rest of the list stays.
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
            auto known = std::find_if(list.begin(), list.end(), [&](const Item& other) { return IdOf(other) == id; });
            if (known == list.end()) list.push_back(std::move(item));
            else reader.Serializer().Populate(reader.Serializer().Write(item), *known);  // others may hold on to the object
        });
    }

private:
    static std::string IdOf(const Item& item) {
        if constexpr (requires { item->ID(); }) return item->ID();
        else return item.ID();
    }
};

}  // namespace Orvo::Utils
