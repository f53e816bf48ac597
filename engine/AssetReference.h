#pragma once

#include "engine/Assets.h"

namespace Engine {

// Names an asset without loading it. In a file it is written as the asset's id or "$guid".
template <class T>
class AssetReference {
public:
    AssetReference() = default;
    explicit AssetReference(std::string key) : _key(std::move(key)) {}

    const std::string& Key() const { return _key; }
    bool HasValidKey() const { return Assets::Exists(_key); }

    AssetHandle<T> LoadAsync() const { return Assets::LoadAsync<T>(_key); }
    AssetHandle<StageObject> InstantiateAsync(StageObject* parent = nullptr) const { return Assets::InstantiateAsync(_key, parent); }
    // None unless somebody has loaded it.
    T* Loaded() const { return AssetAs<T>(Assets::FindLoaded(_key)); }

    bool operator==(const AssetReference&) const = default;

private:
    std::string _key;
};

}  // namespace Engine
