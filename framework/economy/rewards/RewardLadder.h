#pragma once

#include "engine/Fwd.h"
#include "engine/callbacks/FunctionRef.h"
#include "engine/objects/Ref.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

class ARewardPreset;

// The reward for reaching a goal. Steps with the same goal are claimed together.
struct LadderStep {
    static void Describe(Engine::TypeBuilder<LadderStep>& type);
    // Rolls a new reward for each call. Returns an empty reward if there is nothing to grant.
    Rewards::Reward GenerateReward() const;

    int Goal = 0;
    std::shared_ptr<ARewardPreset> Preset;
};

enum class ClaimState { Claimed = 0, Claimable = 1, NotClaimable = 2 };

// Stores which steps of a list of rewards the player has claimed, such as rewards for 10, 50 and 100 points. The owner saves the ladder and
// provides the steps, sorted by goal. Claimed steps are identified by their goals, so that designers can add steps later.
//
//     auto goals = _ladder.Claimable(_steps, _points);
//     Reward reward = RewardLadder::RewardFor(_steps, goals);
//     SetDirty(DirtyFlag::OnEndOfFrame);
//     return _ladder.TryClaim(goals, [&] { return claimer->TryClaim(reward); });
class RewardLadder : public Engine::Tracked {
public:
    using Steps = std::vector<LadderStep>;
    using Goals = std::vector<int>;  // in ascending order, without duplicates

    ClaimState StateOf(int goal, int reached) const;
    bool IsClaimed(int goal) const { return std::ranges::binary_search(_claimed, goal); }
    bool IsAllClaimed(const Steps& steps) const { return !Next(steps); }
    // Returns the first unclaimed step, even if its goal isn't reached yet. Returns null if all steps are claimed.
    const LadderStep* Next(const Steps& steps) const;
    Goals Claimable(const Steps& steps, int reached) const;
    // Returns the combined reward of all steps with one of these goals. Returns null if there is no such step.
    static Reward RewardFor(const Steps& steps, const Goals& goals);
    // Returns the progress from 0 to 1 of a player with `reached` points. Each step has the same share of it, regardless of the distance between the
    // goals.
    static float Progress(const Steps& steps, int reached);

    // Marks all goals as claimed and calls `give`, which grants their reward. Returns false and changes nothing if `goals` is empty or any goal was
    // already claimed. The goals are marked first, so that listeners of the reward can't claim it again. If `give` fails, the goals are unmarked
    // again.
    bool TryClaim(const Goals& goals, Engine::FunctionRef<bool()> give);
    // Identifies a step by its ladder and its goal, so that TryClaim can claim steps of several ladders together.
    struct Step {
        RewardLadder* Ladder;
        int Goal;
    };
    static bool TryClaim(const std::vector<Step>& steps, Engine::FunctionRef<bool()> give);

    const Goals& Claimed() const { return _claimed; }
    void Mark(int goal);
    bool operator==(const RewardLadder& other) const { return _claimed == other._claimed; }

private:
    Goals _claimed;
};
void WriteJson(Engine::JsonWriter& writer, const RewardLadder& ladder);
void ReadJson(const Engine::JsonReader& reader, RewardLadder& ladder);

}  // namespace Orvo::Rewards
