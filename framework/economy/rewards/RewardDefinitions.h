#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// Defines how the chance of a reward is written: in percent, from 0 to 1, or as a weight. Of all definitions with WeightedChance in a list, exactly
// one is granted.
enum class RandomMode { WithoutRandom = 0, PercentChance = 1, ZeroToOneChance = 2, WeightedChance = 3 };
// Defines how an amount between Min and Max is rolled: always 1 (One), evenly distributed (Linear), or normally distributed. The number in the name
// of a normal mode is the percentage of the curve between Min and Max, such as 99.8% for Normal_998. With a higher number, more results are close to
// the middle.
enum class RandomAmountMode {
    One = 0,
    Linear = 1,
    Normal_60 = 2,
    Normal_80 = 3,
    Normal_90 = 4,
    Normal_95 = 5,
    Normal_98 = 6,
    Normal_99 = 7,
    Normal_998 = 8,
    Normal_999 = 9
};

class ARewardDefinition;
using RewardDefinition = std::shared_ptr<ARewardDefinition>;
using RewardDefinitionList = std::vector<RewardDefinition>;

// Defines a reward in content or in a save. Each call of CreateReward or TryCreateReward rolls a new result.
class ARewardDefinition {
public:
    virtual ~ARewardDefinition() = default;

    // Rolls the reward. Returns an empty reward if the chance fails or there is nothing to grant. If noConditionalCheck is true, the chance is
    // ignored.
    Reward CreateReward(bool noConditionalCheck = false);
    // Rolls the reward. Returns null if the chance fails. Always returns null for a definition with WeightedChance, because only the list that
    // contains the definition can choose it.
    Reward TryCreateReward();

protected:
    virtual bool ShouldPass() const { return true; }
    virtual Reward GetRewardInstance() = 0;  // may return null
};

class ARandomRewardDefinition : public ARewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<ARandomRewardDefinition>& type);

    Rewards::RandomMode RandomMode = Rewards::RandomMode::WithoutRandom;
    float Probability = 1;  // in percent, from 0 to 1, or a weight, depending on RandomMode

    bool HasWeight() const { return RandomMode == Rewards::RandomMode::WeightedChance && Probability > 0; }

protected:
    bool ShouldPass() const override;
};

class ABaseRandomAmountRewardDefinition : public ARandomRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseRandomAmountRewardDefinition>& type);

    Rewards::RandomAmountMode RandomAmountMode = Rewards::RandomAmountMode::One;
    int Min = 1;
    int Max = 1;

    virtual int GetAmount() const;
};

// Rolls a reward several times and grants all results. The number of rolls is random.
class ARandomAmountRewardDefinition : public ABaseRandomAmountRewardDefinition {
protected:
    Reward GetRewardInstance() override;
    virtual Reward GetSingleRewardInstance() = 0;  // rolls once; may return null
};

// Grants the rewards of a list. Each roll grants all definitions whose chance succeeds, and one of the definitions with WeightedChance.
class MultiRewardDefinition : public ARandomAmountRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardDefinition>& type);
    MultiRewardDefinition() = default;
    explicit MultiRewardDefinition(RewardDefinitionList definitions) : RewardDefinitions(std::move(definitions)) {}

    RewardDefinitionList RewardDefinitions;

protected:
    Reward GetSingleRewardInstance() override;
    virtual std::shared_ptr<MultiRewardInstance> GetNewMultiRewardInstance() const { return std::make_shared<MultiRewardInstance>(); }
};

// A list with guaranteed rewards. The first roll grants the first guaranteed reward, the second roll the second one, and so on. Each guaranteed
// reward replaces the first reward of its roll.
class MultiRewardDefinitionWithGuarantee : public MultiRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardDefinitionWithGuarantee>& type);
    MultiRewardDefinitionWithGuarantee() = default;
    MultiRewardDefinitionWithGuarantee(const MultiRewardDefinition& baseMultiReward, RewardDefinitionList guaranteedRewards)
        : MultiRewardDefinition(baseMultiReward), GuaranteedRewards(std::move(guaranteedRewards)) {}

    RewardDefinitionList GuaranteedRewards;

protected:
    Reward GetSingleRewardInstance() override;

private:
    std::size_t _grantedCount = 0;
};

}  // namespace Orvo::Rewards
