/*
 * Downloads packs in one batch at a time and keeps at it until the store reports each of them as
 * completed. Loading fetches the fast-follow packs, and other code can ask for more; both end up
 * in DownloadPacks, whose lock keeps a second batch from overwriting the progress fields of the
 * first. The status of a pack comes from polled answers as well as from pushed updates, which meet
 * in _latestInfo. Each round of the loop polls, recomputes the progress, informs listeners and the
 * player, and requests stalled packs again.
 */
#include "services/packs/PlayAssetDeliveryManager.h"

#include "engine/Time.h"
#include "engine/content/AssetLoading.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/saving/GlobalData.h"
#include "framework/ui/window/ErrorWindow.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::FetchableAssets {

using Core::AGame;
using Engine::Task;

// The bool only exists so that the lambda runs once during static initialization. The names serve
// to show error codes as text in the log and in the error windows.
static const bool namesErrors = [] {
    auto& names = Engine::EnumNames::Of<AssetPackErrorCode>();
    for (auto [code, name] :
         std::initializer_list<std::pair<AssetPackErrorCode, const char*>>{{AssetPackErrorCode::PackUnavailable, "PackUnavailable"},
                                                                           {AssetPackErrorCode::InvalidRequest, "InvalidRequest"},
                                                                           {AssetPackErrorCode::DownloadNotFound, "DownloadNotFound"},
                                                                           {AssetPackErrorCode::ApiNotAvailable, "ApiNotAvailable"},
                                                                           {AssetPackErrorCode::NetworkError, "NetworkError"},
                                                                           {AssetPackErrorCode::AccessDenied, "AccessDenied"},
                                                                           {AssetPackErrorCode::InsufficientStorage, "InsufficientStorage"},
                                                                           {AssetPackErrorCode::PlayStoreNotFound, "PlayStoreNotFound"},
                                                                           {AssetPackErrorCode::NetworkUnrestricted, "NetworkUnrestricted"},
                                                                           {AssetPackErrorCode::AppNotOwned, "AppNotOwned"},
                                                                           {AssetPackErrorCode::InternalError, "InternalError"}}) {
        names.Add(name, static_cast<std::int64_t>(code));
    }
    return true;
}();

// Divides by 1024 until the amount is below 1024 or the unit is GB, then rounds to two decimals:
// 1,572,864 bytes give 1.5 MB. The unit is chosen before rounding, so 1,048,575 bytes are rounded
// to 1024 KB, not 1 MB. Larger amounts stay in GB.
std::string FormatBytes(std::int64_t bytes) {
    if (bytes <= 0) return "0 B";
    double amount = static_cast<double>(bytes);
    const char* units[] = {"B", "KB", "MB", "GB"};
    std::size_t unit = 0;
    for (; amount >= 1024 && unit < 3; ++unit) amount /= 1024;
    return fmt::format("{} {}", Utils::FormatHelper::FormatNumber(std::round(amount * 100) / 100), units[unit]);
}

// Sets the state of one download when it starts, and resets it when the download ends for any reason.
class PlayAssetDeliveryManager::Run {
public:
    Run(PlayAssetDeliveryManager& manager, const Names& wanted) : _manager(manager) {
        _manager._isActive = true;
        _manager._requestedPacks = wanted;
        // Uses the number from the query that DownloadPacks makes just before, so a Run must be
        // created after RefreshStates. An unknown amount, -1, becomes 0, and RecomputeProgress
        // raises the total once sizes are reported.
        _manager._totalBytes = std::max<std::int64_t>(_manager._liveRemainingBytes, 0);
        _manager._bytesDownloaded = 0;
        _manager._lastReissue = Engine::Time::RealSinceStart();
        // Each window is shown at most once per download; clearing the flags allows both again.
        _manager._waitingForWifiPopupShown = _manager._connectionErrorShown = false;
        _manager._packsSnapshot.clear();
        // States from the previous download are outdated.
        for (const std::string& pack : wanted) _manager._latestInfo.erase(pack);
        _manager.NotifyStateChanged();
    }
    // Also runs when an exception leaves DownloadPacks, so the manager can't stay active by
    // accident. The flag is cleared before the notification, because listeners read it to hide
    // their progress.
    ~Run() {
        _manager._isActive = false;
        _manager.NotifyStateChanged();
    }

private:
    PlayAssetDeliveryManager& _manager;
};

