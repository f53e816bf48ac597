#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "game/level/fight/run/RunRewards.h"

namespace Entities::WorldProgress {

// Pays a reward in part or several times, by what its run has achieved. Rewards for anything else stay as they are.
class ARewardsMultiplier : public Orvo::Rewards::ARewardModifier {
public:
    void ModifyReward(const Orvo::Rewards::Reward& reward, const Orvo::Rewards::IRewardGeneratorContext* context) const override;
    bool TryModifyDisplayValue(double& value, const Orvo::Rewards::IRewardGeneratorContext* context) const override;
    // All currencies and cards of towers in it, at any depth.
    static void MultiplyReward(const Orvo::Rewards::Reward& reward, float multiplier);

protected:
    virtual float MultiplierOf(const Level::RunRewardContext& run) const = 0;
};

// By how far the run got.
class RunPercentageRewardModifier : public ARewardsMultiplier {
public:
    static void Describe(Engine::TypeBuilder<RunPercentageRewardModifier>& type);
    std::string ToString() const override { return "Run Percentage Multiplier"; }

protected:
    float MultiplierOf(const Level::RunRewardContext& run) const override { return run.RewardScale; }
};
// The same for a victory alone: a patrol, which pays like part of one, has part of this, too.
class VictoryRewardModifier : public RunPercentageRewardModifier {
public:
    std::string ToString() const override { return "Victory Multiplier"; }

protected:
    float MultiplierOf(const Level::RunRewardContext& run) const override;
};
// By how far an attempt at a challenge got.
class ChallengeAttemptPercentageRewardModifier : public ARewardsMultiplier {
public:
    std::string ToString() const override { return "Challenge Attempt Percentage Multiplier"; }

protected:
    float MultiplierOf(const Level::RunRewardContext& run) const override { return run.RewardScale; }
};
// Once for each stage of a challenge that was never reached before.
class ChallengeNewStagesCompletedRewardModifier : public ARewardsMultiplier {
public:
    std::string ToString() const override { return "Challenge New Stages Multiplier"; }

protected:
    float MultiplierOf(const Level::RunRewardContext& run) const override { return static_cast<float>(run.NewChallengeStagesCompleted); }
};

}  // namespace Entities::WorldProgress
