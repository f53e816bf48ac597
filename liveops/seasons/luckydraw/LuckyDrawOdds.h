#pragma once

#include <vector>

#include "framework/economy/Fwd.h"

namespace Entities::Seasonality {

// One segment of the wheel.
struct LuckyDrawEntry {
    const Orvo::Rewards::GeneratorRecord* RewardPreset = nullptr;
    float Chance = 0;  // the chance that the next draw selects this segment, from 0 to 1
    bool IsJackpot = false;
    bool IsLocked = false;
};

// Calculates the chances of the next draw. Both the displayed chances and the actual draws use this class.
struct LuckyDrawOdds {
    std::vector<float> Weights;  // the weight of each reward in a draw
    int Jackpot = 0;             // index of the jackpot
    // If true, a drawn reward is locked until the jackpot unlocks all of them.
    bool UsesLocking = false;
    int PointsPerDraw = 1;
    int PointsForJackpot = 200;

    int Points = 0;
    std::vector<int> LockedSlots;  // in the order in which they were drawn

    bool IsJackpotCertain() const { return Points >= PointsForJackpot; }
    // Returns the number of draws after which the player has won the jackpot for certain, or 0 if there is no such number.
    int DrawsToCertainJackpot() const;
    // Returns the chance of each reward, from 0 to 1. The sum is 1.
    std::vector<float> Chances() const;
    // Draws a reward and returns its index. Changes the odds of the next draw.
    int Draw();
};

}  // namespace Entities::Seasonality
