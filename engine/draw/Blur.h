#pragma once

#include "engine/draw/gpu/Target.h"

namespace Engine {

// Lets the graphics chip mix each pixel of a picture with so many others on every side, the near ones weighing most. Distances
// are in pixels.
void Blur(Gpu::Target& picture, int neighbours, float distance);

}  // namespace Engine
