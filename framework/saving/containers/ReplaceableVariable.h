#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Saving {

// A variable of the save that tells when another save takes its place, such as one from the cloud. Read its value before you
// listen: the first one replaces nothing.
//     class BuildingsVariable : public TellsWhenReplaced<APersistentTreeVariable<BuildingsSave>> {};
template <class TVariable>
class TellsWhenReplaced : public TVariable {
public:
    Engine::Signal<> Replaced;

protected:
    void OnValueReplaced() override {
        TVariable::OnValueReplaced();
        Replaced.Dispatch();
    }
};

template <class T>
class AReplaceableVariable : public TellsWhenReplaced<APersistentVariableDirty<T>> {};

}  // namespace Orvo::Saving
