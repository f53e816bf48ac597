/*
 * Turns the player's answer into either a quit or a short pause before the caller's next attempt.
 */
#include "services/network/AskToTryAgain.h"

#include "engine/Application.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/ConfirmationWindow.h"

namespace Orvo::Networking {

Engine::Task<> AskToTryAgain(View::WindowDefinition* window, View::ConfirmationWindowSetup* question) {
    std::optional<bool> triesAgain = co_await View::AskPlayer(window, question);
    // No answer counts as yes, so a window that cannot be shown does not quit the game.
    if (!triesAgain.value_or(true)) Engine::Application::Quit();
    co_await Engine::UnscaledSeconds(1);
}

}  // namespace Orvo::Networking
