#pragma once

#include "engine/input/InputGate.h"
#include "engine/tasks/TaskLock.h"
#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/game/IUpdateHandler.h"
#include "framework/economy/rewards/Grant.h"
#include "services/cloud/BaseCloudSaveManager.h"
#include "services/cloud/CloudSaveConfig.h"
#include "services/cloud/SyncObjects.h"

namespace Orvo::CloudSave {

// Mirrors the player's progress in the cloud, so that it outlives a lost device and follows him to others. One save goes on as a whole. Where another
// device has left one there, both are compared with the last that this one shared with the cloud: only where he has gone on in both, he chooses.
class SyncCloudSaveManager : public BaseCloudSaveManager, public Core::IApplicationPauseHandler, public Core::IUpdateHandler {
public:
    static constexpr const char* SaveKey = CloudCopy::Key;
    static void Describe(Engine::TypeBuilder<SyncCloudSaveManager>& type);

    // Whether the cloud has everything that he would be sorry to lose.
    bool IsAllSaved();
    // Sends what has changed, or all there is, after what is already under way. What doesn't arrive goes with the next.
    Engine::Task<CloudSaveResponse<>> SyncDataWithServer(bool forceAll = false);
    // The next boot takes what the cloud has.
    void InvalidateData() override;

    void OnApplicationPause(bool paused) override;
    void OnUpdate() override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void OnDestroy() override;
    void TakeIn(Engine::FunctionRef<void()> bring) override;

    // The boot couldn't read the cloud. It tries again when this is done, and fails when this does.
    virtual Engine::Task<> HandleCloudLoadError(CloudSaveResponse<> response);
    // Neither the cloud nor this device can read his save. Both are kept, and a new game begins when this is done.
    virtual Engine::Task<> HandleLostSave() { co_return; }
    // Whether he is at home, where each touch may wait for a moment. In the midst of a night it mustn't.
    virtual bool IsAtRest() const { return true; }
    // He has gone on in both. True for the one here; none where he hasn't answered, and will be asked again.
    virtual Engine::Task<std::optional<bool>> AskWhichGoesOn(TwoSaves) { co_return std::nullopt; }
    // With the one in the cloud, which only a boot reads.
    virtual void StartAnew() {}

private:
    DateTime ServerTime() const { return Provider()->ServerTime(); }
    CloudSaveSO& Metadata() const { return *_config->MetadataVariable()->GetValue(); }

    // The start
    Engine::Task<CloudCopy> LoadDataFromServer();
    bool IsLost(const CloudCopy& inCloud) const;
    void InitializeDataContainers(CloudCopy inCloud);
    void InitializeSyncTriggers();
    void Start(ADataContainerSyncObject& object);
    void TakeFromCloud(ADataContainerSyncObject& object);
    void OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage);
    void OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage);
    Engine::Task<> SettleWhenLoaded(CloudCopy inCloud);

    // Which save goes on
    enum class GoesOn { Here, InCloud, Either };
    GoesOn WhichGoesOn(const CloudCopy& inCloud) const;
    // The server has come back from a backup, and lacks what this device had already sent.
    bool IsFromBackup(const CloudCopy& inCloud) const;
    void TellGrantsAgain(Rewards::IGrantLedger& ledger) { ledger.TellAgain(); }
    void Share(const CloudCopy& save);
    // Whether it's the one here. Otherwise the game starts anew with the other, or he is asked.
    bool Settle(CloudCopy inCloud);
    Engine::Task<> Ask(CloudCopy inCloud);
    void GoOnHere(CloudCopy inCloud);
    void TakeOver();

    // Who takes up this device may have gone on with another
    void OnTouched();
    bool PlaysInTurns() const;
    Engine::Task<> LookForNewerSave(TimeSpan away);
    Engine::Task<std::optional<CloudCopy>> LoadNewerSave(TimeSpan away);

    // Sending
    void TakeTexts(bool all = false);
    Engine::Task<CloudSaveResponse<>> Upload();
    Engine::Task<bool> SettleConflict();
    void TellTriggers();
    void OnSyncTriggered(ASyncTrigger&) { SendProgress(); }
    void SendProgress();

    Engine::Ref<CloudSaveConfig> _config;
    CloudCopy _copy;     // as it is sent next
    Progress _progress;  // in it
    bool _isSent = true;
    Engine::TaskLock _sending;
    bool _isLooking = false, _isAsking = false;
    // Where the cloud's save goes on in place of this device's, each thing takes its text from there, once.
    struct Takeover {
        bool HasPlayedHere = false;
        std::set<std::string> Taken;
    };
    std::optional<Takeover> _takeover;
    std::vector<std::unique_ptr<ADataContainerSyncObject>> _syncObjects;
    std::string _player;
    bool _isReachable = true;
    std::optional<Engine::InputGate> _tillRestart;  // what he still touches
    DateTime _touched;  // the game, by the player, when he last did
    double _nextLook = 0;
};

}  // namespace Orvo::CloudSave
