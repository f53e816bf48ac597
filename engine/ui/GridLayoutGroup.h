#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Engine {

enum class GridConstraint { Flexible = 0, FixedColumnCount = 1, FixedRowCount = 2 };
enum class GridCorner { UpperLeft = 0, UpperRight = 1, LowerLeft = 2, LowerRight = 3 };

// Arranges its children in cells of the same size. The number of rows or columns is fixed, or as large as the group allows.
class GridLayoutGroup : public LayoutGroup {
public:
    static void Describe(TypeBuilder<GridLayoutGroup>& type);

    const Vector2& CellSize() const { return _cellSize; }
    void SetCellSize(const Vector2& size) { Set(_cellSize, size); }
    const Vector2& Spacing() const { return _spacing; }
    void SetSpacing(const Vector2& spacing) { Set(_spacing, spacing); }
    GridConstraint Constraint() const { return _constraint; }
    void SetConstraint(GridConstraint constraint, int count = 2);
    void SetStartCorner(GridCorner corner) { Set(_startCorner, corner); }
    // If true, an incomplete last row or column is aligned like the whole grid, for example in the middle.
    void SetAlignsLastRow(bool aligns) { Set(_alignsLastRow, aligns); }

    void PrepareLayout(Axis axis) override;
    void SetLayout(Axis axis) override;

private:
    struct Cells {
        int columns, rows;
    };
    Cells CellsIn(const Vector2& size) const;
    int FittingIn(float availableSize, Axis axis) const;

    Vector2 _cellSize{100, 100};
    Vector2 _spacing{0, 0};
    GridConstraint _constraint = GridConstraint::Flexible;
    int _constraintCount = 2;
    Axis _startAxis = Axis::Horizontal;
    GridCorner _startCorner = GridCorner::UpperLeft;
    bool _alignsLastRow = false;
};

}  // namespace Engine
