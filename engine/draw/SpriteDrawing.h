#pragma once

#include "engine/draw/View.h"

namespace Engine {

// Draws the sprites in the world, the farthest first. Solid bodies that were drawn before hide them. Call View::Begin first.
void DrawSprites(const View& view);

}  // namespace Engine
