#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// Defines the chance of a reward. With WeightedChance, one of all weighted definitions in the same list is chosen.
enum class RandomMode { WithoutRandom = 0, PercentChance = 1, ZeroToOneChance = 2, WeightedChance = 3 };
// Defines how many units between Min and Max are granted: always one (One), evenly distributed (Linear), or normally distributed. The number of a
// normal mode is the percentage of its curve between Min and Max, such as 99.8% for Normal_998: the higher it is, the closer are most results to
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

// Defines a reward in content or in a save. Each call rolls a new result.
class ARewardDefinition {
public:
    virtual ~ARewardDefinition() = default;

    // Returns an empty reward instead of null. With noConditionalCheck, the chance isn't rolled, so that the reward is always granted.
    Reward CreateReward(bool noConditionalCheck = false);
    // Returns null if the chance fails. Always returns null for a weighted definition, because only its list can choose it.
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

// Grants a random number of units. GetSingleRewardInstance rolls the reward for one unit.
class ARandomAmountRewardDefinition : public ABaseRandomAmountRewardDefinition {
protected:
    Reward GetRewardInstance() override;
    virtual Reward GetSingleRewardInstance() = 0;  // may return null
};

// Grants the rewards of a list. Each unit contains all definitions of the list whose chance succeeds, and one of the weighted definitions.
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

// A list with guaranteed rewards. Each of the first units contains one of them, in place of the first reward that was rolled for this unit.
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
    std::size_t _given = 0;
};

}  // namespace Orvo::Rewards
