#include "services/cloud/SyncCloudSaveManager.h"

#include <sys/utsname.h>

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/input/InputGate.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "services/account/IPlayerAccount.h"

namespace Orvo::CloudSave {

using Engine::Task;
using Rewards::IGrantLedger;
using Saving::SavingManager;

// After which a save may be another one, whoever plays.
static constexpr TimeSpan LongPause = std::chrono::minutes(1);

// Whose things these are, as far as the backend knows.
static std::string PlayerId() {
    auto* account = Core::AGame::Service<Accounts::IPlayerAccount>();
    return account ? account->PlayerId() : "";
}

// The start

Task<> SyncCloudSaveManager::LoadRoutine(Loader::ProgressCallback progressCallback) {
    co_await BaseCloudSaveManager::LoadRoutine(std::move(progressCallback));
    CloudSaveGlobalData* data = CloudSaveGlobalData::Instance();
    _config = data ? data->Config() : nullptr;
    if (!_config || !_config->MetadataVariable()) throw std::runtime_error("The global data have no CloudSaveConfig with a metadata variable");
    _player = PlayerId();
    CloudCopy inCloud = co_await LoadDataFromServer();
    if (IsLost(inCloud)) co_await HandleLostSave();
    InitializeDataContainers(std::move(inCloud));
    _touched = DateTime::UtcNow();
    Engine::InputGate::Touched().AddListener({this, &SyncCloudSaveManager::OnTouched});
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

bool SyncCloudSaveManager::IsLost(const CloudCopy& inCloud) const {
    if (inCloud.IsThere()) return false;
    auto* file = _config->MetadataVariable()->ContainerDefinition();
    bool isNew = Metadata().Last().Revision.empty() && !Metadata().Played();
    return (file && file->Storage().IsLost()) || (isNew && !inCloud.Unread.empty());
}

void SyncCloudSaveManager::InitializeDataContainers(CloudCopy inCloud) {
    _syncObjects.clear();
    for (const auto& variable : _config->VariablesToSyncWithServer()) {
        auto* container = Engine::As<Saving::IPersistentDataContainer>(variable);
        if (container) _syncObjects.push_back(std::make_unique<PersistentVariableContainerSyncObject>(*container));
    }
    SavingManager& storages = SavingManager::Instance();
    for (Saving::AJsonDocDataStorageDirty* storage : storages.DataStorages()) {
        if (storage->ServerSync()) _syncObjects.push_back(std::make_unique<DataStorageSyncObject>(*storage));
    }
    // What he has here; of the rest the cloud may know more.
    for (const auto& object : _syncObjects) {
        auto text = object->HasData() ? object->GetData() : std::nullopt;
        if (text) _copy.Texts[object->SaveId()] = std::move(*text);
    }
    CloudSaveSO& own = Metadata();
    own.LookForSent(inCloud);
    _copy.Revision = own.Last().Revision;
    GoesOn goesOn = WhichGoesOn(inCloud);
    if (goesOn == GoesOn::InCloud) {
        _takeover = Takeover{.HasPlayedHere = !own.Last().Revision.empty() || own.Played()};
        _copy = std::move(inCloud);
        Share(_copy);
    } else if (goesOn == GoesOn::Here) {
        GoOnHere(std::move(inCloud));
    } else {
        SettleWhenLoaded(std::move(inCloud));
    }
    for (const auto& object : _syncObjects) Start(*object);
    storages.OnDataStorageAdded.AddListener({this, &SyncCloudSaveManager::OnDataStorageLoaded});
    storages.OnDataStorageRemoved.AddListener({this, &SyncCloudSaveManager::OnDataStorageRemoved});
}

void SyncCloudSaveManager::Start(ADataContainerSyncObject& object) {
    bool isTaken = _takeover && _takeover->Taken.insert(object.SaveId()).second;
    // The last version of the game didn't know it, and has kept it there.
    bool isForgotten = !_takeover && !object.HasData() && _copy.Texts.contains(object.SaveId());
    if (isTaken || isForgotten) TakeFromCloud(object);
    else object.SetDirty();
    object.RegisterOnChangedHandler();
}

void SyncCloudSaveManager::TakeFromCloud(ADataContainerSyncObject& object) {
    auto found = _copy.Texts.find(object.SaveId());
    if (found == _copy.Texts.end()) return object.Reset();
    const std::string& value = found->second;
    Saving::SaveRead result = Saving::SaveRead::Nothing;
    Engine::Guarded("[CloudSave]", [&] { result = object.LoadData(value); });
    if (result == Saving::SaveRead::Whole) return object.SetDirty();
    Debug::LogError(fmt::format("[CloudSave] Couldn't update {} of data \"{}\" with value \"{}\" from server",
                                result == Saving::SaveRead::Partly ? "all" : "anything", object.SaveId(),
                                value.size() > 100 ? value.substr(0, 100) + "..." : value));
    _copy.Unread[object.SaveId()] = value;
    // A device on which the player has done nothing yet has nothing to say against it.
    if (result == Saving::SaveRead::Nothing && _takeover && _takeover->HasPlayedHere) object.SetDirty();
}

void SyncCloudSaveManager::OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage) {
    if (storage.ServerSync()) Start(*_syncObjects.emplace_back(std::make_unique<DataStorageSyncObject>(storage)));
}

void SyncCloudSaveManager::OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage) {
    if (!storage.ServerSync()) return;
    std::erase_if(_syncObjects,
                  [&](const auto& object) { return dynamic_cast<DataStorageSyncObject*>(object.get()) && object->SaveId() == storage.SaveID(); });
}

