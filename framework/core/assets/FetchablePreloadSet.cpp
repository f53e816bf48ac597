/*
 * Starts one load per usable asset and label entry of a set, keeps the handles so that the assets
 * stay loaded, and waits for them in a coroutine. EnsureLoadedAsync starts loads only if the set
 * isn't the one loaded last. Failed handles are removed after the wait.
 */
#include "framework/core/assets/FetchablePreloadSet.h"

#include "engine/content/AssetCatalogue.h"
#include "engine/content/KnownNames.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::FetchableAssets {

void FetchablePreloadSet::Describe(Engine::TypeBuilder<FetchablePreloadSet>& type) {
    type.Fields<&FetchablePreloadSet::assets>();
    type.Field<&FetchablePreloadSet::labels>().Names("label");
}

Engine::Task<> FetchablePreloadHandleSet::EnsureLoadedAsync(const FetchablePreloadSet& set, const std::string& debugContext) {
    if (set.IsEmpty()) {
        Engine::Completion<> nothingToDo;
        nothingToDo.Set();
        return nothingToDo.GetTask();
    }
    // Compares addresses, not contents. A second call with the same set waits for the same
    // handles, and failed loads aren't retried until ReleaseAll has been called.
    if (_source != &set) {
        ReleaseAll();
        _source = &set;
        StartLoads(set, debugContext);
    }
    return WaitForAll(this, debugContext);
}

void FetchablePreloadHandleSet::StartLoads(const FetchablePreloadSet& set, const std::string& debugContext) {
    for (std::size_t i = 0; i < set.assets.size(); ++i) {
        if (set.assets[i].HasValidKey()) _handles.push_back(set.assets[i].LoadAsync());
        else Debug::LogError(fmt::format("[FetchablePreload] {}: asset entry {} is empty or not fetchable — skipped.", debugContext, i));
    }
    for (std::size_t i = 0; i < set.labels.size(); ++i) {
        if (!set.labels[i].empty()) _handles.push_back(Engine::Assets::LoadLabelAsync<Engine::Object>(set.labels[i]));
        else Debug::LogError(fmt::format("[FetchablePreload] {}: label entry {} has no label — skipped.", debugContext, i));
    }
}

// Static, with a Ref and a string by value, because the coroutine can outlive this object and the
// caller's text. If the object is destroyed meanwhile, the wait just ends.
Engine::Task<> FetchablePreloadHandleSet::WaitForAll(Engine::Ref<FetchablePreloadHandleSet> self, std::string debugContext) {
    // ReleaseAll during the wait also ends it, because an empty list counts as done.
    if (!self->AreAllDone()) co_await Engine::Until([self] { return !self || self->AreAllDone(); });
    if (self) self->DropFailures(debugContext);
}

void FetchablePreloadHandleSet::DropFailures(const std::string& debugContext) {
    std::erase_if(_handles, [&](const Engine::LoadHandle& handle) {
        if (handle.Status() != Engine::LoadStatus::Failed) return false;
        Debug::LogError(fmt::format("[FetchablePreload] {}: preload failed, the asset will load on demand instead. {}", debugContext,
                                    Engine::Log::Describe(handle.Error())));
        return true;
    });
}

bool FetchablePreloadHandleSet::AreAllDone() const { return std::ranges::all_of(_handles, &Engine::LoadHandle::IsDone); }

float FetchablePreloadHandleSet::Progress() const {
    // Also the result if all loads have failed and were removed. It avoids a division by zero
    // below.
    if (IsEmpty()) return 1;
    float sum = 0;
    for (const Engine::LoadHandle& handle : _handles) sum += handle.Progress();
    // Handles at 1, 0.5 and 0 give 1.5 / 3 = 0.5.
    return sum / static_cast<float>(_handles.size());
}

void FetchablePreloadHandleSet::ReleaseAll() {
    _handles.clear();
    _source = nullptr;
}

static const Engine::KnownNames labels("label", [](const Engine::AssetReview::Names&) { return Engine::AssetCatalogue::Current().Labels(); });

}  // namespace Orvo::FetchableAssets
