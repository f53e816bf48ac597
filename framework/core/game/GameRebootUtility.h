#pragma once

#include "engine/tasks/Task.h"

namespace Orvo::Core {

// Performs a soft reboot: resets all static state of the game behind a black screen and loads the first scene again, without ending the program.
namespace GameRebootUtility {

// Starts a soft reboot and returns its task. If a reboot is already running, returns the task of that one.
Engine::Task<> Reboot();

}  // namespace GameRebootUtility

}  // namespace Orvo::Core
