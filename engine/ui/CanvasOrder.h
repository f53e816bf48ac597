#pragma once

#include "engine/ui/Canvas.h"

namespace Engine {

// The values by which a canvas is sorted.
struct CanvasPlace {
    explicit CanvasPlace(const Canvas& canvas);
    // Canvases are sorted by this key, the lowest first. If the keys of two canvases are equal, the one that comes later in the scene's hierarchy is
    // on top.
    auto Key() const { return std::tuple(isOverlay, cameraDepth, layer, order); }

    const Canvas* canvas;
    bool isOverlay;
    float cameraDepth;
    int layer;
    int order;
};

// Determines in which order the elements of all canvases overlap, for drawing and for touches.
namespace CanvasOrder {

// Returns the canvases with a sorting order of their own, lowest first. The others are drawn together with their parent canvas.
const std::vector<Canvas*>& Sorted();
// Returns true if the object is drawn together with the canvas of its parent.
bool IsOnParentCanvas(const StageObject& object);

// Returns the canvas with its own sorting order that contains the object, or null if the object isn't on a canvas.
const Canvas* SortedAbove(const StageObject& object);
// Returns true if a comes before b in the order of the scene tree.
bool ComesBefore(const StageObject& a, const StageObject& b);

// Returns the elements at a point of the screen, topmost first.
std::vector<StageObject*> HitsAt(const Vector2& screenPoint);

}  // namespace CanvasOrder

}  // namespace Engine
