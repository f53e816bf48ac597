#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "services/cloud/CloudCopy.h"
#include "services/cloud/Progress.h"

namespace Orvo::CloudSave {

// A save that was present both in the cloud and on this device.
struct SharedSave {
    static void Describe(Engine::TypeBuilder<SharedSave>& type);
    std::string Revision;
    std::string History;  // ID of the server's database at that time; empty if the server has no ID
    // Time of the player's last progress in this save; if no save was shared yet, time of the first progress on this device.
    DataStructures::UDateTime Played;
    CloudSave::Progress Progress;  // the player's progress in this save
};

// Defines which save to continue. Either: both contain progress that the other one lacks, so the player has to choose.
enum class CurrentSave { Here, InCloud, Either };

// Stores what this device knows about the save in the cloud. Progress is detected by comparison with the last shared save. All times are
// server times.
class CloudSaveSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<CloudSaveSO>& type);

    const std::string& Device();
    const SharedSave& Last() const { return _last; }
    void SetLast(SharedSave save);
    void Share(const CloudCopy& inCloud, const CloudSave::Progress& parts);
    // Decides which save to continue. Compares both with the last shared save. If that isn't known, compares them with each other. `parts` lists the
    // parts of a save that contain progress.
    CurrentSave FindCurrentSave(const CloudCopy& onDevice, const CloudCopy& inCloud, const CloudSave::Progress& parts) const;
    // Returns whether a backup of the server's database was restored since the last shared save.
    bool IsRestored(const CloudCopy& inCloud) const;

    // Stores an upload before it is sent. If the response gets lost, RecognizeOwnUpload finds out later whether it has arrived.
    void SetSent(SharedSave save);
    void RecognizeOwnUpload(const CloudCopy& inCloud);
    bool HasUnansweredUpload() const { return !_sent.empty(); }

    // Returns the player's progress on this device, as it was when it was last checked. It is saved, so that it is known after a restart.
    const CloudSave::Progress& Progress() const { return _progress; }
    void SetProgress(const CloudSave::Progress& progress);
    // Returns the time at which the player last made progress on this device, or null if that has never happened.
    const std::optional<DataStructures::UDateTime>& Played() const { return _played; }
    void SetPlayed(const DateTime& now);

    // Returns true if the next start takes the save from the cloud. Changes until then don't count as progress.
    bool WillBeReplaced() const { return _givesWay; }
    void ReplaceAtNextStart();

private:
    std::string _device;
    SharedSave _last;
    std::vector<SharedSave> _sent;
    CloudSave::Progress _progress;
    std::optional<DataStructures::UDateTime> _played;
    bool _givesWay = false;
};

class CloudSaveVariable : public Saving::APersistentVariableDirty<CloudSaveSO> {};

}  // namespace Orvo::CloudSave
