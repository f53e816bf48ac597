/*
 * Evaluates the rules of a board: tile weights, lap multipliers, the tile that a number of steps
 * leads to, and the dice. A BoardDice belongs to one position, because its constructor weights
 * each possible total by the tile where it would land. Throw then draws a total and has SplitTotal
 * share it out among the dice, or rolls each die independently if there are no weights.
 */
#include "liveops/board/BoardDefinition.h"

#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"

namespace Entities::Seasonality {

using Orvo::Utils::RandomHelper;

// A variant that isn't listed weighs 1, so excluding one takes an entry with weight 0. If a
// variant is listed twice, the first entry counts.
float BoardDefinition::GetDropWeight(BoardTileVariant variant) const {
    auto found = std::ranges::find(_dropChances, variant, &BoardTileDropChance::Variant);
    return found == _dropChances.end() ? 1 : found->Weight;
}

int BoardDefinition::GetLapRewardMultiplier(int completedLaps) const {
    const BoardLapRewardTier* best = nullptr;
    for (const auto& tier : _lapRewardTiers) {
        // Finds the highest tier reached, in whatever order they are listed: with tiers at 0, 3
        // and 10 laps, 5 completed laps select the one at 3. Of equal tiers the later one wins.
        if (tier.MinLaps <= completedLaps && (!best || tier.MinLaps >= best->MinLaps)) best = &tier;
    }
    return best ? best->Multiplier : 1;
}

const BoardLapRewardTier* BoardDefinition::NextLapRewardTier(int completedLaps) const {
    const BoardLapRewardTier* next = nullptr;
    for (const auto& tier : _lapRewardTiers) {
        // Moves on only while the tier held so far is already reached, which relies on rising
        // MinLaps. With tiers at 3 and 10 laps, 5 completed laps give the one at 10, and so do 12,
        // because the last tier stays when all are reached. The result is null only if no tier
        // multiplies by more than 1.
        if (tier.Multiplier > 1 && (!next || next->MinLaps <= completedLaps)) next = &tier;
    }
    return next;
}

int BoardTopology::IndexAfter(int start, int steps) const {
    // Adds in 64 bits so that a large number of steps can't overflow. On a board of 20 tiles, 5
    // steps from 18 lead to 3 if it loops and to 19 if it doesn't. A looping board needs at least
    // one tile.
    std::int64_t index = std::int64_t(start) + steps;
    return static_cast<int>(Looping ? index % Length() : std::min<std::int64_t>(index, Length() - 1));
}

const BoardShortcutLink* BoardTopology::TryGetShortcut(int entryIndex) const {
    // Searching backwards lets the last link win if several share an entry. The returned pointer
    // refers into Shortcuts and is valid only as long as that list is unchanged.
    auto reversed = Shortcuts | std::views::reverse;
    auto found = std::ranges::find(reversed, entryIndex, &BoardShortcutLink::EntryMainIndex);
    return found == reversed.end() ? nullptr : &*found;
}

// Counts the ways to throw each total by adding one die at a time, starting with the single way to
// throw none. Index i stands for the total count * lowest + i: two dice from 1 to 6 give 11
// entries, 1, 2, 3, 4, 5, 6, 5, 4, 3, 2, 1.
std::vector<float> BoardDice::SumMultiplicities(int count, int lowest, int highest) {
    std::vector<float> combinations{1};
    for (int die = 0; die < count; ++die) {
        std::vector<float> next(combinations.size() + highest - lowest);
        for (std::size_t sum = 0; sum < combinations.size(); ++sum) {
            for (int extraPoints = 0; extraPoints <= highest - lowest; ++extraPoints) next[sum + extraPoints] += combinations[sum];
        }
        combinations = std::move(next);
    }
    return combinations;
}

BoardDice::BoardDice(const BoardDefinition& rules, const BoardTopology& board, int position)
    : _count(rules.DiceCount()), _lowest(rules.DiceMinValue()), _highest(rules.DiceMaxValue()) {
    if (!rules.HasDropChanceWeights()) return;
    _weights = SumMultiplicities(_count, _lowest, _highest);
    for (std::size_t i = 0; i < _weights.size(); ++i) {
        int index = board.IndexAfter(position, _count * _lowest + static_cast<int>(i));
        // Scales the natural odds instead of replacing them. For two dice from 1 to 6, entry 5 is
        // the total 7 with 6 combinations, and a tile of weight 0.5 reduces that to 3.
        _weights[i] *= rules.GetDropWeight(board.MainPath[index].Variant);
    }
    // If no reachable tile has a positive weight there is nothing to draw from, and the empty list
    // makes Throw roll plain dice.
    if (std::ranges::all_of(_weights, [](float weight) { return weight <= 0; })) _weights.clear();
}

std::vector<int> BoardDice::Throw() const {
    if (!_weights.empty()) return SplitTotal(_count * _lowest + RandomHelper::RandomWeighted(_weights));
    std::vector<int> values;
    for (int die = 0; die < _count; ++die) values.push_back(RandomHelper::GlobalRng().NextInt(_lowest, _highest + 1));
    return values;
}

// Returns random values of the dice whose sum is total.
std::vector<int> BoardDice::SplitTotal(int total) const {
    std::vector<int> values(_count, _lowest), free(_count);
    for (int die = 0; die < _count; ++die) free[die] = die;
    // Hands out the points above the minimum one by one: a total of 9 with two dice from 1 has 7
    // to give. A die that reaches _highest leaves free, so total must not exceed _count *
    // _highest, or no die would be left to pick.
    for (int remaining = total - _count * _lowest; remaining > 0; --remaining) {
        int picked = RandomHelper::GlobalRng().NextInt(0, static_cast<int>(free.size()));
        if (++values[free[picked]] == _highest) free.erase(free.begin() + picked);
    }
    return values;
}

void BoardRollMultiplier::Describe(Engine::TypeBuilder<BoardRollMultiplier>& type) {
    type.Field<&BoardRollMultiplier::Multiplier>().Between(1, 1000);
    type.Field<&BoardRollMultiplier::RollCost>().AtLeast(0);
}
void BoardLapRewardTier::Describe(Engine::TypeBuilder<BoardLapRewardTier>& type) {
    type.Field<&BoardLapRewardTier::MinLaps>().AtLeast(0);
    type.Field<&BoardLapRewardTier::Multiplier>().Between(1, 1000);
}
void BoardTileDropChance::Describe(Engine::TypeBuilder<BoardTileDropChance>& type) {
    type.Field<&BoardTileDropChance::Variant>();
    type.Field<&BoardTileDropChance::Weight>().AtLeast(0);
}
void BoardDefinition::Describe(Engine::TypeBuilder<BoardDefinition>& type) {
    using Self = BoardDefinition;
    type.Field<&Self::_diceCount>().Between(1, 20);
    type.Field<&Self::_diceMinValue>().Between(0, 100);
    type.Field<&Self::_diceMaxValue>().Between(0, 100);
    type.Fields<&Self::_multipliers, &Self::_lapRewardTiers, &Self::_dropChances>();
    type.Check([](const Self& board) {
        return board._multipliers.empty() ? "The BoardDefinition has no Multipliers configured. Add at least one (Multiplier=1, RollCost=1)." : "";
    });
}
// NextLapRewardTier depends on this order, while GetLapRewardMultiplier works without it.
static const Engine::RulesOf<BoardDefinition> boardRules({.rising = {{"lapRewardTiers", "minLaps"}}});

}  // namespace Entities::Seasonality
