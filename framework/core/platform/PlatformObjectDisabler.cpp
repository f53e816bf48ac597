/*
 * Deactivates an object when it is enabled on a platform or in a kind of build that its flags
 * select. OnEnable asks IsDisabledOnCurrentPlatform, which compares the platform's name and the
 * build with the flags.
 */
#include "framework/core/platform/PlatformObjectDisabler.h"

#include "engine/Application.h"
#include "engine/types/Type.h"
#include "framework/core/platform/PlatformNames.h"
#include "framework/core/platform/PlatformUtils.h"

namespace Orvo::Utils {

void PlatformObjectDisabler::Describe(Engine::TypeBuilder<PlatformObjectDisabler>& type) {
    type.Field<&PlatformObjectDisabler::DisableInIos>().FormerName("DisableInIos");
    type.Field<&PlatformObjectDisabler::DisableInAndroid>().FormerName("DisableInAndroid");
    type.Field<&PlatformObjectDisabler::DisableInWebGL>().FormerName("DisableInWebGL");
    type.Field<&PlatformObjectDisabler::DisableInRelease>().FormerName("DisableInRelease");
}

// One matching flag is enough. With DisableInIos and DisableInRelease set, the object is off in
// all builds on iOS, and elsewhere only in release builds.
bool PlatformObjectDisabler::IsDisabledOnCurrentPlatform() const {
    const std::string& platform = Engine::Application::Platform;
    return (DisableInIos && platform == PlatformNames::Ios) || (DisableInAndroid && platform == PlatformNames::Android) ||
           (DisableInWebGL && platform == PlatformNames::Web) || (DisableInRelease && PlatformUtils::IsReleaseBuild());
}

void PlatformObjectDisabler::OnEnable() {
    // Affects the whole object and not just this component.
    if (IsDisabledOnCurrentPlatform()) GetObject().SetActive(false);
}

}  // namespace Orvo::Utils
