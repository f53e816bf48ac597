#include "services/cloud/SyncCloudSaveManager.h"

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::CloudSave {

using Engine::Task;
using EngineGameServices::BackendError;
using Rewards::IGrantLedger;

// Whose things these are, as far as the backend knows.
static std::string PlayerId() {
    auto* account = Core::AGame::Service<Accounts::IPlayerAccount>();
    return account ? account->PlayerId() : "";
}

static DateTime ServerTime() {
    auto* backend = Core::AGame::Service<EngineGameServices::ABackend>();
    return backend ? backend->ServerTime() : DateTime::UtcNow();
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
    _handover = &GetObject().AddComponent<Handover>();
    _handover->Begin(*this);
    Core::AGame::WhenLoadedPromise().Then({this, &SyncCloudSaveManager::InitializeSyncTriggers});
}

Task<CloudCopy> SyncCloudSaveManager::LoadDataFromServer() {
    for (;;) {
        EGSResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({CloudCopy::Key, CloudCopy::HistoryKey});
        if (response.Sucessfull) co_return CloudCopy::Read(response.Value);
        co_await HandleCloudLoadError(response);
    }
}

Task<> SyncCloudSaveManager::HandleCloudLoadError(EGSResponse<> response) {
    if (response.Exception) std::rethrow_exception(response.Exception);
    throw std::runtime_error("Couldn't load data from cloud: " + response.FailureReason);
    co_return;
}

bool SyncCloudSaveManager::IsLost(const CloudCopy& inCloud) const {
    if (inCloud.IsThere()) return false;
    auto* file = _config->MetadataVariable()->ContainerDefinition();
    bool isNew = Metadata().Last().Revision.empty() && !Metadata().Played();
    return (file && file->Storage().IsLost()) || (isNew && !inCloud.Unread.empty());
}

void SyncCloudSaveManager::InitializeDataContainers(CloudCopy inCloud) {
    CloudSaveSO& own = Metadata();
    own.LookForSent(inCloud);
    _save.emplace(*_config, own.Last().Revision, own.Progress());
    switch (WhichGoesOn(inCloud)) {
        case GoesOn::Here: GoOnHere(std::move(inCloud)); break;
        case GoesOn::Either: SettleWhenLoaded(std::move(inCloud)); break;
        case GoesOn::InCloud:
            bool hasPlayedHere = !own.Last().Revision.empty() || own.Played();
            own.Share(inCloud, _save->Progress());
            _save->TakeFrom(std::move(inCloud), hasPlayedHere);
    }
    own.SetProgress(_save->Progress());
    _save->Begin();
}

void SyncCloudSaveManager::InitializeSyncTriggers() {
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Register();
        trigger->OnSyncTriggered.AddListener({this, &SyncCloudSaveManager::OnSyncTriggered});
    }
    // So that his other devices know of this one, and what it has at first is no progress.
    if (!_save->Copy().Devices.contains(Metadata().Device())) SyncDataWithServer();
}

void SyncCloudSaveManager::OnDestroy() {
    BaseCloudSaveManager::OnDestroy();
    if (_tillRestart) Engine::InputGate::Forget();
    _tillRestart.reset();
    _save.reset();
    if (_handover) Engine::Destroy(_handover.Get());
    if (!_config) return;
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Unregister();
    }
}

// Which save goes on

GoesOn SyncCloudSaveManager::WhichGoesOn(const CloudCopy& inCloud) const { return Metadata().WhichGoesOn(_save->Copy(), inCloud, _save->Progress()); }

static void TakeWhatHeBoughtElsewhere() {
    if (auto* ledger = Core::AGame::Service<IGrantLedger>()) ledger->Exchange();
}

