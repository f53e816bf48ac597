#pragma once

#include "framework/economy/rewards/RewardGenerators.h"

namespace Entities::Seasonality {

// What a tile is, as players see it. Its look has the same name.
enum class BoardTileVariant { Normal = 0, Jackpot = 1, Points500 = 2, Points300 = 3, Points200 = 4, Points100 = 5, Dice = 6, Gift = 7, Shortcut = 8 };

// A roll that is worth more, and costs more.
struct BoardRollMultiplier {
    static void Describe(Engine::TypeBuilder<BoardRollMultiplier>& type);
    int Multiplier = 1;
    int RollCost = 1;
};

// Tiles pay more from so many laps on.
struct BoardLapRewardTier {
    static void Describe(Engine::TypeBuilder<BoardLapRewardTier>& type);
    int MinLaps = 0;
    int Multiplier = 1;
};

// How much more often than chance has it a roll ends on tiles of a variant.
struct BoardTileDropChance {
    static void Describe(Engine::TypeBuilder<BoardTileDropChance>& type);
    BoardTileVariant Variant = BoardTileVariant::Normal;
    float Weight = 1;
};

// The rules of a dice board.
class BoardDefinition : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<BoardDefinition>& type);

    int DiceCount() const { return _diceCount; }
    int DiceMinValue() const { return _diceMinValue; }
    int DiceMaxValue() const { return std::max(_diceMaxValue, _diceMinValue); }
    const std::vector<BoardRollMultiplier>& Multipliers() const { return _multipliers; }

    bool HasDropChanceWeights() const { return !_dropChances.empty(); }
    float GetDropWeight(BoardTileVariant variant) const;
    // That of the highest tier reached.
    int GetLapRewardMultiplier(int completedLaps) const;
    // The next one at which all tiles pay more, or the last one. None where all rounds pay the same.
    const BoardLapRewardTier* NextLapRewardTier(int completedLaps) const;

private:
    int _diceCount = 2;
    int _diceMinValue = 1;
    int _diceMaxValue = 6;
    std::vector<BoardRollMultiplier> _multipliers;
    std::vector<BoardLapRewardTier> _lapRewardTiers;
    std::vector<BoardTileDropChance> _dropChances;
};

struct BoardTileSlot {
    BoardTileVariant Variant = BoardTileVariant::Normal;
    Orvo::Rewards::GeneratorRecord Reward;
};

// Who ends his walk on the entry goes on along the road, and stays at its destination.
struct BoardShortcutLink {
    int EntryMainIndex = 0;
    std::vector<BoardTileSlot> Road;
    int DestinationMainIndex = 0;
};

// The way round the board, as it is laid out in the scene.
struct BoardTopology {
    std::vector<BoardTileSlot> MainPath;
    std::vector<BoardShortcutLink> Shortcuts;
    bool Looping = true;

    int Length() const { return static_cast<int>(MainPath.size()); }
    // Where a walk ends, which doesn't leave the path.
    int IndexAfter(int start, int steps) const;
    // The last of those that begin there.
    const BoardShortcutLink* TryGetShortcut(int entryIndex) const;
};

// Throws dice so that the tiles on which they end come up by their weights.
class BoardDice {
public:
    BoardDice(const BoardDefinition& rules, const BoardTopology& board, int position);
    // One value for each.
    std::vector<int> Throw() const;

    // In how many ways so many dice show each of their sums, from the lowest on.
    static std::vector<float> SumMultiplicities(int count, int lowest, int highest);

private:
    std::vector<int> Decompose(int total) const;

    int _count, _lowest, _highest;
    std::vector<float> _weights;  // of each sum; empty without any
};

}  // namespace Entities::Seasonality
