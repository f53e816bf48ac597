#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Saving {

// A variable of the save that tells when another save takes its place, such as one from the cloud, or none after it was deleted. What is read
// from the file, whenever that is, replaces nothing.
//     class BuildingsVariable : public TellsWhenReplaced<APersistentTreeVariable<BuildingsSave>> {};
template <class TVariable>
class TellsWhenReplaced : public TVariable {
public:
    Engine::Signal<> Replaced;

protected:
    void TellOfReplacement() override { Replaced.Dispatch(); }
};

template <class T>
class AReplaceableVariable : public TellsWhenReplaced<APersistentVariableDirty<T>> {};

}  // namespace Orvo::Saving
