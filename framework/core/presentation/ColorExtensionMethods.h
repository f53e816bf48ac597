#pragma once

#include <string>

#include "engine/math/Color.h"

namespace Orvo::Core {

// Functions for colours that class Color doesn't offer itself. Use its members where possible: `color.WithAlpha(a)`, `color * other`, `color *
// scale`.
namespace ColorExtensionMethods {

using Color = Engine::Color;

inline Color WithR(const Color& c, float r) { return {r, c.g, c.b, c.a}; }
inline Color WithG(const Color& c, float g) { return {c.r, g, c.b, c.a}; }
inline Color WithB(const Color& c, float b) { return {c.r, c.g, b, c.a}; }
inline Color WithRGB(const Color& c, float r, float g, float b) { return {r, g, b, c.a}; }
inline Color MultiplyRGB(const Color& c, float scale) { return {c.r * scale, c.g * scale, c.b * scale, c.a}; }
Color Clamp(const Color& c);  // limits each channel to the range from 0 to 1

int ConvertToByte(float f);
std::string ToHexString(const Color& c);  // such as "#FF7F00"; ignores the opacity

}  // namespace ColorExtensionMethods

}  // namespace Orvo::Core
