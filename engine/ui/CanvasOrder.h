#pragma once

#include "engine/ui/Canvas.h"

namespace Engine {

// In which order the elements of all canvases lie on top of each other, for drawing them and for finding those under a
// finger.
class CanvasOrder {
public:
    // The canvases that take a place of their own, lowest first. The others are drawn with the one above them.
    static const std::vector<Canvas*>& Sorted();
    // Whether an object is drawn with the canvas that its parent is drawn with.
    static bool GoesWithParent(const StageObject& object);

    // Topmost first.
    static std::vector<StageObject*> HitsAt(const Vector2& screenPoint);
};

}  // namespace Engine
