#pragma once

#include "engine/tasks/TaskLock.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/packs/IAssetPackDelivery.h"
#include "services/packs/PADAssetPackManifest.h"

namespace Orvo::FetchableAssets {

// "1.5 MB"
std::string FormatBytes(std::int64_t bytes);

struct PADPackProgress {
    std::string Name;
    AssetPackStatus Status = AssetPackStatus::Unknown;
    std::int64_t SizeBytes = 0;
    std::int64_t DownloadedBytes = 0;
};

// What the windows about a download are opened with.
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

// Has the store bring the packs that the game can't do without, and holds the boot until they are there. What fails or stalls
// is asked for again and again; the player is told once.
//
//     if (co_await packs.EnsurePacksAsync({"season4"})) OpenSeason();
class PlayAssetDeliveryManager : public Loader::ALoadableServiceManager<PlayAssetDeliveryManager> {
public:
    static void Describe(Engine::TypeBuilder<PlayAssetDeliveryManager>& type);

    // False when it was cancelled. One download follows the other.
    Engine::Task<bool> EnsurePacksAsync(std::vector<std::string> packNames, std::stop_token cancellation = {});

    // On every step of a download, at its start and at its end.
    Utils::SafeSignal<PlayAssetDeliveryManager&> StateChanged;
    bool IsActive() const { return _isActive; }
    std::int64_t TotalBytesToDownload() const { return _totalBytes; }
    std::int64_t BytesDownloaded() const { return _bytesDownloaded; }
    std::int64_t BytesRemaining() const { return std::max<std::int64_t>(_totalBytes - _bytesDownloaded, 0); }
    float NormalizedProgress() const;
    const std::vector<PADPackProgress>& Packs() const { return _packsSnapshot; }
    bool HasWaitingForWifi() const { return !WantedWith(AssetPackStatus::WaitingForWifi).empty(); }
    bool HasFailed() const { return !WantedWith(AssetPackStatus::Failed).empty(); }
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

    Engine::Task<> Bring(Names packs, Loader::ProgressCallback progress, std::stop_token cancellation);
    Engine::Task<> RefreshStates(Names packs, std::stop_token cancellation);
    void Request(const Names& packs);
    void OnPackInfoUpdate(const PackInfo& info);
    void TellStateChanged();
    void RecomputeProgress();
    PADPackProgress ProgressOf(const PackInfo& info) const;
    void ReissueStalledDownloads();
    void TellPlayer();
    void ShowConnectionError();

    AssetPackStatus StatusOf(const std::string& pack) const;
    Names WantedWith(AssetPackStatus status) const;

    // Designers' settings.
    std::unique_ptr<IAssetPackDelivery> _delivery;
    Engine::Ref<PADAssetPackManifest> _manifest;
    Engine::Ref<View::WindowDefinition> _waitingForWifiPopup;
    Engine::Ref<View::WindowDefinition> _connectionErrorPopup;
    bool _useWindowManagerErrorWindow = false;
    Localization::EngineLocalizedString _connectionErrorWindowMessage{"WaitingForWifi", "Trouble"};
    float _retryDelaySeconds = 3;
    float _pollIntervalSeconds = 0.25f;
    float _answerSeconds = 10;  // a store that says nothing for longer is passed over

    std::optional<Names> _fastFollowPacks;
    std::map<std::string, PackInfo> _latestInfo;
    std::shared_ptr<PackByteCounts> _byteCounts;

    Engine::TaskLock _bringing;

    // Of the download that is under way.
    bool _isActive = false;
    Names _wanted;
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
