#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "services/cloud/BaseCloudSaveManager.h"
#include "services/cloud/CloudSaveConfig.h"
#include "services/cloud/SyncObjects.h"

namespace Orvo::CloudSave {

// Mirrors the player's progress in the cloud, so that it outlives a lost device and follows him to others. All of it is one item there, and the
// newest change decides for the whole: never does one device's wallet meet another's marks. What has changed is sent whenever a trigger asks for
// it. A text of the cloud that can't be read whole is put beside its key, under "KEY_bkp", before another one takes its place.
class SyncCloudSaveManager : public BaseCloudSaveManager, public Core::IApplicationPauseHandler {
public:
    static constexpr const char* SaveKey = "save";
    static void Describe(Engine::TypeBuilder<SyncCloudSaveManager>& type);

    // Whether the cloud has everything.
    bool IsAllSaved() const;
    // Sends what has changed, or all there is, after what is already under way. What doesn't arrive goes with the next.
    Engine::Task<CloudSaveResponse<>> SyncDataWithServer(bool forceAll = false);
    // The next boot takes what the cloud has.
    void InvalidateData() override;

    // Whoever comes back may have played on another device meanwhile.
    void OnApplicationPause(bool paused) override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void OnDestroy() override;

    // The boot couldn't read the cloud. It tries again when this is done, and fails when this does.
    virtual Engine::Task<> HandleCloudLoadError(CloudSaveResponse<> response);
    // The player has gone on elsewhere, and what he has here is the past. Only another boot helps.
    virtual Engine::Task<> HandleNewerSave() { co_return; }

private:
    // The item in the cloud.
    struct CloudSave {
        std::string Revision;
        DateTime Changed;
        std::map<std::string, std::string> Values;  // by save ID
    };
    // None where there is none yet. One that can't be read is kept for the next upload.
    std::optional<CloudSave> Read(const CloudSaveItems& items);
    bool IsNewerThere(const CloudSave& save) const;
    Engine::Task<> LoadDataFromServer();

    void InitializeDataContainers();
    void InitializeSyncTriggers();
    void OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage);
    void OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage);
    void Add(std::unique_ptr<ADataContainerSyncObject> object);
    void TakeFromCloud(ADataContainerSyncObject& object);

    using Uploaded = std::vector<std::pair<std::string, Engine::Ref<ADataContainerSyncObject>>>;
    Uploaded Collect(bool all);
    Engine::Task<CloudSaveResponse<>> Upload();
    // Somebody else was first. True when this device may write over that.
    Engine::Task<bool> SettleConflict();
    void TellTriggers();
    Engine::Task<> LookForNewerSave();
    void OnSyncTriggered(ASyncTrigger& trigger);
    CloudSaveSO& Metadata() const { return *_config->MetadataVariable()->GetValue(); }

    Engine::Ref<CloudSaveConfig> _config;
    std::map<std::string, std::string> _values;  // what the cloud has, also of what this version doesn't know
    bool _hasBase = true;                        // false when what is there can't be read, and goes aside
    std::string _unreadableSave;
    bool _takesCloud = false;
    bool _hasPlayedHere = false;
    std::set<std::string> _taken;                    // of the cloud's texts, by their keys
    std::map<std::string, std::string> _unreadable;  // likewise
    std::vector<std::unique_ptr<ADataContainerSyncObject>> _syncObjects;
    std::string _player;
    bool _syncTriggersInitialized = false;
    bool _isUploadingData = false;
    bool _isNextAsked = false;
    double _lookedAt = 0;
};

}  // namespace Orvo::CloudSave
