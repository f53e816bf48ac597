#pragma once

#include <string>
#include <string_view>

#include "engine/draw/Surface.h"

namespace Engine {

// Throws when the data is no picture, or one of more points a side.
Surface ReadPng(std::string_view data, std::uint32_t largestSide = 8192);
std::string WritePng(const Surface& surface);

}  // namespace Engine
