/*
 * Normalises a hex string to six or eight digits and leaves the actual parsing to Color.
 */
#include "framework/core/presentation/ColorHelper.h"

#include <fmt/format.h>

#include <stdexcept>

namespace Orvo::Utils {

Engine::Color ColorHelper::ConvertStringToColor(std::string_view hex) {
    std::string digits(hex);
    std::erase(digits, '#');
    if (digits.size() < 6) throw std::out_of_range(fmt::format("'{}' is too short for a colour", hex));
    // Seven digits or more than eight lose everything after the sixth, including any opacity.
    if (digits.size() != 8) digits.resize(6);
    if (auto color = Engine::Color::Parse("#" + digits)) return *color;
    throw std::invalid_argument(fmt::format("'{}' isn't a colour", hex));
}

}  // namespace Orvo::Utils
