/*
 * Defers actions and signal dispatches to the end of the frame by handing them to the game as
 * callbacks.
 */
#include "framework/core/events/SignalWithEOF.h"

#include "framework/core/game/AGame.h"

namespace Orvo::Core {

void CallOnEndOfFrame(Engine::Action<> action) {
    if (AGame::HasInstance()) AGame::AddEOFCallback(std::move(action));
    else action();
}

void DispatchOnEOF(Engine::Signal<>& signal) { AGame::AddEOFCallback({&signal, &Engine::Signal<>::Dispatch}); }

}  // namespace Orvo::Core
