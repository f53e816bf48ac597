#pragma once

#include "engine/draw/View.h"

namespace Engine {

// Draws what a camera sees of the world into its part of the target, finished: its background, all bodies, and what is done to
// the picture at the end. The canvases before the camera come on top of it afterwards.
void DrawWorld(const View& view);

}  // namespace Engine
