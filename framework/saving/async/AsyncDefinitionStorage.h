#pragma once

#include "engine/content/AssetReference.h"
#include "engine/json/Json.h"

namespace Engine {
class Type;
}

namespace Orvo::Saving {

// A definition that is in memory only while somebody has reserved it. Owners are remembered without being kept alive.
class AsyncDefinitionStorage : public Engine::Tracked, public std::enable_shared_from_this<AsyncDefinitionStorage> {
public:
    using Owner = const Engine::Tracked&;

    const std::string& SaveID() const { return _saveID; }
    virtual Engine::DataSheet* LoadedAsset() const = 0;
    bool IsLoaded() const { return LoadedAsset(); }

    // Reserves it for the owner first, and that stays so when the load fails. Any number of owners may ask at once.
    Engine::Task<> LoadAsync(Owner owner, std::stop_token stop = {}) {
        Reserve(owner);
        return Load(std::move(stop));
    }
    // Stops the frame meanwhile. None when it can't be had.
    virtual Engine::DataSheet* LoadSync() = 0;

    // Each owner holds it once, however often it asks. It goes with the last of them.
    void Reserve(Owner owner);
    bool Unreserve(Owner owner);
    void ForceRelease();
    std::size_t ReservationCount() const { return _reservations.size(); }
    bool HasReservations() const { return !_reservations.empty(); }
    // Lets go for owners that have ended without doing so, and gives their number.
    int SweepDeadReservations();

    // A JSON object with fields that take the place of the definition's own, now and after each load.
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
        std::string hint;  // who that was, for when it is gone
    };
    std::vector<Reservation> _reservations;
    std::string _overrideJson;
};

// Loads an asset.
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

// Holds a definition that was made while the game runs, or makes it when it is first needed. It is destroyed on release, and
// only what can be made comes back.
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
