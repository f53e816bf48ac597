/*
 * Converts colours to pixels with premultiplied alpha and back.
 */
#include "engine/draw/Surface.h"

#include <algorithm>

namespace Engine {

Pixel ToPixel(const Color& color) {
    float alpha = std::clamp(color.a, 0.f, 1.f);
    // Adding 0.5 rounds to the nearest number: a red of 1 at half opacity becomes 0.5 * 255 + 0.5
    // = 128.
    auto part = [](float value) { return static_cast<Pixel>(std::clamp(value, 0.f, 1.f) * 255 + 0.5f); };
    return part(alpha) << 24 | part(color.r * alpha) << 16 | part(color.g * alpha) << 8 | part(color.b * alpha);
}

Color ToColor(Pixel pixel) {
    float alpha = static_cast<float>(pixel >> 24);
    // The division by alpha below would fail here.
    if (alpha == 0) return Color::Clear;
    auto part = [&](int shift) { return std::min(static_cast<float>(pixel >> shift & 255) / alpha, 1.f); };
    return {part(16), part(8), part(0), alpha / 255};
}

}  // namespace Engine