// It takes the place of the one in the cloud.
void SyncCloudSaveManager::GoOnHere(CloudCopy inCloud) {
    bool isOfOther = inCloud.Revision != Metadata().Last().Revision;
    if (Metadata().IsRestored(inCloud)) ContinueRestored(inCloud);
    if (!_save->Progress().PartsGoneOn(Metadata().Last().Progress).empty()) inCloud.PlayedIn = inCloud.History;
    Metadata().Share(inCloud, _save->Progress());
    _save->BuildOn(std::move(inCloud), isOfOther);
    TakeWhatHeBoughtElsewhere();
}

// The save here contains everything up to the last one that it shared, and the account may lack what it was granted since the backup.
void SyncCloudSaveManager::ContinueRestored(CloudCopy& inCloud) {
    const SharedSave& last = Metadata().Last();
    if (!inCloud.BuildsOn(last.History, last.Revision)) inCloud.LastRevisions[last.History] = last.Revision;
    inCloud.PlayedIn = last.History;
    Core::AGame::WhenService<IGrantLedger>().Then({this, &SyncCloudSaveManager::TellGrantsAgain});
}

bool SyncCloudSaveManager::Settle(CloudCopy inCloud) {
    if (PlayerId() != _player) return false;  // who has signed in meanwhile gets his own with the next boot
    NoteChanges();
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
    CloudCopy here = _save->Copy();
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

// Who takes up this device may have gone on with another

void SyncCloudSaveManager::OnApplicationPause(bool paused) {
    if (!paused && _handover) _handover->TakeUp();
}

TimeSpan SyncCloudSaveManager::ShortestWayBack() const {
    constexpr TimeSpan month = std::chrono::days(30);
    if (!IsAtRest()) return Handover::LongPause;
    bool isInTurns = std::ranges::any_of(_save->Copy().Devices, [&](const auto& device) {
        return device.first != Metadata().Device() && ServerTime() - device.second.Played < month;
    });
    if (isInTurns) return std::chrono::seconds(1);
    auto* account = Core::AGame::Service<Accounts::IPlayerAccount>();
    return account && account->IsLinkedToAnyPlatform() ? std::chrono::seconds(15) : Handover::LongPause;  // he signs in there first
}

// He waits for the answer, so his save only comes where it's another one.
Task<bool> SyncCloudSaveManager::LookForNewerSave(TimeSpan away) {
    if (!Core::AGame::IsLoaded() || MayBeReplaced()) co_return true;
    EGSResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({CloudCopy::RevisionKey, CloudCopy::HistoryKey});
    const SharedSave& known = Metadata().Last();
    bool isSame = response.Value[CloudCopy::RevisionKey].value == known.Revision && response.Value[CloudCopy::HistoryKey].value == known.History;
    if (!response.Sucessfull) co_return false;
    if (isSame) {
        if (away >= Handover::LongPause) TakeWhatHeBoughtElsewhere();
        SendProgress();
        co_return true;
    }
    std::string last = Metadata().Last().Revision;
    response = co_await Provider()->LoadAsync({CloudCopy::Key, CloudCopy::HistoryKey});
    bool isOutdated = Metadata().Last().Revision != last;  // what this device has sent has arrived meanwhile
    if (response.Sucessfull && !isOutdated && Settle(CloudCopy::Read(response.Value))) SendProgress();
    co_return response.Sucessfull;
}

// Sending

// Soon enough that another device finds it when he gets there.
void SyncCloudSaveManager::OnUpdate() {
    constexpr double pause = 0.2;
    constexpr TimeSpan atHand = std::chrono::seconds(10);
    if (Engine::Time::UnscaledNow() < _nextLook || !Core::AGame::IsLoaded() || !_handover) return;
    _nextLook = Engine::Time::UnscaledNow() + pause;
    TimeSpan rest = _handover->Rest();
    if (rest < atHand && rest >= ShortestWayBack() / 5) SendProgress();
}

void SyncCloudSaveManager::NoteChanges(bool wereGiven) {
    if (!_save) return;
    if (_save->TakeTexts(wereGiven)) Metadata().SetPlayed(ServerTime());
    Metadata().SetProgress(_save->Progress());
}

bool SyncCloudSaveManager::IsAllSaved() {
    NoteChanges();
    auto* ledger = Core::AGame::Service<IGrantLedger>();
    return _save->Progress().PartsGoneOn(Metadata().Last().Progress).empty() && (!ledger || ledger->IsAllKnown());
}

// What changes by itself is no reason. It goes along with his next deed.
Task<> SyncCloudSaveManager::SendProgress() {
    constexpr double pauseWithoutAnswer = 4;
    if (_sending.IsTaken() || _isAsking || IsAllSaved()) co_return;
    EGSResponse<> response = co_await SyncDataWithServer();
    if (!response.Sucessfull) _nextLook = Engine::Time::UnscaledNow() + pauseWithoutAnswer;
}

// What was paid for is known to the account before any save is there that has it. So whichever of them goes on, it can be given there.
static Task<bool> SendGrants() {
    auto* ledger = Core::AGame::Service<IGrantLedger>();
    co_return !ledger || ledger->IsAllKnown() || co_await ledger->Exchange();
}

Task<EGSResponse<>> SyncCloudSaveManager::SyncDataWithServer(bool forceAll) {
    using Response = EGSResponse<>;
    Engine::Errand errand;
    auto turn = co_await _sending.Take();
    if (PlayerId() != _player) co_return Response::GetInvalidResponse("Another player is signed in");
    if (MayBeReplaced()) co_return Response::GetInvalidResponse("Another device's save may go on");
    if (!co_await SendGrants()) co_return Response::GetInvalidResponse("What was paid for couldn't be written down");
    NoteChanges();
    if (_save->IsSent() && !forceAll) co_return Response::GetValidResponse();

    // An answer got lost. Until he knows whether that save has arrived, no other follows it, or he wouldn't know his own again.
    if (Metadata().IsOnItsWay() && !co_await SettleConflict()) {
        co_return Response::GetInvalidResponse("Nobody knows what the cloud has");
    }
    Response response = co_await Upload();
    if (response.ErrorCode == BackendError::Conflict && co_await SettleConflict()) response = co_await Upload();
    if (response.Sucessfull) TellTriggers();
    else if (response.ErrorCode != BackendError::Conflict) {
        Debug::LogError(fmt::format("[CloudSave] Data {} couldn't be synced, reason: {}", _save->Copy().Texts.size(), response.FailureReason));
    }
    co_return response;
}

// What has changed in this frame is on its way there. A full device doesn't take it, and nobody waits for that.
static bool IsBeingWritten(Saving::DataContainerStorage& file) { return file.IsBusy() || file.CurrentSavingTime() == Saving::SavingTime::EndOfFrame; }

Task<EGSResponse<>> SyncCloudSaveManager::Upload() {
    std::string base = Metadata().Last().Revision;
    SharedSave sent = _save->Send(Metadata(), ServerTime());
    CloudSaveData data = _save->Copy().Write(base);
    Metadata().SetSent(sent);
    // Where the game is killed from now on, it knows its own save when it meets it.
    if (auto* file = _config->MetadataVariable()->ContainerDefinition()) co_await Engine::While([file] { return IsBeingWritten(file->Storage()); });
    EGSResponse<> response = co_await SaveDataToCloud(std::move(data));
    _save->SetArrived(response.Sucessfull);
    if (response.Sucessfull && !Metadata().GivesWay()) Metadata().SetLast(std::move(sent));
    co_return response;
}

Task<bool> SyncCloudSaveManager::SettleConflict() {
    EGSResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({CloudCopy::Key, CloudCopy::HistoryKey});
    co_return response.Sucessfull && Settle(CloudCopy::Read(response.Value));
}

void SyncCloudSaveManager::TellTriggers() {
    if (!Core::AGame::IsLoaded() || !IsAllSaved()) return;
    for (const auto& trigger : _config->SyncTriggers()) trigger->OnDataSynced();
}

static const Engine::Described<SyncCloudSaveManager> described;

}  // namespace Orvo::CloudSave
