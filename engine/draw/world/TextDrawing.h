#pragma once

#include "engine/draw/View.h"

namespace Engine {

// Draws the texts in the world over everything else in it, the farthest first.
void DrawTexts(const View& view);

}  // namespace Engine
