#pragma once

#include <string>
#include <string_view>

#include "engine/draw/Surface.h"
#include "engine/math/Vector.h"

namespace Engine {

constexpr std::uint32_t LargestPngSide = 8192;
// Decodes a PNG image. Throws if the data isn't a PNG image, or if one of its sides is longer than largestSide.
Surface ReadPng(std::string_view data, std::uint32_t largestSide = LargestPngSide);
glm::ivec2 SizeOfPng(std::string_view data);
std::string WritePng(const Surface& surface);

}  // namespace Engine
