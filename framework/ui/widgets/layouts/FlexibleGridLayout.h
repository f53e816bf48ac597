#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Orvo::CustomUI {

enum class FitType {
    Uniform = 0,  // as many rows as columns: 3 rows and 3 columns for 5 children
    Width = 1,    // omits empty rows: 2 rows and 3 columns for 5 children
    Height = 2,   // omits empty columns: 3 rows and 2 columns for 5 children
    FixedRows = 3,
    FixedColumns = 4,
};

// Arranges any number of children in a grid that fills its area. With a fixed number of rows or columns, it does so only if _expandToFitX and
// _expandToFitY are set.
class FlexibleGridLayout : public Engine::LayoutGroup {
public:
    static void Describe(Engine::TypeBuilder<FlexibleGridLayout>& type);
    void SetLayout(Engine::Axis axis) override;

private:
    struct Grid {
        int columns, rows;
    };
    Grid GridFor(int children) const;
    Engine::Vector2 CellSize(const Grid& grid) const;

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
