#pragma once

#include "framework/ui/view/SingleButtonViewBehaviour.h"

namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Orvo::View {

// Gives up all that is loaded ahead of its use when the device runs short of memory. Unless the player has chosen otherwise,
// nothing is loaded ahead in later runs either.
class LowMemoryDetectionForPreload : public Engine::Component {
public:
    // The player's choice, for screens and windows alike.
    static bool PreloadIsEnabled();
    static void SetPreloadIsEnabled(bool isEnabled);
    static bool PreloadUserOverride();  // whether there is such a choice

    static void TurnOffPreloadSettingIfNotChosen();

protected:
    void OnCreate() override;

private:
    void OnTrimMemory(int level);
    void DisablePreload();
};

// The button with which the player chooses. Its toggle is on while nothing is loaded ahead.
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
