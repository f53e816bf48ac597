#include "framework/core/platform/IPlatform.h"

#include "framework/core/events/SafeSignal.h"
#include "framework/core/platform/DesktopPlatform.h"

namespace Orvo::Utils {

namespace {

IPlatform* chosen;

}  // namespace

IPlatform& IPlatform::Current() {
    static DesktopPlatform desktop;
    return chosen ? *chosen : desktop;
}

void IPlatform::SetCurrent(IPlatform* platform) { chosen = platform; }

Engine::Signal<>& IPlatform::ReopenRequested() {
    static SafeSignal<> calls;  // a SafeSignal, so that an error in one listener doesn't keep the signal from the others
    return calls;
}

}  // namespace Orvo::Utils
