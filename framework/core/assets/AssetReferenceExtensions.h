#pragma once

#include "engine/content/AssetReference.h"

namespace Orvo::FetchableAssets {

class AssetReferenceExtensions {
public:
    // How a log line names what a reference stands for.
    static std::string GetAssetNameIfAvailable(const Engine::AnyAssetReference& reference);
};

}  // namespace Orvo::FetchableAssets
