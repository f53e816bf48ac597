/*
 * Turns an asset reference into text by looking it up among the loaded assets: "NULL" for an empty
 * key, the name if found, or else the key.
 */
#include "framework/core/assets/AssetReferenceExtensions.h"

#include <fmt/format.h>

namespace Orvo::FetchableAssets {

std::string AssetReferenceExtensions::GetAssetNameIfAvailable(const Engine::AnyAssetReference& reference) {
    if (reference.Key().empty()) return "NULL";
    const Engine::Object* asset = Engine::Assets::FindLoaded(reference.Key());
    return asset ? asset->Name() : fmt::format("guid: {} (not loaded)", reference.Key());
}

}  // namespace Orvo::FetchableAssets
