#pragma once

#include "framework/economy/rewards/RewardDefinitions.h"
#include "framework/stats/Fwd.h"

namespace Orvo::Rewards {

class IRewardGeneratorContext;

// Functions for nested rewards: several rewards in one, or a reward inside an IRewardInstanceHolder.
class RewardUtils {
public:
    // Sets the state of the reward and all its parts, but not of rewards inside an IRewardInstanceHolder.
    static void SetClaimedState(IRewardInstance& reward, bool isClaimed);
    static void ResetClaimedState(IRewardInstance& reward) { SetClaimedState(reward, false); }
    // Marks the reward and each combined reward in it as claimed, if all its parts are claimed.
    static void MarkClaimedCombinations(const Reward& reward);

    // Rolls all definitions and combines the results. Returns an empty reward if there are none.
    static Reward ToRewardInstance(const RewardDefinitionList& definitions);
    static RewardList ToRewardInstanceList(const RewardDefinitionList& definitions);
    static Reward ToMultiRewardInstance(RewardList rewards) { return std::make_shared<MultiRewardInstance>(std::move(rewards)); }

    // Returns all parts that don't contain other rewards.
    static RewardList FlattenRewardInstanceToList(const Reward& reward);
    // FromList combines parts into one reward. It returns a single part directly, and an empty reward if there are no parts. FlattenRewardInstance
    // combines the parts that FlattenRewardInstanceToList returns, and returns null for null.
    static Reward FlattenRewardInstance(const Reward& reward);
    static Reward FromList(RewardList parts);
    static bool HasVisibleParts(const Reward& reward);
    static bool IsEmpty(const Reward& reward);  // true if the reward is null, or if no part of it grants anything

    // Returns all parts of type T, and `reward` itself if it has this type. Parts come before the reward that contains them. maxMultiRewardDepth is
    // the number of nested MultiRewardInstances that are searched. A MultiRewardInstance of a type in Skipped is ignored, including its parts.
    template <class T, std::derived_from<MultiRewardInstance>... Skipped>
    static std::vector<std::shared_ptr<T>> ExtractRewardInstanceType(const Reward& reward,
                                                                     int maxMultiRewardDepth = std::numeric_limits<int>::max()) {
        std::vector<std::shared_ptr<T>> parts;
        Walk(
            reward, maxMultiRewardDepth,
            [&](const Reward& part) {
                if (auto fitting = std::dynamic_pointer_cast<T>(part)) parts.push_back(std::move(fitting));
            },
            [](const Reward& part) { return (Engine::Is<Skipped>(part.get()) || ...); });
        return parts;
    }

    // Returns `definition` and all definitions in it, if they have type T. Outer definitions come before inner ones. The depth of `definition` is 0.
    template <class T>
    static std::vector<T*> RewardDefinitionType(ARewardDefinition& definition, int maxDepth) {
        std::vector<T*> parts;
        for (ARewardDefinition* inner : AllDefinitions(definition, maxDepth)) {
            if (auto* fitting = Engine::As<T>(inner)) parts.push_back(fitting);
        }
        return parts;
    }

    // Returns the amount for the tier of the context. Returns nullopt if the context has no tier or scaling is null.
    static std::optional<int> AmountForTier(const Utils::ScalingValueDefinition* scaling, const IRewardGeneratorContext* context);

private:
    static void Walk(const Reward& reward, int depth, const std::function<void(const Reward&)>& visit,
                     const std::function<bool(const Reward&)>& isSkipped = nullptr);
    static std::vector<ARewardDefinition*> AllDefinitions(ARewardDefinition& definition, int maxDepth);
};

// Compares two rewards by RewardEquals. Rewards without this function are equal only if they are the same object.
struct RewardComparer {
    bool operator()(const Reward& first, const Reward& second) const;
};

namespace RewardsAnalytics {

inline constexpr std::string_view PARAM_REWARDS = "rewards";
// Returns the amounts by analytics ID, in the order of their first appearance: "gold:150,gems:5".
std::string GetRewardString(const IRewardInstance* reward);

}  // namespace RewardsAnalytics

}  // namespace Orvo::Rewards
