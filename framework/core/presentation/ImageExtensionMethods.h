#pragma once

#include "engine/ui/Image.h"

namespace Orvo::Core {

namespace ImageExtensionMethods {

// Sets the sprite, and disables the image if it is null.
inline void SetSprite(Engine::Image& image, Engine::Sprite* sprite) {
    image.SetEnabled(sprite);
    image.SetSprite(sprite);
}

}  // namespace ImageExtensionMethods

}  // namespace Orvo::Core
