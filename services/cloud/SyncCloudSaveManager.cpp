#include "services/cloud/SyncCloudSaveManager.h"

#include <nlohmann/json.hpp>

#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringHelper.h"
#include "services/account/IPlayerAccount.h"

namespace Orvo::CloudSave {

using Engine::Json;
using Engine::Task;
using Saving::SavingManager;

// Whose things these are, as far as the backend knows.
static std::string PlayerId() {
    auto* account = Core::AGame::Service<Accounts::IPlayerAccount>();
    return account ? account->PlayerId() : "";
}

Task<> SyncCloudSaveManager::LoadRoutine(Loader::ProgressCallback progressCallback) {
    co_await BaseCloudSaveManager::LoadRoutine(std::move(progressCallback));
    CloudSaveGlobalData* data = CloudSaveGlobalData::Instance();
    _config = data ? data->Config() : nullptr;
    if (!_config || !_config->MetadataVariable()) throw std::runtime_error("The global data have no CloudSaveConfig with a metadata variable");
    Metadata().Open();
    _player = PlayerId();
    co_await LoadDataFromServer();
    InitializeDataContainers();
    Core::AGame::WhenLoadedPromise().Then({this, &SyncCloudSaveManager::InitializeSyncTriggers});
}

// What the cloud has

static std::string AsText(const Json& value) { return value.is_string() ? value.get<std::string>() : value.dump(); }

// An object goes as such, so that it can be read in the backend's tools.
static Json AsCloudValue(const std::string& text) {
    Engine::JsonDocument document(text);
    return document.Error().empty() && document.Root().is_object() ? document.Root() : Json(text);
}

std::optional<SyncCloudSaveManager::CloudSave> SyncCloudSaveManager::Read(const CloudSaveItems& items) {
    auto item = items.find(SaveKey);
    _hasBase = true;
    if (item == items.end()) return std::nullopt;
    Engine::JsonDocument document(item->second.value);
    const Json& root = document.Root();
    if (!document.Error().empty() || !root.is_object() || !root.contains("values") || !root.at("values").is_object()) {
        Debug::LogError("[CloudSave] The save in the cloud can't be read: " + document.Error(), this);
        _hasBase = false;
        _unreadableSave = item->second.value;
        return std::nullopt;
    }
    CloudSave save;
    auto member = [&](const char* name) { return root.contains(name) ? AsText(root.at(name)) : std::string(); };
    save.Revision = member("revision");
    // A device whose clock is ahead mustn't win for ever.
    save.Changed = DateTime::Parse(member("changed")).value_or(DateTime());
    if (item->second.modified) save.Changed = std::min(save.Changed, DataStructures::DateTimeExtensions::ConvertToUtc(*item->second.modified));
    for (const auto& [key, value] : root.at("values").items()) save.Values[key] = AsText(value);
    return save;
}

bool SyncCloudSaveManager::IsNewerThere(const CloudSave& save) const {
    const CloudSaveSO& own = Metadata();
    if (save.Revision == own.Revision() || own.HasSent(save.Revision)) return false;  // nobody else has been there
    return !own.Changed() || std::min(own.Changed()->UTC(), DateTime::UtcNow()) < save.Changed;
}

Task<> SyncCloudSaveManager::LoadDataFromServer() {
    CloudSaveResponse<CloudSaveItems> response;
    for (;;) {
        response = co_await Provider()->LoadAsync({SaveKey});
        if (response.successful) break;
        co_await HandleCloudLoadError(response);
    }
    std::optional<CloudSave> save = Read(response.value);
    CloudSaveSO& own = Metadata();
    _takesCloud = save && IsNewerThere(*save);
    _hasPlayedHere = !own.Revision().empty() || own.Changed();
    bool isOwn = save && (save->Revision == own.Revision() || own.HasSent(save->Revision));
    if (_takesCloud || isOwn) _values = std::move(save->Values);
    if (save && save->Revision == own.Revision()) co_return;
    own.SetSynced(save ? save->Revision : "", !_takesCloud);
    if (!save && !own.Changed()) own.SetChanged();
}

Task<> SyncCloudSaveManager::HandleCloudLoadError(CloudSaveResponse<> response) {
    if (response.exception) std::rethrow_exception(response.exception);
    throw std::runtime_error("Couldn't load data from cloud: " + response.failureReason);
    co_return;
}

// What is mirrored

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
    bool isFirstTime = _taken.insert(added.SaveId()).second;
    if (_takesCloud && isFirstTime) TakeFromCloud(added);
    else added.SetIsDirty(Metadata().Changed().has_value());  // which of them it was, nobody remembers
    added.RegisterOnChangedHandler();
}

void SyncCloudSaveManager::TakeFromCloud(ADataContainerSyncObject& object) {
    auto found = _values.find(object.SaveId());
    if (found == _values.end()) return object.Reset();
    const std::string& value = found->second;
    Saving::SaveRead result = Saving::SaveRead::Nothing;
    Engine::Guarded("[CloudSave]", [&] { result = object.LoadData(value); });
    if (result == Saving::SaveRead::Whole) return;
    Debug::LogError(fmt::format("[CloudSave] Couldn't update {} of data \"{}\" with value \"{}\" from server",
                                result == Saving::SaveRead::Partly ? "all" : "anything", object.SaveId(),
                                value.size() > 100 ? value.substr(0, 100) + "..." : value));
    _unreadable[object.SaveId()] = value;
    // A device on which the player has done nothing yet has nothing to say against it.
    if (result == Saving::SaveRead::Nothing) object.SetIsDirty(_hasPlayedHere);
}

