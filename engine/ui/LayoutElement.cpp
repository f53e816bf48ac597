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

void LayoutElement::SetMinSize(Axis axis, float size) {
    LayoutSizes sizes = GetLayoutSizes(axis);
    sizes.min = size;
    SetLayoutSizes(axis, sizes);
}

void LayoutElement::SetPreferredSize(Axis axis, float size) {
    LayoutSizes sizes = GetLayoutSizes(axis);
    sizes.preferred = size;
    SetLayoutSizes(axis, sizes);
}

void LayoutElement::SetFlexibleSize(Axis axis, float size) {
    LayoutSizes sizes = GetLayoutSizes(axis);
    sizes.flexible = size;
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
