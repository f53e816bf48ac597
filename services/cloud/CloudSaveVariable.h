#pragma once

#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::CloudSave {

// What this device knows of its mirror in the cloud: on which of the saves there its own builds, and when it has changed something that the
// cloud doesn't have. By these the next boot tells which save is newer. All times are UTC.
class CloudSaveSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<CloudSaveSO>& type);

    // That of the cloud's save which is the same as this one, but for what has changed since. Empty where there is none.
    const std::string& Revision() const { return _revision; }
    // Whether this device has sent it; the answer may have got lost.
    bool HasSent(const std::string& revision) const { return std::ranges::count(_sent, revision) > 0; }
    // The newest change that the cloud doesn't have.
    const std::optional<DataStructures::UDateTime>& Changed() const { return _changed; }

    // A change of this moment. It must reach the disk as soon as the change itself.
    void SetChanged(Saving::DirtyFlag changeFlag = Saving::DirtyFlag::WithinOneSecond);
    void SetSent(std::string revision);
    // Both are the same now, unless something has changed meanwhile.
    void SetSynced(std::string revision, bool hasChanged = false);
    // The next boot takes what the cloud has. What still changes until then is no progress.
    void ClearData();
    void Open() { _isObsolete = false; }
    bool IsObsolete() const { return _isObsolete; }

private:
    std::string _revision;
    std::vector<std::string> _sent;
    std::optional<DataStructures::UDateTime> _changed;
    bool _isObsolete = false;
};

class CloudSaveVariable : public Saving::APersistentVariableDirty<CloudSaveSO> {};

}  // namespace Orvo::CloudSave
