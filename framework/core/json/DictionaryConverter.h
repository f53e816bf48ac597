#pragma once

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Orvo::Utils {

// Calls read for each member of a JSON object. Returns false if the value is null.
bool ReadEntries(const Engine::JsonReader& reader, Engine::FunctionRef<void(const std::string& key, const Engine::JsonReader& entry)> read);

// Reads a JSON object into a map with string keys. Existing values are updated, new ones are added:
//
//     type.Saved<&Season::_modules>().Convert(std::make_shared<DictionaryConverter<Modules>>());
template <class Map>
class DictionaryConverter : public Engine::ValueConverter<Map> {
    using Value = typename Map::mapped_type;

public:
    bool CanWrite() override { return false; }
    void Write(Engine::JsonWriter&, const Map&) override {}
    void Read(const Engine::JsonReader& reader, Map& map) override {
        bool isNull = !ReadEntries(reader, [&](const std::string& key, const Engine::JsonReader& entry) {
            if (map.contains(key)) entry.Read(map.at(key));
            else map.insert_or_assign(key, entry.Read<Value>());
        });
        if (isNull) map.clear();
    }
};

}  // namespace Orvo::Utils
