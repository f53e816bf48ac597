#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Button;
}

namespace Orvo::Utils {

// Something that shows one of two states, with its transition unless that is to happen at once.
class IToggleDisplay {
public:
    virtual ~IToggleDisplay() = default;
    virtual void SetState(bool on, bool immediate = false) = 0;
};

// A button of the settings that switches between two values and shows which one it is.
class ASettingToggleButton : public View::AViewBehaviour {
public:
    Engine::Ref<Engine::Button> Button;
    Engine::Ref<IToggleDisplay> Toggle;

    static void Describe(Engine::TypeBuilder<ASettingToggleButton>& type);

protected:
    void OnShow() override;
    void OnHide() override;

    virtual bool IsOn() const = 0;
    virtual void Switch() = 0;

private:
    void OnClick();
    void ShowState() const;
};

// Between 60 frames per second, which is on, and 30.
class FrameRateToggleButton : public ASettingToggleButton {
public:
    static void Describe(Engine::TypeBuilder<FrameRateToggleButton>& type);

protected:
    bool IsOn() const override;
    void Switch() override;
};

class GraphicsQualityToggleButton : public ASettingToggleButton {
public:
    static void Describe(Engine::TypeBuilder<GraphicsQualityToggleButton>& type);

protected:
    bool IsOn() const override;
    void Switch() override;
};

}  // namespace Orvo::Utils
