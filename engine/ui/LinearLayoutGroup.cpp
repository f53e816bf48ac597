/*
 * Adds up the sizes of the children along the direction of the group, takes their maximum across
 * it, and then places them. PrepareLayout stores the totals, including padding and spacing.
 * PlaceAlong reads them back to find how much space is left or missing, so PrepareLayout must run
 * first for the same axis. Both take the children's sizes from SizesOfChild, so the cells match
 * the totals.
 */
#include "engine/ui/LinearLayoutGroup.h"

#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace Engine {

LayoutSizes LinearLayoutGroup::SizesOfChild(const RectTransform& child, Axis axis) const {
    int i = static_cast<int>(axis);
    float size = child.Size()[i];
    // A child that the group doesn't resize requests its current size as both minimum and
    // preferred size, so its cell can't shrink.
    LayoutSizes sizes = ControlsChildren(axis) ? Layout::SizesOf(child.GetObject(), axis) : LayoutSizes{size, size, 0};
    if (ForcesExpand(axis)) sizes.flexible = std::max(sizes.flexible, 1.f);
    return sizes;
}

void LinearLayoutGroup::PrepareLayout(Axis axis) {
    LayoutGroup::PrepareLayout(axis);
    LayoutSizes total{0, 0, 0};
    for (const RectTransform* child : LayoutChildren()) {
        LayoutSizes sizes = SizesOfChild(*child, axis);
        if (axis == Direction()) {
            total = {total.min + sizes.min, total.preferred + sizes.preferred, total.flexible + sizes.flexible};
        } else {
            total = {std::max(total.min, sizes.min), std::max(total.preferred, sizes.preferred), std::max(total.flexible, sizes.flexible)};
        }
    }
    float emptySpace = GetPadding().Along(axis);
    // Three children have two gaps. Without the check for an empty list, the unsigned size() - 1
    // would wrap around to a huge number.
    if (axis == Direction() && !LayoutChildren().empty()) emptySpace += _spacing * static_cast<float>(LayoutChildren().size() - 1);
    SetSizes(axis, {total.min + emptySpace, total.preferred + emptySpace, total.flexible});
}

void LinearLayoutGroup::SetLayout(Axis axis) { axis == Direction() ? PlaceAlong(axis) : PlaceAcross(axis); }

void LinearLayoutGroup::PlaceAcross(Axis axis) const {
    int i = static_cast<int>(axis);
    float availableSize = GetRectTransform().Size()[i] - GetPadding().Along(axis);
    for (RectTransform* child : LayoutChildren()) {
        LayoutSizes sizes = SizesOfChild(*child, axis);
        // With 200 available, a minimum of 50 and a preferred size of 120, the result is 120, or
        // 200 if the child is flexible. With 30 available it is 50.
        float size = std::clamp(availableSize, sizes.min, std::max(sizes.flexible > 0 ? availableSize : sizes.preferred, sizes.min));
        if (ControlsChildren(axis)) {
            PlaceChild(*child, axis, StartOf(axis, size), size);
        } else {
            PlaceChild(*child, axis, StartOf(axis, child->Size()[i]));
        }
    }
}

void LinearLayoutGroup::PlaceAlong(Axis axis) const {
    int i = static_cast<int>(axis);
    float size = GetRectTransform().Size()[i];
    LayoutSizes total = GetLayoutSizes(axis);
    float remainingSpace = std::max(size - total.preferred, 0.f);
    // With 100 left and flexible values of 1 and 3, one unit is 25, so the children get 25 and 75
    // more.
    float perFlexible = total.flexible > 0 ? remainingSpace / total.flexible : 0;
    // Halfway between the total minimum and preferred size this is 0.5, and each child gets the
    // middle of its own two sizes.
    float towardsPreferred = total.preferred > total.min ? glm::clamp((size - total.min) / (total.preferred - total.min), 0.f, 1.f) : 1;

    float position = total.flexible > 0 && remainingSpace > 0 ? GetPadding().Before(axis) : StartOf(axis, total.preferred - GetPadding().Along(axis));
    // Without free space the children begin at the padding whatever the alignment is, so those
    // that don't fit stick out at the end.
    if (remainingSpace == 0) position = GetPadding().Before(axis);
    std::vector<RectTransform*> children = LayoutChildren();
    if (_reversed) std::reverse(children.begin(), children.end());
    for (RectTransform* child : children) {
        LayoutSizes sizes = SizesOfChild(*child, axis);
        float cell = glm::mix(sizes.min, sizes.preferred, towardsPreferred) + sizes.flexible * perFlexible;
        if (ControlsChildren(axis)) {
            PlaceChild(*child, axis, position, cell);
        } else {
            PlaceChild(*child, axis, position + (cell - child->Size()[i]) * AlignmentAlong(axis));
        }
        position += cell + _spacing;
    }
}

void LinearLayoutGroup::Describe(TypeBuilder<LinearLayoutGroup>& type) {
    using Self = LinearLayoutGroup;
    type.Base<LayoutGroup>();
    type.Fields<&Self::_spacing, &Self::_reversed, &Self::_controlWidth, &Self::_controlHeight, &Self::_expandWidth, &Self::_expandHeight>();
}

void HorizontalLayoutGroup::Describe(TypeBuilder<HorizontalLayoutGroup>& type) { type.Base<LinearLayoutGroup>(); }

void VerticalLayoutGroup::Describe(TypeBuilder<VerticalLayoutGroup>& type) { type.Base<LinearLayoutGroup>(); }

}  // namespace Engine
