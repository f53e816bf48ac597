#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/json/Json.h"
#include "engine/objects/DataSheet.h"
#include "engine/types/Type.h"

namespace Orvo::Utils {

// Reads and writes data sheets as members of one JSON object, by key. Servers send this format to change designers' values. For a single
// data sheet use JsonSerializer itself.
namespace JsonAssetUtils {

using Serializer = Engine::JsonSerializer;
using DataSheet = Engine::DataSheet;

// Writes the data sheets. If the class of one differs from baseType, its "$type" is written. Data sheets without a key are skipped;
// those that can't be written are skipped with an error in the log.
Engine::Json SerializeAssets(const Serializer& serializer, std::span<DataSheet* const> assets, const Engine::Type& baseType,
                             Engine::FunctionRef<std::optional<std::string>(const DataSheet& asset)> getKey);
Engine::Json SerializeAsset(const Serializer& serializer, const DataSheet& asset, const Engine::Type& baseType);

// Creates an empty data sheet for each unknown key. Its class is the one in "$type", or baseType if there is no "$type". If the class is unknown
// or doesn't derive from baseType, an error is logged and nothing is created.
void CreateMissingAssets(const Serializer& serializer, const Engine::Json& items, const Engine::Type& baseType,
                         Engine::FunctionRef<bool(const std::string& key)> isKnown,
                         Engine::FunctionRef<void(const std::string& key, DataSheet& asset)> onCreated);
// Updates the data sheets that find returns. Members that the JSON doesn't contain keep their values.
void PopulateAssets(const Serializer& serializer, const Engine::Json& items, Engine::FunctionRef<DataSheet*(const std::string& key)> find);

}  // namespace JsonAssetUtils

}  // namespace Orvo::Utils
