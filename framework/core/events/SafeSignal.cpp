/*
 * Logs exceptions of listeners and can announce them through one signal that the whole program
 * shares.
 */
#include "framework/core/events/SafeSignal.h"

#include "engine/Log.h"

namespace Orvo::Utils {

Engine::Signal<std::exception_ptr>& BaseSafeSignal::OnExceptionEvent() {
    static Engine::Signal<std::exception_ptr> signal;
    return signal;
}

void BaseSafeSignal::LogException(const std::exception_ptr& error, bool announce) {
    // Logs first, so that the error is recorded even if a listener of OnExceptionEvent throws.
    Engine::Log::Error(Engine::Log::Describe(error));
    if (announce) OnExceptionEvent().Dispatch(error);
}

}  // namespace Orvo::Utils
