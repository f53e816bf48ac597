/*
 * Passes an action on to the game's end-of-frame callbacks.
 */
#include "framework/core/SignalWithEOF.h"

#include "framework/core/AGame.h"

namespace Orvo::Core {

void CallOnEndOfFrame(Engine::Action<> action) { AGame::AddEOFCallback(std::move(action)); }

}  // namespace Orvo::Core
