/*
 * Implements the reward that grants nothing and the reward that bundles others, and describes the
 * fields of both to the type system. A bundle hands copying and analytics on to its parts, so
 * nested bundles are handled by recursion. It has a claimed flag of its own, apart from those of
 * its parts.
 */
#include "framework/economy/rewards/IRewardInstance.h"

#include "engine/types/Type.h"

namespace Orvo::Rewards {

void ARewardInstance::Describe(Engine::TypeBuilder<ARewardInstance>& type) {
    type.Field<&ARewardInstance::_isClaimed>();
    type.Saved("clmd", &ARewardInstance::_isClaimed);
}

bool EmptyRewardInstance::RewardEquals(const IRewardInstance& other) const { return Engine::Is<EmptyRewardInstance>(&other); }

void EmptyRewardInstance::Describe(Engine::TypeBuilder<EmptyRewardInstance>& type) { type.SaveName("EmptyRew").Base<ARewardInstance>(); }

MultiRewardInstance::MultiRewardInstance(const Reward& reward) {
    // Copies the pointers, not the rewards: both bundles then share their parts, and a part
    // claimed through one is claimed in the other.
    if (auto* multiReward = Engine::As<MultiRewardInstance>(reward.get())) _rewards = multiReward->_rewards;
    else if (reward) _rewards.push_back(reward);
}

MultiRewardInstance& MultiRewardInstance::AddReward(Reward reward) {
    _rewards.push_back(std::move(reward));
    return *this;
}

bool MultiRewardInstance::IsEmpty() const {
    // Null parts count as empty. A nested bundle doesn't, even if it has no parts.
    return std::ranges::all_of(_rewards, [](const Reward& reward) { return !reward || Engine::Is<IEmptyRewardInstance>(reward.get()); });
}

Reward MultiRewardInstance::GetCopy() const {
    auto copy = std::make_shared<MultiRewardInstance>();
    copy->SetClaimed(IsClaimed());
    // Copies each part, so that claiming the copy leaves the original unclaimed. Null parts keep
    // their place.
    for (const Reward& reward : _rewards) copy->AddReward(reward ? reward->GetCopy() : nullptr);
    return copy;
}

void MultiRewardInstance::PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>& list) const {
    for (const Reward& reward : _rewards) {
        if (reward) reward->PopulateAnalyticsRewardData(list);
    }
}

void MultiRewardInstance::Describe(Engine::TypeBuilder<MultiRewardInstance>& type) {
    type.SaveName("multiRew").Base<ARewardInstance>();
    type.Field<&MultiRewardInstance::_rewards>();
    type.Saved("rews", &MultiRewardInstance::_rewards);
}

}  // namespace Orvo::Rewards
