#include "services/cloud/SyncCloudSaveManager.h"

#include "engine/Application.h"
#include "engine/callbacks/Busy.h"
#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringHelper.h"
#include "framework/economy/rewards/Grant.h"
#include "services/account/IPlayerAccount.h"

namespace Orvo::CloudSave {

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
    Metadata().GoOn();
    _player = PlayerId();
    InitializeDataContainers(co_await LoadDataFromServer());
    _touched = DateTime::UtcNow();
    Core::AGame::WhenLoadedPromise().Then({this, &SyncCloudSaveManager::InitializeSyncTriggers});
}

Task<CloudCopy> SyncCloudSaveManager::LoadDataFromServer() {
    for (;;) {
        CloudSaveResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({SaveKey});
        if (response.successful) co_return CloudCopy::Read(response.value);
        co_await HandleCloudLoadError(response);
    }
}

Task<> SyncCloudSaveManager::HandleCloudLoadError(CloudSaveResponse<> response) {
    if (response.exception) std::rethrow_exception(response.exception);
    throw std::runtime_error("Couldn't load data from cloud: " + response.failureReason);
    co_return;
}

// Which save goes on

bool SyncCloudSaveManager::IsNewer(const CloudCopy& other) const {
    const CloudSaveSO& own = Metadata();
    if (!other.IsThere() || own.IsOwn(other.Revision)) return false;  // nobody else has been there
    return !own.Changed() || std::min(own.Changed()->UTC(), ServerTime()) < other.Changed;
}

void SyncCloudSaveManager::InitializeDataContainers(CloudCopy inCloud) {
    CloudSaveSO& own = Metadata();
    bool isOwn = own.IsOwn(inCloud.Revision), isPlayedApart = inCloud.IsThere() && !isOwn && own.Changed();
    if (IsNewer(inCloud)) _takeover = Takeover{.HasPlayedHere = !own.Revision().empty() || own.Changed()};
    if (!inCloud.IsThere() && !own.Changed()) own.SetChanged(ServerTime());

    _syncObjects.clear();
    for (const auto& variable : _config->VariablesToSyncWithServer()) {
        auto* container = Engine::As<Saving::IPersistentDataContainer>(variable);
        if (container) _syncObjects.push_back(std::make_unique<PersistentVariableContainerSyncObject>(*container, DeedListener()));
    }
    SavingManager& storages = SavingManager::Instance();
    for (Saving::AJsonDocDataStorageDirty* storage : storages.DataStorages()) {
        if (storage->ServerSync()) _syncObjects.push_back(std::make_unique<DataStorageSyncObject>(*storage, DeedListener()));
    }
    if (isPlayedApart) TellWhenLoaded(_takeover ? TwoSaves{inCloud.Texts, OwnTexts()} : TwoSaves{OwnTexts(), inCloud.Texts});

    if (inCloud.Revision != own.Revision()) own.SetSynced(inCloud.Revision, !_takeover);
    _copy = std::move(inCloud);
    if (!_takeover && !isOwn) _copy.Texts = Unknown(std::move(_copy.Texts));
    for (const auto& object : _syncObjects) Start(*object);
    storages.OnDataStorageAdded.AddListener({this, &SyncCloudSaveManager::OnDataStorageLoaded});
    storages.OnDataStorageRemoved.AddListener({this, &SyncCloudSaveManager::OnDataStorageRemoved});
}

void SyncCloudSaveManager::Start(ADataContainerSyncObject& object) {
    bool isTaken = _takeover && _takeover->Taken.insert(object.SaveId()).second;
    // The last version of the game didn't know it, and has kept it there.
    bool isForgotten = !_takeover && !object.HasData() && _copy.Texts.contains(object.SaveId());
    if (isTaken || isForgotten) TakeFromCloud(object);
    else object.AddChange(Metadata().Changed() ? Change::Deed : Change::Clockwork);  // which of them it was, nobody remembers
    object.RegisterOnChangedHandler();
}

