#pragma once

#include "engine/ui/RectTransform.h"

namespace Engine {

// Returns the rectangle that an element covers on the screen, in pixels.
Rect ScreenRect(const RectTransform& element);

}  // namespace Engine
