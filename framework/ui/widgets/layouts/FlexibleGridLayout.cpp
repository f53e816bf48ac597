#include "engine/types/Type.h"
#include "engine/ui/LayoutGroup.h"

namespace Orvo::CustomUI {

using Engine::Axis;
using Engine::Vector2;

enum class FitType {
    Uniform = 0,  // as many rows as columns: 3 rows and 3 columns for 5 children
    Width = 1,    // omits empty rows: 2 rows and 3 columns for 5 children
    Height = 2,   // omits empty columns: 3 rows and 2 columns for 5 children
    FixedRows = 3,
    FixedColumns = 4,
};

static int DivideUp(int number, int divisor) { return (number + divisor - 1) / divisor; }

// Arranges any number of children in a grid that fills its area. With a fixed number of rows or columns, it does so only if _expandToFitX and
// _expandToFitY are set.
class FlexibleGridLayout : public Engine::LayoutGroup {
public:
    static void Describe(Engine::TypeBuilder<FlexibleGridLayout>& type) {
        using Self = FlexibleGridLayout;
        type.Base<LayoutGroup>();
        type.Fields<&Self::_fitType, &Self::_rows, &Self::_columns, &Self::_spacing, &Self::_cellWidth, &Self::_cellHeight, &Self::_expandToFitX,
                    &Self::_expandToFitY, &Self::_useAspectRatio, &Self::_aspectRatio>();
    }
    // Always calculates both directions, because the width of a cell can depend on its height, and the reverse.
    void SetLayout(Axis) override {
        const std::vector<Engine::RectTransform*>& children = LayoutChildren();
        int count = static_cast<int>(children.size());
        if (count == 0) return;
        Grid grid = GridFor(count);
        Vector2 cell = CellSize(grid), step = cell + _spacing;
        float top = StartOf(Axis::Vertical, step.y * static_cast<float>(grid.rows) - _spacing.y);
        for (int i = 0; i < count; ++i) {
            int row = i / grid.columns, column = i % grid.columns;
            int columnsOfRow = std::min(count - row * grid.columns, grid.columns);
            float rowStart = StartOf(Axis::Horizontal, step.x * static_cast<float>(columnsOfRow) - _spacing.x);
            PlaceChild(*children[i], Axis::Horizontal, rowStart + step.x * static_cast<float>(column), cell.x);
            PlaceChild(*children[i], Axis::Vertical, top + step.y * static_cast<float>(row), cell.y);
        }
    }

private:
    struct Grid {
        int columns, rows;
    };
    Grid GridFor(int children) const {
        int side = static_cast<int>(std::ceil(std::sqrt(children)));
        int columns = std::max(_columns, 1), rows = std::max(_rows, 1);
        switch (_fitType) {
            case FitType::Width: return {side, DivideUp(children, side)};
            case FitType::Height: return {DivideUp(children, side), side};
            case FitType::FixedRows: return {DivideUp(children, rows), rows};
            case FitType::FixedColumns: return {columns, DivideUp(children, columns)};
            default: return {side, side};
        }
    }
    Vector2 CellSize(const Grid& grid) const {
        auto fitting = [&](Axis axis, int count) {
            int i = static_cast<int>(axis);
            auto cells = static_cast<float>(count);
            return (GetRectTransform().Size()[i] - GetPadding().Along(axis) - _spacing[i] * (cells - 1)) / cells;
        };
        Vector2 size(_cellWidth, _cellHeight);
        if (ExpandsToFitX()) size.x = fitting(Axis::Horizontal, grid.columns);
        if (ExpandsToFitY()) size.y = fitting(Axis::Vertical, grid.rows);
        if (!_useAspectRatio || ExpandsToFitX() == ExpandsToFitY()) return size;
        if (ExpandsToFitX()) size.y = size.x / _aspectRatio;
        else size.x = size.y * _aspectRatio;
        return size;
    }

    bool HasFixedCount() const { return _fitType == FitType::FixedRows || _fitType == FitType::FixedColumns; }
    bool ExpandsToFitX() const { return _expandToFitX || !HasFixedCount(); }
    bool ExpandsToFitY() const { return _expandToFitY || !HasFixedCount(); }

    FitType _fitType = FitType::Uniform;
    int _rows = 0;
    int _columns = 0;
    Engine::Vector2 _spacing{0, 0};
    float _cellWidth = 0;
    float _cellHeight = 0;
    bool _expandToFitX = false;  // if true, the cells fill the width of the area
    bool _expandToFitY = false;
    bool _useAspectRatio = false;  // if only one side of the cells is expanded, calculates the other one from _aspectRatio
    float _aspectRatio = 1;        // width divided by height
};

}  // namespace Orvo::CustomUI
