/*
 * Passes hue, saturation and brightness together to the Graphic on the same object, and defines a
 * state preset for each of the three. Changes reach the Graphic through Show, which runs when a
 * value is set on an enabled component and again on enabling.
 */
#include "framework/core/presentation/HueSaturationBrightnessShifter.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "engine/ui/Graphic.h"
#include "framework/core/presentation/AStateValuePreset.h"

namespace Entities::Utils {

void HueSaturationBrightnessShifter::Describe(Engine::TypeBuilder<HueSaturationBrightnessShifter>& type) {
    type.Field<&HueSaturationBrightnessShifter::_hueShift>().Between(0, 360);
    type.Field<&HueSaturationBrightnessShifter::_saturation>().Between(0, 2);
    type.Field<&HueSaturationBrightnessShifter::_brightness>().Between(0, 2);
}
static const Engine::NeedsComponent<HueSaturationBrightnessShifter, Engine::Graphic> shifterNeedsGraphic;

// Stores the value even while the component is inactive. OnEnable shows it later.
void HueSaturationBrightnessShifter::Set(float& property, float value) {
    property = value;
    if (IsActiveAndEnabled()) Show();
}

void HueSaturationBrightnessShifter::Show() const {
    if (auto* graphic = GetComponent<Engine::Graphic>()) graphic->SetColorShift({_hueShift, _saturation, _brightness});
}

void HueSaturationBrightnessShifter::OnDisable() {
    // Hands over a default shift, so the Graphic doesn't keep these values while the component is
    // disabled.
    if (auto* graphic = GetComponent<Engine::Graphic>()) graphic->SetColorShift({});
}

// The template takes the setter to call and the value a new preset starts with: 0 degrees for hue,
// and a factor of 1 for the others.
template <void (HueSaturationBrightnessShifter::*Set)(float), int Default>
class AShiftPreset : public Orvo::StateControls::AStateValuePreset<HueSaturationBrightnessShifter, float> {
public:
    AShiftPreset() { PresetState = Default; }
    // Going through the setter applies its limits, so a saturation preset of 3 sets 2.
    void ApplyTo(HueSaturationBrightnessShifter& target) override { (target.*Set)(PresetState); }
};
class HueShiftPreset : public AShiftPreset<&HueSaturationBrightnessShifter::SetHueShift, 0> {};
class SaturationPreset : public AShiftPreset<&HueSaturationBrightnessShifter::SetSaturation, 1> {};
class BrightnessPreset : public AShiftPreset<&HueSaturationBrightnessShifter::SetBrightness, 1> {};
static const Engine::Described<HueShiftPreset, SaturationPreset, BrightnessPreset> described;

}  // namespace Entities::Utils
