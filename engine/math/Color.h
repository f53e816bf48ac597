#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/Fwd.h"

namespace Engine {

// A colour: its red, green, blue and opacity, each from 0 to 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    // Converts a string to a colour. Accepts "#rgb", "#rgba", "#rrggbb", "#rrggbbaa" and names such as "red". Returns nullopt for other strings.
    static std::optional<Color> Parse(std::string_view text);
    std::string ToHex() const;  // "#rrggbb", or "#rrggbbaa" if the colour isn't opaque

    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    bool operator==(const Color&) const = default;
    friend Color operator*(const Color& x, const Color& y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
    friend Color operator*(const Color& x, float f) { return {x.r * f, x.g * f, x.b * f, x.a * f}; }
    friend Color operator+(const Color& x, const Color& y) { return {x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a}; }
    friend Color operator-(const Color& x, const Color& y) { return {x.r - y.r, x.g - y.g, x.b - y.b, x.a - y.a}; }

    static const Color White, Black, Clear;

    // In files, a colour can also be written as a string for Parse, or as a name from "colors" in content/settings.json.
    friend void WriteJson(JsonWriter& writer, const Color& color);
    friend void ReadJson(const JsonReader& reader, Color& color);
};

inline constexpr Color Color::White{1, 1, 1, 1};
inline constexpr Color Color::Black{0, 0, 0, 1};
inline constexpr Color Color::Clear{0, 0, 0, 0};

// Four colours, one for each corner of a rectangle. The colours in between are interpolated.
struct CornerColors {
    Color topLeft, topRight, bottomLeft, bottomRight;

    bool operator==(const CornerColors&) const = default;

    static void Describe(TypeBuilder<CornerColors>& type);
};

}  // namespace Engine
