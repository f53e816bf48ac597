#pragma once

#include "engine/draw/gpu/Texture.h"

namespace Engine::Gpu {

// Reads a colour texture from the GPU. Waits until the GPU has finished drawing it.
Surface ReadBack(const Texture& picture);

}  // namespace Engine::Gpu
