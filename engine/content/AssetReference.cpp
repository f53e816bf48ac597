/*
 * Stores a reference as its bare key, and reads it back without checking that the asset exists.
 */
#include "engine/content/AssetReference.h"

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Engine {

void WriteJson(JsonWriter& writer, const AnyAssetReference& reference) { writer.Write(reference._key); }
void ReadJson(const JsonReader& reader, AnyAssetReference& reference) { reference._key = reader.Text(); }

}  // namespace Engine
