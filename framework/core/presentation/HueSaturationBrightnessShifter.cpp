#include "framework/core/presentation/HueSaturationBrightnessShifter.h"

#include "engine/draw/Painter.h"
#include "engine/draw/Texture.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/presentation/AStateValuePreset.h"

namespace Entities::Utils {

using Engine::Color;
using Engine::Sprite;
using Engine::Texture;

void HueSaturationBrightnessShifter::Describe(Engine::TypeBuilder<HueSaturationBrightnessShifter>& type) {
    type.Field("hueShift", &HueSaturationBrightnessShifter::_hueShift);
    type.Field("saturation", &HueSaturationBrightnessShifter::_saturation);
    type.Field("brightness", &HueSaturationBrightnessShifter::_brightness);
}
static const Engine::Described<HueSaturationBrightnessShifter> described;

// Turns a colour about the grey axis, and moves it away from grey and from black.
static Color Shift(const Color& color, float hueShift, float saturation, float brightness) {
    float cosine = std::cos(glm::radians(hueShift)), sine = std::sin(glm::radians(hueShift)) * std::sqrt(1 / 3.0f);
    float same = cosine + (1 - cosine) / 3, next = (1 - cosine) / 3 - sine, last = (1 - cosine) / 3 + sine;
    Color turned{color.r * same + color.g * next + color.b * last, color.r * last + color.g * same + color.b * next,
                 color.r * next + color.g * last + color.b * same, color.a};
    float grey = 0.299f * turned.r + 0.587f * turned.g + 0.114f * turned.b;
    auto shift = [&](float channel) { return std::clamp((grey + (channel - grey) * saturation) * brightness, 0.0f, 1.0f); };
    return {shift(turned.r), shift(turned.g), shift(turned.b), color.a};
}

void HueSaturationBrightnessShifter::OnLateFrame() {
    auto* image = GetComponent<Engine::Image>();
    Sprite* sprite = image ? image->GetSprite() : nullptr;
    Look look{sprite, _hueShift, _saturation, _brightness};
    if (_shown == look) return;
    _shown = look;
    if (!sprite) return Show(nullptr);

    Engine::Vector2 size = sprite->Size();
    Engine::Surface picture(static_cast<int>(std::ceil(size.x)), static_cast<int>(std::ceil(size.y)));
    Engine::Painter painter(picture);
    painter.transform = {{1, 0}, {0, -1}, {0, size.y}};  // rows run from the top
    sprite->Paint(painter, {{0, 0}, size}, {});
    for (Engine::Pixel& pixel : picture.Pixels()) {
        if (pixel) pixel = Engine::ToPixel(Shift(Engine::ToColor(pixel), _hueShift, _saturation, _brightness));
    }
    Show(&Sprite::Create(Texture::Create(std::move(picture)), sprite->Border()));
}

void HueSaturationBrightnessShifter::OnDisable() {
    _shown.reset();
    Show(nullptr);
}

void HueSaturationBrightnessShifter::Show(Sprite* recolored) {
    if (auto* image = GetComponent<Engine::Image>()) image->SetOverrideSprite(recolored);
    if (_recolored) {
        Engine::Destroy(_recolored->GetTexture());
        Engine::Destroy(_recolored.Get());
    }
    _recolored = recolored;
}

template <void (HueSaturationBrightnessShifter::*Set)(float), int Default>
class AShiftPreset : public Orvo::StateControls::AStateValuePreset<HueSaturationBrightnessShifter, float> {
public:
    AShiftPreset() { PresetState = Default; }
    void ApplyTo(HueSaturationBrightnessShifter& target) override { (target.*Set)(PresetState); }
};
class HueShiftPreset : public AShiftPreset<&HueSaturationBrightnessShifter::SetHueShift, 0> {};
class SaturationPreset : public AShiftPreset<&HueSaturationBrightnessShifter::SetSaturation, 1> {};
class BrightnessPreset : public AShiftPreset<&HueSaturationBrightnessShifter::SetBrightness, 1> {};
static const std::tuple<Engine::Described<HueShiftPreset>, Engine::Described<SaturationPreset>, Engine::Described<BrightnessPreset>> describedPresets;

}  // namespace Entities::Utils
