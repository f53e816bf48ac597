/*
 * Spreads hues evenly around the colour wheel for lists of any length.
 */
#include "framework/core/presentation/PropviewColors.h"

#include <algorithm>
#include <cmath>

namespace Orvo::External {

Engine::Color PropviewColors::GetRainbowColor(int index, int count) {
    if (index < 0 || index >= count) return Red;
    constexpr float saturation = 0.95f;
    // Ranges from 0 to below 6. Item 1 of 3 has hue 2, which gives green.
    float hue = 6 * static_cast<float>(index) / static_cast<float>(count);
    auto channel = [](float strength) { return 1 - saturation * (1 - std::clamp(strength, 0.0f, 1.0f)); };
    return {channel(std::abs(hue - 3) - 1), channel(2 - std::abs(hue - 2)), channel(2 - std::abs(hue - 4))};
}

}  // namespace Orvo::External
