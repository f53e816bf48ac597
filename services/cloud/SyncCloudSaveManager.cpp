#include "services/cloud/SyncCloudSaveManager.h"

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/content/AssetLoading.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/loader/BaseLoaderController.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/backend/ABackend.h"
#include "services/web/InBackground.h"

namespace Orvo::CloudSave {

using Engine::Task;
using EngineGameServices::ABackend;
using EngineGameServices::BackendError;
using Rewards::IGrantLedger;

// Returns the ID of the signed-in player.
static std::string PlayerId() {
    auto* account = Core::AGame::Service<Accounts::IPlayerAccount>();
    return account ? account->PlayerId() : "";
}

// Start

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
    _handover->Start(*this);
    if (auto* loader = Core::AGame::Service<Loader::IGameLoader>()) {
        loader->LoadCompletedSignal().AddListener({this, &SyncCloudSaveManager::OnLoadCompleted});
    }
    Core::AGame::WhenLoadedPromise().Then({this, &SyncCloudSaveManager::InitializeSyncTriggers});
}

Task<CloudCopy> SyncCloudSaveManager::LoadDataFromServer() {
    constexpr double longestWait = 15;
    for (;;) {
        double giveUpAt = Engine::Time::UnscaledNow() + longestWait;  // doesn't count the time in which the player has left the game
        Task<EGSResponse<CloudSaveItems>> request = RequestSave(giveUpAt);
        auto isAnswered = [&] { return request.IsDone() && request.Result().ErrorCode != BackendError::TooManyRequests; };
        co_await Engine::Until([&] { return isAnswered() || Engine::Time::UnscaledNow() >= giveUpAt; });
        EGSResponse<CloudSaveItems> response = EGSResponse<>::GetInvalidResponse("The server hasn't sent the save in time");
        if (request.IsDone()) response = request.Result();
        if (response.Sucessfull) co_return CloudCopy::Read(response.Value);
        co_await HandleCloudLoadError(response);
    }
}

// Requests the save. If the server is busy, tries again after random and growing pauses, so that many players together don't overload it. Stops five
// seconds before giveUpAt, because the server may answer a later request when nobody waits for it any more.
Task<EGSResponse<CloudSaveItems>> SyncCloudSaveManager::RequestSave(double giveUpAt) {
    for (float pause = 2;; pause *= 3) {
        EGSResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({CloudCopy::Key, CloudCopy::HistoryKey});
        float wait = Engine::Random::Separately([=] { return Engine::Random::Range(pause / 2, pause * 3 / 2); });
        if (response.ErrorCode != BackendError::TooManyRequests || Engine::Time::UnscaledNow() + wait > giveUpAt - 5) co_return response;
        co_await Engine::UnscaledSeconds(wait);
    }
}

Task<> SyncCloudSaveManager::HandleCloudLoadError(EGSResponse<> response) {
    if (response.Exception) std::rethrow_exception(response.Exception);
    throw std::runtime_error("Couldn't load data from cloud: " + response.FailureReason);
    co_return;
}

bool SyncCloudSaveManager::IsLost(const CloudCopy& inCloud) const {
    if (inCloud.Exists()) return false;
    auto* file = _config->MetadataVariable()->ContainerDefinition();
    bool isNew = Metadata().Last().Revision.empty() && !Metadata().Played();
    return (file && file->Storage().IsLost()) || (isNew && !inCloud.Unread.empty());
}

void SyncCloudSaveManager::InitializeDataContainers(CloudCopy inCloud) {
    CloudSaveSO& metadata = Metadata();
    metadata.RecognizeOwnUpload(inCloud);
    _save.emplace(*_config, metadata.Last().Revision, metadata.Progress());
    switch (FindCurrentSave(inCloud)) {
        case CurrentSave::Here: ContinueHere(std::move(inCloud)); break;
        case CurrentSave::Either: ChooseSaveWhenLoaded(std::move(inCloud)); break;
        case CurrentSave::InCloud:
            bool hasPlayedHere = !metadata.Last().Revision.empty() || metadata.Played();
            metadata.Share(inCloud, _save->Progress());
            _save->ReplaceWith(std::move(inCloud), hasPlayedHere);
    }
    metadata.SetProgress(_save->Progress());
    _save->StartTracking();
}

void SyncCloudSaveManager::InitializeSyncTriggers() {
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Register();
        trigger->OnSyncTriggered.AddListener({this, &SyncCloudSaveManager::OnSyncTriggered});
    }
    // Registers this device in the save, so that the player's other devices know of it. Its initial data isn't progress.
    if (!_save->Copy().Devices.contains(Metadata().Device())) SyncDataWithServer();
}

