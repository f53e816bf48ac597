#include "framework/core/platform/PlatformUtils.h"

#include <fmt/format.h>

#include "engine/Application.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

using Engine::Application;

namespace {
const Engine::Described<QuitAndRestartButton> describedButton;
const Engine::Described<PlatformObjectDisabler> describedDisabler;
}  // namespace

void PlatformUtils::QuitAndTryRestartApplication() {
    IPlatform::Current().StartAgainAfterExit();
    Application::Quit();
}

bool PlatformUtils::IsReleaseBuild() {
#ifdef NDEBUG
    return true;
#else
    return false;
#endif
}

bool AndroidToast::ShowMessage(std::string_view message, bool longDuration) {
    try {
        return IPlatform::Current().ShowMessage(message, longDuration);
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("[{}] {}", "AndroidToast", Engine::Log::Describe(error)));
        return false;
    }
}

Engine::Task<ShareOutcome> NativeShare::ShareText(std::string_view text, std::string_view subject, bool asJson) {
    try {
        co_return co_await IPlatform::Current().ShareText(std::string(text), std::string(subject), asJson ? "text/json" : "text/plain");
    } catch (const std::exception& error) {
        Debug::LogError("[NativeShare] " + Engine::Log::Describe(error));
        co_return ShareOutcome::NotShared;
    }
}

bool GooglePlayGamesOnPC::IsOnPC() {
    return IPlatform::Current().HasSystemFeature("com.google.android.play.feature.HPE_EXPERIENCE");
}

void QuitAndRestartButton::OnEnable() {
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener(PlatformUtils::QuitAndTryRestartApplication);
}

void PlatformObjectDisabler::Describe(Engine::TypeBuilder<PlatformObjectDisabler>& type) {
    type.Field<&PlatformObjectDisabler::DisableInIos>().FormerName("DisableInIos");
    type.Field<&PlatformObjectDisabler::DisableInAndroid>().FormerName("DisableInAndroid");
    type.Field<&PlatformObjectDisabler::DisableInWebGL>().FormerName("DisableInWebGL");
    type.Field<&PlatformObjectDisabler::DisableInRelease>().FormerName("DisableInRelease");
}

bool PlatformObjectDisabler::IsDisabledOnCurrentPlatform() const {
    const std::string& platform = Application::Platform;
    return (DisableInIos && platform == PlatformNames::Ios) || (DisableInAndroid && platform == PlatformNames::Android) ||
           (DisableInWebGL && platform == PlatformNames::Web) || (DisableInRelease && PlatformUtils::IsReleaseBuild());
}

void PlatformObjectDisabler::OnEnable() {
    if (IsDisabledOnCurrentPlatform()) GetObject().SetActive(false);
}

}  // namespace Orvo::Utils
