#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Utils {

namespace PlatformUtils {

// Quits normally, so that everything is saved, and starts the game again.
void QuitAndTryRestartApplication();

// Returns true in builds for players, and in other builds if ActsAsRelease is set.
bool IsReleaseBuild();
inline bool ActsAsRelease = false;  // shows developers the game as players get it

}  // namespace PlatformUtils

namespace GooglePlayGamesOnPC {

bool IsOnPC();

}  // namespace GooglePlayGamesOnPC

// Restarts the game when the button on the same object is clicked.
class QuitAndRestartButton : public Engine::Component {
protected:
    void OnEnable() override;
};

}  // namespace Orvo::Utils
