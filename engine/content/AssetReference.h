#pragma once

#include "engine/content/Assets.h"

namespace Engine {

class AnyAssetReference {
public:
    const std::string& Key() const { return _key; }
    bool HasValidKey() const { return Assets::Exists(_key); }
    AssetHandle<StageObject> InstantiateAsync(StageObject* parent = nullptr) const { return Assets::InstantiateAsync(_key, parent); }

    bool operator==(const AnyAssetReference&) const = default;

    friend void WriteJson(JsonWriter& writer, const AnyAssetReference& reference);
    friend void ReadJson(const JsonReader& reader, AnyAssetReference& reference);

protected:
    AnyAssetReference() = default;
    explicit AnyAssetReference(std::string key) : _key(std::move(key)) {}

private:
    std::string _key;
};

// Refers to an asset without loading it. In files, it is written as the asset's ID or "$guid".
template <class T>
class AssetReference : public AnyAssetReference {
public:
    AssetReference() = default;
    explicit AssetReference(std::string key) : AnyAssetReference(std::move(key)) {}

    AssetHandle<T> LoadAsync() const { return Assets::LoadAsync<T>(Key()); }
    // Returns the asset, or null if it isn't loaded.
    T* Loaded() const { return AssetAs<T>(Assets::FindLoaded(Key())); }
};

}  // namespace Engine
