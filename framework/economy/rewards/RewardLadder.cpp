/*
 * Keeps the claimed goals as a sorted list and answers questions about the steps that a caller
 * passes in by looking up their goals in it. A claim usually starts with Claimable, which picks
 * the goals, and RewardFor, which rolls their rewards. TryClaim then marks the goals, runs the
 * callback, and removes the marks if that fails. Goals are added through Mark, also on loading,
 * because the lookups are binary searches and need the order.
 */
#include "framework/economy/rewards/RewardLadder.h"

#include "engine/Log.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/types/Type.h"
#include "framework/economy/rewards/ARewardGenerator.h"

namespace Orvo::Rewards {

Reward LadderStep::GenerateReward() const {
    Rewards::Reward reward = Preset ? Preset->TryGenerateReward(true, nullptr) : nullptr;
    return reward ? reward : std::make_shared<EmptyRewardInstance>();
}

ClaimState RewardLadder::StateOf(int goal, int reached) const {
    // This comes first, so a claimed goal stays claimed even if `reached` is below it.
    if (IsClaimed(goal)) return ClaimState::Claimed;
    return reached >= goal ? ClaimState::Claimable : ClaimState::NotClaimable;
}

const LadderStep* RewardLadder::Next(const Steps& steps) const {
    auto next = std::ranges::find_if(steps, [&](const LadderStep& step) { return !IsClaimed(step.Goal); });
    return next == steps.end() ? nullptr : &*next;
}

RewardLadder::Goals RewardLadder::Claimable(const Steps& steps, int reached) const {
    Goals goals;
    for (const LadderStep& step : steps) {
        if (StateOf(step.Goal, reached) == ClaimState::Claimable) goals.push_back(step.Goal);
    }
    // Steps may share a goal, but RewardFor needs ascending goals for its binary search.
    std::ranges::sort(goals);
    goals.erase(std::ranges::unique(goals).begin(), goals.end());
    return goals;
}

Reward RewardLadder::RewardFor(const Steps& steps, const Goals& goals) {
    RewardList rewards;
    for (const LadderStep& step : steps) {
        if (std::ranges::binary_search(goals, step.Goal)) rewards.push_back(step.GenerateReward());
    }
    if (rewards.empty()) return nullptr;
    return rewards.size() == 1 ? rewards.front() : std::make_shared<MultiRewardInstance>(std::move(rewards));
}

float RewardLadder::Progress(const Steps& steps, int reached) {
    float progress = 0;
    for (int from = 0; const LadderStep& step : steps) {
        // With goals 10, 50 and 100 and 30 points, the fractions are 1, 0.5 and 0, so the progress
        // is 0.5. A goal that isn't above the previous one counts as 0 or 1, which avoids a
        // division by zero.
        float fraction = step.Goal > from ? std::clamp((float(reached) - from) / (float(step.Goal) - from), 0.f, 1.f) : reached >= step.Goal;
        progress += fraction / steps.size();
        from = step.Goal;
    }
    // The rounded shares can add up to slightly more than 1.
    return std::min(progress, 1.f);
}

bool RewardLadder::TryClaim(const Goals& goals, Engine::FunctionRef<bool()> give) {
    std::vector<Step> steps;
    for (int goal : goals) steps.push_back({this, goal});
    return TryClaim(steps, give);
}

bool RewardLadder::TryClaim(const std::vector<Step>& steps, Engine::FunctionRef<bool()> give) {
    bool areUnclaimed = std::ranges::none_of(steps, [](const Step& step) { return step.Ladder->IsClaimed(step.Goal); });
    if (steps.empty() || !areUnclaimed) return false;
    std::vector<std::pair<Engine::Ref<RewardLadder>, int>> marks;  // weak references, because `give` may destroy a ladder
    for (const Step& step : steps) {
        step.Ladder->Mark(step.Goal);
        marks.emplace_back(step.Ladder, step.Goal);
    }
    bool isGranted = false;
    Engine::Guarded("Giving a step's reward", [&] { isGranted = give(); });
    if (isGranted) return true;
    for (const auto& [ladder, goal] : marks) {
        // All these goals were unclaimed at the check above, so this removes no earlier claim.
        if (ladder) std::erase(ladder->_claimed, goal);
    }
    return false;
}

void RewardLadder::Mark(int goal) {
    auto found = std::ranges::lower_bound(_claimed, goal);
    if (found == _claimed.end() || *found != goal) _claimed.insert(found, goal);
}

void WriteJson(Engine::JsonWriter& writer, const RewardLadder& ladder) { writer.Write(ladder.Claimed()); }
void ReadJson(const Engine::JsonReader& reader, RewardLadder& ladder) {
    // Mark restores the order and drops duplicates, so saved goals 50, 10, 10 become 10, 50.
    ladder = {};
    for (int goal : reader.Read<RewardLadder::Goals>()) ladder.Mark(goal);
}

void LadderStep::Describe(Engine::TypeBuilder<LadderStep>& type) {
    type.Field<&LadderStep::Goal>();
    type.Field("reward", &LadderStep::Preset);
}

}  // namespace Orvo::Rewards
