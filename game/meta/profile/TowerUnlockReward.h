/*
 * Defines a reward that refers to one tower, its claimer and its display. The reward only holds
 * the reference; the claimer changes the tower's save data, and the display reads its visuals. The
 * reward can exist without a tower, so both of them check for null before they use it.
 */
#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Profile {

using Level::ATowerDefinition;

// A tower that is unlocked by a player level. The level itself unlocks the tower; claiming the reward also reveals it in the armory, marked as new.
class TowerUnlockReward : public Orvo::Rewards::ARewardInstance, public Orvo::Rewards::IRewardComparable {
public:
    static void Describe(Engine::TypeBuilder<TowerUnlockReward>& type);
    explicit TowerUnlockReward(ATowerDefinition* tower = nullptr) : _tower(tower) {}
    ATowerDefinition* Tower() const { return _tower.Get(); }
    // The copy refers to the same tower and not to a copy of it, so RewardEquals holds between a
    // reward and its copy.
    Orvo::Rewards::Reward GetCopy() const override { return std::make_shared<TowerUnlockReward>(*this); }
    bool RewardEquals(const Orvo::Rewards::IRewardInstance& other) const override;

private:
    Engine::Ref<ATowerDefinition> _tower;
};

class TowerUnlockRewardClaimer : public Orvo::Rewards::ARewardClaimer<TowerUnlockReward> {
protected:
    // Claim calls this first and relies on it: it dereferences the tower and the save data without
    // further checks. A reward without a tower is refused here.
    bool CanClaim(const TowerUnlockReward& reward) const override { return reward.Tower() && reward.Tower()->SaveData(); }
    bool Claim(TowerUnlockReward& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

class TowerUnlockRewardDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<TowerUnlockRewardDisplay>& type);
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override { return Engine::Is<const TowerUnlockReward>(&reward); }

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override;

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
};

}  // namespace Entities::Profile
