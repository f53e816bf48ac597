#pragma once

#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::CloudSave {

// What this device knows of its copy in the cloud: on which of the saves there its own builds, and when the player has last done something that
// the cloud doesn't have. By these it is told which of two saves goes on. All times are by the clock of the servers.
class CloudSaveSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<CloudSaveSO>& type);

    // That of the cloud's save which is the same as this one, but for what has changed since. Empty where there is none.
    const std::string& Revision() const { return _revision; }
    // Whether it is that one, or one that this device has sent; the answer may have got lost.
    bool IsOwn(const std::string& revision) const { return revision == _revision || std::ranges::count(_sent, revision) > 0; }
    // The player's last deed that the cloud doesn't have.
    const std::optional<DataStructures::UDateTime>& Changed() const { return _changed; }

    enum class State {
        GoesOn = 0,
        Asks = 1,     // maybe he has gone on elsewhere. What he does here counts when it is known that he hasn't
        GaveWay = 2,  // the next boot takes what the cloud has. What still changes until then is no progress
    };
    State CurrentState() const { return _state; }
    void BeginToAsk() { _state = State::Asks; }
    void GoOn();

    // It must reach the disk as soon as the deed itself.
    void SetChanged(const DateTime& now, Saving::DirtyFlag changeFlag = Saving::DirtyFlag::WithinOneSecond);
    void SetSent(std::string revision);
    // Both are the same now, unless something has changed meanwhile.
    void SetSynced(std::string revision, bool hasChanged = false);
    void GiveWay();

private:
    std::string _revision;
    std::vector<std::string> _sent;
    std::optional<DataStructures::UDateTime> _changed;
    State _state = State::GoesOn;
    std::optional<DateTime> _meanwhile;  // he did something before the answer came
};

class CloudSaveVariable : public Saving::APersistentVariableDirty<CloudSaveSO> {};

}  // namespace Orvo::CloudSave
