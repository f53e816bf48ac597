/*
 * Lets a button flip a setting between two values and show the current one. OnShow connects the
 * click and draws the state; a click calls Switch and then ShowState. Subclasses supply IsOn and
 * Switch, and the state is read from the setting each time, so the button keeps no copy that could
 * become outdated.
 */
#include "framework/ui/settings/SettingToggleButtons.h"

#include "engine/animation/Animator.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/platform/FrameRateSetter.h"

namespace Orvo::Utils {

namespace QualitySettings = GraphicsQualitySettingsController;

void ASettingToggleButton::Describe(Engine::TypeBuilder<ASettingToggleButton>& type) {
    type.Field<&ASettingToggleButton::Button>().Needed();
    type.Field<&ASettingToggleButton::Toggle>();
}
void FrameRateAnimatedToggleDisplay::Describe(Engine::TypeBuilder<FrameRateAnimatedToggleDisplay>& type) {
    using Self = FrameRateAnimatedToggleDisplay;
    type.Base<FrameRateToggleButton>();
    type.Field<&Self::Animator>().Needed();
    type.Fields<&Self::ToggleAnimation1ID, &Self::ToggleAnimation1EndID, &Self::ToggleAnimation2ID, &Self::ToggleAnimation2EndID>();
}

void ASettingToggleButton::OnShow() {
    if (Button) ListenWhileShown(Button->Clicked, {this, &ASettingToggleButton::OnClick});
    ShowState(false);
}

void ASettingToggleButton::OnClick() {
    // Must come before ShowState, which asks IsOn for the new value.
    Switch();
    ShowState(true);
}

void ASettingToggleButton::ShowState(bool) const {
    if (Toggle) Toggle->SetState(IsOn());
}

bool FrameRateToggleButton::IsOn() const { return FrameRateSetter::GetTargetFps() == 60; }
// A rate other than 60 counts as off, so a click at 45 leads to 60, just as at 30.
void FrameRateToggleButton::Switch() { FrameRateSetter::SetTargetFps(IsOn() ? 30 : 60); }

void FrameRateAnimatedToggleDisplay::ShowState(bool afterClick) const {
    if (!Animator) return;
    if (afterClick) Animator->Play(IsOn() ? ToggleAnimation1ID : ToggleAnimation2ID);
    else Animator->Play(IsOn() ? ToggleAnimation1EndID : ToggleAnimation2EndID);
}

class GraphicsQualityToggleButton : public ASettingToggleButton {
protected:
    bool IsOn() const override { return QualitySettings::CurrentQuality() == 1; }
    // Swaps levels 0 and 1: (0 + 1) % 2 is 1, and (1 + 1) % 2 is 0. Level 2 counts as off and
    // leads to 1.
    void Switch() override { QualitySettings::SetQualityLevel((QualitySettings::CurrentQuality() + 1) % 2); }
};

static const Engine::Described<FrameRateToggleButton, GraphicsQualityToggleButton> described;

}  // namespace Orvo::Utils
