#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/IService.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"

namespace Orvo::Currencies {
class CurrencyDefinitionInt;
}

namespace Entities::Level {

// The player's own level, which unlocks towers. Each level from the second on has a reward, which he takes one after another.
class ILevelableProfileManager : public Orvo::Core::IService {
public:
    virtual Orvo::Currencies::CurrencyDefinitionInt* ExperienceCurrency() const = 0;
    virtual int Level() const = 0;
    virtual int CurrentExperience() const = 0;  // as much as he has seen arrive
    virtual int NextLevelRequiredExperience() const = 0;
    virtual Engine::Signal<>& OnExperienceChanged() = 0;
    virtual Engine::Signal<int>& OnLevelChanged() = 0;

    virtual int MaxLvlUpClaimedLevel() const = 0;
    bool IsLvlUpRewardClaimed(int level) const { return level < 2 || MaxLvlUpClaimedLevel() >= level; }
    bool IsLvlUpRewardClaimable(int level) const { return Level() >= level && level == MaxLvlUpClaimedLevel() + 1; }
    // Nothing happens unless it is the next one.
    virtual void ClaimLvlUpReward(int level, Orvo::Rewards::ClaimMetaData metaData) = 0;
    // Made anew each time.
    virtual Orvo::Rewards::Reward GetRewardForLevelUp(int level) const = 0;
};

}  // namespace Entities::Level
