/*
 * Arranges children in equal cells, whose columns and rows CellsIn derives from the number of
 * children, the constraint and the size of the group. PrepareLayout and SetLayout both use it, so
 * the reported size and the placement follow the same rules. A flexible grid that starts
 * horizontally takes its columns from the width, so the width must be set before the vertical
 * PrepareLayout. The vertical SetLayout places the children on both axes.
 */
#include "engine/ui/GridLayoutGroup.h"

#include "engine/types/Type.h"

namespace Engine {

// Rounds up: 7 children in 3 columns need (7 + 2) / 3 = 3 rows. The divisor must be at least 1.
static int DivideUp(int count, int divisor) { return (count + divisor - 1) / divisor; }

void GridLayoutGroup::SetConstraint(GridConstraint constraint, int count) {
    _constraint = constraint;
    _constraintCount = std::max(count, 1);
    MarkDirty();
}

int GridLayoutGroup::FittingIn(float availableSize, Axis axis) const {
    int i = static_cast<int>(axis);
    float step = _cellSize[i] + _spacing[i];
    // Cells that take up no space all fit. CellsIn limits the result to the number of children.
    if (step <= 0) return std::numeric_limits<int>::max();
    constexpr float Rounding = 0.001f;
    // n cells have only n - 1 gaps, so one spacing is added before dividing: 320 without padding,
    // with cells of 100 and a spacing of 10, gives 330 / 110 = 3. The clamp comes before the cast,
    // so that a group that is too narrow still gets one cell and the value stays in the range of
    // int.
    return static_cast<int>(glm::clamp((availableSize - GetPadding().Along(axis) + _spacing[i] + Rounding) / step, 1.f, 1e6f));
}

GridLayoutGroup::Cells GridLayoutGroup::CellsIn(const Vector2& size) const {
    // An empty group counts as one cell, which keeps the divisors below above zero.
    int count = std::max(static_cast<int>(LayoutChildren().size()), 1);
    int set = std::max(_constraintCount, 1);
    // With fewer children than the fixed count, only the used columns remain: 2 children with a
    // count of 4 give 2 columns and 1 row.
    if (_constraint == GridConstraint::FixedColumnCount) return {std::min(set, count), DivideUp(count, set)};
    if (_constraint == GridConstraint::FixedRowCount) return {DivideUp(count, set), std::min(set, count)};
    if (_startAxis == Axis::Horizontal) {
        int columns = std::min(FittingIn(size.x, Axis::Horizontal), count);
        return {columns, DivideUp(count, columns)};
    }
    int rows = std::min(FittingIn(size.y, Axis::Vertical), count);
    return {DivideUp(count, rows), rows};
}

void GridLayoutGroup::PrepareLayout(Axis axis) {
    LayoutGroup::PrepareLayout(axis);
    int i = static_cast<int>(axis);
    // Takes off the spacing after the last cell: 3 cells of 100 with a spacing of 10 need 320 plus
    // padding.
    auto sizeOf = [&](int cells) { return GetPadding().Along(axis) + static_cast<float>(cells) * (_cellSize[i] + _spacing[i]) - _spacing[i]; };
    int count = std::max(static_cast<int>(LayoutChildren().size()), 1);
    // With a fixed count, CellsIn ignores the size, so the width can be prepared before it is
    // known.
    if (axis == Axis::Vertical || _constraint != GridConstraint::Flexible) {
        Cells cells = CellsIn(GetRectTransform().Size());
        float size = sizeOf(axis == Axis::Horizontal ? cells.columns : cells.rows);
        SetSizes(axis, {size, size, -1});
        return;
    }
    // The group can have any width. The preferred one makes it a square.
    SetSizes(axis, {sizeOf(1), sizeOf(static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count))))), -1});
}

void GridLayoutGroup::SetLayout(Axis axis) {
    // The number of columns and rows depends on both sizes, so all cells are placed when both are known.
    if (axis == Axis::Horizontal) return;
    auto [columns, rows] = CellsIn(GetRectTransform().Size());
    Vector2 usedSize = Vector2(columns, rows) * (_cellSize + _spacing) - _spacing;
    Vector2 start{StartOf(Axis::Horizontal, usedSize.x), StartOf(Axis::Vertical, usedSize.y)};
    bool fromRight = _startCorner == GridCorner::UpperRight || _startCorner == GridCorner::LowerRight;
    bool fromBelow = _startCorner == GridCorner::LowerLeft || _startCorner == GridCorner::LowerRight;

    int count = static_cast<int>(LayoutChildren().size());
    // A row means a line along the start axis here, so it is a column if the grid starts
    // vertically.
    int perRow = _startAxis == Axis::Horizontal ? columns : rows;
    int inLastRow = _alignsLastRow && count > perRow ? count % perRow : 0;  // 0 if the last row is full
    // With 8 children, 3 per row and an alignment of 0.5, the last row has 2 children and 1 empty
    // cell, so it moves by half a cell.
    float emptyCells = inLastRow ? static_cast<float>(perRow - inLastRow) * AlignmentAlong(_startAxis) : 0;
    for (int i = 0; i < count; ++i) {
        int column = _startAxis == Axis::Horizontal ? i % columns : i / rows;
        int row = _startAxis == Axis::Horizontal ? i / columns : i % rows;
        Vector2 cell(fromRight ? columns - 1 - column : column, fromBelow ? rows - 1 - row : row);
        if (i >= count - inLastRow) {
            int along = static_cast<int>(_startAxis);
            // From the right or from below, cells are counted from the far end, so the shift
            // towards the empty cells is negative.
            cell[along] += (along == 0 ? fromRight : fromBelow) ? -emptyCells : emptyCells;
        }
        Vector2 position = start + cell * (_cellSize + _spacing);
        PlaceChild(*LayoutChildren()[i], Axis::Horizontal, position.x, _cellSize.x);
        PlaceChild(*LayoutChildren()[i], Axis::Vertical, position.y, _cellSize.y);
    }
}

void GridLayoutGroup::Describe(TypeBuilder<GridLayoutGroup>& type) {
    using Self = GridLayoutGroup;
    type.Base<LayoutGroup>();
    type.Fields<&Self::_cellSize, &Self::_spacing, &Self::_constraint, &Self::_constraintCount, &Self::_startAxis, &Self::_startCorner,
                &Self::_alignsLastRow>();
}

}  // namespace Engine
