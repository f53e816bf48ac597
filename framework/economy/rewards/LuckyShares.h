#pragma once

#include "engine/math/Random.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// Lets luck share an amount among some of those who could have it.
class LuckyShares {
public:
    // So many of them, in the order in which they were drawn; below 1 all, as they come.
    template <class T>
    static std::vector<T*> Draw(std::vector<T*> candidates, int count) {
        if (count < 1) return candidates;
        std::vector<T*> drawn;
        while (!candidates.empty() && std::ssize(drawn) < count) {
            auto next = candidates.begin() + Engine::Random::Range(0, static_cast<int>(candidates.size()));
            drawn.push_back(*next);
            candidates.erase(next);
        }
        return drawn;
    }
    // What each of them gets: a plain share, a tenth of the total more or less than an even one, or nothing. The last takes what is left.
    static std::vector<int> Share(int total, int receivers, int evenParts, int plainShare);
    // One reward without the parts that give nothing.
    static Reward Tidy(std::shared_ptr<MultiRewardInstance> reward);
};

}  // namespace Orvo::Rewards
