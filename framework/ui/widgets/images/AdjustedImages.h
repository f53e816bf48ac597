#pragma once

#include "engine/ui/Image.h"

namespace Orvo::CustomUI {

// Stretches a section of its sprite over the whole image. The section can also be larger than the sprite.
class ImageWithOverriddenUvs : public Engine::Image {
public:
    static void Describe(Engine::TypeBuilder<ImageWithOverriddenUvs>& type);

    float MinU = 0, MaxU = 1, MinV = 0, MaxV = 1;

protected:
    void Adjust(Engine::SpriteLook& look) const override;
};

// An image with a separate colour for each corner. By default it darkens towards the bottom.
class SmoothGradient : public Engine::Image {
public:
    static void Describe(Engine::TypeBuilder<SmoothGradient>& type);

    Engine::Color TopLeftColor = Engine::Color::Clear, TopRightColor = Engine::Color::Clear;
    Engine::Color BottomLeftColor = Engine::Color::Black, BottomRightColor = Engine::Color::Black;

protected:
    void Adjust(Engine::SpriteLook& look) const override;
};

}  // namespace Orvo::CustomUI