void SyncCloudSaveManager::InitializeSyncTriggers() {
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Register();
        trigger->OnSyncTriggered.AddListener({this, &SyncCloudSaveManager::OnSyncTriggered});
    }
    // So that his other devices know of this one, and what it has at first is no progress.
    if (_copy.Devices.contains(Metadata().Device())) return;
    _isSent = false;
    SyncDataWithServer();
}

void SyncCloudSaveManager::OnDestroy() {
    BaseCloudSaveManager::OnDestroy();
    Engine::InputGate::Touched().RemoveListener({this, &SyncCloudSaveManager::OnTouched});
    if (_tillRestart) Engine::InputGate::Forget();
    _tillRestart.reset();
    _syncObjects.clear();
    if (!_config) return;
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Unregister();
    }
}

// Which save goes on

SyncCloudSaveManager::GoesOn SyncCloudSaveManager::WhichGoesOn(const CloudCopy& inCloud) const {
    const CloudSaveSO& own = Metadata();
    const SharedSave& last = own.Last();
    if (!inCloud.IsThere()) return GoesOn::Here;
    if (own.GivesWay()) return GoesOn::InCloud;
    if (inCloud.Revision == last.Revision) return GoesOn::Here;

    Progress parts = last.Progress.IsKnown() ? last.Progress : _config->ProgressIn({});
    Progress here(parts, _copy.Texts), there(parts, inCloud.Texts);
    bool hasGoneOnHere = last.Progress.IsKnown() ? here.HasGoneOn(last.Progress, there) : own.Played() && here != there;
    bool hasGoneOnThere = !last.Progress.IsKnown() || there.HasGoneOn(last.Progress, here);
    if (IsFromBackup(inCloud)) {
        hasGoneOnHere = true;
        hasGoneOnThere = hasGoneOnThere && inCloud.Played > last.Played.UTC();  // another device may have gone on with that
    }
    if (hasGoneOnHere && hasGoneOnThere) return GoesOn::Either;
    return hasGoneOnThere ? GoesOn::InCloud : GoesOn::Here;
}

bool SyncCloudSaveManager::IsFromBackup(const CloudCopy& inCloud) const {
    std::int64_t number = CloudCopy::NumberOf(inCloud.Revision);
    return number > 0 && number < CloudCopy::NumberOf(Metadata().Last().Revision);
}

