#pragma once

#include "engine/callbacks/Listeners.h"
#include "framework/saving/ASaveObject.h"

namespace Orvo::Saving {

// Defines how soon a change must be written to the file. The flag of an object only increases until the next save resets it.
enum class DirtyFlag {
    NoChange = 0,
    Manual = 1,  // written by an explicit save or together with a more urgent change
    OnApplicationPause = 2,
    WithinOneSecond = 3,
    OnEndOfFrame = 4,
    Immediate = 5,
};

class IDirtyFlag {
public:
    virtual ~IDirtyFlag() = default;
    virtual void SetDirty(DirtyFlag flag = DirtyFlag::Manual) = 0;
    virtual void ClearDirty() = 0;
    virtual DirtyFlag DirtyFlagValue() const = 0;
    bool IsDirty() const { return DirtyFlagValue() != DirtyFlag::NoChange; }
};

// A save object that is saved automatically, at the time that its dirty flag requires.
class ASaveObjectDirty : public ASaveObject, public IDirtyFlag {
public:
    using DirtyFlagListener = Engine::Action<ASaveObjectDirty&, DirtyFlag>;  // receives the object and its previous flag

    void SetDirty(DirtyFlag flag = DirtyFlag::OnApplicationPause) override;
    void ClearDirty() override;
    DirtyFlag DirtyFlagValue() const override { return _dirtyFlag; }

    void AddDirtyFlagChangeListener(DirtyFlagListener listener) { _listeners.Add(std::move(listener)); }
    void RemoveDirtyFlagChangeListener(const DirtyFlagListener& listener) { _listeners.Remove(listener); }

private:
    void Change(DirtyFlag flag);

    DirtyFlag _dirtyFlag = DirtyFlag::NoChange;
    Engine::Listeners<DirtyFlagListener> _listeners;
};

}  // namespace Orvo::Saving
