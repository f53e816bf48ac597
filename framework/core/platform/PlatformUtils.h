#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Utils {

class PlatformUtils {
public:
    // Quits normally, so that everything is saved, and starts the game again.
    static void QuitAndTryRestartApplication();
    static bool IsReleaseBuild();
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
