#pragma once

#include "engine/math/Random.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// Distributes an amount randomly among several receivers.
namespace LuckyShares {

// Draws `count` of the candidates at random and returns them in the order of the draw. If count is below 1, returns all candidates in their
// original order.
template <class T>
std::vector<T*> Draw(std::vector<T*> candidates, int count) {
    if (count < 1) return candidates;
    std::vector<T*> drawn;
    while (!candidates.empty() && std::ssize(drawn) < count) {
        auto next = candidates.begin() + Engine::Random::Range(0, static_cast<int>(candidates.size()));
        drawn.push_back(*next);
        candidates.erase(next);
    }
    return drawn;
}
// Returns the share of each receiver. Each share is one of four values, drawn at random: plainShare, total / evenParts plus 10% of total, total /
// evenParts minus 10% of total, or 0. The last receiver gets the rest.
std::vector<int> Share(int total, int receivers, int evenParts, int plainShare);
// Removes all parts with an amount below 1, and returns an empty reward if nothing is left.
Reward WithoutEmptyParts(std::shared_ptr<MultiRewardInstance> reward);

}  // namespace LuckyShares

}  // namespace Orvo::Rewards
