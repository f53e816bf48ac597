#pragma once

#include "devtools/cheats/CheatList.h"
#include "engine/Fwd.h"

#ifdef CHEATS_ENABLED
namespace App {

// The game does what it reads, a line at a time, and stands still in between: whoever has no display plays it step by step from a shell.
void PlayByHand(Engine::Application& application);

}  // namespace App
#endif
