#pragma once

#include "engine/ui/RectTransform.h"

namespace Orvo::Core {

// Where an element hangs on its parent.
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
    BottomStretch = 9,  // leaves the anchors as they are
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

// Places UI elements and tells where they are on the screen.
class RectTransformExtensions {
public:
    using RectTransform = Engine::RectTransform;

    static void SetAnchor(RectTransform& rect, AnchorPresets preset, int offsetX = 0, int offsetY = 0);
    static void SetPivot(RectTransform& rect, PivotPresets preset);
    static void SetToFillParent(RectTransform& rect);
    // Moves the pivot and leaves the rectangle where it is.
    static void SetPivotInWorldSpace(RectTransform& rect, const Engine::Vector3& worldPoint);

    // In pixels from the lower left corner of the screen, as its canvas shows it.
    static Engine::Rect GetScreenRect(const RectTransform& rect);

    // These count from the top left corner, and take places in the world for pixels.
    static Engine::Rect ToScreenSpaceRect(const RectTransform& rect);
    static Engine::Vector2 PointLocalToScreenSpace(const RectTransform& rect, const Engine::Vector2& point);

    // The point counts from the lower left corner, as long as the pivot is half-way up.
    static Engine::Vector3 PointLocalToWorldSpace(const RectTransform& rect, const Engine::Vector3& point);
    // The same in parts of its width and height.
    static Engine::Vector3 PointRelativeLocalToWorldSpace(const RectTransform& rect, const Engine::Vector3& point);
};

}  // namespace Orvo::Core
