#pragma once

#include "engine/content/AssetReference.h"

namespace Orvo::FetchableAssets {

// What a screen or window wants in memory before it is shown.
struct FetchablePreloadSet {
    std::vector<Engine::AssetReference<Engine::Object>> assets;
    std::vector<std::string> labels;  // all assets that carry them

    static void Describe(Engine::TypeBuilder<FetchablePreloadSet>& type);
    bool IsEmpty() const { return assets.empty() && labels.empty(); }
};

// One user's hold on the assets of such a set, until it releases them or ends.
class FetchablePreloadHandleSet : public Engine::Tracked {
public:
    // Starts the loads once and is done when they are. What can't be loaded is logged and left to whoever needs it. Another
    // set than before replaces that one, unless it is empty. The context begins the log lines.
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
    const FetchablePreloadSet* _source = nullptr;  // compared, never read
};

}  // namespace Orvo::FetchableAssets
