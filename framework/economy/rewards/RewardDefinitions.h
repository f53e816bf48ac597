#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// When a definition gives its reward. WeightedChance competes with its siblings in the same list: one of them is chosen.
enum class RandomMode { WithoutRandom = 0, PercentChance = 1, ZeroToOneChance = 2, WeightedChance = 3 };
// How many units there are between a minimum and a maximum: one in any case, any number as likely as another, or most of them
// near the middle, the more so the higher the number.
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

// A recipe for a reward, in content or in a save. Each time it is asked, it rolls anew.
class ARewardDefinition {
public:
    virtual ~ARewardDefinition() = default;

    // Never none: bad luck gives an empty reward. The check is that luck.
    Reward CreateReward(bool noConditionalCheck = false);
    // None for bad luck.
    Reward TryCreateReward();

protected:
    virtual bool ShouldPass() const { return true; }
    virtual Reward GetRewardInstance() = 0;  // may be none
};

class ARandomRewardDefinition : public ARewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<ARandomRewardDefinition>& type);

    Rewards::RandomMode RandomMode = Rewards::RandomMode::WithoutRandom;
    float Probability = 1;  // in percent, a part of 1 or a weight, as the mode says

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

// Gives a number of units.
class ARandomAmountRewardDefinition : public ABaseRandomAmountRewardDefinition {
protected:
    Reward GetRewardInstance() override;
    virtual Reward GetSingleRewardInstance() = 0;  // may be none
};

// One unit is everything in the list that has luck, and one of its weighted definitions.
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

// Its first units hold the guaranteed rewards, one each, in place of the first thing that was rolled.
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
