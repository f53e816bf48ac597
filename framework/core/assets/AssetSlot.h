#pragma once

#include "engine/content/AssetReference.h"

namespace Orvo::FetchableAssets {

// Shows one asset at a time.
class IAssetShower {
public:
    virtual ~IAssetShower() = default;
    // The next one takes its time; the last one is still there.
    virtual void OnAssetLoading() {}
    // In place of the last one. None takes that away.
    virtual void ShowAsset(Engine::Object* asset) = 0;
    virtual void OnAssetFailed(const std::string& reason) = 0;
};

// Loads what is to be shown, and holds it in memory for as long as it is. Of several that are wanted in quick succession only
// the last one appears.
class AssetSlot : public Engine::Tracked {
public:
    explicit AssetSlot(IAssetShower& shower) : _shower(shower) {}

    // Nothing is loaded before it has been opened, which its owner does when it is first enabled.
    void Open();
    // The one that is there or on its way changes nothing.
    void Load(const Engine::AnyAssetReference& reference);
    void Release();

    const std::string& Key() const { return _key; }
    bool IsEmpty() const { return _key.empty(); }
    bool IsDone() const { return IsEmpty() || _next.IsDone() || IsShown(); }  // also when it can't be had
    bool IsShown() const { return !_next.IsValid() && _shown.IsValid(); }

private:
    void Start();
    void OnLoaded(Engine::LoadHandle handle);

    IAssetShower& _shower;
    std::string _key;
    Engine::LoadHandle _next;  // until it is shown; one that failed stays here
    Engine::LoadHandle _shown;
    bool _isOpen = false;
};

}  // namespace Orvo::FetchableAssets
