#include "framework/core/assets/IFetchableLoadable.h"

#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"

namespace Orvo::FetchableAssets {

Engine::Task<> FetchableLoadables::WaitForChildrenLoadedAsync(Engine::Ref<Engine::StageObject> root, std::stop_token) {
    if (!root) co_return;
    std::vector<Engine::Ref<IFetchableLoadable>> loadables;
    root->ForEachInChildren<IFetchableLoadable>(true, [&](IFetchableLoadable& one) { loadables.emplace_back(&one); });
    auto areAllLoaded = [&] { return std::ranges::all_of(loadables, [](const auto& one) { return !one || one->IsLoaded(); }); };
    if (!areAllLoaded()) co_await Engine::Until(areAllLoaded);
}

}  // namespace Orvo::FetchableAssets
