/*
 * Calls a signal's untyped listeners, the lasting ones before the one-time ones, which are cleared
 * afterwards.
 */
#include "engine/Signal.h"

namespace Engine {

void BaseSignal::RemoveAllListeners() {
    _untyped.Clear();
    _untypedOnce.Clear();
}

void BaseSignal::Dispatch(Values values) {
    _untyped.Call(*this, values);
    if (_untypedOnce.IsEmpty()) return;
    _untypedOnce.Call(*this, values);
    _untypedOnce.Clear();
}

}  // namespace Engine
