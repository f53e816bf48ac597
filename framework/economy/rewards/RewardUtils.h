#pragma once

#include "framework/economy/rewards/RewardDefinitions.h"

namespace Orvo::Utils {
class ScalingValueDefinition;
}

namespace Orvo::Rewards {

class IRewardGeneratorContext;

// Walks through rewards that hold others: several in one, or one that is wrapped.
class RewardUtils {
public:
    // Everything in it, but not what is wrapped.
    static void SetClaimedState(IRewardInstance& reward, bool isClaimed);
    static void ResetClaimedState(IRewardInstance& reward) { SetClaimedState(reward, false); }

    // Those that have luck: one by itself, several as one, an empty reward for none.
    static Reward ToRewardInstance(const RewardDefinitionList& definitions);
    static RewardList ToRewardInstanceList(const RewardDefinitionList& definitions);
    static Reward ToMultiRewardInstance(RewardList rewards) { return std::make_shared<MultiRewardInstance>(std::move(rewards)); }

    // Its parts, none of which holds others.
    static RewardList FlattenRewardInstanceToList(const Reward& reward);
    // The same as one reward: a single part by itself, an empty reward for none.
    static Reward FlattenRewardInstance(const Reward& reward);
    static Reward FromList(RewardList parts);
    static bool HasVisibleParts(const Reward& reward);

    // All that are a T, at any depth; what one holds comes before itself.
    template <class T>
    static std::vector<std::shared_ptr<T>> ExtractRewardInstanceType(const Reward& reward,
                                                                     int maxMultiRewardDepth = std::numeric_limits<int>::max()) {
        std::vector<std::shared_ptr<T>> found;
        Walk(reward, maxMultiRewardDepth, [&](const Reward& part) {
            if (auto fitting = std::dynamic_pointer_cast<T>(part)) found.push_back(std::move(fitting));
        });
        return found;
    }

    // All that are a T, from the outside in. The definition itself lies at depth 0.
    template <class T>
    static std::vector<T*> RewardDefinitionType(ARewardDefinition& definition, int maxDepth) {
        std::vector<T*> found;
        for (ARewardDefinition* inner : AllDefinitions(definition, maxDepth)) {
            if (auto* fitting = Engine::As<T>(inner)) found.push_back(fitting);
        }
        return found;
    }

    // For a reward that grows with the tier of its context. Nothing where there is no tier.
    static std::optional<int> AmountForTier(const Utils::ScalingValueDefinition* scaling, const IRewardGeneratorContext* context);

private:
    static void Walk(const Reward& reward, int depth, const std::function<void(const Reward&)>& visit);
    static std::vector<ARewardDefinition*> AllDefinitions(ARewardDefinition& definition, int maxDepth);
};

// Whether two rewards give the same.
struct RewardComparer {
    bool operator()(const Reward& first, const Reward& second) const;
};

class RewardsAnalytics {
public:
    static constexpr std::string_view PARAM_REWARDS = "rewards";
    // "gold:150,gems:5", in the order in which they come up.
    static std::string GetRewardString(const IRewardInstance* reward);
};

}  // namespace Orvo::Rewards
