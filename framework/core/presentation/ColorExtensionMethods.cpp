/*
 * Limits colour channels to the range from 0 to 1 and converts them to bytes and hex text.
 */
#include "framework/core/presentation/ColorExtensionMethods.h"

#include <fmt/format.h>

#include "engine/math/Truncate.h"
#include "framework/core/numbers/MathExtensions.h"

namespace Orvo::Core {

namespace {

float ClampChannel(float channel) { return MathExtensions::Clamp(channel, 0, 1); }

}  // namespace

Engine::Color ColorExtensionMethods::Clamp(const Color& c) { return {ClampChannel(c.r), ClampChannel(c.g), ClampChannel(c.b), ClampChannel(c.a)}; }

int ColorExtensionMethods::ConvertToByte(float f) { return Engine::Truncate<int>(ClampChannel(f) * 255); }

std::string ColorExtensionMethods::ToHexString(const Color& c) {
    return fmt::format("#{:02X}{:02X}{:02X}", ConvertToByte(c.r), ConvertToByte(c.g), ConvertToByte(c.b));
}

}  // namespace Orvo::Core
