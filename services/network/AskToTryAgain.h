#pragma once

#include "engine/tasks/Task.h"
#include "framework/ui/Fwd.h"

namespace Orvo::Networking {

// Shows the problem and asks whether to try again. Returns after a yes, and after a short wait if no window can be shown. A no quits the
// game.
Engine::Task<> AskToTryAgain(View::WindowDefinition* window, View::ConfirmationWindowSetup* trouble);

}  // namespace Orvo::Networking
