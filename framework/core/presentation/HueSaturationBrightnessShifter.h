/*
 * Component that keeps three colour adjustments and applies them to a Graphic while it is enabled.
 * The public setters limit their value and then share one private Set, which stores it and updates
 * the Graphic if needed.
 */
#pragma once

#include "engine/objects/StageObject.h"

namespace Entities::Utils {

// Shifts the colours of the Graphic on the same object.
class HueSaturationBrightnessShifter : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HueSaturationBrightnessShifter>& type);

    float HueShift() const { return _hueShift; }  // in degrees, 0 to 360
    // Limits the angle instead of wrapping it: 370 becomes 360, not 10.
    void SetHueShift(float degrees) { Set(_hueShift, std::clamp(degrees, 0.0f, 360.0f)); }
    float Saturation() const { return _saturation; }  // a factor, 0 to 2
    void SetSaturation(float factor) { Set(_saturation, std::clamp(factor, 0.0f, 2.0f)); }
    float Brightness() const { return _brightness; }
    // Has the same limits as saturation, so negative factors become 0.
    void SetBrightness(float factor) { Set(_brightness, std::clamp(factor, 0.0f, 2.0f)); }

protected:
    void OnEnable() override { Show(); }
    void OnDisable() override;

private:
    void Set(float& property, float value);
    void Show() const;

    float _hueShift = 0;
    float _saturation = 1;
    float _brightness = 1;
};

}  // namespace Entities::Utils
