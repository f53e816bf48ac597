#pragma once

namespace Engine {

// A change of hue, saturation and brightness.
struct ColorShift {
    float hue = 0;                         // in degrees
    float saturation = 1, brightness = 1;  // factors

    bool operator==(const ColorShift&) const = default;
};

}  // namespace Engine
