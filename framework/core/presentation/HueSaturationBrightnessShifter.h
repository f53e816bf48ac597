#pragma once

#include "engine/objects/StageObject.h"

namespace Engine {
class Image;
class Sprite;
}  // namespace Engine

namespace Entities::Utils {

// Shows the sprite of the image on its object in other colours.
class HueSaturationBrightnessShifter : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HueSaturationBrightnessShifter>& type);

    float HueShift() const { return _hueShift; }  // degrees, up to 360
    void SetHueShift(float degrees) { _hueShift = std::clamp(degrees, 0.0f, 360.0f); }
    float Saturation() const { return _saturation; }  // a factor, up to 2
    void SetSaturation(float factor) { _saturation = std::clamp(factor, 0.0f, 2.0f); }
    float Brightness() const { return _brightness; }
    void SetBrightness(float factor) { _brightness = std::clamp(factor, 0.0f, 2.0f); }

protected:
    void OnLateFrame() override;
    void OnDisable() override;

private:
    struct Look {
        Engine::Ref<Engine::Sprite> sprite;
        float hueShift, saturation, brightness;
        bool operator==(const Look&) const = default;
    };
    void Show(Engine::Sprite* recolored);

    float _hueShift = 0;
    float _saturation = 1;
    float _brightness = 1;
    std::optional<Look> _shown;
    Engine::Ref<Engine::Sprite> _recolored;
};

}  // namespace Entities::Utils
