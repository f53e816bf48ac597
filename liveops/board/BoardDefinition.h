#pragma once

#include "framework/economy/rewards/RewardGenerators.h"

namespace Entities::Seasonality {

// The kind of a tile. A tile applies the look that has the name of its kind.
enum class BoardTileVariant { Normal = 0, Jackpot = 1, Points500 = 2, Points300 = 3, Points200 = 4, Points100 = 5, Dice = 6, Gift = 7, Shortcut = 8 };

// A roll with a higher price and a higher reward.
struct BoardRollMultiplier {
    static void Describe(Engine::TypeBuilder<BoardRollMultiplier>& type);
    int Multiplier = 1;  // factor of the reward
    int RollCost = 1;    // number of dice that the roll costs
};

// Multiplies the rewards of all tiles after the player has completed a number of laps.
struct BoardLapRewardTier {
    static void Describe(Engine::TypeBuilder<BoardLapRewardTier>& type);
    int MinLaps = 0;     // number of completed laps
    int Multiplier = 1;  // factor of the rewards
};

// Makes rolls end on tiles of a variant more or less often than by pure chance.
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
    // Returns the multiplier of the highest tier that was reached.
    int GetLapRewardMultiplier(int completedLaps) const;
    // Returns the next tier that the player will reach, or the last tier if all are reached. Ignores tiers with the multiplier 1. Returns null if
    // there are no other tiers.
    const BoardLapRewardTier* NextLapRewardTier(int completedLaps) const;

private:
    int _diceCount = 2;                               // number of dice
    int _diceMinValue = 1;                            // lowest number of a die
    int _diceMaxValue = 6;                            // highest number of a die
    std::vector<BoardRollMultiplier> _multipliers;    // the multipliers that players can choose for a roll
    std::vector<BoardLapRewardTier> _lapRewardTiers;  // factors of the rewards, by completed laps
    std::vector<BoardTileDropChance> _dropChances;    // make rolls end more or less often on some kinds of tiles
};

struct BoardTileSlot {
    BoardTileVariant Variant = BoardTileVariant::Normal;
    Orvo::Rewards::GeneratorRecord Reward;
};

// A shortcut between two tiles of the main path. If a roll ends on the entry tile, the token continues along Road and stops at the destination.
struct BoardShortcutLink {
    int EntryMainIndex = 0;
    std::vector<BoardTileSlot> Road;
    int DestinationMainIndex = 0;
};

// The path of the board, as it is laid out in the scene.
struct BoardTopology {
    std::vector<BoardTileSlot> MainPath;
    std::vector<BoardShortcutLink> Shortcuts;
    bool Looping = true;

    int Length() const { return static_cast<int>(MainPath.size()); }
    // Returns the index of the tile on which a walk of steps tiles from start ends. After the last tile, the walk continues at the first tile if
    // Looping is true. Otherwise, it ends there.
    int IndexAfter(int start, int steps) const;
    // Returns the shortcut that begins at this tile, or null. If there are several, returns the last one in the list.
    const BoardShortcutLink* TryGetShortcut(int entryIndex) const;
};

// Throws dice. The weights of the tiles change the chance of each sum.
class BoardDice {
public:
    BoardDice(const BoardDefinition& rules, const BoardTopology& board, int position);
    // Returns the thrown value of each die.
    std::vector<int> Throw() const;

    // Returns for each sum of count dice, from the lowest on, in how many ways it can be thrown.
    static std::vector<float> SumMultiplicities(int count, int lowest, int highest);

private:
    std::vector<int> SplitTotal(int total) const;

    int _count, _lowest, _highest;
    std::vector<float> _weights;  // one for each sum; empty if no weights are used
};

}  // namespace Entities::Seasonality
