#pragma once

#include "engine/draw/View.h"

namespace Engine {

// Draws the sprites that stand in the world, the farthest first, behind whatever solid bodies have been drawn before. The view has
// begun.
void DrawSprites(const View& view);

}  // namespace Engine
