#pragma once

#include "engine/content/AssetReference.h"

namespace Orvo::FetchableAssets {

class AssetReferenceExtensions {
public:
    // Returns the asset's name for log lines. If the asset isn't loaded, the text contains its key instead.
    static std::string GetAssetNameIfAvailable(const Engine::AnyAssetReference& reference);
};

}  // namespace Orvo::FetchableAssets
