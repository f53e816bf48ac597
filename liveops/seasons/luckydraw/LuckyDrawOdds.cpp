/*
 * Turns weights, locks and points into the chances of the next draw, and makes the draw with them.
 * Draw then changes Points and LockedSlots, so each draw shifts the odds of the following one.
 */
#include "liveops/seasons/luckydraw/LuckyDrawOdds.h"

#include <algorithm>

#include "framework/core/random/RandomHelper.h"

namespace Entities::Seasonality {

std::vector<float> LuckyDrawOdds::Chances() const {
    std::vector<float> chances(Weights.size());
    float total = 0;
    // Skipped if the jackpot is certain, so that total stays 0 and the fallback below picks the
    // jackpot.
    for (std::size_t i = 0; i < chances.size() && !IsJackpotCertain(); ++i) {
        bool isLocked = UsesLocking && std::ranges::count(LockedSlots, static_cast<int>(i)) > 0;
        total += chances[i] = isLocked ? 0 : std::max(Weights[i], 0.0f);
    }
    for (float& chance : chances) chance = total > 0 ? chance / total : 0;
    // If all chances are 0, the jackpot gets the whole chance if it is certain, and otherwise the last reward.
    if (total <= 0 && !chances.empty()) chances[IsJackpotCertain() ? Jackpot : chances.size() - 1] = 1;
    return chances;
}

// Counts the misses that fill the points, plus the certain draw after them. With 150 of 200 points
// and 30 per draw, 49 / 30 + 2 is 3: two misses reach 210, and the third draw is the jackpot.
int LuckyDrawOdds::DrawsToCertainJackpot() const {
    if (IsJackpotCertain()) return 1;
    return PointsPerDraw > 0 ? (PointsForJackpot - Points - 1) / PointsPerDraw + 2 : 0;
}

int LuckyDrawOdds::Draw() {
    int drawn = IsJackpotCertain() ? Jackpot : Orvo::Utils::RandomHelper::RandomWeighted(Chances());
    if (drawn == Jackpot) {
        Points = 0;
        LockedSlots.clear();
        return drawn;
    }
    // Prevents an overflow of the points.
    Points = static_cast<int>(std::min<std::int64_t>(std::int64_t{Points} + PointsPerDraw, std::numeric_limits<int>::max()));
    if (UsesLocking && !std::ranges::count(LockedSlots, drawn)) LockedSlots.push_back(drawn);
    return drawn;
}

}  // namespace Entities::Seasonality
