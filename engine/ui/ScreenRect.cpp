#include "engine/ui/ScreenRect.h"

#include "engine/draw/Camera.h"
#include "engine/ui/Canvas.h"

namespace Engine {

Rect ScreenRect(const RectTransform& element) {
    const Camera* camera = Canvas::CameraOf(element.GetObject());
    Vector2 min(std::numeric_limits<float>::max()), max(std::numeric_limits<float>::lowest());
    for (const Vector3& corner : element.WorldCorners()) {
        Vector2 point(camera ? camera->WorldToScreen(corner) : corner);
        min = glm::min(min, point);
        max = glm::max(max, point);
    }
    return Rect::FromCorners(min, max);
}

}  // namespace Engine
