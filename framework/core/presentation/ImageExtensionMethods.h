#pragma once

#include "engine/ui/Image.h"

namespace Orvo::Core {

class ImageExtensionMethods {
public:
    // Sets the sprite, and disables the image if it is null.
    static void SetSprite(Engine::Image& image, Engine::Sprite* sprite) {
        image.SetEnabled(sprite);
        image.SetSprite(sprite);
    }
};

}  // namespace Orvo::Core
