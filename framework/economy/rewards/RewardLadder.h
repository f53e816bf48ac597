#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/objects/Ref.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Engine {
class JsonReader;
class JsonWriter;
}  // namespace Engine

namespace Orvo::Rewards {

class ARewardPreset;

// A reward for coming so far. Two with the same goal are one reward.
struct LadderStep {
    static void Describe(Engine::TypeBuilder<LadderStep>& type);
    // Rolled anew each time; an empty one where there is nothing to give.
    Rewards::Reward GenerateReward() const;

    int Goal = 0;
    std::shared_ptr<ARewardPreset> Preset;
};

enum class ClaimState { Claimed = 0, Claimable = 1, NotClaimable = 2 };

// What a player has taken of a ladder of rewards, which pays for the first ten, for fifty, for a hundred. Its owner saves it, and
// has the steps, whose goals rise. They are marked by their goals, so that the marks stay right when designers add others.
//
//     auto goals = _ladder.Claimable(_steps, _points);
//     Reward reward = RewardLadder::RewardFor(_steps, goals);
//     SetDirty(DirtyFlag::OnEndOfFrame);
//     return _ladder.TryClaim(goals, [&] { return claimer->TryClaim(reward); });
class RewardLadder : public Engine::Tracked {
public:
    using Steps = std::vector<LadderStep>;
    using Goals = std::vector<int>;  // they rise, each comes once

    ClaimState StateOf(int goal, int reached) const;
    bool IsClaimed(int goal) const { return std::ranges::binary_search(_claimed, goal); }
    bool IsAllClaimed(const Steps& steps) const { return !Next(steps); }
    // The first that the player hasn't taken, whether he has come so far or not; none when he has them all.
    const LadderStep* Next(const Steps& steps) const;
    Goals Claimable(const Steps& steps, int reached) const;
    // None for no goals.
    static Reward RewardFor(const Steps& steps, const Goals& goals);
    // From 0 to 1, of which each step takes the same part.
    static float Progress(const Steps& steps, int reached);

    // All of these or none. They are marked before anybody hears of the reward, who may ask for it again, and these marks alone are
    // taken back when it can't be given.
    bool TryClaim(const Goals& goals, Engine::FunctionRef<bool()> give);
    // The same for steps of several ladders.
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
