/*
 * Takes part in the layout in two roles: GetLayoutSizes reports the limited size of the content,
 * and SetLayout applies the preferred one to this element, so both agree. Changes to a limit mark
 * the layout dirty instead of resizing at once.
 */
#include "framework/core/scene/MaxSizeFitter.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

using Engine::Axis;
using Engine::Driven;
namespace Layout = Engine::Layout;
using Engine::RectTransform;

namespace {
const Engine::Described<MaxSizeFitter> described;
}

void MaxSizeFitter::Describe(Engine::TypeBuilder<MaxSizeFitter>& type) {
    using Self = MaxSizeFitter;
    type.Fields<&Self::_content, &Self::_fitWidth, &Self::_maxWidth, &Self::_fitHeight, &Self::_maxHeight>();
}

void MaxSizeFitter::SetMaxWidth(float width) {
    _maxWidth = width;
    Layout::MarkDirty(GetObject());
}

void MaxSizeFitter::SetMaxHeight(float height) {
    _maxHeight = height;
    Layout::MarkDirty(GetObject());
}

void MaxSizeFitter::OnDisable() {
    // Gives up control of the size before the layout is marked dirty.
    if (auto* rect = Engine::As<RectTransform>(&GetTransform())) rect->ClearDriven(*this);
    Layout::MarkDirty(GetObject());
}

// Returns the measured content. It is never this object itself, since its size would then depend on itself.
const Engine::StageObject* MaxSizeFitter::Measured() const {
    const auto& children = GetObject().Children();
    // An assigned content takes precedence. If it is unsuitable, the result is null and the first
    // child is not tried instead.
    const Engine::StageObject* measured = _content ? &_content->GetObject() : children.empty() ? nullptr : children.front().get();
    return measured && measured != &GetObject() && Engine::Is<RectTransform>(&measured->GetTransform()) ? measured : nullptr;
}

Engine::LayoutSizes MaxSizeFitter::GetLayoutSizes(Axis axis) const {
    bool isWidth = axis == Axis::Horizontal;
    // An axis that is not fitted is treated like missing content: it reports default sizes.
    const Engine::StageObject* measured = (isWidth ? _fitWidth : _fitHeight) ? Measured() : nullptr;
    if (!measured) return {};
    float max = isWidth ? _maxWidth : _maxHeight;
    Engine::LayoutSizes sizes = Layout::SizesOf(*measured, axis);
    // Only the upper end is limited: with a maximum of 600, a preferred 800 becomes 600, while 200
    // stays 200.
    return {.min = std::min(sizes.min, max), .preferred = std::min(sizes.preferred, max)};
}

void MaxSizeFitter::SetLayout(Axis axis) {
    auto* rect = Engine::As<RectTransform>(&GetTransform());
    float size = GetLayoutSizes(axis).preferred;
    // A negative size is not applied, and the element keeps its current one.
    if (!rect || size < 0) return;
    // Each call handles one axis, so the flag is added to those already set. Replacing them would
    // release the other axis.
    rect->SetDriven(*this, rect->DrivenBy(*this) | (axis == Axis::Horizontal ? Driven::SizeX : Driven::SizeY));
    rect->SetSizeAlong(axis, size);
}

}  // namespace Entities::Utils
