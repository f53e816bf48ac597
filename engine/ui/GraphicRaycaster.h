#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"

namespace Engine {

// Lets the elements on its object and below receive touches. While it is disabled, only elements with another GraphicRaycaster receive touches there.
class GraphicRaycaster : public Component {
public:
    static void Describe(TypeBuilder<GraphicRaycaster>&) {}
};

// Decides at which points the elements on its object and below receive touches.
class IRaycastFilter {
public:
    virtual ~IRaycastFilter() = default;
    virtual bool IsRaycastValid(const Vector2& screenPoint, const Camera* camera) const = 0;
};

}  // namespace Engine