void SyncCloudSaveManager::TakeFromCloud(ADataContainerSyncObject& object) {
    auto found = _copy.Texts.find(object.SaveId());
    if (found == _copy.Texts.end()) return object.Reset();
    const std::string& value = found->second;
    Saving::SaveRead result = Saving::SaveRead::Nothing;
    Engine::Guarded("[CloudSave]", [&] { result = object.LoadData(value); });
    if (result == Saving::SaveRead::Whole) return;
    Debug::LogError(fmt::format("[CloudSave] Couldn't update {} of data \"{}\" with value \"{}\" from server",
                                result == Saving::SaveRead::Partly ? "all" : "anything", object.SaveId(),
                                value.size() > 100 ? value.substr(0, 100) + "..." : value));
    _copy.Unread[object.SaveId()] = value;
    // A device on which the player has done nothing yet has nothing to say against it.
    if (result == Saving::SaveRead::Nothing && _takeover && _takeover->HasPlayedHere) object.AddChange(Change::Deed);
}

void SyncCloudSaveManager::OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage) {
    if (storage.ServerSync()) Start(*_syncObjects.emplace_back(std::make_unique<DataStorageSyncObject>(storage, DeedListener())));
}

void SyncCloudSaveManager::OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage) {
    if (!storage.ServerSync()) return;
    std::erase_if(_syncObjects,
                  [&](const auto& object) { return dynamic_cast<DataStorageSyncObject*>(object.get()) && object->SaveId() == storage.SaveID(); });
}

CloudCopy::TextsById SyncCloudSaveManager::OwnTexts() const {
    CloudCopy::TextsById texts;
    for (const auto& object : _syncObjects) {
        if (auto text = object->GetData()) texts[object->SaveId()] = std::move(*text);
    }
    return texts;
}

CloudCopy::TextsById SyncCloudSaveManager::Unknown(CloudCopy::TextsById texts) const {
    for (const auto& object : _syncObjects) texts.erase(object->SaveId());
    return texts;
}

Task<> SyncCloudSaveManager::TellWhenLoaded(TwoSaves saves) {
    co_await Engine::Until(&Core::AGame::IsLoaded);
    HandlePlayedApart(std::move(saves));
}

// On a full device as well. There it is written as soon as there is room.
void SyncCloudSaveManager::InvalidateData() {
    Engine::Guarded("[CloudSave]", [this] { Metadata().GiveWay(); });
}

// While he plays

void SyncCloudSaveManager::OnApplicationPause(bool paused) {
    if (paused) return;
    _touched = DateTime::UtcNow();
    LookForNewerSave();
}

// The wall clock also goes on while the device sleeps, and somebody may have turned it back.
bool SyncCloudSaveManager::IsWatched() const {
    constexpr TimeSpan pause = std::chrono::minutes(1);
    TimeSpan since = DateTime::UtcNow() - _touched;
    return since < pause && since > -pause;
}

void SyncCloudSaveManager::OnUpdate() {
    if (Engine::Input::Touches().empty() && !Engine::Input::IsMouseHeld()) return;
    bool isBack = !IsWatched();
    _touched = DateTime::UtcNow();
    if (isBack) LookForNewerSave();
}

Task<> SyncCloudSaveManager::LookForNewerSave() {
    if (!Core::AGame::IsLoaded() || Metadata().CurrentState() != State::GoesOn) co_return;
    Metadata().BeginToAsk();
    std::string revision = Metadata().Revision();
    CloudSaveResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({SaveKey});
    CloudCopy inCloud = response.successful ? CloudCopy::Read(response.value) : CloudCopy();
    bool isLate = revision != Metadata().Revision();  // this device has sent another one since, and nobody was before it
    if (!isLate && IsNewer(inCloud)) HandleNewerSave({std::move(inCloud.Texts), OwnTexts()});
    if (Metadata().CurrentState() == State::Asks) Metadata().GoOn();
}

bool SyncCloudSaveManager::IsAllSaved() const {
    return std::ranges::none_of(_syncObjects, [](const auto& object) { return object->Changed() == Change::Deed; });
}

void SyncCloudSaveManager::InitializeSyncTriggers() {
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Register();
        trigger->OnSyncTriggered.AddListener({this, &SyncCloudSaveManager::OnSyncTriggered});
    }
}

void SyncCloudSaveManager::OnDestroy() {
    BaseCloudSaveManager::OnDestroy();
    _syncObjects.clear();
    if (!_config) return;
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Unregister();
    }
}

// Clockwork alone is no reason. It goes along with his next deed.
void SyncCloudSaveManager::OnSyncTriggered(ASyncTrigger&) {
    if (!IsAllSaved()) SyncDataWithServer();
}

