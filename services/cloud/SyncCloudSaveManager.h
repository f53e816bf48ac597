#pragma once

#include "engine/input/InputGate.h"
#include "engine/tasks/TaskLock.h"
#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/game/IUpdateHandler.h"
#include "framework/economy/rewards/Grant.h"
#include "services/cloud/BaseCloudSaveManager.h"
#include "services/cloud/Handover.h"
#include "services/cloud/MirroredSave.h"

namespace Orvo::CloudSave {

// Mirrors the player's progress in the cloud, so that it outlives a lost device and follows him to others. One save goes on as a whole. Where another
// device has left one there, both are compared with the last that this one shared with the cloud: only where he has gone on in both, he chooses.
class SyncCloudSaveManager : public BaseCloudSaveManager, public Core::IApplicationPauseHandler, public Core::IUpdateHandler {
public:
    // Whether the cloud has everything that he would be sorry to lose.
    bool IsAllSaved();
    // Sends what has changed, or all there is, after what is already under way. What doesn't arrive goes with the next.
    Engine::Task<EGSResponse<>> SyncDataWithServer(bool forceAll = false);
    // The next boot takes what the cloud has.
    void InvalidateData() override;

    // He can't be back from another device in less than that, as far as anybody knows.
    TimeSpan ShortestWayBack() const;
    // Whether the cloud answers. If he has gone on elsewhere, the game starts anew with that, or he is asked.
    Engine::Task<bool> LookForNewerSave(TimeSpan away);

    void NoteChanges(bool wereGiven = false) override;
    void OnApplicationPause(bool paused) override;
    void OnUpdate() override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void OnDestroy() override;

    // The boot couldn't read the cloud. It tries again when this is done, and fails when this does.
    virtual Engine::Task<> HandleCloudLoadError(EGSResponse<> response);
    // Neither the cloud nor this device can read his save. Both are kept, and a new game begins when this is done.
    virtual Engine::Task<> HandleLostSave() { co_return; }
    // Whether he is at home, where each touch may wait for a moment. In the midst of a night it mustn't.
    virtual bool IsAtRest() const { return true; }
    // He has gone on in both. True for the one here; none where he hasn't answered, and will be asked again.
    virtual Engine::Task<std::optional<bool>> AskWhichGoesOn(TwoSaves) { co_return std::nullopt; }
    // With the one in the cloud, which only a boot reads.
    virtual void StartAnew() {}

private:
    CloudSaveSO& Metadata() const { return *_config->MetadataVariable()->GetValue(); }
    bool MayBeReplaced() const { return _isAsking || Metadata().GivesWay(); }

    // The start
    Engine::Task<CloudCopy> LoadDataFromServer();
    bool IsLost(const CloudCopy& inCloud) const;
    void InitializeDataContainers(CloudCopy inCloud);
    void InitializeSyncTriggers();
    Engine::Task<> SettleWhenLoaded(CloudCopy inCloud);

    // Which save goes on
    GoesOn WhichGoesOn(const CloudCopy& inCloud) const;
    // Whether it's the one here. Otherwise the game starts anew with the other, or he is asked.
    bool Settle(CloudCopy inCloud);
    Engine::Task<> Ask(CloudCopy inCloud);
    void GoOnHere(CloudCopy inCloud);
    void ContinueRestored(CloudCopy& inCloud);
    void TellGrantsAgain(Rewards::IGrantLedger& ledger) { ledger.TellAgain(); }
    void TakeOver();

    // Sending
    Engine::Task<EGSResponse<>> Upload();
    Engine::Task<bool> SettleConflict();
    void TellTriggers();
    void OnSyncTriggered(ASyncTrigger&) { SendProgress(); }
    Engine::Task<> SendProgress();

    Engine::Ref<CloudSaveConfig> _config;
    std::string _player;
    std::optional<MirroredSave> _save;
    Engine::Ref<Handover> _handover;
    Engine::TaskLock _sending;
    bool _isAsking = false;
    std::optional<Engine::InputGate> _tillRestart;  // what he still touches
    double _nextLook = 0;
};

}  // namespace Orvo::CloudSave
