/*
 * Splits an amount into random shares whose sum is the amount, and strips worthless parts from a
 * bundle.
 */
#include "framework/economy/rewards/LuckyShares.h"

namespace Orvo::Rewards {

// Draws the share of one receiver. Calculates with float instead of double, because the probabilities were balanced with its rounding errors.
static int DrawShare(int total, int evenParts, int plainShare) {
    // With total 103 and evenParts 4, part is 0.25. The draw then gives plainShare (30%),
    // floor(0.35 * 103) = 36 (30%), floor(0.15 * 103) = 15 (30%) or 0 (10%).
    float random = Engine::Random::Value(), part = 1.0f / static_cast<float>(evenParts);
    if (random < 0.3f) return plainShare;
    if (random < 0.6f) return static_cast<int>(std::floor((part + 0.1f) * static_cast<float>(total)));
    return random < 0.9f ? static_cast<int>(std::floor((part - 0.1f) * static_cast<float>(total))) : 0;
}

std::vector<int> LuckyShares::Share(int total, int receivers, int evenParts, int plainShare) {
    std::vector<int> shares(receivers);
    int remaining = total;
    for (int i = 0; i < receivers && remaining >= 1; ++i) {
        // The clamp keeps the sum within total: if 60 is drawn twice from 100, the shares are 60
        // and 40, and later receivers keep their initial 0.
        shares[i] = i + 1 == receivers ? remaining : std::clamp(DrawShare(total, evenParts, plainShare), 0, remaining);
        remaining -= shares[i];
    }
    return shares;
}

Reward LuckyShares::WithoutEmptyParts(std::shared_ptr<MultiRewardInstance> reward) {
    // Changes the passed bundle itself. Parts without IHasAmount stay unless they are empty
    // rewards.
    std::erase_if(reward->Rewards(), [](const Reward& part) {
        auto* counted = Engine::As<IHasAmount>(part.get());
        return Engine::Is<IEmptyRewardInstance>(part.get()) || (counted && counted->Amount() < 1);
    });
    if (reward->Rewards().empty()) return std::make_shared<EmptyRewardInstance>();
    return reward;
}

}  // namespace Orvo::Rewards
