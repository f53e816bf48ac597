/*
 * Lays out the children in two passes: the first adds up the width of the row, the second places
 * each child by its centre, from left to right.
 */
#include "framework/core/scene/HorizontalLayout3D.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

using Engine::HorizontalAlignment;

namespace {

const Engine::Described<HorizontalLayout3D> described;

float PartBeforeZero(HorizontalAlignment alignment) {
    switch (alignment) {
        case HorizontalAlignment::Left: return 0;
        case HorizontalAlignment::Center: return 0.5f;
        case HorizontalAlignment::Right: return 1;
    }
    throw std::out_of_range("Unknown HorizontalAlignment");
}

}  // namespace

void HorizontalLayout3D::Describe(Engine::TypeBuilder<HorizontalLayout3D>& type) {
    type.Fields<&HorizontalLayout3D::Spacing, &HorizontalLayout3D::Alignment>();
}

void HorizontalLayout3D::Recalculate() {
    // Starts at minus one gap because the loop adds a gap for each child, one too many. Sizes 2
    // and 4 with spacing 1 make 7, so a centred row starts at -3.5 and the centres are -2.5 and
    // 1.5.
    float width = -Spacing;
    for (const auto& child : GetObject().Children()) width += child->GetTransform().LocalScale().x + Spacing;
    float start = -width * PartBeforeZero(Alignment);
    for (const auto& child : GetObject().Children()) {
        float size = child->GetTransform().LocalScale().x;
        child->GetTransform().SetLocalPosition({start + size / 2, 0, 0});
        start += size + Spacing;
    }
}

}  // namespace Entities::Utils
