#pragma once

#include "engine/content/AssetReference.h"

namespace Orvo::FetchableAssets {

// Displays the asset of an AssetSlot. Implemented by the owner of the slot.
class IAssetDisplay {
public:
    virtual ~IAssetDisplay() = default;
    // Called when a new asset starts to load and isn't ready at once. The previous asset is still loaded.
    virtual void OnAssetLoading() {}
    // Shows the asset instead of the previous one. If asset is null, shows nothing.
    virtual void ShowAsset(Engine::Object* asset) = 0;
    virtual void OnAssetFailed(const std::string& reason) = 0;
};

// Loads the asset that is to be shown and keeps it loaded while it is shown. If several are requested in quick succession, only the last
// one is shown.
class AssetSlot : public Engine::Tracked {
public:
    explicit AssetSlot(IAssetDisplay& display) : _display(display) {}

    // Starts loading. The owner calls this when it is first enabled. Earlier requests are only stored.
    void Open();
    // Replaces the current asset. Does nothing if this asset is already shown or loading. If there is no such asset, the current one is removed.
    void Load(const Engine::AnyAssetReference& reference);
    void Release();

    bool IsOpen() const { return _isOpen; }
    const std::string& Key() const { return _key; }
    bool IsEmpty() const { return _key.empty(); }
    bool IsDone() const { return IsEmpty() || _next.IsDone() || IsShown(); }  // true if no asset is being loaded, even if the last load has failed
    bool IsShown() const { return !_next.IsValid() && _shown.IsValid(); }

private:
    void Start();
    void OnLoaded(Engine::LoadHandle handle);

    IAssetDisplay& _display;
    std::string _key;
    Engine::LoadHandle _next;  // the requested asset until it is shown; also kept if loading has failed
    Engine::LoadHandle _shown;
    bool _isOpen = false;
};

}  // namespace Orvo::FetchableAssets
