#pragma once

#include <string>
#include <string_view>

#include "engine/draw/Surface.h"

namespace Engine {

// Throws when the data is no picture that it can read: interlaced ones, and those with 16 bits a colour, aren't.
Surface ReadPng(std::string_view data);
std::string WritePng(const Surface& surface);

}  // namespace Engine
