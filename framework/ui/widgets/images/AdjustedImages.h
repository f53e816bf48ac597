#pragma once

#include "engine/ui/Image.h"

namespace Orvo::CustomUI {

// Shows only a part of its sprite, or more than it, stretched over the whole area.
class ImageWithOverriddenUvs : public Engine::Image {
public:
    static void Describe(Engine::TypeBuilder<ImageWithOverriddenUvs>& type);

    float MinU = 0, MaxU = 1, MinV = 0, MaxV = 1;

protected:
    void Adjust(Engine::SpriteLook& look) const override;
};

// Has a colour at each corner. Untouched it darkens the bottom.
class SmoothGradient : public Engine::Image {
public:
    static void Describe(Engine::TypeBuilder<SmoothGradient>& type);

    Engine::Color TopLeftColor = Engine::Color::Clear, TopRightColor = Engine::Color::Clear;
    Engine::Color BottomLeftColor = Engine::Color::Black, BottomRightColor = Engine::Color::Black;

protected:
    void Adjust(Engine::SpriteLook& look) const override;
};

}  // namespace Orvo::CustomUI
