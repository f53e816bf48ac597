#pragma once

#include "engine/draw/gpu/Target.h"

namespace Engine {

// Blurs a texture on the GPU. Each pixel becomes the weighted average of itself and `neighbours` pixels on each side, `distance` pixels apart.
void Blur(Gpu::Target& picture, int neighbours, float distance);

}  // namespace Engine
