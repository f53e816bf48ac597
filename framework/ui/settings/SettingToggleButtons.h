#pragma once

#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::Utils {

// A button that switches a setting between two values and shows the current one.
class ASettingToggleButton : public View::AViewBehaviour {
public:
    Engine::Ref<Engine::Button> Button;
    Engine::Ref<StateControls::IToggleable> Toggle;

    static void Describe(Engine::TypeBuilder<ASettingToggleButton>& type);

protected:
    void OnShow() override;

    virtual bool IsOn() const = 0;
    virtual void Switch() = 0;
    virtual void ShowState(bool afterClick) const;

private:
    void OnClick();
};

// Switches between 60 frames per second (on) and 30 (off).
class FrameRateToggleButton : public ASettingToggleButton {
protected:
    bool IsOn() const override;
    void Switch() override;
};

// A FrameRateToggleButton with an animator. A click plays the clip for the new state. Whenever the button is shown, it starts in the end state of
// that clip.
class FrameRateAnimatedToggleDisplay : public FrameRateToggleButton {
public:
    Engine::Ref<Engine::Animator> Animator;
    std::string ToggleAnimation1ID, ToggleAnimation1EndID;  // the clip for a switch to 60 frames per second, and the clip of its end state
    std::string ToggleAnimation2ID, ToggleAnimation2EndID;

    static void Describe(Engine::TypeBuilder<FrameRateAnimatedToggleDisplay>& type);

protected:
    void ShowState(bool afterClick) const override;
};

}  // namespace Orvo::Utils