void SyncCloudSaveManager::Share(const CloudCopy& save) {
    _progress = _config->ProgressIn(save.Texts);
    const SharedSave& last = Metadata().Last();
    if (save.Revision == last.Revision) _progress.KeepFrom(last.Progress);  // what has come by itself since
    Metadata().SetLast({save.Revision, save.Played, _progress});
}

// It takes the place of the one in the cloud. What only a newer version of the game knows stays there, whichever goes on.
void SyncCloudSaveManager::GoOnHere(CloudCopy inCloud) {
    bool isOfOther = inCloud.Revision != Metadata().Last().Revision;
    if (IsFromBackup(inCloud)) Core::AGame::WhenService<IGrantLedger>().Then({this, &SyncCloudSaveManager::TellGrantsAgain});
    Share(inCloud);
    _progress = _config->ProgressIn(_copy.Texts);
    if (isOfOther) {
        for (const auto& object : _syncObjects) inCloud.Texts.erase(object->SaveId());
    }
    _copy.Texts.merge(inCloud.Texts);
    _copy.Unread.merge(inCloud.Unread);
    _copy.Devices = std::move(inCloud.Devices);
    if (CloudCopy::NumberOf(inCloud.Revision) > CloudCopy::NumberOf(_copy.Revision)) _copy.Revision = std::move(inCloud.Revision);
    _isSent = false;
    auto* ledger = isOfOther ? Core::AGame::Service<IGrantLedger>() : nullptr;
    if (ledger) ledger->Exchange();  // what he bought there is his here, too
}

bool SyncCloudSaveManager::Settle(CloudCopy inCloud) {
    TakeTexts();
    Metadata().LookForSent(inCloud);
    switch (WhichGoesOn(inCloud)) {
        case GoesOn::Here: GoOnHere(std::move(inCloud)); return true;
        case GoesOn::InCloud: TakeOver(); return false;
        case GoesOn::Either: Ask(std::move(inCloud)); return false;
    }
    return false;
}

void SyncCloudSaveManager::TakeOver() {
    _tillRestart.emplace();
    InvalidateData();
    StartAnew();
}

// Nothing is sent before he has answered. Whoever ends the game meanwhile is asked again by the next boot, since both saves are still as they were.
Task<> SyncCloudSaveManager::Ask(CloudCopy inCloud) {
    if (_isAsking || Engine::Application::IsQuitting()) co_return;
    Engine::Busy asking(_isAsking);
    {
        Engine::InputGate closed;  // what he has just touched was meant for another game
        co_await Engine::NextFrame();
        Engine::InputGate::Forget();
    }
    CloudCopy here = _copy;
    here.Played = Metadata().Played() ? Metadata().Played()->UTC() : ServerTime();
    std::optional<bool> isHere = co_await AskWhichGoesOn({std::move(here), inCloud, ServerTime()});
    if (!isHere) co_return;
    if (!*isHere) co_return TakeOver();
    GoOnHere(std::move(inCloud));
    _isAsking = false;
    SyncDataWithServer();
}

Task<> SyncCloudSaveManager::SettleWhenLoaded(CloudCopy inCloud) {
    co_await Engine::Until(&Core::AGame::IsLoaded);
    if (Settle(std::move(inCloud))) SendProgress();
}

// On a full device as well. There it is written as soon as there is room.
void SyncCloudSaveManager::InvalidateData() {
    Engine::Guarded("[CloudSave]", [this] { Metadata().GiveWay(); });
}

void SyncCloudSaveManager::TakeIn(Engine::FunctionRef<void()> bring) {
    TakeTexts();
    Progress before = _progress;
    bring();
    TakeTexts();
    if (_progress != before) Metadata().TakeIn(before, _progress);
}

// Who takes up this device may have gone on with another

void SyncCloudSaveManager::OnApplicationPause(bool paused) {
    if (paused) return;
    _isReachable = true;
    LookForNewerSave(TimeSpan::max());
}

