/*
 * Bounds the four world corners of an element, so a rotated one yields the upright box around it.
 * Without a camera, world coordinates count as pixels.
 */
#include "engine/ui/ScreenRect.h"

#include "engine/draw/Camera.h"
#include "engine/math/Bounds.h"
#include "engine/ui/Canvas.h"

namespace Engine {

Rect ScreenRect(const RectTransform& element) {
    const Camera* camera = Canvas::CameraOf(element.GetObject());
    Bounds bounds;
    for (const Vector3& corner : element.WorldCorners()) bounds.Grow(camera ? camera->WorldToScreen(corner) : corner);
    return Rect::FromCorners(bounds.min, bounds.max);
}

}  // namespace Engine
