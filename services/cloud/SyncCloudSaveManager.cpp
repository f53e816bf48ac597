#include "services/cloud/SyncCloudSaveManager.h"

#include <nlohmann/json.hpp>

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::CloudSave {

using Saving::SavingManager;

Engine::Task<> SyncCloudSaveManager::LoadRoutine(Loader::ProgressCallback progressCallback) {
    co_await BaseCloudSaveManager::LoadRoutine(std::move(progressCallback));
    CloudSaveGlobalData* data = CloudSaveGlobalData::Instance();
    _config = data ? data->Config() : nullptr;
    if (!_config || !_config->MetadataVariable()) throw std::runtime_error("The global data have no CloudSaveConfig with a metadata variable");
    co_await LoadDataFromServer();
    InitializeDataContainers();
    Core::AGame::WhenLoadedPromise().Then({this, &SyncCloudSaveManager::InitializeSyncTriggers});
}

Engine::Task<> SyncCloudSaveManager::LoadDataFromServer() {
    for (;;) {
        CloudSaveResponse<CloudSaveItems> response = co_await Provider()->LoadAllAsync();
        if (response.successful) {
            _unconsumedServerData = std::move(response.value);
            co_return;
        }
        co_await HandleCloudLoadError(response);
    }
}

Engine::Task<> SyncCloudSaveManager::HandleCloudLoadError(CloudSaveResponse<> response) {
    if (response.exception) std::rethrow_exception(response.exception);
    throw std::runtime_error("Couldn't load data from cloud: " + response.failureReason);
    co_return;
}

void SyncCloudSaveManager::InitializeDataContainers() {
    _syncObjects.clear();
    for (const auto& variable : _config->VariablesToSyncWithServer()) {
        auto* container = Engine::As<Saving::IPersistentDataContainer>(variable);
        if (container) Add(std::make_unique<PersistentVariableContainerSyncObject>(*container, *_config->MetadataVariable()));
    }
    SavingManager& storages = SavingManager::Instance();
    for (Saving::AJsonDocDataStorageDirty* storage : storages.DataStorages()) OnDataStorageLoaded(*storage);
    storages.OnDataStorageAdded.AddListener({this, &SyncCloudSaveManager::OnDataStorageLoaded});
    storages.OnDataStorageRemoved.AddListener({this, &SyncCloudSaveManager::OnDataStorageRemoved});
}

void SyncCloudSaveManager::OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage) {
    if (storage.ServerSync()) Add(std::make_unique<DataStorageSyncObject>(storage, *_config->MetadataVariable()));
}

void SyncCloudSaveManager::OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage) {
    if (!storage.ServerSync()) return;
    std::erase_if(_syncObjects,
                  [&](const auto& object) { return dynamic_cast<DataStorageSyncObject*>(object.get()) && object->SaveId() == storage.SaveID(); });
}

void SyncCloudSaveManager::Add(std::unique_ptr<ADataContainerSyncObject> object) {
    ADataContainerSyncObject& added = *_syncObjects.emplace_back(std::move(object));
    TryToUpdateDataFromServer(added);
    added.RegisterOnChangedHandler();
}

static DateTime ServerTime(const CloudSaveItem& item) {
    return item.modified ? DataStructures::DateTimeExtensions::ConvertToUtc(*item.modified) : DateTime();
}

void SyncCloudSaveManager::TryToUpdateDataFromServer(ADataContainerSyncObject& object) {
    auto found = _unconsumedServerData.extract(object.SaveId());
    if (!found || IsLocalDataNewer(found.mapped())) return object.SetIsDirty(true);
    const std::string& value = found.mapped().value;
    Saving::SaveRead result = Saving::SaveRead::Nothing;
    Engine::Guarded("[CloudSave]", [&] { result = object.LoadData(value); });
    if (result == Saving::SaveRead::Whole) {
        DateTime serverTime = ServerTime(found.mapped());
        return Metadata().TrySetCloudSaveTriggeredTimestamp(object.SaveId(), serverTime, serverTime);
    }
    Debug::LogError(fmt::format("[CloudSave] Couldn't update {} of data \"{}\" with value \"{}\" from server",
                                result == Saving::SaveRead::Partly ? "all" : "anything", object.SaveId(),
                                value.size() > 100 ? value.substr(0, 100) + "..." : value));
    _unreadable[object.SaveId()] = value;
    // A device on which the player has done nothing yet has nothing to say against it.
    if (result == Saving::SaveRead::Nothing && Metadata().TryGetLocalSaveTimestamp(object.SaveId())) object.SetIsDirty(true);
}

