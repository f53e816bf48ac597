#pragma once

#include "engine/ui/Canvas.h"

namespace Engine {

// Where a canvas lies among the others.
struct CanvasPlace {
    explicit CanvasPlace(const Canvas& canvas);
    auto Key() const { return std::tuple(isOverlay, cameraDepth, layer, order); }  // of equal ones, the one further down in the scene lies on top

    const Canvas* canvas;
    bool isOverlay;
    float cameraDepth;
    int layer;
    int order;
};

// In which order the elements of all canvases lie on top of each other, for drawing them and for finding those under a
// finger.
class CanvasOrder {
public:
    // The canvases that take a place of their own, lowest first. The others are drawn with the one above them.
    static const std::vector<Canvas*>& Sorted();
    // Whether an object is drawn with the canvas that its parent is drawn with.
    static bool GoesWithParent(const StageObject& object);

    // The one that decides about an element's place; none for what stands in the world.
    static const Canvas* SortedAbove(const StageObject& object);
    // Whether one object comes before another when the scenes are gone through from top to bottom.
    static bool StandsBefore(const StageObject& a, const StageObject& b);

    // Topmost first.
    static std::vector<StageObject*> HitsAt(const Vector2& screenPoint);
};

}  // namespace Engine
