/*
 * Lets a spin pass through the reward system like other rewards, with a preset that creates it, a
 * claimer that carries it out and a display that shows the number of wins. The reward stores only
 * the wheel and the count type; what the player wins is drawn when it is claimed.
 */
#pragma once

#include "framework/economy/displays/RewardDisplays.h"
#include "liveops/luckywheel/LuckyWheelDefinitions.h"

// A spin of the lucky wheel as a reward, so that any feature can grant it.
namespace Entities::LuckyWheel {

class LuckyWheelReward : public Orvo::Rewards::ARewardInstance, public Orvo::Rewards::IHasAmount {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelReward>& type);
    explicit LuckyWheelReward(ALuckyWheelTypeDefinition* wheel = nullptr, LuckyWheelCountType countType = LuckyWheelCountType::Single)
        : _wheel(wheel), _countType(countType) {}

    ALuckyWheelTypeDefinition* Wheel() const { return _wheel.Get(); }
    LuckyWheelCountType CountType() const { return _countType; }
    // The numeric value of the count type is the number of wins, so the enumerators must keep
    // matching their counts: Claim takes this many rewards from the list.
    int Amount() const override { return static_cast<int>(_countType); }
    Orvo::Rewards::Reward GetCopy() const override { return std::make_shared<LuckyWheelReward>(*this); }
    void PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const override;

private:
    Engine::Ref<ALuckyWheelTypeDefinition> _wheel;
    LuckyWheelCountType _countType;
};

// Creates a new reward with the same wheel and count type on each call; without a wheel it yields
// null.
class LuckyWheelRewardPreset : public Orvo::Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelRewardPreset>& type);
    Orvo::Rewards::Reward TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const override;

private:
    Engine::Ref<ALuckyWheelTypeDefinition> _wheel;
    LuckyWheelCountType _countType = LuckyWheelCountType::Single;
};

// Draws and claims the rewards of the wheel at once, and then opens its window.
class LuckyWheelRewardClaimer : public Orvo::Rewards::ARewardClaimer<LuckyWheelReward> {
protected:
    // Claim uses Wheel() without a check and relies on this condition.
    bool CanClaim(const LuckyWheelReward& reward) const override { return reward.Wheel() != nullptr; }
    bool Claim(LuckyWheelReward& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

class LuckyWheelRewardDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<LuckyWheelRewardDisplay>& type);
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override { return Engine::Is<const LuckyWheelReward>(&reward); }

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override;

private:
    Orvo::View::TextRef _amountText;
};

}  // namespace Entities::LuckyWheel
