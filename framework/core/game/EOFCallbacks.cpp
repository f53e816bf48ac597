/*
 * Queues actions and runs them at the end of a frame.
 */
#include "framework/core/game/EOFCallbacks.h"

#include "engine/Log.h"

namespace Orvo::Core {

void EOFCallbacks::AddOnce(Engine::Action<> action) {
    _next.insert(std::move(action));
    SetEndOfFrameCallbackEnabled(true);
}

void EOFCallbacks::OnEndOfFrame() {
    // The swap lets an action add itself again without changing the set being iterated.
    _running.swap(_next);
    for (const Engine::Action<>& action : _running) Engine::Guarded("An end-of-frame callback", action);
    // Stays enabled for one more frame after a run.
    SetEndOfFrameCallbackEnabled(!_running.empty() || !_next.empty());
    _running.clear();
}

}  // namespace Orvo::Core
