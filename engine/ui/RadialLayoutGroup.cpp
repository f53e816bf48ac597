/*
 * Places the children at equal angles on a circle around the group, and can turn them to face
 * outwards.
 */
#include "engine/ui/RadialLayoutGroup.h"

#include "engine/types/Type.h"

namespace Engine {

void RadialLayoutGroup::SetStartAngle(float degrees) {
    if (_startAngle == degrees) return;
    _startAngle = degrees;
    PrepareLayout(Axis::Horizontal);  // collects the current children
    Place();
}

void RadialLayoutGroup::SetLayout(Axis axis) {
    // Place sets both coordinates at once, so it runs only for the axis that a rebuild handles
    // last.
    if (axis == Axis::Vertical) Place();
}

void RadialLayoutGroup::Place() const {
    float angle = _startAngle;
    for (RectTransform* child : LayoutChildren()) {
        child->SetLocalPosition({_radius * std::cos(glm::radians(angle)), _radius * std::sin(glm::radians(angle)), 0});
        // A child at 90 degrees, straight above the center, stays upright.
        if (_turnsChildren) child->SetLocalAngles({0, 0, angle - 90});
        // If Arc() is 360, four children are 90 degrees apart, and the last doesn't land on the
        // first.
        angle += Arc() / static_cast<float>(LayoutChildren().size());
    }
}

void RadialLayoutGroup::Describe(TypeBuilder<RadialLayoutGroup>& type) {
    using Self = RadialLayoutGroup;
    type.Base<LayoutGroup>();
    type.Fields<&Self::_radius, &Self::_minAngle, &Self::_maxAngle, &Self::_startAngle, &Self::_turnsChildren>();
}

}  // namespace Engine
