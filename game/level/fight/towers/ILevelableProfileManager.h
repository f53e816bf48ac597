#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/IService.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"

namespace Entities::Level {

// The profile level of the player, which unlocks towers. Each level from 2 on has a reward. Rewards must be claimed in order.
class ILevelableProfileManager : public Orvo::Core::IService {
public:
    virtual Orvo::Currencies::CurrencyDefinitionInt* ExperienceCurrency() const = 0;
    virtual int Level() const = 0;
    virtual int CurrentExperience() const = 0;  // without experience that is still flying to the display
    virtual int NextLevelRequiredExperience() const = 0;
    virtual Engine::Signal<>& OnExperienceChanged() = 0;
    virtual Engine::Signal<int>& OnLevelChanged() = 0;

    virtual int MaxLvlUpClaimedLevel() const = 0;
    bool IsLvlUpRewardClaimed(int level) const { return level < 2 || MaxLvlUpClaimedLevel() >= level; }
    bool IsLvlUpRewardClaimable(int level) const { return Level() >= level && level == MaxLvlUpClaimedLevel() + 1; }
    // Claims the reward for this level. Does nothing if an earlier reward hasn't been claimed yet, or if this one has.
    virtual void ClaimLvlUpReward(int level, Orvo::Rewards::ClaimMetaData metaData) = 0;
    // Returns a new object with each call.
    virtual Orvo::Rewards::Reward GetRewardForLevelUp(int level) const = 0;
};

}  // namespace Entities::Level
