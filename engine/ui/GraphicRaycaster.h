#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"

namespace Engine {

class Camera;

// While it is disabled, fingers pass through everything on its object and below, down to the next one of its kind.
class GraphicRaycaster : public Component {
public:
    static void Describe(TypeBuilder<GraphicRaycaster>&) {}
};

// Lets fingers through to what lies under its object, at some places of it or all.
class IRaycastFilter {
public:
    virtual ~IRaycastFilter() = default;
    virtual bool IsRaycastValid(const Vector2& screenPoint, const Camera* camera) const = 0;
};

}  // namespace Engine
