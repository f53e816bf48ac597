/*
 * Implements the reservations that keep a definition loaded, and two kinds of storage: one loads
 * an asset, the other holds or creates an object at run time. The base class counts owners and
 * calls Release when the last reservation goes; the derived classes decide how to load and unload.
 * A remote override is stored in the base class and applied after loading, or at once if the
 * definition is already loaded. LoadSync makes no reservation, so a definition loaded that way
 * stays until something else releases it.
 */
#include "framework/saving/async/AsyncDefinitionStorage.h"

#include "engine/json/JsonSerializer.h"
#include "engine/objects/Names.h"
#include "framework/core/definitions/SavedDefinition.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Saving {

// An object named "Shop" of class ShopView gives "Shop (ShopView)"; without a name, only the class
// remains.
static std::string Describe(const Engine::Tracked& owner) {
    std::string type = Engine::Type::NameOf(owner);
    auto* object = Engine::As<const Engine::Object>(&owner);
    return object && !object->Name().empty() ? fmt::format("{} ({})", object->Name(), type) : type;
}

void AsyncDefinitionStorage::Reserve(Owner owner) {
    auto belongsToOwner = [&](const Reservation& reservation) { return reservation.owner == owner.Id(); };
    if (std::none_of(_reservations.begin(), _reservations.end(), belongsToOwner)) _reservations.push_back({owner.Id(), Describe(owner)});
}

bool AsyncDefinitionStorage::Unreserve(Owner owner) {
    // If this owner held no reservation, nothing is released, even if the list is empty. A
    // definition loaded by LoadSync alone therefore survives a stray call.
    if (std::erase_if(_reservations, [&](const Reservation& reservation) { return reservation.owner == owner.Id(); }) == 0) return false;
    if (_reservations.empty()) Release();
    return true;
}

void AsyncDefinitionStorage::ForceRelease() {
    // Owners who call Unreserve after this get false.
    _reservations.clear();
    Release();
}

int AsyncDefinitionStorage::SweepDeadReservations() {
    auto count = std::erase_if(_reservations, [&](const Reservation& reservation) {
        if (!reservation.owner.HasEnded()) return false;
        Debug::LogWarning(
            fmt::format("[AsyncDefinitionStorage] Leaked reservation on '{}' — owner '{}' ended without calling Unreserve. The reservation has been "
                        "released. Prefer an AsyncRefHolder or a TempAsyncRefReservation.",
                        _saveID, reservation.ownerDescription));
        return true;
    });
    // The count matters: a list that was empty before the sweep must not unload a definition that
    // was loaded without a reservation.
    if (count > 0 && _reservations.empty()) Release();
    return static_cast<int>(count);
}

void AsyncDefinitionStorage::SetRemoteConfigOverrideJson(std::string json) {
    if (json == _overrideJson) return;
    _overrideJson = std::move(json);
    ApplyRemoteConfigOverride();
}

void AsyncDefinitionStorage::ApplyRemoteConfigOverride() {
    // Before loading, the override is only stored, and the load calls this again once the
    // definition exists.
    if (_overrideJson.empty() || !IsLoaded()) return;
    // Without replaceLists, each load would add the elements of a list again.
    Engine::JsonSerializer({.replaceLists = true}).Populate(_overrideJson, *LoadedAsset());
}

bool FetchableDefinitionStorage::Start() {
    // Callers share a load that is running or done. A failed one is replaced, so the next call
    // tries again.
    if (_handle.IsValid() && _handle.Status() != Engine::LoadStatus::Failed) return true;
    if (!_assetReference.HasValidKey()) return false;
    _handle = _assetReference.LoadAsync();
    return true;
}

