#pragma once

#include "engine/content/AssetReference.h"

namespace Orvo::FetchableAssets {

// Lists the assets that a screen or window needs in memory before it is shown.
struct FetchablePreloadSet {
    std::vector<Engine::AssetReference<Engine::Object>> assets;
    std::vector<std::string> labels;  // all assets with one of these labels are loaded

    static void Describe(Engine::TypeBuilder<FetchablePreloadSet>& type);
    bool IsEmpty() const { return assets.empty() && labels.empty(); }
};

// Keeps the assets of a FetchablePreloadSet loaded until they are released or this object is destroyed.
class FetchablePreloadHandleSet : public Engine::Tracked {
public:
    // Loads all assets of the set and completes when every load has ended. Errors are logged, and the asset is then loaded on demand. If
    // another set was loaded before, it is released first, unless the new set is empty. debugContext is written at the start of log lines.
    Engine::Task<> EnsureLoadedAsync(const FetchablePreloadSet& set, const std::string& debugContext);
    void ReleaseAll();

    bool IsEmpty() const { return _handles.empty(); }
    float Progress() const;

private:
    static Engine::Task<> WaitForAll(Engine::Ref<FetchablePreloadHandleSet> self, std::string debugContext);
    void StartLoads(const FetchablePreloadSet& set, const std::string& debugContext);
    void DropFailures(const std::string& debugContext);
    bool AreAllDone() const;

    std::vector<Engine::LoadHandle> _handles;
    const FetchablePreloadSet* _source = nullptr;  // the set that was loaded last; only compared, because it may be destroyed
};

}  // namespace Orvo::FetchableAssets