Task<> PlayAssetDeliveryManager::LoadRoutine(Loader::ProgressCallback progressCallback) {
    OnLoaded();
    // A manifest set on this object takes precedence over the one in the global data.
    PADAssetPackManifest* manifest = _manifest ? _manifest.Get() : Data::GlobalData::Get<PADAssetPackManifest>();
    if (manifest && _delivery) {
        _fastFollowPacks = manifest->AllFastFollowPacks();
        // This function is stored outside the manager and can outlive it, hence the Ref instead of
        // a plain this. It returns an empty text if the manager is gone or no pack is still to
        // come.
        Engine::MissingAssets::Reason = [self = Engine::Ref<PlayAssetDeliveryManager>(this)]() -> std::string {
            if (!self || self->AllFastFollowPacksReady()) return "";
            return ", where packs are still to come: " + self->DescribeIncompletePacks();
        };
        // Loading doesn't go on until the packs are complete, however many retries that takes.
        co_await DownloadPacks(*_fastFollowPacks, progressCallback, {});
    } else {
        Debug::LogWarning("[PAD Manager] No PADAssetPackManifest registered — skipping fast-follow download.");
    }
    // Needed even after a successful download: DownloadPacks returns without any progress call if
    // all packs are already there.
    progressCallback(1);
    NotifyStateChanged();
}

Task<bool> PlayAssetDeliveryManager::EnsurePacksAsync(Names packNames, std::stop_token cancellation) {
    Names packs;
    for (std::string& name : packNames) {
        // A repeated name would have its bytes counted twice in RecomputeProgress, so only the
        // first one is kept.
        if (!name.empty() && std::ranges::find(packs, name) == packs.end()) packs.push_back(std::move(name));
    }
    try {
        co_await DownloadPacks(std::move(packs), {}, cancellation);
    } catch (const Engine::Cancelled&) {
        // False stands for a cancellation only; other exceptions reach the caller. True is also
        // returned if there was nothing to download.
        co_return false;
    }
    co_return true;
}

Task<> PlayAssetDeliveryManager::DownloadPacks(Names packs, Loader::ProgressCallback progress, std::stop_token cancellation) {
    if (packs.empty() || !_delivery) co_return;
    // A second caller waits here until the first download has ended. The states are queried after
    // that, because the first download may have delivered some of the same packs.
    auto lock = co_await _downloadLock.Take();
    co_await RefreshStates(packs, cancellation);
    std::erase_if(packs, [&](const std::string& pack) { return StatusOf(pack) == AssetPackStatus::Completed; });
    if (packs.empty()) co_return;

    Run run(*this, packs);
    // The object is created once and kept for later downloads. It must exist before the loop,
    // because ProgressOf uses it without a check.
    if (!_byteCounts) _delivery->CountBytes(_byteCounts = std::make_shared<PackByteCounts>());
    Request(_requestedPacks);
    // There is no limit on the number of rounds. A failed pack isn't completed, so it keeps the
    // loop going until a later request succeeds.
    while (RequestedPacksWith(AssetPackStatus::Completed).size() < _requestedPacks.size()) {
        co_await RefreshStates(_requestedPacks, cancellation);
        RecomputeProgress();
        if (progress) progress(NormalizedProgress());
        NotifyStateChanged();
        NotifyPlayer();
        ReissueStalledDownloads();
        co_await Engine::UnscaledSeconds(_pollIntervalSeconds);
    }
    // The last packs may have been completed by updates during the wait, after the progress was
    // computed. This brings it up to date before the destructor of Run notifies the listeners.
    RecomputeProgress();
}

// Makes a task of the wait, so that WhenAny can race it against the store's answer.
static Task<> After(double seconds) { co_await Engine::UnscaledSeconds(seconds); }

Task<> PlayAssetDeliveryManager::RefreshStates(Names packs, std::stop_token) {
    // Forgets the previous amount first, so that a query without an answer doesn't leave an
    // outdated number for RecomputeProgress.
    _liveRemainingBytes = -1;  // -1: not known yet
    Task<PackStates> answer = _delivery->QueryStates(packs);
    // A store may never answer, so the wait ends after _answerSeconds. The known states then stay
    // as they are, and pushed updates can still complete the download.
    if (!answer.IsDone()) co_await Engine::WhenAny({Engine::WithoutResult(answer), After(_answerSeconds)});
    if (!answer.IsDone() || answer.Error()) {
        Debug::LogWarning("[PAD Manager] The store doesn't report the state of the packs");
        co_return;
    }
    for (const PackInfo& state : answer.Result().packs) {
        // Only the name and status are copied, because a query sets nothing else. Assigning the
        // whole PackInfo would wipe the size and progress that OnPackInfoUpdate has stored.
        PackInfo& info = _latestInfo[state.name];
        info.name = state.name;
        info.status = state.status;
    }
    _liveRemainingBytes = answer.Result().bytesToDownload;
}

