#pragma once

#include "engine/ui/Image.h"

namespace Orvo::Core {

class ImageExtensionMethods {
public:
    // An image without a sprite isn't drawn.
    static void SetSprite(Engine::Image& image, Engine::Sprite* sprite) {
        image.SetEnabled(sprite);
        image.SetSprite(sprite);
    }
};

}  // namespace Orvo::Core
