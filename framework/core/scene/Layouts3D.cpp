/*
 * Implements two layouts that position the children of their object in its local space. The grid
 * checks its children every frame, so it follows additions and removals by itself. The row is
 * calculated only when enabled or when Recalculate is called.
 */
#include "framework/core/scene/Layouts3D.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

using Engine::HorizontalAlignment;

void GridLayout3D::Describe(Engine::TypeBuilder<GridLayout3D>& type) {
    type.Field<&GridLayout3D::MaxItemsPerRow>().AtLeast(1);
    type.Fields<&GridLayout3D::CellSize, &GridLayout3D::CoordinateSpace>();
}

void GridLayout3D::OnFrame() {
    if (!CoordinateSpace) return;
    const auto& children = GetObject().Children();
    int count = static_cast<int>(children.size());
    int perRow = std::max(MaxItemsPerRow, 1);
    // Rounds up, so that a partly filled row counts: 6 children with 4 per row need 2 rows.
    int rows = (count + perRow - 1) / perRow;
    for (int i = 0; i < count; ++i) {
        int row = i / perRow, column = i % perRow;
        // The last row may be shorter and is centred by its own length. With 6 children and 4 per
        // row it holds 2, at x = -0.5 and 0.5 cells.
        int inRow = std::min(perRow, count - row * perRow);
        float x = static_cast<float>(2 * column + 1 - inRow) * 0.5f;
        // Rows lie symmetrically about 0 with z falling: two rows are at 0.5 and -0.5 cells.
        float z = static_cast<float>(rows - 1 - 2 * row) * 0.5f;
        Engine::Vector3 position{CellSize.x * x, 0, CellSize.y * z};
        Engine::Transform& child = children[static_cast<std::size_t>(i)]->GetTransform();
        // Writes only changed positions, since this runs every frame.
        if (child.LocalPosition() != position) child.SetLocalPosition(position);
    }
}

static float PartBeforeZero(HorizontalAlignment alignment) {
    switch (alignment) {
        case HorizontalAlignment::Left: return 0;
        case HorizontalAlignment::Center: return 0.5f;
        case HorizontalAlignment::Right: return 1;
    }
    throw std::out_of_range("Unknown HorizontalAlignment");
}

void HorizontalLayout3D::Describe(Engine::TypeBuilder<HorizontalLayout3D>& type) {
    type.Fields<&HorizontalLayout3D::Spacing, &HorizontalLayout3D::Alignment>();
}

void HorizontalLayout3D::Recalculate() {
    float width = -Spacing;
    for (const auto& child : GetObject().Children()) width += child->GetTransform().LocalScale().x + Spacing;
    // The offset is the share of the row left of the origin. For Right, sizes 2 and 4 with spacing
    // 1 start at -7, with centres at -6 and -2, and the row ends at 0.
    float start = -width * PartBeforeZero(Alignment);
    for (const auto& child : GetObject().Children()) {
        float size = child->GetTransform().LocalScale().x;
        child->GetTransform().SetLocalPosition({start + size / 2, 0, 0});
        start += size + Spacing;
    }
}

}  // namespace Entities::Utils
