#pragma once

#include "engine/draw/Surface.h"
#include "engine/objects/Object.h"

namespace Engine {

class Camera;
namespace Gpu {
class Target;
}

enum class PictureUse {
    Still,
    Film,      // the next frame follows so closely that a growing text needn't be sharp in each
    Backdrop,  // blurred behind something else: what cameras have drawn on targets of their own is good enough from the frame before
};

// Draws all that is seen, on a target of any size: the cameras, lowest depth first, each with its world and the canvases before
// it, and then the canvases that lie over the screen. Cameras with a target of their own come before all others.
void DrawScreen(Gpu::Target& target, std::uint32_t layers = ~0u, PictureUse use = PictureUse::Still);

// Draws one camera to its own target.
void DrawCamera(const Camera& camera);

// Returns a copy of the current screen.
Surface TakeScreenshot();

}  // namespace Engine
