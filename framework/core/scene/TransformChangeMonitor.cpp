/*
 * Dispatches TransformChanged at most once per frame, when the transform's change count differs
 * from the last one stored.
 */
#include "framework/core/scene/TransformChangeMonitor.h"

namespace Orvo::Core {

void TransformChangeMonitor::OnLateFrame() {
    if (GetTransform().ChangeCount() == _lastChangeCount) return;
    TransformChanged.Dispatch(GetTransform());
    _lastChangeCount = GetTransform().ChangeCount();
}

}  // namespace Orvo::Core
