/*
 * Gives layout groups their list of children and the arithmetic for placing them. PrepareLayout
 * collects the children anew for each axis, subclasses compute positions from the left or top, and
 * PlaceChild converts these into anchors, size and pivot position. It also marks what the group
 * controls as driven, which OnDisable clears.
 */
#include "engine/ui/LayoutGroup.h"

#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace Engine {

static bool IgnoresLayout(const StageObject& object) {
    for (const auto& component : object.Components()) {
        const auto* ignorer = As<ILayoutIgnorer>(component.get());
        if (ignorer && component->IsEnabled() && ignorer->IgnoresLayout()) return true;
    }
    return false;
}

void LayoutGroup::OnCreate() { RectTransform::Of(GetObject()); }

void LayoutGroup::OnDisable() {
    for (const auto& child : GetObject().Children()) {
        if (auto* rect = As<RectTransform>(&child->GetTransform())) rect->ClearDriven(*this);
    }
    MarkDirty();
}

void LayoutGroup::PrepareLayout(Axis) {
    _children.clear();
    for (const auto& child : GetObject().Children()) {
        auto* rect = As<RectTransform>(&child->GetTransform());
        if (rect && child->IsActive() && !IgnoresLayout(*child)) _children.push_back(rect);
    }
}

float LayoutGroup::AlignmentAlong(Axis axis) const {
    // The values form a grid with three columns: MiddleRight is 5, so 5 % 3 = 2 gives 1
    // horizontally and 5 / 3 = 1 gives 0.5 vertically.
    int index = static_cast<int>(_alignment);
    return static_cast<float>(axis == Axis::Horizontal ? index % 3 : index / 3) * 0.5f;
}

float LayoutGroup::StartOf(Axis axis, float size) const {
    // With a width of 200, paddings of 10 and 20 and a size of 100, 70 is free, so a centered
    // element starts at 10 + 35 = 45.
    float freeSpace = GetRectTransform().Size()[static_cast<int>(axis)] - _padding.Along(axis) - size;
    return _padding.Before(axis) + freeSpace * AlignmentAlong(axis);
}

void LayoutGroup::PlaceChild(RectTransform& child, Axis axis, float start, std::optional<float> size) const {
    int i = static_cast<int>(axis);
    // Flags from the other axis are kept, because each axis is placed in its own call.
    child.SetDriven(*this, child.DrivenBy(*this) | (axis == Axis::Horizontal ? Driven::PositionX : Driven::PositionY) |
                               (!size                      ? Driven::None
                                : axis == Axis::Horizontal ? Driven::SizeX
                                                           : Driven::SizeY));
    Vector2 min = child.AnchorMin(), max = child.AnchorMax(), delta = child.SizeDelta(), position = child.AnchoredPosition();
    delta[i] = size ? *size : child.Size()[i];
    min[i] = max[i] = axis == Axis::Horizontal ? 0.f : 1.f;
    float toPivot = delta[i] * (axis == Axis::Horizontal ? child.Pivot().x : 1 - child.Pivot().y);
    // y grows upwards from the top anchor, so a start of 10, a height of 40 and a centered pivot
    // give -30.
    position[i] = axis == Axis::Horizontal ? start + toPivot : -start - toPivot;

    child.SetPlace(min, max, delta);
    if (position != child.AnchoredPosition()) child.SetAnchoredPosition(position);
}

void Padding::Describe(TypeBuilder<Padding>& type) { type.Fields<&Padding::left, &Padding::right, &Padding::top, &Padding::bottom>(); }

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& type) { type.Fields<&LayoutGroup::_padding, &LayoutGroup::_alignment>(); }

}  // namespace Engine
