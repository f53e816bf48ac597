#pragma once

#include "engine/ui/RectTransform.h"

namespace Engine {

// Where an element is on the screen, whatever camera sees it.
Rect ScreenRect(const RectTransform& element);

}  // namespace Engine
