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

    // TakeFrom replaces the save on this device with the one in the cloud. BuildOn keeps the save on this device, which then replaces the one in the
    // cloud with the next upload. Call Begin after either of them to track changes.
    void TakeFrom(CloudCopy inCloud, bool hasPlayedHere);
    void BuildOn(CloudCopy inCloud, bool isOfOther);
    void Begin();

    // Reads the objects that have changed since the last call. Returns whether the player has made progress. If wasGiven is true, no change
    // counts as progress.
    bool TakeTexts(bool wasGiven = false);
    const CloudCopy& Copy() const { return _copy; }
    const CloudSave::Progress& Progress() const { return _progress; }

    // Prepares an upload with a new revision.
    SharedSave Send(CloudSaveSO& memory, const DateTime& now);
    void SetArrived(bool hasArrived);
    bool IsSent() const { return _isSent; }

private:
    void Begin(ADataContainerSyncObject& object);
    void Take(ADataContainerSyncObject& object);
    void OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage);
    void OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage);

    std::vector<std::unique_ptr<ADataContainerSyncObject>> _syncObjects;
    CloudCopy _copy;
    CloudSave::Progress _progress;
    bool _isSent = false;
    bool _isFirstLook;  // true on a device that has shared a save before, until the first call of TakeTexts
    // Set if the save in the cloud replaces the local one. Each object then loads its text from there, once.
    struct Takeover {
        bool HasPlayedHere = false;
        std::set<std::string> Taken;
    };
    std::optional<Takeover> _takeover;
};

}  // namespace Orvo::CloudSave
