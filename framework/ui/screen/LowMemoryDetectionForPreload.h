#pragma once

#include "engine/objects/Component.h"

namespace Orvo::View {

// Releases all preloaded screens and windows if the device runs out of memory. Unless the player has chosen a setting, also turns preloading off
// for later starts.
class LowMemoryDetectionForPreload : public Engine::Component {
public:
    // Return and change the player's setting that allows preloading of screens and windows.
    static bool PreloadIsEnabled();
    static void SetPreloadIsEnabled(bool isEnabled);
    static bool PreloadUserOverride();  // true if the player has chosen a setting

    static void TurnOffPreloadSettingIfNotChosen();

protected:
    void OnCreate() override;

private:
    void OnTrimMemory(int level);
    void DisablePreload();
};

}  // namespace Orvo::View
