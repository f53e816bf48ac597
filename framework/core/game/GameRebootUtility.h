#pragma once

#include "engine/tasks/Task.h"

namespace Orvo::Core {

// Starts the game anew inside the running program: behind a black screen, whatever lasts for a run is reset, and the
// first scene loads as after a cold start.
class GameRebootUtility {
public:
    // While one runs, another call gives that one.
    static Engine::Task<> Reboot();
};

}  // namespace Orvo::Core