// Sending

SyncCloudSaveManager::Sent SyncCloudSaveManager::Collect(bool all) {
    Sent sent;
    for (const auto& object : _syncObjects) {
        if (object->Changed() == Change::None && !all) continue;
        std::optional<std::string> text = object->GetData();
        if (!text) continue;  // the cloud keeps what it has, and the next upload tries again
        _copy.Replace(object->SaveId(), std::move(*text));
        sent.emplace_back(object.get(), object->TakeChange());
    }
    return sent;
}

// What was paid for is known to the account before any save is there that has it. So whichever of them goes on, it can be given there.
static Task<bool> SendGrants() {
    auto* ledger = Core::AGame::Service<Rewards::IGrantLedger>();
    co_return !ledger || ledger->IsAllKnown() || co_await ledger->Exchange();
}

Task<CloudSaveResponse<>> SyncCloudSaveManager::SyncDataWithServer(bool forceAll) {
    using Response = CloudSaveResponse<>;
    Engine::Errand errand;
    while (_isSending) co_await Engine::NextFrame();
    Engine::Busy sending(_isSending);
    if (PlayerId() != _player) co_return Response::GetInvalidResponse("Another player is signed in", CloudSaveErrorType::Unauthorized, 0);
    if (Metadata().CurrentState() == State::GaveWay)
        co_return Response::GetInvalidResponse("The game is about to start anew", CloudSaveErrorType::Conflict, 0);
    if (!co_await SendGrants()) co_return Response::GetInvalidResponse("What was paid for couldn't be written down", CloudSaveErrorType::Network, 0);
    Sent sent = Collect(forceAll);
    if (sent.empty()) co_return Response::GetValidResponse();

    Response response = co_await Upload();
    if (response.errorType == CloudSaveErrorType::Conflict && co_await SettleConflict()) response = co_await Upload();
    if (response.successful) {
        TellTriggers();
        co_return response;
    }
    Debug::LogError(fmt::format("[CloudSave] Data {} couldn't be synced, reason: {}", sent.size(), response.failureReason));
    for (const auto& [object, change] : sent) {
        if (object) object->AddChange(change);
    }
    co_return response;
}

Task<CloudSaveResponse<>> SyncCloudSaveManager::Upload() {
    std::string revision = Utils::StringHelper::GetGloballyUniqueID(20);
    if (Metadata().Changed()) _copy.Changed = Metadata().Changed()->UTC();
    Metadata().SetSent(revision);
    CloudSaveResponse<> response = co_await SaveDataToCloud(_copy.Write(revision));
    if (!response.successful) co_return response;
    _copy.Revision = revision;
    _copy.Unread.erase(SaveKey);
    Metadata().SetSynced(revision, !IsAllSaved());
    co_return response;
}

Task<bool> SyncCloudSaveManager::SettleConflict() {
    CloudSaveResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({SaveKey});
    if (!response.successful) co_return false;
    CloudCopy inCloud = CloudCopy::Read(response.value);
    if (IsNewer(inCloud)) {
        HandleNewerSave({std::move(inCloud.Texts), OwnTexts()});
        co_return false;
    }
    if (!Metadata().IsOwn(inCloud.Revision)) {
        _copy.Texts.merge(Unknown(inCloud.Texts));
        HandlePlayedApart({OwnTexts(), std::move(inCloud.Texts)});
        if (auto* ledger = Core::AGame::Service<Rewards::IGrantLedger>()) ledger->Exchange();  // what he bought there is his here, too
    }
    _copy.Revision = inCloud.Revision;
    _copy.Unread.merge(inCloud.Unread);
    Metadata().SetSynced(inCloud.Revision, true);
    co_return true;
}

void SyncCloudSaveManager::TellTriggers() {
    if (!Core::AGame::IsLoaded() || !IsAllSaved()) return;
    for (const auto& trigger : _config->SyncTriggers()) trigger->OnDataSynced();
}

void SyncCloudSaveManager::Describe(Engine::TypeBuilder<SyncCloudSaveManager>& type) { type.Base<BaseCloudSaveManager>(); }
static const Engine::Described<SyncCloudSaveManager> described;

}  // namespace Orvo::CloudSave
