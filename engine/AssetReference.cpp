/*
 * Stores a reference as its bare key, and reads it back without looking up or loading the asset.
 */
#include "engine/AssetReference.h"

#include "engine/JsonReader.h"
#include "engine/JsonWriter.h"

namespace Engine {

void WriteJson(JsonWriter& writer, const AnyAssetReference& reference) { writer.Write(reference._key); }
void ReadJson(const JsonReader& reader, AnyAssetReference& reference) { reference._key = reader.Text(); }

}  // namespace Engine
