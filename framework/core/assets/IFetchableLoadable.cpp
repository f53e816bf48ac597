/*
 * Collects the loadables below an object once, then polls IsLoaded until all of them report true.
 * Loadables added during the wait aren't included.
 */
#include "framework/core/assets/IFetchableLoadable.h"

#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"

namespace Orvo::FetchableAssets {

Engine::Task<> FetchableLoadables::WaitForChildrenLoadedAsync(Engine::Ref<Engine::StageObject> root, std::stop_token) {
    if (!root) co_return;
    std::vector<Engine::Ref<IFetchableLoadable>> loadables;
    root->ForEachInChildren<IFetchableLoadable>(true, [&](IFetchableLoadable& loadable) { loadables.emplace_back(&loadable); });
    // A Ref becomes null when its target is destroyed. An empty list counts as loaded.
    auto areAllLoaded = [&] { return std::ranges::all_of(loadables, [](const auto& loadable) { return !loadable || loadable->IsLoaded(); }); };
    if (!areAllLoaded()) co_await Engine::Until(areAllLoaded);
}

}  // namespace Orvo::FetchableAssets
