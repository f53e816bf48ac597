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

// Uploads the player's progress, so that it survives a lost device and can be continued on others. A save is always continued as a whole.
// If another device has uploaded one, both are compared with the last shared save. The player only has to choose if both contain new
// progress.
class SyncCloudSaveManager : public BaseCloudSaveManager, public Core::IApplicationPauseHandler, public Core::IUpdateHandler {
public:
    // Returns whether the cloud has all progress that the player shouldn't lose.
    bool IsAllSaved();
    // Uploads the save if it has changed. If forceAll is true, uploads it in any case. If an upload is already running, waits for it first. If the
    // upload fails, the next one contains the changes.
    Engine::Task<EGSResponse<>> SyncDataWithServer(bool forceAll = false);
    // Returns whether another device's save will replace the one on this device, or the player is being asked about it. Nothing is uploaded meanwhile.
    bool MayBeReplaced() const { return _isAsking || Metadata().WillBeReplaced(); }
    // Returns the save on this device beside another one, so that the player can compare them.
    TwoSaves PairWithOwnSave(CloudCopy other);
    // Makes the next start load the save from the cloud.
    void InvalidateData() override;

    // Returns the shortest time in which the player could have continued on another device and come back.
    TimeSpan ShortestTimeAway() const;
    // Returns whether the player is outside of a battle, so that input may be blocked for a moment.
    virtual bool IsAtRest() const { return true; }
    // Checks the cloud for a newer save. If there is one, the game restarts with it, or asks the player. Returns false if the cloud doesn't
    // answer.
    Engine::Task<bool> CheckForNewerSave(TimeSpan timeAway);

    void TrackProgress(bool isAutomatic = false) override;
    void OnApplicationPause(bool paused) override;
    void OnUpdate() override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void OnDestroy() override;

    // Called if the cloud can't be read at the start. The start tries again when the task is done, and fails if the task throws.
    virtual Engine::Task<> HandleCloudLoadError(EGSResponse<> response);
    // Called if neither the cloud nor this device has a readable save. Both are kept, and a new game starts when the task is done.
    virtual Engine::Task<> HandleLostSave() { co_return; }
    // Asks which save to continue if both have new progress. Returns true for the one on this device, and null if the player hasn't
    // answered.
    virtual Engine::Task<std::optional<bool>> AskWhichSave(TwoSaves) { co_return std::nullopt; }
    // Restarts the game, because only a start can load the save from the cloud.
    virtual Engine::Task<> RestartGame() { co_return; }

private:
    CloudSaveSO& Metadata() const { return *_config->MetadataVariable()->GetValue(); }

    // Functions that load the save when the game starts.
    Engine::Task<CloudCopy> LoadDataFromServer();
    Engine::Task<EGSResponse<CloudSaveItems>> RequestSave(double giveUpAt);
    bool IsLost(const CloudCopy& inCloud) const;
    void InitializeDataContainers(CloudCopy inCloud);
    void InitializeSyncTriggers();
    // Managers change the save while they load, for example if an update has added a tower. That isn't the player's progress.
    void OnLoadCompleted() { TrackProgress(true); }
    Engine::Task<> ChooseSaveWhenLoaded(CloudCopy inCloud);

    // Functions that decide whether to continue the save on this device or the one in the cloud.
    CurrentSave FindCurrentSave(const CloudCopy& inCloud) const;
    // Decides which save to continue. Returns true if it is the one on this device. Otherwise the game restarts, or the player is asked.
    bool ChooseSave(CloudCopy inCloud);
    // Loads the save from the cloud and calls ChooseSave. Returns null if the cloud doesn't answer.
    Engine::Task<std::optional<bool>> CompareWithCloud();
    Engine::Task<> Ask(CloudCopy inCloud);
    void ContinueHere(CloudCopy inCloud);
    void ContinueRestored(CloudCopy& inCloud);
    void ReportGrantsAgain(Rewards::IGrantLedger& ledger) { ledger.ReportAgain(); }
    void RestartWithCloudSave();

    // Functions that upload the save.
    Engine::Task<EGSResponse<>> Upload();
    void NotifyTriggers();
    Engine::Task<> OnSyncTriggered(ASyncTrigger&);
    Engine::Task<> SendProgress();

    Engine::Ref<CloudSaveConfig> _config;
    std::string _player;
    std::optional<MirroredSave> _save;
    Engine::Ref<Handover> _handover;
    Engine::TaskLock _sending;
    bool _isAsking = false;
    bool _isTriggered = false;                     // an upload follows as soon as the current one is done
    std::optional<Engine::InputGate> _inputBlock;  // blocks input until the restart
    double _nextProgressCheck = 0;
};

}  // namespace Orvo::CloudSave
