#pragma once

#include "engine/draw/Surface.h"

namespace Orvo::Utils {

namespace BlurHelper {

// Returns a box-blurred copy: each pixel is the mean of its surroundings up to the radius. The result is opaque.
Engine::Surface Blur(const Engine::Surface& source, int radius, int iterations = 1);

}  // namespace BlurHelper

}  // namespace Orvo::Utils
