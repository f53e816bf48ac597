#pragma once

#include "engine/draw/Surface.h"
#include "engine/objects/Object.h"

namespace Engine {

class Camera;
namespace Gpu {
class Target;
}

// Draws all that is seen, on a target of any size: the cameras, lowest depth first, each with its world and the canvases before
// it, and then the canvases that lie over the screen. Cameras with a target of their own come before all others. The frames of a
// film follow each other so closely that a growing text needn't be sharp in each.
void DrawScreen(Gpu::Target& target, std::uint32_t layers = ~0u, bool isFilm = false);

// One camera by itself, on its own target.
void DrawCamera(const Camera& camera);

// What the screen shows, for a file.
Surface TakeScreenshot();

}  // namespace Engine
