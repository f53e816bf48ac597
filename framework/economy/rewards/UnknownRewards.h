#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/saving/UnknownObjects.h"

namespace Orvo::Rewards {

// A reward that this version of the game doesn't know, because a newer one has saved it, or because remote data name something unknown. It is never
// null or empty: no claimer accepts it, so everything that contains it waits until it is known, or until TakeUnknownParts has removed it.
class UnknownReward : public Saving::Unknown<ARewardInstance>, public IHiddenRewardInstance {
public:
    // If the reward was saved as a preset that is known now, returns what the preset grants.
    Reward GetCopy() const override;

    std::shared_ptr<ARewardPreset> Preset;
};

class UnknownRewardPreset : public Saving::Unknown<ARewardPreset> {
public:
    bool IsAvailable(const IRewardGeneratorContext*) const override { return false; }
    Reward TryGenerateReward(bool, const IRewardGeneratorContext*) const override;
};

bool IsUnknown(const std::shared_ptr<ARewardPreset>& preset);
bool HasUnknownParts(const Reward& reward);
// Removes the unknown parts from `reward` and returns them as one reward. Returns null and changes nothing if all parts or none are known.
Reward TakeUnknownParts(Reward& reward);

}  // namespace Orvo::Rewards
