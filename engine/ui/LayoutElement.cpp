/*
 * Stores the requested sizes and settings of an element and marks its layout dirty after each
 * setter call, even if the value stays the same.
 */
#include "engine/ui/LayoutElement.h"

#include "engine/types/Type.h"

namespace Engine {

void LayoutElement::SetIgnoreLayout(bool ignore) {
    _ignoreLayout = ignore;
    Layout::MarkDirty(GetObject());
}

void LayoutElement::SetLayoutSizes(Axis axis, const LayoutSizes& sizes) {
    (axis == Axis::Horizontal ? _width : _height) = sizes;
    Layout::MarkDirty(GetObject());
}

// Changes one of the three sizes through a member pointer and keeps the other two.
void LayoutElement::Set(Axis axis, float LayoutSizes::* kind, float size) {
    LayoutSizes sizes = GetLayoutSizes(axis);
    sizes.*kind = size;
    SetLayoutSizes(axis, sizes);
}

void LayoutElement::SetLayoutPriority(int priority) {
    _priority = priority;
    Layout::MarkDirty(GetObject());
}

void LayoutElement::Describe(TypeBuilder<LayoutElement>& type) {
    type.Fields<&LayoutElement::_width, &LayoutElement::_height, &LayoutElement::_priority, &LayoutElement::_ignoreLayout>();
}

}  // namespace Engine
