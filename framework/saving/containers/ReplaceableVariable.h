#pragma once

#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Saving {

// Says when it holds another save, such as one from the cloud. Read its value before you listen: the first one replaces nothing.
template <class T>
class AReplaceableVariable : public APersistentVariableDirty<T> {
public:
    Engine::Signal<> Replaced;

protected:
    void OnValueReplaced() override {
        APersistentVariableDirty<T>::OnValueReplaced();
        Replaced.Dispatch();
    }
};

}  // namespace Orvo::Saving
