/*
 * Searches, flattens, marks and combines nested rewards, and sums their amounts for analytics.
 * Most functions for rewards rely on Walk, which visits the contents of a reward before the reward
 * itself, or on the flat list that is built with it. Definitions are searched separately, level by
 * level from the outside. FromList is the way back from a flat list to a single reward.
 */
#include "framework/economy/rewards/RewardUtils.h"

#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/stats/ScalingValueDefinition.h"

namespace Orvo::Rewards {

std::optional<int> RewardUtils::AmountForTier(const Utils::ScalingValueDefinition* scaling, const IRewardGeneratorContext* context) {
    auto* tiered = Engine::As<const TieredBundleGeneratorContext>(context);
    if (!tiered || !scaling) return {};
    // nearbyint rounds to the nearest integer, by default with halves going to the even one: 2.5
    // becomes 2 and 3.5 becomes 4.
    return static_cast<int>(std::nearbyint(scaling->GetValue(tiered->Tier)));
}

void RewardUtils::SetClaimedState(IRewardInstance& reward, bool isClaimed) {
    if (auto* multiReward = Engine::As<MultiRewardInstance>(&reward)) {
        for (const Reward& part : multiReward->Rewards()) {
            if (part) SetClaimedState(*part, isClaimed);
        }
    }
    reward.SetClaimed(isClaimed);
}

void RewardUtils::MarkClaimedCombinations(const Reward& reward) {
    // Walk visits inner combinations first, so an outer one already sees their new state. Null
    // parts count as claimed, and so does a combination without parts.
    Walk(reward, std::numeric_limits<int>::max(), [](const Reward& part) {
        auto* multiReward = Engine::As<MultiRewardInstance>(part.get());
        auto isClaimed = [](const Reward& part) { return !part || part->IsClaimed(); };
        if (multiReward && std::ranges::all_of(multiReward->Rewards(), isClaimed)) multiReward->SetClaimed(true);
    });
}

RewardList RewardUtils::ToRewardInstanceList(const RewardDefinitionList& definitions) {
    RewardList rewards;
    for (const RewardDefinition& definition : definitions) {
        // Null definitions and those that create no reward are left out, so the list can be
        // shorter than `definitions`.
        if (Reward reward = definition ? definition->TryCreateReward() : nullptr) rewards.push_back(std::move(reward));
    }
    return rewards;
}

Reward RewardUtils::ToRewardInstance(const RewardDefinitionList& definitions) {
    RewardList rewards = ToRewardInstanceList(definitions);
    // The result for several definitions is a MultiRewardInstance even if only one of them succeeds.
    return definitions.size() > 1 && rewards.size() == 1 ? ToMultiRewardInstance(std::move(rewards)) : FromList(std::move(rewards));
}

RewardList RewardUtils::FlattenRewardInstanceToList(const Reward& reward) {
    RewardList parts;
    Walk(reward, std::numeric_limits<int>::max(), [&](const Reward& part) {
        // Walk also visits the containers themselves. They are dropped here, because their
        // contents have already been visited.
        if (!Engine::Is<IRewardInstanceHolder>(part.get()) && !Engine::Is<MultiRewardInstance>(part.get())) parts.push_back(part);
    });
    return parts;
}

Reward RewardUtils::FlattenRewardInstance(const Reward& reward) { return reward ? FromList(FlattenRewardInstanceToList(reward)) : nullptr; }

Reward RewardUtils::FromList(RewardList parts) {
    if (parts.empty()) return std::make_shared<EmptyRewardInstance>();
    return parts.size() == 1 ? parts.front() : ToMultiRewardInstance(std::move(parts));
}

bool RewardUtils::HasVisibleParts(const Reward& reward) {
    return std::ranges::any_of(FlattenRewardInstanceToList(reward),
                               [](const Reward& part) { return !Engine::Is<IHiddenRewardInstance>(part.get()); });
}

bool RewardUtils::IsEmpty(const Reward& reward) {
    // all_of is true for an empty list, which covers null and a combination without parts.
    return std::ranges::all_of(FlattenRewardInstanceToList(reward), [](const Reward& part) { return Engine::Is<IEmptyRewardInstance>(part.get()); });
}

// Only a MultiRewardInstance uses up depth, a holder doesn't. If A contains B and d, and B
// contains c, a depth of 1 visits B, d and A, but not c. A skipped reward hides everything inside
// it.
void RewardUtils::Walk(const Reward& reward, int depth, const std::function<void(const Reward&)>& visit,
                       const std::function<bool(const Reward&)>& isSkipped) {
    if (!reward || (isSkipped && isSkipped(reward))) return;
    if (auto* holder = Engine::As<IRewardInstanceHolder>(reward.get())) Walk(holder->RewardInstance(), depth, visit, isSkipped);
    if (auto* multiReward = Engine::As<MultiRewardInstance>(reward.get()); multiReward && depth > 0) {
        for (const Reward& part : multiReward->Rewards()) Walk(part, depth - 1, visit, isSkipped);
    }
    visit(reward);
}

std::vector<ARewardDefinition*> RewardUtils::AllDefinitions(ARewardDefinition& definition, int maxDepth) {
    std::vector<std::pair<ARewardDefinition*, int>> nested{{&definition, 0}};
    // The list grows during the loop, so this uses an index, and the entry is copied below.
    // Appending can move the elements, which would break iterators and references. New entries go
    // to the end, so outer definitions come first.
    for (std::size_t i = 0; i < nested.size(); ++i) {
        auto [outer, depth] = nested[i];
        auto* multiDefinition = Engine::As<MultiRewardDefinition>(outer);
        // With a maxDepth of 0, only `definition` itself is returned.
        if (!multiDefinition || depth >= maxDepth) continue;
        for (const RewardDefinition& inner : multiDefinition->RewardDefinitions) {
            if (inner) nested.emplace_back(inner.get(), depth + 1);
        }
    }
    std::vector<ARewardDefinition*> definitions;
    for (auto [inner, depth] : nested) definitions.push_back(inner);
    return definitions;
}

bool RewardComparer::operator()(const Reward& first, const Reward& second) const {
    auto* comparable = Engine::As<IRewardComparable>(first.get());
    // Only the first reward decides how to compare. If it isn't comparable or the second is null,
    // the pointers are compared.
    return comparable && second ? comparable->RewardEquals(*second) : first == second;
}

std::string RewardsAnalytics::GetRewardString(const IRewardInstance* reward) {
    std::vector<AnalyticsRewardData> entries;
    if (reward) reward->PopulateAnalyticsRewardData(entries);
    std::vector<std::pair<std::string, std::int64_t>> sums;
    for (const auto& [id, amount] : entries) {
        // A linear search in a vector keeps the order of first appearance, which a sorted map
        // would lose. Entries of gold 100, gems 5 and gold 50 become gold 150 and gems 5.
        auto sum = std::ranges::find(sums, id, &std::pair<std::string, std::int64_t>::first);
        if (sum == sums.end()) sums.emplace_back(id, amount);
        else sum->second += amount;
    }
    std::string text;
    for (const auto& [id, amount] : sums) text += fmt::format("{}{}:{}", text.empty() ? "" : ",", id, amount);
    return text;
}

}  // namespace Orvo::Rewards
