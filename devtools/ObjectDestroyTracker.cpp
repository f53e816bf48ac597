#include "devtools/ObjectDestroyTracker.h"

#include "engine/types/Type.h"

namespace Orvo::Debugging {

void ObjectDestroyTracker::OnDestroy() {}  // a breakpoint's place

static const Engine::Described<ObjectDestroyTracker> described;

}  // namespace Orvo::Debugging
