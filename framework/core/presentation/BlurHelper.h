#pragma once

#include "engine/draw/Surface.h"

namespace Orvo::Utils {

class BlurHelper {
public:
    // Each pixel becomes the mean of those around it, as far as the radius. The picture is opaque afterwards.
    static Engine::Surface Blur(const Engine::Surface& source, int radius, int iterations = 1);
};

}  // namespace Orvo::Utils