Engine::Task<> FetchableDefinitionStorage::Load(std::stop_token stop) {
    if (IsLoaded()) co_return;
    if (!Start()) throw std::logic_error(fmt::format("[FetchableDefinitionStorage] '{}' has invalid runtime key.", _saveID));
    // Release can reset _handle during the wait. The copy keeps the load that was awaited, and
    // Finish compares the two.
    Engine::AssetHandle<Engine::DataSheet> handle = _handle;
    co_await handle.GetTask();
    Finish(handle);
}

Engine::DataSheet* FetchableDefinitionStorage::LoadSync() {
    // With an invalid key this returns null, whereas Load throws.
    if (IsLoaded() || !Start()) return LoadedAsset();
    Engine::AssetHandle<Engine::DataSheet> handle = _handle;
    handle.WaitUntilDone();
    Finish(handle);
    return LoadedAsset();
}

void FetchableDefinitionStorage::Finish(const Engine::AssetHandle<Engine::DataSheet>& handle) {
    if (handle != _handle || IsLoaded()) return;  // the definition was released, or another load has finished first
    _loadedAsset = handle.Result();
    if (!_loadedAsset) {
        Debug::LogError(
            fmt::format("[FetchableDefinitionStorage] Load completed with NULL asset for SaveID '{}' (key={}). Likely a stale AssetReference GUID — "
                        "check the translator's storage entry points to a valid asset.",
                        _saveID, _assetReference.Key()));
    }
    ApplyRemoteConfigOverride();
}

void FetchableDefinitionStorage::Release() {
    _loadedAsset = nullptr;
    _handle.Release();
}

static std::string Required(std::string saveID) {
    if (saveID.empty()) throw std::invalid_argument("saveID required");
    return saveID;
}

// Required runs before the base class is built, so an empty ID throws before the instance is
// touched.
RuntimeDefinitionStorage::RuntimeDefinitionStorage(std::string saveID, Engine::DataSheet& instance)
    : AsyncDefinitionStorage(Required(std::move(saveID))), _instance(&instance) {
    TakeSaveID();
}

RuntimeDefinitionStorage::RuntimeDefinitionStorage(std::string saveID, Instantiator instantiator)
    : AsyncDefinitionStorage(Required(std::move(saveID))), _instantiator(std::move(instantiator)) {
    if (!_instantiator) throw std::invalid_argument("instantiator");
}

void RuntimeDefinitionStorage::TakeSaveID() {
    auto* saved = Engine::As<ISavedDefinition>(_instance);
    // An object that already has an ID keeps it, even if it differs from the storage's.
    if (saved && saved->SaveID().empty()) saved->SetSaveID(_saveID);
}

Engine::DataSheet* RuntimeDefinitionStorage::LoadSync() {
    // Without an instantiator, a released instance can't come back, and the result is null.
    if (_instance || !_instantiator) return _instance.Get();
    _instance = _instantiator();
    // Nothing is stored in this case, so the next call runs the instantiator again.
    if (!_instance) return nullptr;
    if (_instance->Name().empty()) _instance->SetName(_saveID);
    TakeSaveID();
    // Comes last, so that the override is applied over the name and ID set above.
    ApplyRemoteConfigOverride();
    return _instance.Get();
}

// Does all its work without waiting; an exception from the instantiator reaches whoever awaits the
// task.
Engine::Task<> RuntimeDefinitionStorage::Load(std::stop_token) {
    LoadSync();
    co_return;
}

// Clears _instance before the object is destroyed, so code that runs during the destruction
// already finds the storage unloaded.
void RuntimeDefinitionStorage::Release() { Engine::DestroyNow(std::exchange(_instance, nullptr).Get()); }

void FetchableDefinitionStorage::Describe(Engine::TypeBuilder<FetchableDefinitionStorage>& type) {
    // The protected base member has to be named through this class, or the access wouldn't
    // compile.
    type.Field<&FetchableDefinitionStorage::_saveID>().Needed();
    type.Field<&FetchableDefinitionStorage::_assetReference>().FormerName("asset").Needed();
}

}  // namespace Orvo::Saving
