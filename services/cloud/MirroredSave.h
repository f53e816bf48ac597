#pragma once

#include "services/cloud/CloudSaveConfig.h"
#include "services/cloud/SyncObjects.h"

namespace Orvo::CloudSave {

// The player's save on this device, as the cloud gets it: the text of each thing that is mirrored there, and a mark for what he would be sorry to lose.
class MirroredSave : public Engine::Tracked {
public:
    MirroredSave(const CloudSaveConfig& config, std::string revision, const CloudSave::Progress& before);
    // Returns the time up to which the account has what was played here, or nullopt if it has everything. Grants that it doesn't know count as well.
    // Doesn't ask the cloud.
    static std::optional<DateTime> UnsentSince(bool hasNewGrants);

    // Either the one in the cloud takes its place here, or it is the next one there. Then it begins to notice what changes.
    void TakeFrom(CloudCopy inCloud, bool hasPlayedHere);
    void BuildOn(CloudCopy inCloud, bool isOfOther);
    void Begin();

    // Reads what has changed since the last call. Returns whether the player has done something. wasGiven says that all of it was given.
    bool TakeTexts(bool wasGiven = false);
    const CloudCopy& Copy() const { return _copy; }
    const CloudSave::Progress& Progress() const { return _progress; }

    // On its way to the cloud, by the next revision.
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
    bool _isFirstLook;  // on a device that has shared a save before
    // Where the cloud's save has taken its place, each thing takes its text from there, once.
    struct Takeover {
        bool HasPlayedHere = false;
        std::set<std::string> Taken;
    };
    std::optional<Takeover> _takeover;
};

}  // namespace Orvo::CloudSave