void PlayAssetDeliveryManager::Request(const Names& packs) { _delivery->Download(packs, {this, &PlayAssetDeliveryManager::OnPackInfoUpdate}); }

void PlayAssetDeliveryManager::OnPackInfoUpdate(const PackInfo& info) {
    if (info.name.empty()) return;
    // Unlike a polled state, an update is complete and replaces the whole entry. A failure is only
    // recorded here; the new request comes from ReissueStalledDownloads.
    _latestInfo[info.name] = info;
    if (info.status != AssetPackStatus::Failed) return;
    _lastError = Engine::EnumText(info.error);
    Debug::LogWarning(fmt::format("[PAD Manager] Pack '{}' failed (err:{}). Will retry.", info.name, _lastError));
}

AssetPackStatus PlayAssetDeliveryManager::StatusOf(const std::string& pack) const {
    auto info = _latestInfo.find(pack);
    // A pack that the store hasn't reported is Unknown, which counts as stalled, so it is
    // requested again too.
    return info == _latestInfo.end() ? AssetPackStatus::Unknown : info->second.status;
}

PlayAssetDeliveryManager::Names PlayAssetDeliveryManager::RequestedPacksWith(AssetPackStatus status) const {
    Names packs;
    std::ranges::copy_if(_requestedPacks, std::back_inserter(packs), [&](const std::string& pack) { return StatusOf(pack) == status; });
    return packs;
}

// Returns the requested packs that the store has reported, but hasn't delivered yet.
PlayAssetDeliveryManager::Names PlayAssetDeliveryManager::Incomplete() const {
    Names packs;
    std::ranges::copy_if(_requestedPacks, std::back_inserter(packs),
                         [&](const std::string& pack) { return _latestInfo.contains(pack) && StatusOf(pack) != AssetPackStatus::Completed; });
    return packs;
}

PADPackProgress PlayAssetDeliveryManager::ProgressOf(const PackInfo& info) const {
    auto counted = _byteCounts->Get(info.name);
    // The store's own counts take precedence over the update. An update with size 1000 and
    // progress 0.5 gives 500 bytes, but counts of 700 out of 2000 replace both numbers. A counted
    // total of 0 is not used as the size.
    std::int64_t size = counted && counted->total > 0 ? counted->total : info.size;
    std::int64_t downloaded = counted ? counted->downloaded : static_cast<std::int64_t>(info.transferProgress * static_cast<float>(info.size));
    // The last count or progress may lag behind the status, so a completed pack gets its full
    // size.
    if (info.status == AssetPackStatus::Completed) downloaded = size;
    return {info.name, info.status, size, std::clamp<std::int64_t>(downloaded, 0, std::max<std::int64_t>(size, 0))};
}

void PlayAssetDeliveryManager::RecomputeProgress() {
    std::int64_t size = 0, downloaded = 0;
    _packsSnapshot.clear();
    for (const std::string& pack : _requestedPacks) {
        auto info = _latestInfo.find(pack);
        if (info == _latestInfo.end()) continue;
        const PADPackProgress& progress = _packsSnapshot.emplace_back(ProgressOf(info->second));
        size += progress.SizeBytes;
        downloaded += progress.DownloadedBytes;
    }
    // The total only grows during a download, because sizes may become known one after another.
    _totalBytes = std::max(_totalBytes, size);
    // Takes the higher of two measures: with a total of 1000, 300 bytes reported by the packs and
    // 600 remaining, 400 count as downloaded. Without the check, an unknown amount of -1 would
    // look like a finished download.
    if (_liveRemainingBytes >= 0) downloaded = std::max(downloaded, _totalBytes - _liveRemainingBytes);
    // Limits the number of downloaded bytes, so that the progress bar never moves back.
    _bytesDownloaded = std::clamp(downloaded, std::min(_bytesDownloaded, _totalBytes), _totalBytes);
}

float PlayAssetDeliveryManager::NormalizedProgress() const {
    // Avoids a division by zero. While no size is known, a running download is at 0, and without a
    // download there is nothing left to do, so the result is 1.
    if (_totalBytes < 1) return _isActive ? 0 : 1;
    return std::clamp(static_cast<float>(_bytesDownloaded) / static_cast<float>(_totalBytes), 0.f, 1.f);
}

