#pragma once

#include "engine/draw/View.h"

namespace Engine {

// Draws the texts that stand in the world, over everything else there, the farthest first.
void DrawTexts(const View& view);

}  // namespace Engine
