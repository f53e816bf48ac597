/*
 * Breaks the children into rows that fit the current width of the group, and derives the reported
 * height and all positions from these rows. The height therefore depends on the width, which must
 * be set before the vertical PrepareLayout. Rows aren't stored: PrepareLayout and SetLayout each
 * compute them anew from the same child sizes.
 */
#include "engine/ui/FlowLayoutGroup.h"

#include "engine/types/Type.h"

namespace Engine {

// A preferred size of 0 or less counts as none; the current size of the child on that axis
// replaces it.
static Vector2 SizeOf(const RectTransform& child) {
    Vector2 preferred(Layout::PreferredSize(child.GetObject(), Axis::Horizontal), Layout::PreferredSize(child.GetObject(), Axis::Vertical));
    return {preferred.x > 0 ? preferred.x : child.Size().x, preferred.y > 0 ? preferred.y : child.Size().y};
}

std::vector<FlowLayoutGroup::Row> FlowLayoutGroup::Rows() const {
    // Without this tolerance, children that fill the width exactly could move to the next row
    // because of rounding errors.
    constexpr float Rounding = 0.001f;
    float availableWidth = GetRectTransform().Size().x - GetPadding().Along(Axis::Horizontal) + Rounding;
    std::vector<Row> rows;
    for (std::size_t i = 0; i < LayoutChildren().size(); ++i) {
        Vector2 size = SizeOf(*LayoutChildren()[i]);
        // The first child opens a row even if it is wider than the group. With a width of 100, a
        // spacing of 10 and children of 40, 40 and 30, the first two need 90; the third would need
        // 130 and starts a second row.
        if (rows.empty() || rows.back().size.x + _spacing.x + size.x > availableWidth) {
            rows.push_back({i + 1, size});
        } else {
            Row& row = rows.back();
            row = {i + 1, {row.size.x + _spacing.x + size.x, std::max(row.size.y, size.y)}};
        }
    }
    return rows;
}

float FlowLayoutGroup::HeightOf(const std::vector<Row>& rows) const {
    // Spacing lies only between rows. The test for empty keeps the unsigned size() - 1 from
    // wrapping around.
    float height = rows.empty() ? 0 : static_cast<float>(rows.size() - 1) * _spacing.y;
    for (const Row& row : rows) height += row.size.y;
    return height;
}

void FlowLayoutGroup::PrepareLayout(Axis axis) {
    LayoutGroup::PrepareLayout(axis);
    float padding = GetPadding().Along(axis);
    if (axis == Axis::Vertical) {
        float height = HeightOf(Rows()) + padding;
        return SetSizes(axis, {height, height, -1});
    }
    // The minimum is the widest child, because a row can break after any child. The preferred
    // width puts all of them in one row.
    float widest = 0, total = 0;
    for (const RectTransform* child : LayoutChildren()) {
        float width = SizeOf(*child).x;
        widest = std::max(widest, width);
        total += width + (total > 0 ? _spacing.x : 0);
    }
    SetSizes(axis, {widest + padding, total + padding, -1});
}

void FlowLayoutGroup::SetLayout(Axis axis) {
    std::vector<Row> rows = Rows();
    Vector2 position(0, StartOf(Axis::Vertical, HeightOf(rows)));
    std::size_t next = 0;
    for (const Row& row : rows) {
        position.x = StartOf(Axis::Horizontal, row.size.x);
        for (; next < row.end; ++next) {
            RectTransform& child = *LayoutChildren()[next];
            Vector2 size = SizeOf(child);
            // A child lower than its row is shifted by the alignment: with 30 in a row of 50 and
            // an alignment of 0.5, it moves by 10.
            if (axis == Axis::Horizontal) PlaceChild(child, axis, position.x, size.x);
            else PlaceChild(child, axis, position.y + (row.size.y - size.y) * AlignmentAlong(axis), size.y);
            position.x += size.x + _spacing.x;
        }
        position.y += row.size.y + _spacing.y;
    }
}

void FlowLayoutGroup::Describe(TypeBuilder<FlowLayoutGroup>& type) {
    type.Base<LayoutGroup>();
    type.Field<&FlowLayoutGroup::_spacing>();
}

}  // namespace Engine
