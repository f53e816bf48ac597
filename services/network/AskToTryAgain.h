#pragma once

#include "engine/tasks/Task.h"

namespace Orvo::View {
class ConfirmationWindowSetup;
class WindowDefinition;
}  // namespace Orvo::View

namespace Orvo::Networking {

// Says what is wrong. Returns when the player wants another try, and after a moment where he can't be asked; a no ends the game.
Engine::Task<> AskToTryAgain(View::WindowDefinition* window, View::ConfirmationWindowSetup* trouble);

}  // namespace Orvo::Networking