void SyncCloudSaveManager::OnDestroy() {
    BaseCloudSaveManager::OnDestroy();
    if (_inputBlock) Engine::InputGate::Forget();
    _inputBlock.reset();
    _save.reset();
    if (_handover) Engine::Destroy(_handover.Get());
    if (!_config) return;
    for (const auto& trigger : _config->SyncTriggers()) {
        trigger->ClearEvents();
        trigger->Unregister();
    }
}

// Choice of the save

CurrentSave SyncCloudSaveManager::FindCurrentSave(const CloudCopy& inCloud) const {
    return Metadata().FindCurrentSave(_save->Copy(), inCloud, _save->Progress());
}

static void FetchPurchasesOfOtherDevices() {
    if (auto* ledger = Core::AGame::Service<IGrantLedger>()) ledger->Synchronize();
}

// Continues with the save on this device, which will replace the one in the cloud.
void SyncCloudSaveManager::ContinueHere(CloudCopy inCloud) {
    bool isFromOtherDevice = inCloud.Revision != Metadata().Last().Revision;
    if (Metadata().IsRestored(inCloud)) ContinueRestored(inCloud);
    if (!_save->Progress().SaveIDsWithNewProgress(Metadata().Last().Progress).empty()) inCloud.PlayedIn = inCloud.History;
    Metadata().Share(inCloud, _save->Progress());
    _save->KeepInsteadOf(std::move(inCloud), isFromOtherDevice);
    FetchPurchasesOfOtherDevices();
}

// Called before the save on this device replaces one that was restored from a backup of the database. The save on this device contains all progress
// up to the last shared save. But the account may lack grants that were recorded after the backup, so this device records its grants again.
void SyncCloudSaveManager::ContinueRestored(CloudCopy& inCloud) {
    const SharedSave& last = Metadata().Last();
    if (!inCloud.BuildsOn(last.History, last.Revision)) inCloud.LastRevisions[last.History] = last.Revision;
    inCloud.PlayedIn = last.History;
    Core::AGame::WhenService<IGrantLedger>().Then({this, &SyncCloudSaveManager::ReportGrantsAgain});
}

bool SyncCloudSaveManager::ChooseSave(CloudCopy inCloud) {
    if (PlayerId() != _player) return false;  // another player has signed in since the request; the next start loads that player's save
    TrackProgress();
    Metadata().RecognizeOwnUpload(inCloud);
    switch (FindCurrentSave(inCloud)) {
        case CurrentSave::Here: ContinueHere(std::move(inCloud)); return true;
        case CurrentSave::InCloud: RestartWithCloudSave(); return false;
        case CurrentSave::Either: Ask(std::move(inCloud)); return false;
    }
    return false;
}

void SyncCloudSaveManager::RestartWithCloudSave() {
    _inputBlock.emplace();
    InvalidateData();
    RestartGame();
}

TwoSaves SyncCloudSaveManager::PairWithOwnSave(CloudCopy other) {
    TrackProgress();
    CloudCopy onDevice = _save->Copy();
    onDevice.Played = Metadata().Played() ? Metadata().Played()->UTC() : ABackend::Now();
    return {std::move(onDevice), std::move(other), ABackend::Now()};
}

// Asks the player which save to continue. Nothing is uploaded before the answer. If the game is closed, the next start asks again, since
// both saves are unchanged.
Task<> SyncCloudSaveManager::Ask(CloudCopy inCloud) {
    if (_isAsking || Engine::Application::IsQuitting()) co_return;
    Engine::Busy asking(_isAsking);
    {
        Engine::InputGate closed;  // discards touches that were made before the question appears, so that they don't answer it
        co_await Engine::NextFrame();
        Engine::InputGate::Forget();
    }
    std::optional<bool> isHere = co_await AskWhichSave(PairWithOwnSave(inCloud));
    if (!isHere) co_return;
    if (!*isHere) co_return RestartWithCloudSave();
    ContinueHere(std::move(inCloud));
    _isAsking = false;
    SyncDataWithServer();
}

Task<> SyncCloudSaveManager::ChooseSaveWhenLoaded(CloudCopy inCloud) {
    co_await Engine::Until(&Core::AGame::IsLoaded);
    if (ChooseSave(std::move(inCloud))) SendProgress();
}