void PlayAssetDeliveryManager::ReissueStalledDownloads() {
    double now = Engine::Time::RealSinceStart();
    if (now - _lastReissue < _retryDelaySeconds) return;
    // The time is also set if no pack turns out to be stalled, so checks are at least
    // _retryDelaySeconds apart. Run sets it at the start: with a delay of 10 seconds, a download
    // begun at 100 seconds isn't checked before 110.
    _lastReissue = now;
    Names stalled;
    for (const std::string& pack : _requestedPacks) {
        AssetPackStatus status = StatusOf(pack);
        // Waiting for Wi-Fi counts as under way, because the player's answer or a connection has
        // to end it, not a new request. Pending, failed and canceled packs are requested again.
        bool isUnderWay = status == AssetPackStatus::Downloading || status == AssetPackStatus::Transferring || status == AssetPackStatus::Completed ||
                          status == AssetPackStatus::WaitingForWifi;
        if (!isUnderWay) stalled.push_back(pack);
    }
    if (stalled.empty()) return;
    Debug::LogWarning(fmt::format("[PAD Manager] (Re)requesting {} stalled pack(s): {}", stalled.size(), fmt::join(stalled, ", ")));
    Request(stalled);
}

void PlayAssetDeliveryManager::NotifyPlayer() {
    auto* windows = AGame::Service<View::WindowManager>();
    if (!windows) return;  // no window can be shown yet; called again while the download runs
    // The exchange comes last, so the flag is only set when there is a window to open. It is set
    // before the opening, so a window that can't be opened isn't tried again in every round.
    if (HasWaitingForWifi() && _waitingForWifiPopup && !std::exchange(_waitingForWifiPopupShown, true)) {
        PADWaitingForWifiContext context{
            RequestedPacksWith(AssetPackStatus::WaitingForWifi), BytesRemaining(), {this, [this] { _delivery->RequestMobileData(); }}};
        Engine::Guarded("[PAD Manager] Opening the window about Wi-Fi", [&] { windows->OpenWindowOnRoot(_waitingForWifiPopup.Get(), context); });
    }
    if (HasFailed() && !std::exchange(_connectionErrorShown, true))
        Engine::Guarded("[PAD Manager] Opening the window about errors", [&] { ShowConnectionError(); });
}

// The general error window only informs, while the game's own popup also gets an action for
// retrying. That action requests all packs of the batch at once, without waiting for the retry
// delay. The names come from Incomplete, so packs that are still under way are listed as well.
void PlayAssetDeliveryManager::ShowConnectionError() {
    auto& windows = AGame::The<View::WindowManager>();
    if (_useWindowManagerErrorWindow) {
        std::string details = fmt::format("Packs: {}\nError: {}", fmt::join(Incomplete(), ", "), _lastError);
        windows.OpenErrorWindow(View::BaseErrorWindowContext{_connectionErrorWindowMessage, details});
    } else if (_connectionErrorPopup) {
        windows.OpenWindowOnRoot(_connectionErrorPopup.Get(),
                                 PADConnectionErrorContext{Incomplete(), BytesRemaining(), _lastError, {this, [this] { Request(_requestedPacks); }}});
    }
}

std::string PlayAssetDeliveryManager::DescribeIncompletePacks() const {
    // The list is only known after LoadRoutine has found a manifest. Packs requested through
    // EnsurePacksAsync aren't part of it.
    if (!_fastFollowPacks) return "<not resolved yet>";
    Names incomplete;
    for (const std::string& pack : *_fastFollowPacks) {
        if (StatusOf(pack) != AssetPackStatus::Completed) incomplete.push_back(fmt::format("{}({})", pack, Engine::EnumText(StatusOf(pack))));
    }
    return fmt::format("{}", fmt::join(incomplete, ", "));
}

void PlayAssetDeliveryManager::Describe(Engine::TypeBuilder<PlayAssetDeliveryManager>& type) {
    using Self = PlayAssetDeliveryManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_delivery, &Self::_manifest, &Self::_waitingForWifiPopup, &Self::_connectionErrorPopup, &Self::_useWindowManagerErrorWindow,
                &Self::_connectionErrorWindowMessage, &Self::_retryDelaySeconds, &Self::_pollIntervalSeconds, &Self::_answerSeconds>();
}

}  // namespace Orvo::FetchableAssets
