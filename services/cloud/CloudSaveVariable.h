#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "services/cloud/CloudCopy.h"
#include "services/cloud/Progress.h"

namespace Orvo::CloudSave {

// A save that the cloud and this device have both had.
struct SharedSave {
    static void Describe(Engine::TypeBuilder<SharedSave>& type);
    std::string Revision;
    DataStructures::UDateTime Played;
    CloudSave::Progress Progress;  // none where an older version of the game has left it
    CloudCopy::Revisions Known;    // the last that each device had sent by then
};

// Which of two saves does: the other has nothing that this one lacks, unless he has gone on in both.
enum class GoesOn { Here, InCloud, Either };

// What this device remembers of the cloud. Whatever differs from the last save that both had is what has been done since, here or there. All times
// are by the clock of the servers.
class CloudSaveSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<CloudSaveSO>& type);

    const std::string& Device();
    const SharedSave& Last() const { return _last; }
    void SetLast(SharedSave save);
    void Share(const CloudCopy& inCloud, const Progress& parts);
    // By what has changed in each since the last one that both had. The parts count where nobody has written down what that was.
    GoesOn WhichGoesOn(const CloudCopy& here, const CloudCopy& inCloud, const Progress& parts) const;
    // The server has come back from a backup, and lacks the last save that both had, also where another device has sent its own since.
    bool IsFromBackup(const CloudCopy& inCloud) const;
    // So that his other devices know what the save here has, whatever the server has forgotten.
    void TellOfKnown(CloudCopy& inCloud) const;

    // On its way. If the answer gets lost, what the cloud has tells later whether it has arrived.
    void SetSent(SharedSave save);
    void LookForSent(const CloudCopy& inCloud);
    bool IsOnItsWay() const { return !_sent.empty(); }

    // What has come between the two is nothing that was done here.
    void TakeIn(const Progress& before, const Progress& after);

    // When the player last did something here.
    const std::optional<DataStructures::UDateTime>& Played() const { return _played; }
    void SetPlayed(const DateTime& now);

    // The next boot takes what the cloud has, and what still changes until then is no progress.
    bool GivesWay() const { return _givesWay; }
    void GiveWay();

private:
    void SetFormerRevision(std::string revision) { _last.Revision = std::move(revision); }
    void SetFormerSent(std::vector<std::string> revisions);

    std::string _device;
    SharedSave _last;
    std::vector<SharedSave> _sent;
    std::optional<DataStructures::UDateTime> _played;
    bool _givesWay = false;
};

class CloudSaveVariable : public Saving::APersistentVariableDirty<CloudSaveSO> {};

}  // namespace Orvo::CloudSave
