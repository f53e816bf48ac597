#pragma once

#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "liveops/luckywheel/LuckyWheelAnimations.h"

namespace Entities::LuckyWheel {

class ALuckyWheelTypeDefinition;

enum class LuckyWheelType { Abilities = 0, Coins = 1 };

// The context of the wheel's window. The window doesn't draw or claim rewards; the caller must have done both.
struct LuckyWheelContext {
    Engine::Ref<ALuckyWheelTypeDefinition> Definition;
    Entities::LuckyWheel::LuckyWheelCountType CountType = LuckyWheelCountType::Single;
    Orvo::Rewards::RewardList Rewards;                // the won rewards come first, the others only fill the wheel
    Orvo::Currencies::CurrencyAmount CurrencyReward;  // the won amount if all rewards are of one currency; the window counts it up during the spin
};

// Defines one kind of wheel: its rewards, and the window that shows it.
class ALuckyWheelTypeDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Reward = Orvo::Rewards::Reward;
    using RewardList = Orvo::Rewards::RewardList;
    static void Describe(Engine::TypeBuilder<ALuckyWheelTypeDefinition>& type);

    virtual LuckyWheelType Type() const = 0;
    // Returns one reward for each segment, in random order. Returns an empty list if they can't be generated.
    virtual RewardList GenerateRewards(LuckyWheelCountType countType) const = 0;
    // Grants the reward. Returns null if it can't be claimed.
    virtual Orvo::Rewards::IGlobalRewardClaimer::Result HandleRewardClaim(const Reward& reward) const = 0;

    Orvo::View::WindowDefinition* Window() const { return _windowDefinition.Get(); }
    int SlotCount() const { return _slotCount; }

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
    int _slotCount = 16;
};

class LuckyWheelCoinsTypeDefinition : public ALuckyWheelTypeDefinition {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelCoinsTypeDefinition>& type);
    const Orvo::Rewards::RollTableDefinition* PossibleRewards() const { return _possibleRewards.Get(); }

    LuckyWheelType Type() const override { return LuckyWheelType::Coins; }
    RewardList GenerateRewards(LuckyWheelCountType countType) const override;
    Orvo::Rewards::IGlobalRewardClaimer::Result HandleRewardClaim(const Reward& reward) const override;

private:
    Engine::Ref<Orvo::Rewards::RollTableDefinition> _possibleRewards;
};

class LuckyWheelTypeDefinitionsTranslator
    : public Orvo::Saving::DefinitionsTranslator<ALuckyWheelTypeDefinition, LuckyWheelTypeDefinitionsTranslator, LuckyWheelCoinsTypeDefinition> {};

}  // namespace Entities::LuckyWheel
