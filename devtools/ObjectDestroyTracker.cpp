#include "devtools/ObjectDestroyTracker.h"

#include "engine/types/Type.h"

namespace Orvo::Debugging {

void ObjectDestroyTracker::OnDestroy() {}  // set a breakpoint here

static const Engine::Described<ObjectDestroyTracker> described;

}  // namespace Orvo::Debugging
