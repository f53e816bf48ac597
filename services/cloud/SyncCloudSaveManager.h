#pragma once

#include "services/cloud/BaseCloudSaveManager.h"
#include "services/cloud/CloudSaveConfig.h"
#include "services/cloud/SyncObjects.h"

namespace Orvo::CloudSave {

// Mirrors the player's progress in the cloud, so that it outlives a lost device. At boot the newer side wins, key by key; from
// then on, what has changed is sent whenever a trigger asks for it. A text of the cloud that can't be read whole is put beside
// its key, under "KEY_bkp", before another one takes its place.
class SyncCloudSaveManager : public BaseCloudSaveManager {
public:
    static void Describe(Engine::TypeBuilder<SyncCloudSaveManager>& type);

    // Whether the cloud has everything.
    bool IsAllSaved() const;
    // Sends what has changed, or all there is. What doesn't arrive goes with the next.
    Engine::Task<CloudSaveResponse<>> SyncDataWithServer(bool forceAll = false);
    // The next boot takes what the cloud has, except for what changes until then.
    void InvalidateData() override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void OnDestroy() override;

    // The boot couldn't read the cloud. It tries again when this is done, and fails when this does.
    virtual Engine::Task<> HandleCloudLoadError(CloudSaveResponse<> response);

private:
    Engine::Task<> LoadDataFromServer();
    void InitializeDataContainers();
    void InitializeSyncTriggers();
    void OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage);
    void OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage);
    void Add(std::unique_ptr<ADataContainerSyncObject> object);
    void TryToUpdateDataFromServer(ADataContainerSyncObject& object);
    bool IsLocalDataNewer(const CloudSaveItem& item) const;
    std::string FreeBackupKey(const std::string& key) const;
    void OnSyncTriggered(ASyncTrigger& trigger);
    CloudSaveSO& Metadata() const { return *_config->MetadataVariable()->GetValue(); }

    Engine::Ref<CloudSaveConfig> _config;
    CloudSaveItems _unconsumedServerData;
    std::map<std::string, std::string> _unreadable;  // of the cloud's texts, by their keys
    std::vector<std::unique_ptr<ADataContainerSyncObject>> _syncObjects;
    bool _syncTriggersInitialized = false;
    bool _isUploadingData = false;
};

}  // namespace Orvo::CloudSave
