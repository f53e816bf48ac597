/*
 * Restarts the game and answers questions about the build and the device, partly through
 * IPlatform.
 */
#include "framework/core/platform/PlatformUtils.h"

#include "engine/Application.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/platform/IPlatform.h"

namespace Orvo::Utils {

using Engine::Application;

static const Engine::Described<QuitAndRestartButton> describedButton;

void PlatformUtils::QuitAndTryRestartApplication() {
    // Must come before Quit, because the desktop platform registers the restart as an exit
    // handler.
    IPlatform::Current().StartAgainAfterExit();
    Application::Quit();
}

bool PlatformUtils::IsReleaseBuild() {
#ifdef NDEBUG
    // ActsAsRelease has no effect in these builds.
    return true;
#else
    return ActsAsRelease;
#endif
}

bool GooglePlayGamesOnPC::IsOnPC() { return IPlatform::Current().HasSystemFeature("com.google.android.play.feature.HPE_EXPERIENCE"); }

void QuitAndRestartButton::OnEnable() {
    // Without a button on the object, nothing happens; none is added.
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener(PlatformUtils::QuitAndTryRestartApplication);
}

}  // namespace Orvo::Utils
