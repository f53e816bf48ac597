#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Orvo::CustomUI {

enum class FitType {
    Uniform = 0,  // as many rows as columns
    Width = 1,    // the same, without empty rows
    Height = 2,   // the same, without empty columns
    FixedRows = 3,
    FixedColumns = 4,
};

// Fills its area with a grid, whatever the number of children.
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
    bool _expandToFitX = false;  // cells are as wide as the area allows
    bool _expandToFitY = false;
    bool _useAspectRatio = false;  // for the side that doesn't expand
    float _aspectRatio = 1;        // width by height
};

}  // namespace Orvo::CustomUI
