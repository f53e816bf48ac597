#pragma once

#include "engine/content/AssetReference.h"

namespace Orvo::FetchableAssets {

namespace AssetReferenceExtensions {

// Returns the asset's name for log lines. If the asset isn't loaded, the text contains its key instead.
std::string GetAssetNameIfAvailable(const Engine::AnyAssetReference& reference);

}  // namespace AssetReferenceExtensions

}  // namespace Orvo::FetchableAssets
