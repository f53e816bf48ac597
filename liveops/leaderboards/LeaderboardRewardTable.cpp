/*
 * Finds the reward for a rank and writes the labels for ranges of ranks. TryGetReward generates
 * its reward from the entry that TryGetMatchingEntry selects, and views use the same selection to
 * show what a rank pays. CheckEntries corrects and checks the lists after loading, while the asset
 * review looks for gaps between the exact ranks.
 */
#include "liveops/leaderboards/LeaderboardRewardTable.h"

#include "engine/Log.h"
#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/text/FormatHelper.h"

namespace Entities::Leaderboards {

using Orvo::Utils::FormatHelper;

// Gives "4+" for an unbounded entry from 4 on, "4" if both ends are 4, and "4-10" for a real
// range.
std::string LeaderboardRewardTable::ExactRankEntry::GetRangeLabel() const {
    std::string from = FormatHelper::FormatLargeNumber(_from);
    return _unbounded ? from + "+" : _from == _to ? from : from + "-" + FormatHelper::FormatLargeNumber(_to);
}

bool LeaderboardRewardTable::PercentRangeEntry::Contains(int rank, int totalCount) const {
    // Rank 5 of 10 gives 0.5. Both ends are included, so a rank on the border of two ranges fits
    // both, and the earlier one in the list wins. An unknown total gives -1, which is below any
    // range that starts at 0 or later.
    float fraction = totalCount > 0 ? static_cast<float>(rank) / static_cast<float>(totalCount) : -1;
    return rank >= 1 && fraction >= _from && fraction <= _to;
}

std::string LeaderboardRewardTable::PercentRangeEntry::GetRangeLabel() const {
    auto percent = [](float fraction) { return FormatHelper::FormatPercent(std::lrint(fraction * 100)); };
    // Ends that are practically equal give a single percentage instead of a range.
    return std::abs(_to - _from) < 1e-6f ? percent(_to) : percent(_from) + "-" + percent(_to);
}

const LeaderboardRewardTable::ARewardTableEntry* LeaderboardRewardTable::TryGetMatchingEntry(int rank, int totalCount) const {
    // An entry without a rank gets no reward, whatever the ranges say.
    if (rank <= 0) return nullptr;
    auto containsRank = [&](const ARewardTableEntry& entry) { return entry.Contains(rank, totalCount); };
    // The result points into the table's own lists, so it is valid only as long as the table and
    // these lists stay unchanged.
    if (auto exact = std::ranges::find_if(_exactRankEntries, containsRank); exact != _exactRankEntries.end()) return &*exact;
    auto percentRange = std::ranges::find_if(_percentRanges, containsRank);
    return percentRange == _percentRanges.end() ? nullptr : &*percentRange;
}

Orvo::Rewards::Reward LeaderboardRewardTable::TryGetReward(int rank, int totalCount) const {
    const ARewardTableEntry* entry = TryGetMatchingEntry(rank, totalCount);
    return entry ? entry->GenerateReward() : nullptr;
}

// Reports mistakes in the ranges. Makes all exact ranks except the last entry bounded, because an unbounded entry includes all following ranks.
void LeaderboardRewardTable::CheckEntries() {
    for (ExactRankEntry& entry : _exactRankEntries) {
        if (&entry != &_exactRankEntries.back()) entry.SetUnbounded(false);
    }
    // Only the last exact entry can still be unbounded here. It matches every rank from its start
    // on before the percent ranges are tried.
    bool hidesParts = !_exactRankEntries.empty() && _exactRankEntries.back().Unbounded() && !_percentRanges.empty();
    if (hidesParts) Engine::Log::Error("An unbounded entry cannot be followed by percent ranges.", this);
    // To() of an unbounded entry is the largest int, so its unused _to can't cause an error here.
    auto isValid = [](const auto& entry) { return entry.From() <= entry.To(); };
    bool areRanges = std::ranges::all_of(_exactRankEntries, isValid) && std::ranges::all_of(_percentRanges, isValid);
    if (!areRanges) Engine::Log::Error("A range of ranks ends before it begins.", this);
}

void LeaderboardRewardTable::ExactRankEntry::Describe(Engine::TypeBuilder<ExactRankEntry>& type) {
    type.Field<&ExactRankEntry::_from>().AtLeast(1);
    type.Field<&ExactRankEntry::_to>().AtLeast(1);
    type.Fields<&ExactRankEntry::_unbounded, &ExactRankEntry::_reward>();
}
void LeaderboardRewardTable::PercentRangeEntry::Describe(Engine::TypeBuilder<PercentRangeEntry>& type) {
    type.Field<&PercentRangeEntry::_from>().Between(0, 1);
    type.Field<&PercentRangeEntry::_to>().Between(0, 1);
    type.Field<&PercentRangeEntry::_reward>();
}
void LeaderboardRewardTable::Describe(Engine::TypeBuilder<LeaderboardRewardTable>& type) {
    type.Field("ranks", &LeaderboardRewardTable::_exactRankEntries);
    type.Field("parts", &LeaderboardRewardTable::_percentRanges);
    type.AfterLoad(&LeaderboardRewardTable::CheckEntries);
}
// Each exact range must start right after the one before it, and the first must start at 1. For
// 1-3 followed by 5-10, it reports ranks[1].from with 3 as the previous end and 4 as the value to
// set.
static const Engine::Reviewed<LeaderboardRewardTable> reviewedTable([](const LeaderboardRewardTable& table, Engine::AssetReview& review) {
    int last = 0, number = 0;
    for (const LeaderboardRewardTable::ExactRankEntry& entry : table.ExactRankEntries()) {
        const std::string location = fmt::format("ranks[{}].from", number++);
        if (entry.From() != last + 1) review.Report(fmt::format("The range before it ends at {}. Set {}.", last, last + 1), location);
        last = entry.To();
    }
});
void LeaderboardRewardNewsComponent::Describe(Engine::TypeBuilder<LeaderboardRewardNewsComponent>& type) {
    type.SaveName("LeaderboardRewardNewsComponent").Base<RewardInstanceNewsComponent>();
    type.Saved<&LeaderboardRewardNewsComponent::_leaderboardId, &LeaderboardRewardNewsComponent::_versionId>();
}

}  // namespace Entities::Leaderboards