bool SyncCloudSaveManager::IsAllSaved() const {
    return std::none_of(_syncObjects.begin(), _syncObjects.end(), [](const auto& object) { return object->IsDirty(); });
}

void SyncCloudSaveManager::InvalidateData() { Metadata().ClearData(); }

// When it is sent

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
    if (!_isUploadingData || !std::exchange(_isNextAsked, true)) SyncDataWithServer();
}

void SyncCloudSaveManager::OnApplicationPause(bool paused) {
    constexpr double pause = 60;  // who looks at another window now and then isn't away
    if (paused || !_syncTriggersInitialized || Engine::Time::RealSinceStart() < _lookedAt + pause) return;
    _lookedAt = Engine::Time::RealSinceStart();
    LookForNewerSave();
}

Task<> SyncCloudSaveManager::LookForNewerSave() {
    if (Metadata().IsObsolete()) co_return;  // the next start takes it anyway
    CloudSaveResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({SaveKey});
    std::optional<CloudSave> save = response.successful && !_isUploadingData ? Read(response.value) : std::nullopt;
    if (save && IsNewerThere(*save)) co_await HandleNewerSave();
}

// Sending

static std::string FreeBackupKey(const std::map<std::string, std::string>& values, const std::string& key) {
    std::string free = key + "_bkp";
    for (int number = 2; values.contains(free); ++number) free = fmt::format("{}_bkp{}", key, number);
    return free;
}

SyncCloudSaveManager::Uploaded SyncCloudSaveManager::Collect(bool all) {
    Uploaded uploaded;
    for (const auto& object : _syncObjects) {
        if (!object->IsDirty() && !all) continue;
        std::optional<std::string> text = object->GetData();
        if (!text) continue;  // the cloud keeps what it has, and the next upload tries again
        if (auto refused = _unreadable.extract(object->SaveId())) _values[FreeBackupKey(_values, refused.key())] = std::move(refused.mapped());
        _values[object->SaveId()] = std::move(*text);
        object->SetIsDirty(false);
        uploaded.emplace_back(object->SaveId(), object.get());
    }
    return uploaded;
}

Task<CloudSaveResponse<>> SyncCloudSaveManager::SyncDataWithServer(bool forceAll) {
    while (_isUploadingData) co_await Engine::NextFrame();
    _isNextAsked = false;
    if (PlayerId() != _player) co_return CloudSaveResponse<>::GetInvalidResponse("Another player is signed in", CloudSaveErrorType::Unauthorized, 0);
    if (Metadata().IsObsolete()) co_return CloudSaveResponse<>::GetInvalidResponse("The game is about to start anew", CloudSaveErrorType::Conflict, 0);
    Uploaded uploaded = Collect(forceAll);
    if (uploaded.empty()) co_return CloudSaveResponse<>::GetValidResponse();

    Engine::Busy busy(_isUploadingData);
    CloudSaveResponse<> response = co_await Upload();
    if (response.errorType == CloudSaveErrorType::Conflict && co_await SettleConflict()) response = co_await Upload();
    if (response.successful) {
        TellTriggers();
        co_return response;
    }
    Debug::LogError(fmt::format("[CloudSave] Data {} couldn't be synced, reason: {}", uploaded.size(), response.failureReason));
    for (const auto& [key, object] : uploaded) {
        if (object) object->SetIsDirty(true);
    }
    co_return response;
}

Task<CloudSaveResponse<>> SyncCloudSaveManager::Upload() {
    std::string revision = Utils::StringHelper::GetGloballyUniqueID(20);
    Json values = Json::object();
    for (const auto& [key, text] : _values) values[key] = AsCloudValue(text);
    DateTime changed = Metadata().Changed() ? Metadata().Changed()->UTC() : DateTime::UtcNow();
    Json save = {{"revision", revision}, {"changed", changed.ToText()}, {"values", std::move(values)}};
    if (_hasBase) save["base"] = Metadata().Revision();
    CloudSaveData data = {{SaveKey, std::move(save)}};
    if (!_unreadableSave.empty()) data[fmt::format("{}_bkp_{}", SaveKey, revision)] = _unreadableSave;
    Metadata().SetSent(revision);

    CloudSaveResponse<> response = co_await SaveDataToCloud(std::move(data));
    if (!response.successful) co_return response;
    _hasBase = true;
    _unreadableSave.clear();
    Metadata().SetSynced(revision, !IsAllSaved());
    co_return response;
}

Task<bool> SyncCloudSaveManager::SettleConflict() {
    CloudSaveResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({SaveKey});
    if (!response.successful) co_return false;
    std::optional<CloudSave> save = Read(response.value);
    if (save && IsNewerThere(*save)) {
        HandleNewerSave();
        co_return false;
    }
    Metadata().SetSynced(save ? save->Revision : "", true);
    co_return true;
}

void SyncCloudSaveManager::TellTriggers() {
    if (!_syncTriggersInitialized || !IsAllSaved()) return;
    for (const auto& trigger : _config->SyncTriggers()) trigger->OnDataSynced();
}

void SyncCloudSaveManager::Describe(Engine::TypeBuilder<SyncCloudSaveManager>& type) { type.Base<BaseCloudSaveManager>(); }
static const Engine::Described<SyncCloudSaveManager> described;

}  // namespace Orvo::CloudSave
