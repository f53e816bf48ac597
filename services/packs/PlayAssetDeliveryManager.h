#pragma once

#include "engine/tasks/TaskLock.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/packs/IAssetPackDelivery.h"
#include "services/packs/PADAssetPackManifest.h"

namespace Orvo::FetchableAssets {

// Returns a readable size, such as "1.5 MB".
std::string FormatBytes(std::int64_t bytes);

struct PADPackProgress {
    std::string Name;
    AssetPackStatus Status = AssetPackStatus::Unknown;
    std::int64_t SizeBytes = 0;
    std::int64_t DownloadedBytes = 0;
};

// The data for the windows that inform the player about a download: one if it waits for Wi-Fi, and one if it has failed.
struct PADWaitingForWifiContext {
    std::vector<std::string> PacksWaiting;
    std::int64_t BytesPending = 0;
    Engine::Action<> RequestMobileData;
};
struct PADConnectionErrorContext {
    std::vector<std::string> FailedPacks;
    std::int64_t BytesPending = 0;
    std::string ErrorMessage;
    Engine::Action<> RetryNow;
};

// Downloads the asset packs that the game requires, and delays the boot until they are complete. Failed and stalled downloads are retried.
// The player is informed once per download.
//
//     if (co_await packs.EnsurePacksAsync({"season4"})) OpenSeason();
class PlayAssetDeliveryManager : public Loader::ALoadableServiceManager<PlayAssetDeliveryManager> {
public:
    static void Describe(Engine::TypeBuilder<PlayAssetDeliveryManager>& type);

    // Downloads the packs that aren't on the device yet, and returns true when all are complete. Returns false if the download was cancelled. If
    // another download is running, waits for its end first.
    Engine::Task<bool> EnsurePacksAsync(std::vector<std::string> packNames, std::stop_token cancellation = {});

    // Dispatched when a download starts, progresses and ends.
    Utils::SafeSignal<PlayAssetDeliveryManager&> StateChanged;
    bool IsActive() const { return _isActive; }
    std::int64_t TotalBytesToDownload() const { return _totalBytes; }
    std::int64_t BytesDownloaded() const { return _bytesDownloaded; }
    std::int64_t BytesRemaining() const { return std::max<std::int64_t>(_totalBytes - _bytesDownloaded, 0); }
    float NormalizedProgress() const;
    const std::vector<PADPackProgress>& Packs() const { return _packsSnapshot; }
    bool HasWaitingForWifi() const { return !RequestedPacksWith(AssetPackStatus::WaitingForWifi).empty(); }
    bool HasFailed() const { return !RequestedPacksWith(AssetPackStatus::Failed).empty(); }
    const std::string& LastError() const { return _lastError; }

    bool AllFastFollowPacksReady() const { return _fastFollowPacks && DescribeIncompletePacks().empty(); }
    std::string DescribeIncompletePacks() const;
    IAssetPackDelivery* Delivery() const { return _delivery.get(); }

protected:
    bool OnLoadedCalledManually() const override { return true; }
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    using Names = std::vector<std::string>;
    class Run;

    Engine::Task<> DownloadPacks(Names packs, Loader::ProgressCallback progress, std::stop_token cancellation);
    Engine::Task<> RefreshStates(Names packs, std::stop_token cancellation);
    void Request(const Names& packs);
    void OnPackInfoUpdate(const PackInfo& info);
    void NotifyStateChanged() { StateChanged.Dispatch(*this); }
    void RecomputeProgress();
    PADPackProgress ProgressOf(const PackInfo& info) const;
    void ReissueStalledDownloads();
    void NotifyPlayer();
    void ShowConnectionError();

    AssetPackStatus StatusOf(const std::string& pack) const;
    Names RequestedPacksWith(AssetPackStatus status) const;
    Names Incomplete() const;

    // Settings by designers.
    std::unique_ptr<IAssetPackDelivery> _delivery;
    Engine::Ref<PADAssetPackManifest> _manifest;  // optional; if it isn't set, the manifest of the global data is used
    Engine::Ref<View::WindowDefinition> _waitingForWifiPopup;
    Engine::Ref<View::WindowDefinition> _connectionErrorPopup;
    bool _useWindowManagerErrorWindow = false;
    Localization::EngineLocalizedString _connectionErrorWindowMessage{"WaitingForWifi", "Trouble"};
    float _retryDelaySeconds = 3;
    float _pollIntervalSeconds = 0.25f;
    float _answerSeconds = 10;  // seconds to wait for the store's answer

    std::optional<Names> _fastFollowPacks;
    std::map<std::string, PackInfo> _latestInfo;
    std::shared_ptr<PackByteCounts> _byteCounts;

    Engine::TaskLock _downloadLock;

    // The state of the current download.
    bool _isActive = false;
    Names _requestedPacks;
    std::int64_t _totalBytes = 0;
    std::int64_t _bytesDownloaded = 0;
    std::int64_t _liveRemainingBytes = -1;
    double _lastReissue = 0;
    bool _waitingForWifiPopupShown = false;
    bool _connectionErrorShown = false;
    std::vector<PADPackProgress> _packsSnapshot;
    std::string _lastError;
};

}  // namespace Orvo::FetchableAssets
