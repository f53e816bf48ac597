#pragma once

#include "devtools/cheats/CheatList.h"
#include "engine/Fwd.h"

#ifdef CHEATS_ENABLED
namespace App {

// Reads commands from the standard input, one per line, and pauses the game in between. So the game can be played step by step from a shell.
void PlayByHand(Engine::Application& application);

}  // namespace App
#endif
