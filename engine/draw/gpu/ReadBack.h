#pragma once

#include "engine/draw/gpu/Texture.h"

namespace Engine::Gpu {

// What the chip has of a picture in colours. The processor waits for it.
Surface ReadBack(const Texture& picture);

}  // namespace Engine::Gpu
