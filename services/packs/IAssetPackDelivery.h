#pragma once

#include <mutex>

#include "engine/callbacks/Action.h"
#include "engine/tasks/Task.h"

namespace Orvo::FetchableAssets {

// The state of an asset pack. The numbers are those of the store's interface.
enum class AssetPackStatus {
    Unknown = 0,
    Pending = 1,
    Downloading = 2,
    Transferring = 3,
    Completed = 4,
    Failed = 5,
    Canceled = 6,
    WaitingForWifi = 7,
    NotInstalled = 8
};
enum class AssetPackErrorCode {
    NoError = 0,
    AppUnavailable = -1,
    PackUnavailable = -2,
    InvalidRequest = -3,
    DownloadNotFound = -4,
    ApiNotAvailable = -5,
    NetworkError = -6,
    AccessDenied = -7,
    InsufficientStorage = -10,
    PlayStoreNotFound = -11,
    NetworkUnrestricted = -12,
    AppNotOwned = -13,
    InternalError = -100,
};

struct PackInfo {
    std::string name;
    AssetPackStatus status = AssetPackStatus::Unknown;
    std::int64_t size = 0;
    float transferProgress = 0;  // from 0 to 1
    AssetPackErrorCode error = AssetPackErrorCode::NoError;
};

struct PackStates {
    std::vector<PackInfo> packs;  // only the names and statuses are set
    std::int64_t bytesToDownload = 0;
};

// The number of bytes per pack, as reported by the store. Thread-safe, because the store may use a thread of its own.
class PackByteCounts {
public:
    struct Bytes {
        std::int64_t downloaded = 0;
        std::int64_t total = 0;
    };
    void Set(const std::string& packName, Bytes bytes);
    std::optional<Bytes> Get(const std::string& packName) const;

private:
    mutable std::mutex _lock;
    std::map<std::string, Bytes> _byName;
};

// The store that downloads asset packs, which aren't part of the installed app. Updates arrive on the main thread.
class IAssetPackDelivery {
public:
    virtual ~IAssetPackDelivery() = default;
    virtual Engine::Task<PackStates> QueryStates(std::vector<std::string> packNames) = 0;
    // Starts the download of packs that aren't being downloaded. Failed ones are started again.
    virtual void Download(const std::vector<std::string>& packNames, Engine::Action<PackInfo> onUpdate) = 0;
    // Asks the player whether downloads that wait for Wi-Fi may use mobile data.
    virtual void RequestMobileData() = 0;
    // Passes an object in which the store can write the downloaded bytes. Stores that only report them in their updates ignore it.
    virtual void CountBytes(std::shared_ptr<PackByteCounts> counts) {}
};

}  // namespace Orvo::FetchableAssets
