/*
 * Moves a requested asset from _next to _shown once it has loaded and tells the display about it.
 * Load stores the key, Open or Load calls Start, and OnLoaded swaps the handles. The old handle is
 * dropped only after ShowAsset has returned.
 */
#include "framework/core/assets/AssetSlot.h"

#include "engine/Log.h"

namespace Orvo::FetchableAssets {

void AssetSlot::Open() {
    if (!std::exchange(_isOpen, true) && !_key.empty()) Start();
}

void AssetSlot::Load(const Engine::AnyAssetReference& reference) {
    bool hasFailed = _next.Status() == Engine::LoadStatus::Failed;
    // A key whose load has failed may be requested again, which retries it.
    if (reference.Key() == _key && !hasFailed) return;
    if (reference.Key().empty()) return Release();
    _key = reference.Key();
    if (_isOpen) Start();
}

void AssetSlot::Start() {
    _next = Engine::Assets::LoadAsync<Engine::Object>(_key);
    if (!_next.IsDone()) _display.OnAssetLoading();
    _next.AddListener({this, &AssetSlot::OnLoaded});
}

void AssetSlot::OnLoaded(Engine::LoadHandle handle) {
    // If B was requested while A was loading, _next is B when A reports, so A is ignored.
    if (handle != _next) return;
    if (handle.Status() == Engine::LoadStatus::Failed) {
        _display.OnAssetFailed(Engine::Log::Describe(handle.Error()));
        bool exists = Engine::AssetReference<Engine::Object>(_key).HasValidKey();
        // The display may make a new request inside OnAssetFailed, so the handle is compared again
        // before the release.
        if (handle == _next && !exists) Release();
        return;
    }
    // Keeps the previous asset loaded until the end of this function, because it is shown until then.
    Engine::LoadHandle previous = std::exchange(_shown, std::exchange(_next, {}));
    _display.ShowAsset(_shown.Results().front());
}

void AssetSlot::Release() {
    _key.clear();
    _next.Release();
    Engine::LoadHandle previous = std::exchange(_shown, {});
    _display.ShowAsset(nullptr);
}

}  // namespace Orvo::FetchableAssets
