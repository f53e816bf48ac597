#pragma once

#include <string_view>

#include "engine/objects/Component.h"
#include "framework/core/platform/IPlatform.h"

namespace Orvo::Utils {

// The names that Engine::Application::Platform has on phones and in browsers.
struct PlatformNames {
    static constexpr std::string_view Android = "AndroidPlayer";
    static constexpr std::string_view Ios = "IosPlayer";
    static constexpr std::string_view Web = "WebPlayer";
};

class PlatformUtils {
public:
    // Quits as the player would, so that everything is saved, and starts the game again.
    static void QuitAndTryRestartApplication();
    static bool IsReleaseBuild();
};

class AndroidToast {
public:
    // False when the message can't be shown.
    static bool ShowMessage(std::string_view message, bool longDuration = false);
};

class NativeShare {
public:
    static Engine::Task<ShareOutcome> ShareText(std::string_view text, std::string_view subject = "TextShare", bool asJson = false);
};

class GooglePlayGamesOnPC {
public:
    static bool IsOnPC();
};

// Sits on a button.
class QuitAndRestartButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<QuitAndRestartButton>&) {}

protected:
    void OnEnable() override;
};

// Switches its object off where the object has no business.
class PlatformObjectDisabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlatformObjectDisabler>& type);

    bool DisableInIos = false;
    bool DisableInAndroid = false;
    bool DisableInWebGL = false;
    bool DisableInRelease = false;

    bool IsDisabledOnCurrentPlatform() const;

protected:
    void OnEnable() override;
};

}  // namespace Orvo::Utils