// Then he may take up another one at any moment.
bool SyncCloudSaveManager::PlaysInTurns() const {
    constexpr TimeSpan month = std::chrono::days(30);
    return IsAtRest() && std::ranges::any_of(_copy.Devices, [&](const auto& device) {
        return device.first != Metadata().Device() && ServerTime() - device.second.Played < month;
    });
}

// The wall clock also goes on while the device sleeps, and somebody may have turned it back.
void SyncCloudSaveManager::OnTouched() {
    TimeSpan away = DateTime::UtcNow() - std::exchange(_touched, DateTime::UtcNow());
    if (away < TimeSpan()) away = TimeSpan::max();
    if (away >= LongPause) _isReachable = true;  // as far as anybody knows
    if (away >= LongPause || (away >= std::chrono::seconds(1) && PlaysInTurns())) LookForNewerSave(away);
}

// What he touches waits for the answer, unless he is in a tunnel. Where he has done something before it came, and elsewhere as well, he chooses.
Task<> SyncCloudSaveManager::LookForNewerSave(TimeSpan away) {
    constexpr double longestWait = 2;
    if (!Core::AGame::IsLoaded() || _isLooking || _isAsking || Metadata().GivesWay()) co_return;
    Engine::Busy looking(_isLooking);
    std::optional<Engine::InputGate> closed;
    if (_isReachable) closed.emplace();
    Task<std::optional<CloudCopy>> answer = LoadNewerSave(away);
    double end = Engine::Time::UnscaledNow() + longestWait;
    while (!answer.IsDone() && Engine::Time::UnscaledNow() < end) co_await Engine::NextFrame();
    if (!answer.IsDone()) {
        _isReachable = false;
        closed.reset();
    }
    std::optional<CloudCopy> newer = co_await answer;
    if (newer && Settle(std::move(*newer))) SendProgress();
}

// None where it is still the same, or nobody answers. After a short pause it's enough to ask for its revision, which older versions of the game don't send.
Task<std::optional<CloudCopy>> SyncCloudSaveManager::LoadNewerSave(TimeSpan away) {
    CloudSaveResponse<CloudSaveItems> response;
    if (away < LongPause) response = co_await Provider()->LoadAsync({CloudCopy::RevisionKey});
    auto revision = response.value.find(CloudCopy::RevisionKey);
    bool isSame = revision != response.value.end() && revision->second.value == Metadata().Last().Revision;
    if (response.successful && !isSame) response = co_await Provider()->LoadAsync({SaveKey});
    _isReachable = response.successful;
    if (isSame || !response.successful) co_return std::nullopt;
    co_return CloudCopy::Read(response.value);
}

// Sending

void SyncCloudSaveManager::OnUpdate() {
    constexpr double pause = 0.3;
    constexpr TimeSpan atHand = std::chrono::seconds(10);
    if (Engine::Time::UnscaledNow() < _nextLook || !Core::AGame::IsLoaded()) return;
    _nextLook = Engine::Time::UnscaledNow() + pause;
    if (DateTime::UtcNow() - _touched < atHand && PlaysInTurns()) SendProgress();
}

void SyncCloudSaveManager::TakeTexts(bool all) {
    for (const auto& object : _syncObjects) {
        if (!all && !object->IsDirty() && !object->IsUnwritten()) continue;
        std::optional<std::string> text = object->GetData();
        if (!text) continue;  // the cloud keeps what it has, and the next upload tries again
        object->SetDirty(object->IsUnwritten());
        std::string saveID = object->SaveId();
        auto known = _copy.Texts.find(saveID);
        if (known != _copy.Texts.end() && known->second == *text) continue;
        Progress before = _progress;
        _progress.Mark(saveID, *text);
        if (_progress != before) Metadata().SetPlayed(ServerTime());
        _copy.Replace(saveID, std::move(*text));
        _isSent = false;
    }
}