// Makes the next start load the save from the cloud. If the device's storage is full, this decision is saved as soon as there is room.
void SyncCloudSaveManager::InvalidateData() {
    Engine::Guarded("Planning to load the save from the cloud", [this] { Metadata().ReplaceAtNextStart(); });
}

// Switching between devices

void SyncCloudSaveManager::OnApplicationPause(bool paused) {
    if (!paused && _handover) _handover->CheckCloudAfterPause();
}

TimeSpan SyncCloudSaveManager::ShortestTimeAway() const {
    constexpr TimeSpan month = std::chrono::days(30);
    if (!IsAtRest()) return Handover::LongPause;
    bool usesSeveralDevices = std::ranges::any_of(_save->Copy().Devices, [&](const auto& device) {
        return device.first != Metadata().Device() && ABackend::Now() - device.second.Played < month;
    });
    if (usesSeveralDevices) return std::chrono::seconds(1);
    auto* account = Core::AGame::Service<Accounts::IPlayerAccount>();
    // No other device has been used recently. Before the player can continue on another one, it takes some time to sign in there.
    return account && account->IsLinkedToAnyPlatform() ? std::chrono::seconds(15) : Handover::LongPause;
}

// Checks whether the cloud has a newer save. Loads only the revision first, and the whole save only if the revision has changed, because the player
// is waiting.
Task<bool> SyncCloudSaveManager::CheckForNewerSave(TimeSpan timeAway) {
    if (!Core::AGame::IsLoaded() || MayBeReplaced()) co_return true;
    EGSResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({CloudCopy::RevisionKey, CloudCopy::HistoryKey});
    const SharedSave& lastSeen = Metadata().Last();
    bool isSame =
        response.Value[CloudCopy::RevisionKey].value == lastSeen.Revision && response.Value[CloudCopy::HistoryKey].value == lastSeen.History;
    if (!response.Sucessfull) co_return false;
    if (isSame) {
        if (timeAway >= Handover::LongPause) FetchPurchasesOfOtherDevices();
        SendProgress();
        co_return true;
    }
    std::optional<bool> continuesHere = co_await CompareWithCloud();
    if (continuesHere == true) SendProgress();
    co_return continuesHere.has_value();
}

Task<std::optional<bool>> SyncCloudSaveManager::CompareWithCloud() {
    std::string last = Metadata().Last().Revision;
    EGSResponse<CloudSaveItems> response = co_await Provider()->LoadAsync({CloudCopy::Key, CloudCopy::HistoryKey});
    if (!response.Sucessfull) co_return std::nullopt;
    CloudCopy inCloud = CloudCopy::Read(response.Value);
    const std::string& now = Metadata().Last().Revision;
    bool isOutdated = now != last && now != inCloud.Revision;  // while the cloud's save was loading, this device has uploaded a newer one
    co_return !isOutdated && ChooseSave(std::move(inCloud));
}

// Sending

// Uploads new progress after a short pause of the player, so that it is in the cloud before another device can be used.
void SyncCloudSaveManager::OnUpdate() {
    constexpr double pause = 0.2;
    constexpr TimeSpan recentTouch = std::chrono::seconds(10);
    if (Engine::Time::UnscaledNow() < _nextProgressCheck || !Core::AGame::IsLoaded() || !_handover) return;
    // A large save can't be written and compared in the same frame.
    if (Saving::SavingManager::Instance().IsSavingSoon() || Engine::LoadingTime::IsSpent()) return;
    _nextProgressCheck = Engine::Time::UnscaledNow() + pause;
    TimeSpan sinceTouch = _handover->TimeSinceTouch();
    if (sinceTouch < recentTouch && sinceTouch >= ShortestTimeAway() / 5) SendProgress();
}

void SyncCloudSaveManager::TrackProgress(bool isAutomatic) {
    if (!_save) return;
    if (_save->ReadChanges(isAutomatic)) Metadata().SetPlayed(ABackend::Now());
    Metadata().SetProgress(_save->Progress());
}

bool SyncCloudSaveManager::IsAllSaved() {
    TrackProgress();
    auto* ledger = Core::AGame::Service<IGrantLedger>();
    return _save->Progress().SaveIDsWithNewProgress(Metadata().Last().Progress).empty() && (!ledger || ledger->IsAllKnown());
}

// Waits for the current upload, because it may lack the progress that has caused the trigger. Without one, sends immediately, because the game may be
// about to end.
Task<> SyncCloudSaveManager::OnSyncTriggered(ASyncTrigger&) {
    if (_isTriggered) co_return;
    if (_sending.IsTaken()) {
        Engine::Busy waiting(_isTriggered);
        co_await Engine::While([this] { return _sending.IsTaken(); });
    }
    SendProgress();
}

