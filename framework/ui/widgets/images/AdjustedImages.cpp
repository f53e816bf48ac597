/*
 * Two images that override Adjust to change how their sprite is drawn: one replaces the visible
 * section, the other tints the corners.
 */
#include "framework/ui/widgets/images/AdjustedImages.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::CustomUI {

// MinU 0.25 and MaxU 0.75 spread the middle half of the sprite's width over the image.
void ImageWithOverriddenUvs::Adjust(Engine::SpriteLook& look) const { look.window = Engine::Rect::FromCorners({MinU, MinV}, {MaxU, MaxV}); }

// Multiplying keeps the colours that the look already has: a white corner changes nothing, and a
// clear one becomes transparent.
void SmoothGradient::Adjust(Engine::SpriteLook& look) const {
    look.colors.topLeft = look.colors.topLeft * TopLeftColor;
    look.colors.topRight = look.colors.topRight * TopRightColor;
    look.colors.bottomLeft = look.colors.bottomLeft * BottomLeftColor;
    look.colors.bottomRight = look.colors.bottomRight * BottomRightColor;
}

void ImageWithOverriddenUvs::Describe(Engine::TypeBuilder<ImageWithOverriddenUvs>& type) {
    type.Base<Image>();
    type.Fields<&ImageWithOverriddenUvs::MinU, &ImageWithOverriddenUvs::MaxU, &ImageWithOverriddenUvs::MinV, &ImageWithOverriddenUvs::MaxV>();
}

void SmoothGradient::Describe(Engine::TypeBuilder<SmoothGradient>& type) {
    type.Base<Image>();
    type.Fields<&SmoothGradient::TopLeftColor, &SmoothGradient::TopRightColor, &SmoothGradient::BottomLeftColor, &SmoothGradient::BottomRightColor>();
}

}  // namespace Orvo::CustomUI
