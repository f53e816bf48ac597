#pragma once

#include "engine/draw/View.h"

namespace Engine {

// Draws the background and all objects that a camera sees to its part of the target, with all effects. The canvases of the camera are drawn later.
void DrawWorld(const View& view);

}  // namespace Engine
