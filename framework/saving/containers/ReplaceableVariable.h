#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Saving {

// A persistent variable that reports when its value is replaced by SetValue or by another save, for example from the cloud, or is reset because the
// save was deleted. Reading the value from the file isn't reported.
//
//     class BuildingsVariable : public TellsWhenReplaced<APersistentTreeVariable<BuildingsSave>> {};
template <class TVariable>
class TellsWhenReplaced : public TVariable {
public:
    Utils::SafeSignal<> Replaced;  // a SafeSignal, because an exception of a listener must not prevent that the other variables are replaced

protected:
    void TellOfReplacement() override { Replaced.Dispatch(); }
};

template <class T>
class AReplaceableVariable : public TellsWhenReplaced<APersistentVariableDirty<T>> {};

}  // namespace Orvo::Saving
