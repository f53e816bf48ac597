/*
 * Sets the size of its own rectangle from the sizes that Layout reports for the object. The
 * setters only store a value and mark the layout as dirty; the size itself changes in SetLayout,
 * which handles one axis per call. An axis that is Unconstrained is left alone.
 */
#include "engine/ui/ContentSizeFitter.h"

#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace Engine {

void ContentSizeFitter::SetFit(Axis axis, FitMode mode) {
    (axis == Axis::Horizontal ? _horizontal : _vertical) = mode;
    Layout::MarkDirty(GetObject());
}

void ContentSizeFitter::SetFillsParent(bool fillsParent) {
    _fillsParent = fillsParent;
    Layout::MarkDirty(GetObject());
}

void ContentSizeFitter::SetLayout(Axis axis) {
    auto* rect = As<RectTransform>(&GetTransform());
    FitMode mode = Fit(axis);
    if (!rect || mode == FitMode::Unconstrained) return;
    // Keeps the flags that are already held, so that handling one axis doesn't drop the other.
    rect->SetDriven(*this, rect->DrivenBy(*this) | (axis == Axis::Horizontal ? Driven::SizeX : Driven::SizeY));
    LayoutSizes sizes = Layout::SizesOf(GetObject(), axis);
    float size = mode == FitMode::MinSize ? sizes.min : sizes.preferred;
    auto* parent = _fillsParent && GetObject().Parent() ? As<RectTransform>(&GetObject().Parent()->GetTransform()) : nullptr;
    // The larger size wins: with a parent of 200, content of 80 gives 200, while content of 300
    // stays 300.
    rect->SetSizeAlong(axis, parent ? std::max(size, parent->Size()[static_cast<int>(axis)]) : size);
}

void ContentSizeFitter::OnDisable() {
    if (auto* rect = As<RectTransform>(&GetTransform())) rect->ClearDriven(*this);
    Layout::MarkDirty(GetObject());
}

void ContentSizeFitter::Describe(TypeBuilder<ContentSizeFitter>& type) {
    type.Fields<&ContentSizeFitter::_horizontal, &ContentSizeFitter::_vertical, &ContentSizeFitter::_fillsParent>();
}

}  // namespace Engine
