#pragma once

#include <vector>

namespace Orvo::Rewards {
class GeneratorRecord;
}

namespace Entities::Seasonality {

// One segment of the wheel.
struct LuckyDrawEntry {
    const Orvo::Rewards::GeneratorRecord* RewardPreset = nullptr;
    float Chance = 0;  // of the next draw, from 0 to 1
    bool IsJackpot = false;
    bool IsLocked = false;
};

// What the next draw can bring, and how likely each reward is. What players are told and what they get both come from here.
struct LuckyDrawOdds {
    std::vector<float> Weights;  // one for each reward
    int Jackpot = 0;             // its index
    // A drawn reward is out until the jackpot brings all of them back.
    bool UsesLocking = false;
    int PointsPerDraw = 1;
    int PointsForJackpot = 200;

    int Points = 0;
    std::vector<int> LockedSlots;  // in the order in which they were drawn

    bool IsJackpotCertain() const { return Points >= PointsForJackpot; }
    // From 0 to 1, and 1 in all.
    std::vector<float> Chances() const;
    // The index of what was drawn. The next draw has other odds.
    int Draw();
};

}  // namespace Entities::Seasonality
