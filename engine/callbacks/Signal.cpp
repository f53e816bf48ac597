#include "engine/callbacks/Signal.h"

namespace Engine {

void BaseSignal::RemoveAllListeners() {
    _untyped.Clear();
    _untypedOnce.Clear();
}

void BaseSignal::Dispatch(Values values) {
    _untyped.Call(*this, values);
    _untypedOnce.CallOnce(*this, values);
}

}  // namespace Engine
