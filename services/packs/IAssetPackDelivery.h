#pragma once

#include <mutex>

#include "engine/callbacks/Action.h"
#include "engine/tasks/Task.h"

namespace Orvo::FetchableAssets {

// The numbers are the store's own.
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
    std::vector<PackInfo> packs;  // only their status and error count
    std::int64_t bytesToDownload = 0;
};

// The bytes of each pack as the store counts them, which it may tell on a thread of its own.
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

// The store that brings those parts of the game that don't come with the app itself. Updates come on the main thread.
class IAssetPackDelivery {
public:
    virtual ~IAssetPackDelivery() = default;
    virtual Engine::Task<PackStates> QueryStates(std::vector<std::string> packNames) = 0;
    // Starts what isn't under way, and starts anew what has failed.
    virtual void Download(const std::vector<std::string>& packNames, Engine::Action<PackInfo> onUpdate) = 0;
    // Asks the player whether what waits for Wi-Fi may come by the mobile network.
    virtual void RequestMobileData() = 0;
    // For a store that counts more exactly than its updates say.
    virtual void CountBytes(std::shared_ptr<PackByteCounts> counts) {}
};

}  // namespace Orvo::FetchableAssets