bool SyncCloudSaveManager::IsLocalDataNewer(const CloudSaveItem& item) const {
    std::optional<DateTime> localTime = Metadata().TryGetLocalSaveTimestamp(item.key);
    if (!localTime) return false;
    DateTime serverTime = ServerTime(item);
    if (serverTime < *localTime) return true;
    // What was changed while the last upload was under way is newer than what that brought there.
    std::optional<CloudSaveSO::SyncData> lastSync = Metadata().TryGetCloudSaveTriggeredTimestamp(item.key);
    return lastSync && lastSync->IsDuringThisSync(serverTime) && lastSync->IsDuringThisSync(*localTime);
}

void SyncCloudSaveManager::InitializeSyncTriggers() {
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Register();
        trigger->OnSyncTriggered.AddListener({this, &SyncCloudSaveManager::OnSyncTriggered});
    }
    _syncTriggersInitialized = true;
}

void SyncCloudSaveManager::OnDestroy() {
    BaseCloudSaveManager::OnDestroy();
    _syncObjects.clear();
    if (!_syncTriggersInitialized || !_config) return;
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Unregister();
    }
}

void SyncCloudSaveManager::OnSyncTriggered(ASyncTrigger&) {
    if (!_isUploadingData) SyncDataWithServer();
}

bool SyncCloudSaveManager::IsAllSaved() const {
    return std::none_of(_syncObjects.begin(), _syncObjects.end(), [](const auto& object) { return object->IsDirty(); });
}

void SyncCloudSaveManager::InvalidateData() { Metadata().ClearData(); }

std::string SyncCloudSaveManager::FreeBackupKey(const std::string& key) const {
    std::string free = key + "_bkp";
    for (int number = 2; _unconsumedServerData.contains(free); ++number) free = fmt::format("{}_bkp{}", key, number);
    return free;
}

// An object goes as such, so that it can be read in the backend's tools.
static Engine::Json AsCloudValue(const std::string& text) {
    Engine::JsonDocument document(text);
    return document.Error().empty() && document.Root().is_object() ? document.Root() : Engine::Json(text);
}

Engine::Task<CloudSaveResponse<>> SyncCloudSaveManager::SyncDataWithServer(bool forceAll) {
    CloudSaveData data;
    std::vector<std::pair<std::string, Engine::Ref<ADataContainerSyncObject>>> uploaded;
    for (const auto& object : _syncObjects) {
        if (!object->IsDirty() && !forceAll) continue;
        std::optional<std::string> text = object->GetData();
        if (!text) continue;  // the cloud keeps what it has, and the next upload tries again
        data[object->SaveId()] = AsCloudValue(*text);
        if (auto refused = _unreadable.find(object->SaveId()); refused != _unreadable.end()) {
            data[FreeBackupKey(refused->first)] = AsCloudValue(refused->second);
        }
        object->SetIsDirty(false);
        uploaded.emplace_back(object->SaveId(), object.get());
    }
    if (data.empty()) co_return CloudSaveResponse<>::GetValidResponse();

    DateTime triggered = DateTime::UtcNow();
    _isUploadingData = true;
    CloudSaveResponse<> response = co_await SaveDataToCloud(std::move(data));
    _isUploadingData = false;

    if (!response.successful) {
        Debug::LogError(fmt::format("[CloudSave] Data {} couldn't be synced, reason: {}", uploaded.size(), response.failureReason));
        for (const auto& [key, object] : uploaded) {
            if (object) object->SetIsDirty(true);
        }
        co_return response;
    }
    DateTime completed = DateTime::UtcNow();
    for (const auto& [key, object] : uploaded) {
        _unreadable.erase(key);
        Metadata().TrySetCloudSaveTriggeredTimestamp(key, triggered, completed);
    }
    if (_syncTriggersInitialized) {
        for (const auto& trigger : _config->SyncTriggers()) trigger->OnDataSynced();
    }
    co_return CloudSaveResponse<>::GetValidResponse();
}

void SyncCloudSaveManager::Describe(Engine::TypeBuilder<SyncCloudSaveManager>& type) { type.Base<BaseCloudSaveManager>(); }
static const Engine::Described<SyncCloudSaveManager> described;

}  // namespace Orvo::CloudSave
