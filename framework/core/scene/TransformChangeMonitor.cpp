#include "framework/core/scene/TransformChangeMonitor.h"

namespace Orvo::Core {

void TransformChangeMonitor::OnLateFrame() {
    if (GetTransform().ChangeCount() == _seen) return;
    TransformChanged.Dispatch(GetTransform());
    _seen = GetTransform().ChangeCount();
}

}  // namespace Orvo::Core
