/*
 * Passes an object to the child displays in list order and skips empty entries. Each child decides
 * for itself whether it can show the object.
 */
#include "framework/ui/widgets/atomic/AtomicDisplays.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

void ParentAtomicDisplay::DisplayObject(const Core::Param& target) {
    for (const auto& display : _childDisplays) {
        if (display) display->DisplayObject(target);
    }
}

void ParentAtomicDisplay::Describe(Engine::TypeBuilder<ParentAtomicDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field("displays", &ParentAtomicDisplay::_childDisplays).FormerName("childDisplays");
}

}  // namespace Orvo::CustomUI
