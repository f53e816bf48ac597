/*
 * Holds the flags that select where an object is deactivated; with none set, it is left alone.
 */
#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Utils {

// Deactivates its object on selected platforms.
class PlatformObjectDisabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlatformObjectDisabler>& type);

    bool DisableInIos = false;
    bool DisableInAndroid = false;
    bool DisableInWebGL = false;
    // Applies on all platforms, and also in developer builds while PlatformUtils::ActsAsRelease is
    // set.
    bool DisableInRelease = false;

    bool IsDisabledOnCurrentPlatform() const;

protected:
    void OnEnable() override;
};

}  // namespace Orvo::Utils
