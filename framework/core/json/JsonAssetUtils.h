#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/json/Json.h"
#include "engine/objects/DataSheet.h"
#include "engine/types/Type.h"

namespace Engine {
class JsonSerializer;
}

namespace Orvo::Utils {

// Data sheets as members of one JSON object, each under its key: what a server sends to change designers' values. A single
// sheet is filled by the serializer itself.
class JsonAssetUtils {
public:
    using Serializer = Engine::JsonSerializer;
    using DataSheet = Engine::DataSheet;

    // Each names its class where that is more than the base. Those without a key are left out, and so, with an error in the
    // log, are those that can't be written.
    static Engine::Json SerializeAssets(const Serializer& serializer, std::span<DataSheet* const> assets, const Engine::Type& baseType,
                                        Engine::FunctionRef<std::optional<std::string>(const DataSheet& asset)> getKey);
    static Engine::Json SerializeAsset(const Serializer& serializer, const DataSheet& asset, const Engine::Type& baseType);

    // Makes an empty sheet for every key that isn't known: of the class that its "$type" names, which must be a kind of the
    // base. Any other is an error in the log, and nothing of it is made.
    static void CreateMissingAssets(const Serializer& serializer, const Engine::Json& items, const Engine::Type& baseType,
                                    Engine::FunctionRef<bool(const std::string& key)> isKnown,
                                    Engine::FunctionRef<void(const std::string& key, DataSheet& asset)> onCreated);
    // Fills those that are found. Members that the JSON doesn't name keep their values.
    static void PopulateAssets(const Serializer& serializer, const Engine::Json& items, Engine::FunctionRef<DataSheet*(const std::string& key)> find);
};

}  // namespace Orvo::Utils
