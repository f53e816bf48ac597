#pragma once

#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Animator;
class Button;
}

namespace Orvo::Utils {

// A button of the settings that switches between two values and shows which one it is.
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

// Between 60 frames per second, which is on, and 30.
class FrameRateToggleButton : public ASettingToggleButton {
protected:
    bool IsOn() const override;
    void Switch() override;
};

// The same with an animator, which plays one clip for each way and holds the end of another when it is first seen.
class FrameRateAnimatedToggleDisplay : public FrameRateToggleButton {
public:
    Engine::Ref<Engine::Animator> Animator;
    std::string ToggleAnimation1ID, ToggleAnimation1EndID;  // to 60
    std::string ToggleAnimation2ID, ToggleAnimation2EndID;

    static void Describe(Engine::TypeBuilder<FrameRateAnimatedToggleDisplay>& type);

protected:
    void ShowState(bool afterClick) const override;
};

class GraphicsQualityToggleButton : public ASettingToggleButton {
protected:
    bool IsOn() const override;
    void Switch() override;
};

}  // namespace Orvo::Utils
