#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Utils {

class PlatformUtils {
public:
    // Quits normally, so that everything is saved, and starts the game again.
    static void QuitAndTryRestartApplication();

    // Returns true in builds for players, and in other builds if ActsAsRelease is set.
    static bool IsReleaseBuild();
    static inline bool ActsAsRelease = false;  // shows developers the game as players get it
};

class GooglePlayGamesOnPC {
public:
    static bool IsOnPC();
};

// Restarts the game when the button on the same object is clicked.
class QuitAndRestartButton : public Engine::Component {
protected:
    void OnEnable() override;
};

}  // namespace Orvo::Utils
