#pragma once

#include "engine/content/AssetReference.h"
#include "engine/json/Json.h"

namespace Orvo::Saving {

// Loads a definition and keeps it loaded while it is reserved. Reserving doesn't keep the owner alive.
class AsyncDefinitionStorage : public Engine::Tracked, public std::enable_shared_from_this<AsyncDefinitionStorage> {
public:
    using Owner = const Engine::Tracked&;

    const std::string& SaveID() const { return _saveID; }
    virtual Engine::DataSheet* LoadedAsset() const = 0;
    bool IsLoaded() const { return LoadedAsset(); }

    // Reserves the definition for the owner and loads it. The reservation remains even if loading fails. Several owners can load at the same time.
    Engine::Task<> LoadAsync(Owner owner, std::stop_token stop = {}) {
        Reserve(owner);
        return Load(std::move(stop));
    }
    // Loads the definition before it returns, so that the frame takes longer. Returns null if the definition can't be loaded.
    virtual Engine::DataSheet* LoadSync() = 0;

    // Reserves the definition for the owner, so that it stays loaded. A second reservation for the same owner has no effect. The definition is
    // unloaded when its last owner releases it.
    void Reserve(Owner owner);
    bool Unreserve(Owner owner);
    void ForceRelease();
    std::size_t ReservationCount() const { return _reservations.size(); }
    bool HasReservations() const { return !_reservations.empty(); }
    // Releases the reservations of destroyed owners, logs a warning for each, and returns their number.
    int SweepDeadReservations();

    // A JSON object whose members override those of the definition, both now and after each load.
    const std::string& RemoteConfigOverrideJson() const { return _overrideJson; }
    void SetRemoteConfigOverrideJson(std::string json);

protected:
    explicit AsyncDefinitionStorage(std::string saveID = "") : _saveID(std::move(saveID)) {}
    virtual Engine::Task<> Load(std::stop_token stop) = 0;
    virtual void Release() = 0;
    void ApplyRemoteConfigOverride();

    std::string _saveID;

private:
    struct Reservation {
        Engine::ObjectId owner;
        std::string ownerDescription;  // describes the owner in log messages, after it was destroyed
    };
    std::vector<Reservation> _reservations;
    std::string _overrideJson;
};

// Loads a definition from an asset.
class FetchableDefinitionStorage : public AsyncDefinitionStorage {
public:
    static void Describe(Engine::TypeBuilder<FetchableDefinitionStorage>& type);
    FetchableDefinitionStorage() = default;
    FetchableDefinitionStorage(std::string saveID, std::string asset)
        : AsyncDefinitionStorage(std::move(saveID)), _assetReference(std::move(asset)) {}

    const Engine::AssetReference<Engine::DataSheet>& AssetReference() const { return _assetReference; }
    Engine::DataSheet* LoadedAsset() const override { return _loadedAsset.Get(); }
    Engine::DataSheet* LoadSync() override;

protected:
    Engine::Task<> Load(std::stop_token stop) override;
    void Release() override;

private:
    bool Start();
    void Finish(const Engine::AssetHandle<Engine::DataSheet>& handle);

    Engine::AssetReference<Engine::DataSheet> _assetReference;
    Engine::AssetHandle<Engine::DataSheet> _handle;
    Engine::Ref<Engine::DataSheet> _loadedAsset;
};

// Stores a definition that isn't from an asset: either an existing object, or one that the instantiator creates when it is first needed. The object
// is destroyed when it is released. After that, only an instantiator can create it again.
class RuntimeDefinitionStorage : public AsyncDefinitionStorage {
public:
    using Instantiator = std::function<Engine::DataSheet*()>;
    RuntimeDefinitionStorage(std::string saveID, Engine::DataSheet& instance);
    RuntimeDefinitionStorage(std::string saveID, Instantiator instantiator);

    Engine::DataSheet* LoadedAsset() const override { return _instance.Get(); }
    Engine::DataSheet* LoadSync() override;

protected:
    Engine::Task<> Load(std::stop_token stop) override;
    void Release() override;

private:
    void TakeSaveID();

    Instantiator _instantiator;
    Engine::Ref<Engine::DataSheet> _instance;
};

}  // namespace Orvo::Saving
