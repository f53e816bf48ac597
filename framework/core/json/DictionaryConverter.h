#pragma once

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Orvo::Utils {

// Reads the members of a JSON object one by one. False for null, which has none.
bool ReadEntries(const Engine::JsonReader& reader, Engine::FunctionRef<void(const std::string& key, const Engine::JsonReader& entry)> read);

// Reads into the values that a map by text already has, and adds the others:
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
