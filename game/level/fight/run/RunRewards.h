#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"

namespace Entities::Level {

enum class RunResultType { Loss = 0, Win = 1, Surrender = 2 };

// The data of a run by which its reward is generated.
class RunRewardContext : public Orvo::Rewards::TieredBundleGeneratorContext {
public:
    RunRewardContext(int tier, RunResultType runResult, float rewardScale, float elapsedTime, int newChallengeStagesCompleted = 0)
        : TieredBundleGeneratorContext(tier), RunResult(runResult), RewardScale(rewardScale), ElapsedTime(elapsedTime),
          NewChallengeStagesCompleted(newChallengeStagesCompleted) {}

    RunResultType RunResult;
    float RewardScale;  // fraction of the full reward, 0 to 1
    float ElapsedTime;
    int NewChallengeStagesCompleted;
};

// A reward other than currencies that can be doubled by a video ad at the end of a run.
class IDoubledByVideo {
public:
    virtual ~IDoubledByVideo() = default;
    virtual Orvo::Rewards::Reward GetDoubled() const = 0;
};

// The rewards that a run has earned so far.
class RunRewardsState {
public:
    struct RunRewardEntry {
        const Orvo::Rewards::ARewardGenerator* Generator;
        std::shared_ptr<const RunRewardContext> Context;
    };
    void AddRewardGenerator(const Orvo::Rewards::ARewardGenerator* generator, std::shared_ptr<const RunRewardContext> context) {
        if (generator) _rewardEntries.push_back({generator, std::move(context)});
    }
    const std::vector<RunRewardEntry>& RewardEntries() const { return _rewardEntries; }
    Orvo::Rewards::Reward GenerateReward() const;

private:
    std::vector<RunRewardEntry> _rewardEntries;
};

}  // namespace Entities::Level
