#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "game/level/fight/run/RunRewards.h"

namespace Entities::WorldProgress {

// Multiplies the reward of a run by a factor that depends on its result. Doesn't change other rewards.
class ARewardsMultiplier : public Orvo::Rewards::ARewardModifier {
public:
    void ModifyReward(const Orvo::Rewards::Reward& reward, const Orvo::Rewards::IRewardGeneratorContext* context) const override;
    bool TryModifyDisplayValue(double& value, const Orvo::Rewards::IRewardGeneratorContext* context) const override;
    // Multiplies all currencies, tower cards and gems in the reward, including nested rewards.
    static void MultiplyReward(const Orvo::Rewards::Reward& reward, float multiplier);

protected:
    virtual float MultiplierOf(const Level::RunRewardContext& run) const = 0;
};

// Multiplies by the completed fraction of the run.
class RunPercentageRewardModifier : public ARewardsMultiplier {
public:
    static void Describe(Engine::TypeBuilder<RunPercentageRewardModifier>& type);
    std::string ToString() const override { return "Run Percentage Multiplier"; }

protected:
    float MultiplierOf(const Level::RunRewardContext& run) const override { return run.RewardScale; }
};
// Multiplies by the completed fraction of the run if it was won, and by 0 otherwise. Patrol earnings (liveops/patrol) count as a fraction of a won
// run.
class VictoryRewardModifier : public RunPercentageRewardModifier {
public:
    std::string ToString() const override { return "Victory Multiplier"; }

protected:
    float MultiplierOf(const Level::RunRewardContext& run) const override;
};
// Multiplies by the completed fraction of an attempt at a challenge.
class ChallengeAttemptPercentageRewardModifier : public ARewardsMultiplier {
public:
    std::string ToString() const override { return "Challenge Attempt Percentage Multiplier"; }

protected:
    float MultiplierOf(const Level::RunRewardContext& run) const override { return run.RewardScale; }
};
// Multiplies by the number of challenge stages that were completed for the first time.
class ChallengeNewStagesCompletedRewardModifier : public ARewardsMultiplier {
public:
    std::string ToString() const override { return "Challenge New Stages Multiplier"; }

protected:
    float MultiplierOf(const Level::RunRewardContext& run) const override { return static_cast<float>(run.NewChallengeStagesCompleted); }
};

}  // namespace Entities::WorldProgress