// Uploads the save if the player has made progress. Other changes alone don't cause an upload, but are included in the next one.
Task<> SyncCloudSaveManager::SendProgress() {
    constexpr double pauseWithoutAnswer = 4, pauseIfFull = 60;
    if (_sending.IsTaken() || _isAsking || IsAllSaved()) co_return;
    EGSResponse<> response = co_await SyncDataWithServer();
    // The server may refuse all data of new players until the next day, so the whole save isn't sent every few seconds.
    bool isFull = response.ErrorCode == BackendError::TooMuch || response.ErrorCode == BackendError::TooManyRequests;
    if (!response.Sucessfull) _nextProgressCheck = Engine::Time::UnscaledNow() + (isFull ? pauseIfFull : pauseWithoutAnswer);
}

// Records new grants with the player's account. This happens before the save that contains them is uploaded: if the player continues with another
// save, the grants can be added to it.
static Task<bool> SendGrants() {
    auto* ledger = Core::AGame::Service<IGrantLedger>();
    co_return !ledger || ledger->IsAllKnown() || co_await ledger->Synchronize();
}

Task<EGSResponse<>> SyncCloudSaveManager::SyncDataWithServer(bool forceAll) {
    using Response = EGSResponse<>;
    Engine::WorkBeforeExit errand;
    auto lock = co_await _sending.Take();
    if (PlayerId() != _player) co_return Response::GetInvalidResponse("Another player is signed in");
    if (MayBeReplaced()) co_return Response::GetInvalidResponse("Another device's save may go on");
    if (!co_await SendGrants()) co_return Response::GetInvalidResponse("Grants couldn't be recorded with the account");
    TrackProgress();
    if (_save->IsSent() && !forceAll) co_return Response::GetValidResponse();

    // The response to the last upload got lost. Finds out first whether the upload has arrived, because otherwise this device might not recognize its
    // own save.
    if (Metadata().HasUnansweredUpload() && co_await CompareWithCloud() != true) {
        co_return Response::GetInvalidResponse("It isn't known which save the cloud has");
    }
    Response response = co_await Upload();
    if (response.ErrorCode == BackendError::Conflict && co_await CompareWithCloud() == true) response = co_await Upload();
    if (response.Sucessfull) NotifyTriggers();
    else if (response.ErrorCode != BackendError::Conflict) {
        Debug::LogError(fmt::format("[CloudSave] Data {} couldn't be synced, reason: {}", _save->Copy().Texts.size(), response.FailureReason));
    }
    co_return response;
}

// Returns whether changes of this frame still have to be written to the file. If the storage is full, they aren't waited for.
static bool IsBeingWritten(Saving::DataContainerStorage& file) { return file.IsBusy() || file.CurrentSavingTime() == Saving::SavingTime::EndOfFrame; }

Task<EGSResponse<>> SyncCloudSaveManager::Upload() {
    std::string base = Metadata().Last().Revision;
    SharedSave sent = _save->PrepareUpload(Metadata(), ABackend::Now());
    Metadata().SetSent(sent);
    CloudCopy copy = _save->Copy();
    // The revision is stored before the upload, so that the device recognizes its own save even if the game is killed.
    if (auto* file = _config->MetadataVariable()->ContainerDefinition()) {
        co_await Engine::While([file] { return IsBeingWritten(file->Storage()); });
        if (file->Storage().CantBeWritten()) copy.Devices[copy.SentBy].Stored = _config->ProgressInFiles().Fingerprint();
    }
    auto write = [copy = std::move(copy), base] { return std::make_unique<CloudSaveData>(copy.Write(base)); };
    std::unique_ptr<CloudSaveData> data = co_await Utils::InBackground<std::unique_ptr<CloudSaveData>>(write);
    if (PlayerId() != _player) co_return EGSResponse<>::GetInvalidResponse("Another player is signed in");
    EGSResponse<> response = co_await SaveDataToCloud(std::move(*data));
    _save->OnUploadEnded(response.Sucessfull);
    if (response.Sucessfull && !Metadata().WillBeReplaced()) Metadata().SetLast(std::move(sent));
    co_return response;
}

void SyncCloudSaveManager::NotifyTriggers() {
    if (!Core::AGame::IsLoaded() || !IsAllSaved()) return;
    for (const auto& trigger : _config->SyncTriggers()) trigger->OnDataSynced();
}

static const Engine::Described<SyncCloudSaveManager> described;

}  // namespace Orvo::CloudSave
