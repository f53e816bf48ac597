/*
 * Lists what a board can pay by walking its main path and sharing out the chance by tile weight.
 * ForEachPrize unfolds the reward of a tile into single prizes, and Together decides whether a
 * prize joins an existing row of the same variant or starts a new one.
 */
#include "liveops/board/BoardChances.h"

namespace Entities::Seasonality {
namespace {

using namespace Orvo::Rewards;
using Preset = std::shared_ptr<ARewardPreset>;

// A null currency marks a reward that is neither a fixed amount nor a range of one currency.
// Together merges such a reward only with the very same preset.
struct Amounts {
    Orvo::Currencies::ABaseCurrencyDefinition* currency = nullptr;
    double lowest = 0, highest = 0;
};

Amounts AmountsOf(const Preset& preset) {
    if (auto* fixed = Engine::As<CurrencyRewardPreset>(preset.get())) return {fixed->Currency(), fixed->Amount(), fixed->Amount()};
    if (auto* range = Engine::As<RangeCurrencyRewardPreset>(preset.get())) return {range->Currency(), range->MinAmount(), range->MaxAmount()};
    return {};
}

// Combines two rewards of the same currency into one, whose amount is between the lowest and the highest amount of both. Returns null if the rewards
// can't be combined.
Preset Together(const Preset& first, const Preset& second) {
    if (first == second) return first;
    Amounts a = AmountsOf(first), b = AmountsOf(second);
    if (!a.currency || a.currency != b.currency) return nullptr;
    // A fixed 100 and a range from 50 to 80 become a range from 50 to 100.
    return std::make_shared<RangeCurrencyRewardPreset>(a.currency, std::min(a.lowest, b.lowest), std::max(a.highest, b.highest));
}

// Chances multiply on the way down through nested roll tables: an entry with probability 0.25 in a
// table that is reached with 0.2 is reported with 0.05. A reward that isn't a roll table with a
// generator is reported as it is.
void ForEachPrize(const GeneratorRecord& record, float chance, Engine::FunctionRef<void(const Preset& prize, float chance)> notify) {
    auto* rollTable = Engine::As<RollTableRewardPreset>(record.RewardPreset().get());
    if (!rollTable || !rollTable->Generator()) return notify(record.RewardPreset(), chance);
    std::vector<float> probabilities = rollTable->Generator()->CalculateProbabilities();
    for (std::size_t i = 0; i < probabilities.size(); ++i) ForEachPrize(rollTable->Generator()->Records()[i], chance * probabilities[i], notify);
}

}  // namespace

std::vector<BoardDropChanceRow> BoardDropChanceRow::AllOf(const BoardDefinition& rules, const BoardTopology& board) {
    float totalWeight = 0;
    // The sum is needed before any row is made, because each tile's chance is its share of it:
    // weights 1, 1 and 2 give 0.25, 0.25 and 0.5.
    for (const BoardTileSlot& tile : board.MainPath) totalWeight += rules.GetDropWeight(tile.Variant);
    std::vector<BoardDropChanceRow> rows;
    for (const BoardTileSlot& tile : board.MainPath) {
        // One roll table can reach the same row several times, but the tile must count once in it.
        // The set holds indices, as iterators would become invalid when rows grows.
        std::set<std::size_t> rowsOfTile;
        ForEachPrize(tile.Reward, totalWeight > 0 ? rules.GetDropWeight(tile.Variant) / totalWeight : 0, [&](const Preset& prize, float chance) {
            // A tile without a prize adds no row, yet its weight stays in the total, so the
            // chances can add up to less than 1.
            if (!prize) return;
            auto hasSamePrize = [&](const BoardDropChanceRow& row) {
                return row.Variant == tile.Variant && Together(row.Reward.RewardPreset(), prize);
            };
            auto row = std::ranges::find_if(rows, hasSamePrize);
            if (row == rows.end()) row = rows.insert(row, {tile.Variant, GeneratorRecord(prize), 0, board.Length()});
            else row->Reward = GeneratorRecord(Together(row->Reward.RewardPreset(), prize));
            row->Chance += chance;
            rowsOfTile.insert(row - rows.begin());
        });
        for (std::size_t row : rowsOfTile) ++rows[row].TileCount;
    }
    // Stable, so rows of one variant stay in the order in which the path first reached them.
    std::ranges::stable_sort(rows, {}, &BoardDropChanceRow::Variant);
    return rows;
}

}  // namespace Entities::Seasonality
