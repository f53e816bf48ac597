#pragma once

#include "framework/core/Fwd.h"
#include "framework/ui/view/SingleButtonViewBehaviour.h"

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

// The button for the player's setting. Its toggle is on while preloading is disabled.
class PreloadViewsToggleButton : public SingleButtonViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PreloadViewsToggleButton>& type);

protected:
    void OnShow() override;
    void OnButtonClicked() override;

private:
    void UpdateToggle() const;

    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

}  // namespace Orvo::View
