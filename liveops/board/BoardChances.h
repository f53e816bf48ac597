#pragma once

#include "liveops/board/BoardDefinition.h"

namespace Entities::Seasonality {

// A possible reward on the tiles of one variant, and the chance that a roll pays it. Rewards of the same currency share one row, which shows the
// lowest and the highest amount.
struct BoardDropChanceRow {
    // Returns the chances of all rewards on the board, sorted by tile variant. A random reward has one row for each possible result.
    static std::vector<BoardDropChanceRow> AllOf(const BoardDefinition& rules, const BoardTopology& board);

    BoardTileVariant Variant;
    Orvo::Rewards::GeneratorRecord Reward;
    int TileCount = 0;
    int TotalTiles = 0;
    float Chance = 0;
};

}  // namespace Entities::Seasonality
