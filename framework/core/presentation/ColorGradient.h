#pragma once

#include "engine/math/Color.h"

namespace Orvo::DataStructures {

enum class ColorGradientKind { Single = 0, Horizontal = 1, Vertical = 2, Corner = 3 };

// The four corner colours of a text. kind stores whether designers chose one, two or four colours.
struct ColorGradient : Engine::CornerColors {
    ColorGradientKind kind = ColorGradientKind::Single;

    ColorGradient() = default;
    explicit ColorGradient(const Engine::Color& color) { SetAll(color); }
    ColorGradient(const Engine::CornerColors& corners, ColorGradientKind kind = ColorGradientKind::Single) : CornerColors(corners), kind(kind) {}

    void SetAll(const Engine::Color& color) { topLeft = topRight = bottomLeft = bottomRight = color; }

    bool operator==(const ColorGradient&) const = default;
    static void Describe(Engine::TypeBuilder<ColorGradient>& type);
};

}  // namespace Orvo::DataStructures
