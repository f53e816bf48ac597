/*
 * Counts listeners after dropping those whose objects were destroyed.
 */
#include "framework/core/events/WeakEvent.h"

namespace Orvo::Core {

int ABaseWeakEvent::LiveListenerCount() {
    _listeners.RemoveGone();
    return ListenerCount();
}

}  // namespace Orvo::Core
