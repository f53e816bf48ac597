#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/game/IUpdateHandler.h"
#include "services/cloud/BaseCloudSaveManager.h"
#include "services/cloud/CloudCopy.h"
#include "services/cloud/CloudSaveConfig.h"
#include "services/cloud/SyncObjects.h"

namespace Orvo::CloudSave {

// Mirrors the player's progress in the cloud, so that it outlives a lost device and follows him to others. One save goes on as a whole: that in
// which he did something last, by the clock of the servers. A device on which only clockwork has changed gives way.
class SyncCloudSaveManager : public BaseCloudSaveManager, public Core::IApplicationPauseHandler, public Core::IUpdateHandler {
public:
    static constexpr const char* SaveKey = CloudCopy::Key;
    static void Describe(Engine::TypeBuilder<SyncCloudSaveManager>& type);

    // Whether the cloud has everything that he did.
    bool IsAllSaved() const;
    // Sends what has changed, or all there is, after what is already under way. What doesn't arrive goes with the next.
    Engine::Task<CloudSaveResponse<>> SyncDataWithServer(bool forceAll = false);
    // The next boot takes what the cloud has.
    void InvalidateData() override;

    // Whoever comes back, or touches a game that lay there for a while, may have gone on with another device.
    void OnApplicationPause(bool paused) override;
    void OnUpdate() override;

protected:
    // Two saves in which he has gone on apart.
    struct TwoSaves {
        CloudCopy::TextsById GoesOn, Ends;  // by save ID
    };
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void OnDestroy() override;

    // The boot couldn't read the cloud. It tries again when this is done, and fails when this does.
    virtual Engine::Task<> HandleCloudLoadError(CloudSaveResponse<> response);
    // Whether somebody has touched the game of late.
    bool IsWatched() const;
    // That of another device goes on, and what he has here is the past. Only another boot helps.
    virtual Engine::Task<> HandleNewerSave(TwoSaves) { co_return; }
    // He may want to know what became of the other one. At the start this comes when the game has loaded.
    virtual void HandlePlayedApart(TwoSaves) {}

private:
    using State = CloudSaveSO::State;
    DateTime ServerTime() const { return Provider()->ServerTime(); }
    CloudSaveSO& Metadata() const { return *_config->MetadataVariable()->GetValue(); }
    bool IsNewer(const CloudCopy& other) const;
    Engine::Task<CloudCopy> LoadDataFromServer();
    Engine::Task<> LookForNewerSave();

    void InitializeDataContainers(CloudCopy inCloud);
    void InitializeSyncTriggers();
    void Start(ADataContainerSyncObject& object);
    void OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage);
    void OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage);
    CloudCopy::TextsById OwnTexts() const;
    // Those of features that only a newer version of the game has. It has nothing of them in this device's save, so they stay whichever goes on.
    CloudCopy::TextsById Unknown(CloudCopy::TextsById texts) const;
    Engine::Task<> TellWhenLoaded(TwoSaves saves);
    void TakeFromCloud(ADataContainerSyncObject& object);
    void OnDeed(Saving::DirtyFlag flag) { Metadata().SetChanged(ServerTime(), flag); }
    Engine::Action<Saving::DirtyFlag> DeedListener() { return {this, &SyncCloudSaveManager::OnDeed}; }

    using Sent = std::vector<std::pair<Engine::Ref<ADataContainerSyncObject>, Change>>;
    Sent Collect(bool all);
    Engine::Task<CloudSaveResponse<>> Upload();
    // Somebody else was first. True when this device may write over that.
    Engine::Task<bool> SettleConflict();
    void TellTriggers();
    void OnSyncTriggered(ASyncTrigger& trigger);

    Engine::Ref<CloudSaveConfig> _config;
    CloudCopy _copy;
    bool _isSending = false;
    // Where the cloud's save goes on in place of this device's, each thing takes its text from there, once.
    struct Takeover {
        bool HasPlayedHere = false;
        std::set<std::string> Taken;
    };
    std::optional<Takeover> _takeover;
    std::vector<std::unique_ptr<ADataContainerSyncObject>> _syncObjects;
    std::string _player;
    DateTime _touched;  // the game, by the player, when he last did
};

}  // namespace Orvo::CloudSave
