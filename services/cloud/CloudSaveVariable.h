#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "services/cloud/CloudCopy.h"
#include "services/cloud/Progress.h"

namespace Orvo::CloudSave {

// A save that the cloud and this device have both had.
struct SharedSave {
    static void Describe(Engine::TypeBuilder<SharedSave>& type);
    std::string Revision;
    std::string History;  // of the server's database at that time. Empty if an older version of the game has left it
    DataStructures::UDateTime Played;
    CloudSave::Progress Progress;  // none where an older version of the game has left it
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
    void Share(const CloudCopy& inCloud, const CloudSave::Progress& parts);
    // By what has changed in each since the last one that both had. The parts count where nobody has written down what that was.
    GoesOn WhichGoesOn(const CloudCopy& here, const CloudCopy& inCloud, const CloudSave::Progress& parts) const;
    // Returns whether a backup of the server's database was restored since then.
    bool IsRestored(const CloudCopy& inCloud) const;

    // On its way. If the answer gets lost, what the cloud has tells later whether it has arrived.
    void SetSent(SharedSave save);
    void LookForSent(const CloudCopy& inCloud);
    bool IsOnItsWay() const { return !_sent.empty(); }

    // The progress here at the last look, also over a restart.
    const CloudSave::Progress& Progress() const { return _progress; }
    void SetProgress(const CloudSave::Progress& progress);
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
    CloudSave::Progress _progress;
    std::optional<DataStructures::UDateTime> _played;
    bool _givesWay = false;
};

class CloudSaveVariable : public Saving::APersistentVariableDirty<CloudSaveSO> {};

}  // namespace Orvo::CloudSave
