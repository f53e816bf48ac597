#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Saving {

// A persistent variable that reports when its value is replaced by SetValue or by another save, for example from the cloud, or is reset because the
// save was deleted. Reading the value from the file isn't reported.
//
//     class BuildingsVariable : public NotifiesWhenReplaced<APersistentTreeVariable<BuildingsSave>> {};
template <class TVariable>
class NotifiesWhenReplaced : public TVariable {
public:
    Utils::SafeSignal<> Replaced;  // a SafeSignal, because an exception of a listener must not prevent that the other variables are replaced

protected:
    void NotifyReplaced() override { Replaced.Dispatch(); }
};

template <class T>
class AReplaceableVariable : public NotifiesWhenReplaced<APersistentVariableDirty<T>> {};

}  // namespace Orvo::Saving
