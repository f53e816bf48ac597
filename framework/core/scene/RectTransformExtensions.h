#pragma once

#include "engine/ui/RectTransform.h"

namespace Orvo::Core {

// The anchors of an element within its parent.
enum class AnchorPresets {
    TopLeft = 0,
    TopCenter = 1,
    TopRight = 2,
    MiddleLeft = 3,
    MiddleCenter = 4,
    MiddleRight = 5,
    BottomLeft = 6,
    BottonCenter = 7,
    BottomRight = 8,
    BottomStretch = 9,  // not supported; an element keeps its anchors
    VertStretchLeft = 10,
    VertStretchRight = 11,
    VertStretchCenter = 12,
    HorStretchTop = 13,
    HorStretchMiddle = 14,
    HorStretchBottom = 15,
    StretchAll = 16,
};

enum class PivotPresets {
    TopLeft = 0,
    TopCenter = 1,
    TopRight = 2,
    MiddleLeft = 3,
    MiddleCenter = 4,
    MiddleRight = 5,
    BottomLeft = 6,
    BottomCenter = 7,
    BottomRight = 8,
};

// Positions UI elements and calculates their position on the screen.
namespace RectTransformExtensions {

using RectTransform = Engine::RectTransform;

void SetAnchor(RectTransform& rect, AnchorPresets preset, int offsetX = 0, int offsetY = 0);
void SetPivot(RectTransform& rect, PivotPresets preset);
void SetToFillParent(RectTransform& rect);
// Moves the pivot without moving the rectangle.
void SetPivotInWorldSpace(RectTransform& rect, const Engine::Vector3& worldPoint);

// Returns the rectangle in pixels from the lower left corner of the screen.
Engine::Rect GetScreenRect(const RectTransform& rect);

// Return the element's rectangle, or a point in it, in pixels from the top left corner of the screen. Only correct if one world unit is one
// pixel, as on overlay canvases.
Engine::Rect ToScreenSpaceRect(const RectTransform& rect);
Engine::Vector2 PointLocalToScreenSpace(const RectTransform& rect, const Engine::Vector2& point);

// Converts a point in the element to world space. The point is measured from the lower left corner of the element. Only correct if the pivot's y
// is 0.5.
Engine::Vector3 PointLocalToWorldSpace(const RectTransform& rect, const Engine::Vector3& point);
// Converts a point in the element to world space. The point is a fraction of the width and height, from (0, 0) at the lower left corner to (1,
// 1). Only correct if the pivot's y is 0.5.
Engine::Vector3 PointRelativeLocalToWorldSpace(const RectTransform& rect, const Engine::Vector3& point);

}  // namespace RectTransformExtensions

}  // namespace Orvo::Core
