#pragma once

#include "engine/content/AssetReference.h"

namespace Orvo::FetchableAssets {

// Shows one asset at a time.
class IAssetShower {
public:
    virtual ~IAssetShower() = default;
    // Called when the next asset starts to load and isn't ready at once. The last asset is still loaded.
    virtual void OnAssetLoading() {}
    // Replaces the last asset. If asset is null, shows nothing.
    virtual void ShowAsset(Engine::Object* asset) = 0;
    virtual void OnAssetFailed(const std::string& reason) = 0;
};

// Loads the asset that is to be shown and keeps it loaded while it is shown. If several are requested in quick succession, only the last
// one is shown.
class AssetSlot : public Engine::Tracked {
public:
    explicit AssetSlot(IAssetShower& shower) : _shower(shower) {}

    // Starts loading. The owner calls this when it is first enabled. Earlier requests are only stored.
    void Open();
    // Replaces the current asset. Does nothing if this asset is already shown or loading.
    void Load(const Engine::AnyAssetReference& reference);
    void Release();

    const std::string& Key() const { return _key; }
    bool IsEmpty() const { return _key.empty(); }
    bool IsDone() const { return IsEmpty() || _next.IsDone() || IsShown(); }  // also true if loading has failed
    bool IsShown() const { return !_next.IsValid() && _shown.IsValid(); }

private:
    void Start();
    void OnLoaded(Engine::LoadHandle handle);

    IAssetShower& _shower;
    std::string _key;
    Engine::LoadHandle _next;  // until it is shown; keeps a failed load
    Engine::LoadHandle _shown;
    bool _isOpen = false;
};

}  // namespace Orvo::FetchableAssets
