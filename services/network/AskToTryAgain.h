#pragma once

#include "engine/tasks/Task.h"
#include "framework/ui/Fwd.h"

namespace Orvo::Networking {

// Shows the problem and asks whether to try again. If the player answers no, the game quits. Returns one second after the answer, or after one second
// if no window can be shown.
Engine::Task<> AskToTryAgain(View::WindowDefinition* window, View::ConfirmationWindowSetup* question);

}  // namespace Orvo::Networking