bool SyncCloudSaveManager::IsAllSaved() {
    TakeTexts();
    return !_progress.HasGoneOn(Metadata().Last().Progress, Metadata().Last().Progress);
}

// What changes by itself is no reason. It goes along with his next deed.
void SyncCloudSaveManager::SendProgress() {
    if (!_sending.IsTaken() && !_isAsking && !IsAllSaved()) SyncDataWithServer();
}

// What was paid for is known to the account before any save is there that has it. So whichever of them goes on, it can be given there.
static Task<bool> SendGrants() {
    auto* ledger = Core::AGame::Service<IGrantLedger>();
    co_return !ledger || ledger->IsAllKnown() || co_await ledger->Exchange();
}

Task<CloudSaveResponse<>> SyncCloudSaveManager::SyncDataWithServer(bool forceAll) {
    using Response = CloudSaveResponse<>;
    Engine::Errand errand;
    auto turn = co_await _sending.Take();
    if (PlayerId() != _player) co_return Response::GetInvalidResponse("Another player is signed in", CloudSaveErrorType::Unauthorized, 0);
    if (_isAsking || Metadata().GivesWay())
        co_return Response::GetInvalidResponse("Another device's save may go on", CloudSaveErrorType::Conflict, 0);
    if (!co_await SendGrants()) co_return Response::GetInvalidResponse("What was paid for couldn't be written down", CloudSaveErrorType::Network, 0);
    TakeTexts(forceAll);
    if (_isSent && !forceAll) co_return Response::GetValidResponse();

    // An answer got lost. Until he knows whether that save has arrived, no other follows it, or he wouldn't know his own again.
    if (Metadata().IsOnItsWay() && !co_await SettleConflict()) co_return Response::GetInvalidResponse("Nobody knows what the cloud has", CloudSaveErrorType::Network, 0);
    Response response = co_await Upload();
    if (response.errorType == CloudSaveErrorType::Conflict && co_await SettleConflict()) response = co_await Upload();
    if (response.successful) TellTriggers();
    else if (response.errorType != CloudSaveErrorType::Conflict) Debug::LogError(fmt::format("[CloudSave] Data {} couldn't be synced, reason: {}", _copy.Texts.size(), response.failureReason));
    co_return response;
}

static std::string DeviceName() {
    utsname system{};
    uname(&system);
    std::string name = system.nodename;
    return name == "localhost" ? "" : name;  // as phones are called
}

Task<CloudSaveResponse<>> SyncCloudSaveManager::Upload() {
    CloudSaveSO& own = Metadata();
    std::string base = own.Last().Revision;
    _copy.Revision = CloudCopy::RevisionAfter(_copy.Revision);
    if (own.Played()) _copy.Played = own.Played()->UTC();
    _copy.SentBy = own.Device();
    _copy.Devices[own.Device()] = {DeviceName(), _copy.Played, _copy.Revision};
    SharedSave sent{_copy.Revision, _copy.Played, _progress};
    own.SetSent(sent);
    _isSent = true;
    CloudSaveResponse<> response = co_await SaveDataToCloud(_copy.Write(base));
    if (!response.successful) {
        _isSent = false;
        co_return response;
    }
    _copy.Unread.erase(SaveKey);
    Metadata().SetLast(std::move(sent));
    co_return response;
}

Task<bool> SyncCloudSaveManager::SettleConflict() {
    CloudSaveResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({SaveKey});
    co_return response.successful && Settle(CloudCopy::Read(response.value));
}

void SyncCloudSaveManager::TellTriggers() {
    if (!Core::AGame::IsLoaded() || !IsAllSaved()) return;
    for (const auto& trigger : _config->SyncTriggers()) trigger->OnDataSynced();
}

void SyncCloudSaveManager::Describe(Engine::TypeBuilder<SyncCloudSaveManager>& type) { type.Base<BaseCloudSaveManager>(); }
static const Engine::Described<SyncCloudSaveManager> described;

}  // namespace Orvo::CloudSave
