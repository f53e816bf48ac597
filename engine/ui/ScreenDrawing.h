#pragma once

#include "engine/draw/Surface.h"
#include "engine/objects/Object.h"

namespace Engine {

class Camera;
namespace Gpu {
class Target;
}

// Draws all that is seen, on a target of any size: the cameras, lowest depth first, each with its world and the canvases before
// it, and then the canvases that lie over the screen. Cameras with a target of their own come before all others.
void DrawScreen(Gpu::Target& target, std::uint32_t layers = ~0u);

// One camera by itself, on its own target or on the given one.
void DrawCamera(const Camera& camera, Gpu::Target* target = nullptr);

// What the screen shows, for a file.
Surface TakeScreenshot();

}  // namespace Engine
