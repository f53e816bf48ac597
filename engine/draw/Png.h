#pragma once

#include <string>
#include <string_view>

#include "engine/draw/Surface.h"
#include "engine/math/Vector.h"

namespace Engine {

constexpr std::uint32_t LargestPngSide = 8192;
// Throws when the data is no picture, or one of more points a side.
Surface ReadPng(std::string_view data, std::uint32_t largestSide = LargestPngSide);
glm::ivec2 SizeOfPng(std::string_view data);
std::string WritePng(const Surface& surface);

}  // namespace Engine
