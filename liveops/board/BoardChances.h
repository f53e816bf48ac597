#pragma once

#include "liveops/board/BoardDefinition.h"

namespace Entities::Seasonality {

// Something that tiles of a variant may pay, and how likely a roll brings it. Amounts of one currency go together.
struct BoardDropChanceRow {
    // By variant. What is left to luck comes thing by thing.
    static std::vector<BoardDropChanceRow> AllOf(const BoardDefinition& rules, const BoardTopology& board);

    BoardTileVariant Variant;
    Orvo::Rewards::GeneratorRecord Reward;
    int TileCount = 0;
    int TotalTiles = 0;
    float Chance = 0;
};

}  // namespace Entities::Seasonality
