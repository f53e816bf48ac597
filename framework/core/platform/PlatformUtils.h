#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Utils {

class PlatformUtils {
public:
    // Quits as the player would, so that everything is saved, and starts the game again.
    static void QuitAndTryRestartApplication();
    static bool IsReleaseBuild();
};

class GooglePlayGamesOnPC {
public:
    static bool IsOnPC();
};

// Sits on a button.
class QuitAndRestartButton : public Engine::Component {
protected:
    void OnEnable() override;
};

}  // namespace Orvo::Utils
