#pragma once

#include "services/cloud/CloudSaveConfig.h"
#include "services/cloud/SyncObjects.h"

namespace Orvo::CloudSave {

// The player's save on this device in the form in which it is uploaded: the texts of all uploaded objects, and their progress.
class MirroredSave : public Engine::Tracked {
public:
    MirroredSave(const CloudSaveConfig& config, std::string revision, const CloudSave::Progress& before);
    // Returns the time up to which the account has all progress of this device, or nullopt if it has everything. Grants that the account
    // hasn't recorded count as progress. If nothing was ever uploaded, returns the time of the first progress. Doesn't access the cloud.
    static std::optional<DateTime> UnsentSince(bool hasNewGrants);

    // Replaces the save on this device with the one in the cloud.
    void ReplaceWith(CloudCopy inCloud, bool hasPlayedHere);
    // Keeps the save on this device. The next upload replaces the one in the cloud with it.
    void KeepInsteadOf(CloudCopy inCloud, bool isFromOtherDevice);
    // Starts to track changes. Must be called after ReplaceWith or KeepInsteadOf.
    void StartTracking();

    // Reads the objects that have changed since the last call. Returns whether the player has made progress. If isAutomatic is true, no change
    // counts as progress.
    bool ReadChanges(bool isAutomatic = false);
    const CloudCopy& Copy() const { return _copy; }
    const CloudSave::Progress& Progress() const { return _progress; }

    // Gives the save a new revision, and returns what must be stored about the upload before Copy() is sent.
    SharedSave PrepareUpload(CloudSaveSO& metadata, const DateTime& now);
    void OnUploadEnded(bool hasSucceeded);
    bool IsSent() const { return _isSent; }

private:
    void StartTracking(ADataContainerSyncObject& object);
    void LoadFromCloud(ADataContainerSyncObject& object);
    void OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage);
    void OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage);

    std::vector<std::unique_ptr<ADataContainerSyncObject>> _syncObjects;
    CloudCopy _copy;
    CloudSave::Progress _progress;
    bool _isSent = false;
    bool _isFirstRead;  // true on a device that has shared a save before, until the first call of ReadChanges
    // Set if the save in the cloud replaces the local one. Each object then loads its text from there, once.
    struct Takeover {
        bool HasPlayedHere = false;
        std::set<std::string> Taken;  // save IDs of the objects that have loaded their text
    };
    std::optional<Takeover> _takeover;
};

}  // namespace Orvo::CloudSave
