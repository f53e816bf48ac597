#pragma once

#include "engine/math/Color.h"

namespace Orvo::DataStructures {

enum class ColorGradientKind { Single = 0, Horizontal = 1, Vertical = 2, Corner = 3 };

// The colours of a text. kind defines how many of the four corner colours count: one, two or all.
struct ColorGradient : Engine::CornerColors {
    ColorGradientKind kind = ColorGradientKind::Single;

    ColorGradient() = default;
    explicit ColorGradient(const Engine::Color& color) { SetAll(color); }
    explicit ColorGradient(const Engine::CornerColors& corners) : CornerColors(corners), kind(ColorGradientKind::Corner) {}

    // Returns the colours of all four corners. Unless kind is Corner, some of them are copies: Single only uses topLeft, Horizontal uses the top corners,
    // and Vertical the left ones.
    Engine::CornerColors Corners() const;
    void SetAll(const Engine::Color& color) { topLeft = topRight = bottomLeft = bottomRight = color; }

    bool operator==(const ColorGradient&) const = default;
    static void Describe(Engine::TypeBuilder<ColorGradient>& type);
};

}  // namespace Orvo::DataStructures
