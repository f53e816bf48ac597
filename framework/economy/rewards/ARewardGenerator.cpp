/*
 * Builds the variants of reward generation on TryGenerateReward, whose null means that there is
 * nothing to grant: one replaces null with an empty reward, one stops at it, and one discards an
 * incomplete list. Also applies the modifier of a preset to a reward that is already generated.
 */
#include "framework/economy/rewards/ARewardGenerator.h"

#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Rewards {

Reward ARewardGenerator::GenerateReward(bool simplify, const Context* context) const {
    Reward reward = TryGenerateReward(simplify, context);
    return reward ? reward : std::make_shared<EmptyRewardInstance>();
}

RewardList ARewardGenerator::TryGenerateRewards(int count, bool simplify, const Context* context) const {
    RewardList rewards;
    // The size is signed, so a count of 0 or below gives an empty list without a roll.
    while (std::ssize(rewards) < count) {
        Reward reward = TryGenerateReward(simplify, context);
        if (!reward) break;
        rewards.push_back(std::move(reward));
    }
    return rewards;
}

RewardList ARewardGenerator::GenerateRewards(int count, bool simplify, const Context* context) const {
    RewardList rewards = TryGenerateRewards(count, simplify, context);
    // All or nothing: if 3 of 5 rewards were generated, these 3 are dropped.
    return std::ssize(rewards) == count ? rewards : RewardList();
}

void ARewardGenerator::ReportInvalidContext(const std::type_info& neededType) {
    Debug::LogError(fmt::format("[Reward Generator] Invalid context provided, missing '{}'", Engine::ShortName(neededType)));
}

std::string ARewardModifier::ToString() const { return Engine::ShortName(typeid(*this)); }

void AModifiedRewardPreset::ModifyReward(const Reward& reward, const IRewardGeneratorContext* context) const {
    if (_modifier) _modifier->ModifyReward(reward, context);
}

Reward AModifiedRewardPreset::Finish(Reward reward, const IRewardGeneratorContext* context) const {
    if (!reward) return nullptr;
    if (_modifier) reward = _modifier->Replace(reward, context);
    // Checked after the modifier, which can lower the amount or replace the reward. A reward
    // without an amount is returned as it is.
    auto* counted = Engine::As<IHasAmount>(reward.get());
    return counted && counted->Amount() < 1 ? std::make_shared<EmptyRewardInstance>() : reward;
}

void AModifiedRewardPreset::Describe(Engine::TypeBuilder<AModifiedRewardPreset>& type) {
    type.Field<&AModifiedRewardPreset::_modifier>();
    type.Saved("Mod", &AModifiedRewardPreset::_modifier);
}

}  // namespace Orvo::Rewards
