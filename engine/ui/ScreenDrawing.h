#pragma once

#include "engine/draw/Surface.h"
#include "engine/objects/Object.h"

namespace Engine {

namespace Gpu {
class Target;
}

enum class PictureUse {
    Still,
    Video,     // frames follow each other so quickly that a text needn't be sharp while its size changes, and that images may appear a bit later
    Backdrop,  // the picture will be blurred, so the textures of cameras with their own target aren't updated for it
};

// The state of everything that was visible in a frame. Frames with equal states look the same.
using ScreenState = std::vector<std::uint64_t>;

// Draws the whole screen to a target of any size. First, cameras with their own target draw to it. Then the other cameras draw the world and their
// canvases, lowest depth first. The canvases over the screen come last.
// `shown` is the state of the frame that a display shows. If the next frame would look the same, draws nothing and returns false. The caller clears the
// state if the display has lost its picture.
bool DrawScreen(Gpu::Target& target, std::uint32_t layers = ~0u, PictureUse use = PictureUse::Still, ScreenState* shown = nullptr);

// Draws one camera to its own target.
void DrawCamera(const Camera& camera);

// Returns a copy of the current screen.
Surface TakeScreenshot();

}  // namespace Engine
